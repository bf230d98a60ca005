import { accountData, accountStore } from "../../backend/account-store";
import type { Backend } from "../../backend/client";
import { CHARACTER_DRAFT_KEYS } from "../../backend/transport/account-keys";
import { STUDIO_KEY } from "../../backend/transport/studio-visit";
import { storyPicture } from "../../chat-ui/story-picture";
import { keepSavedChange } from "../../device/unsaved-story";
import { pageAddress } from "../../kit/address";
import { type Fields, isRecord, looseTextOf, recordOf, recordsOf, textOf } from "../../kit/read";
import { addArrived } from "../../kit/rebase";
import { changeJson, readJson, type Store, writeJson } from "../../kit/storage";
import { readCurrentRp } from "../../service/current-rp";
import { saveDocument } from "../../service/playing";
import { withSaveName } from "../../service/save-names";
import type { DraftDesk } from "../drafts/draft-desk";
import { NEWS } from "../drafts/news";
import { changesBetween, withChanges } from "../shared/changes";
import { explainLostAnswer } from "../shared/confirmed-save";
import { type MergedVersion, mergeVersions } from "../shared/joined";
import { PERSON_SHEET } from "../shared/person-sheet";
import { isNameTaken, NAME_TAKEN, withNewName } from "../shared/renamed";
import { characterDesk, characterNow, characterText, freshId } from "./draft";
import { withDescription } from "./item";

/** A character of a story, as its cast hands it to the creator. */
export interface StoryCharacter {
  rpId: string;
  chatId: string;
  /** Its id in the story's World Bible. */
  characterId: string;
  draft: Fields;
  picture: string;
}

/**
 * Opens a story's character in place of the member's own draft. The page `creators/character/simple` with `?studio=1`
 * then edits them, saves them into the story and leads back there. Returns false, and changes nothing, when this device
 * or tab has no room.
 */
export function openStoryCharacter(device: Store, tab: Store, { picture, ...visit }: StoryCharacter): boolean {
  // The new id keeps this draft apart from the original in the library and from drafts of earlier visits. Other tabs
  // show the draft too: `story` tells them that only this tab can save it.
  const draft = { ...visit.draft, id: freshId(), story: visit.rpId, localPicture: undefined };
  const previous = Object.fromEntries(CHARACTER_DRAFT_KEYS.map((key) => [key, device.read(key)]));
  // Saving compares the draft with this, and writes only what the member has changed into the story.
  const opened = { draft, picture };
  if (!writeJson(tab, STUDIO_KEY, { ...visit, owner: accountData.owner(), previous, opened })) return false;
  if (characterDesk(device).open(draft, picture)) return true;
  tab.remove(STUDIO_KEY);
  return false;
}

/** A character's draft and picture. */
interface CharacterCopy {
  draft: Fields;
  picture: string;
}

export interface StudioVisit {
  rpId: string;
  characterId: string;
  opened: CharacterCopy;
  /** What was last sent to the story, until the save is confirmed. */
  sent?: CharacterCopy;
  /** The address of the story's cast, from where the member came. Opening any page of the story ends the visit. */
  wayBack: string;
}

const readCopy = (value: unknown): CharacterCopy => {
  const { draft, picture } = recordOf(value);
  return { draft: recordOf(draft), picture: textOf(picture) };
};

/**
 * The story whose character is open in this tab. Null when there is none, or the member has opened another draft since.
 */
export function studioVisit(tab: Store): StudioVisit | null {
  const visit = readJson(tab, STUDIO_KEY, recordOf);
  const rpId = looseTextOf(visit.rpId);
  const opened = readCopy(visit.opened);
  const { id = null } = opened.draft;
  if (!rpId || (id !== null && id !== characterNow(accountStore).id)) return null;
  return {
    rpId,
    characterId: looseTextOf(visit.characterId),
    opened,
    ...(isRecord(visit.sent) && { sent: readCopy(visit.sent) }),
    wayBack: pageAddress("rp-chat-v2/index", { rp: rpId, savedChat: looseTextOf(visit.chatId) }, "/cast"),
  };
}

/** The draft to save, and where the save is noted: in the tab for this page, on the device for the story's next page. */
interface StudioDesk {
  draft: Fields;
  desk: Pick<DraftDesk, "picture" | "noteAddress" | "addDraft">;
  tab: Store;
  device: Store;
}

/**
 * Saves the member's changes to a character into the story, and leaves everything else there as it is. When another
 * device has changed the same words in the meantime, its version goes to My Drafts and this returns true.
 */
export async function saveToStory(
  backend: Pick<Backend, "requireUser" | "rpc" | "uploadImage" | "edge">,
  { rpId, characterId, opened, sent }: StudioVisit,
  { draft, desk, tab, device }: StudioDesk,
): Promise<boolean> {
  if (!textOf(draft.title).trim()) throw new Error("A name or title is required.");
  const { id: member } = await backend.requireUser();
  const given = desk.picture();
  const isRepainted = given !== opened.picture;
  const picture = isRepainted
    ? await explainLostAnswer(backend.uploadImage(given, "character", characterId), UNCONFIRMED)
    : given;
  const pictureIsSaved = desk.picture() === given ? desk.noteAddress(picture) : () => {};
  // The story is read only after the upload, so that the save starts from its latest version.
  const { state } = await explainLostAnswer(readCurrentRp(backend, rpId), UNREAD);
  const [world, scene] = [recordOf(state.world_bible), recordOf(state.scene)];
  const characters = recordsOf(world.characters);
  const idsOf = ({ id, stable_key, identityId }: Fields) =>
    [id, stable_key, identityId].map((each) => looseTextOf(each));
  // A character without an id in the story is found by name.
  const names = [opened.draft.title, sent?.draft.title];
  const row =
    characters.find((each) => idsOf(each).includes(characterId)) ??
    characters.find((each) => !idsOf(each).some(Boolean) && names.includes(textOf(each.name)));
  if (!row) throw new Error("This RP character is no longer available. Return to the RP.");

  const portraits = recordOf(scene.portraits);
  const now = {
    draft: withStoryText(row, opened.draft),
    picture: storyPicture(portraits[characterId] ?? row.image_url),
  };
  const result = mergeWithStory(now, { draft, picture }, { opened, sent });
  // A draft without a sheet leaves the story's sheet as it is.
  const { fields } = characterText(now.draft);
  const changes = changedFields(
    row,
    now.draft,
    isRecord(draft.fields) ? result.content : { ...result.content, fields },
  );
  if (changes.name !== undefined && isNameTaken(characters, row.id, textOf(changes.name))) throw new Error(NAME_TAKEN);
  const other = { ...characterText(now.draft), id: freshId(), updated: new Date().toISOString() };
  if (result.hasConflict && !desk.addDraft(other, now.picture)) throw new Error(NEWS["no-room"]);

  const image = result.picture === now.picture ? null : { image_url: result.picture };
  // The story finds the portrait by the id that it has made up for a character without one.
  const id = idsOf(row).some(Boolean) ? null : { id: characterId };
  const written = { ...row, ...id, ...changes, ...image, authorship: "manual" };
  const note = (notes: Fields) => changeJson(tab, STUDIO_KEY, recordOf, (visit) => ({ ...visit, ...notes }));
  const save = async (type: string, payload: Fields, before: Fields, after: Fields) => {
    const document = withSaveName(payload, recordOf(state[type]));
    await explainLostAnswer(saveDocument(backend, rpId, type, document), UNCONFIRMED);
    keepSavedChange(device, { member, rpId, type, document, before, after });
  };
  note({ sent: { draft, picture } });
  const castWith = (character: Fields) => ({ cast: [{ ...character, id: characterId }] });
  const cast = characters.map((each) => (each === row ? written : each));
  await save("world_bible", { ...world, characters: cast }, castWith(row), castWith(written));
  // A story without a scene document shows the picture of the character's own row.
  if (image && state.scene) {
    const pictures = { ...portraits, [characterId]: image.image_url };
    await save("scene", { ...scene, portraits: pictures }, { portraits }, { portraits: pictures });
  }
  pictureIsSaved();
  // From now on, the draft is compared with what was just saved.
  note({ opened: { draft, picture }, sent: null });
  return result.hasConflict;
}

const UNCONFIRMED = "The server did not confirm the RP character update.";
const UNREAD = "The RP could not be loaded. Nothing in it was changed.";

/** Joins the draft with what another device has changed in the story since the character was opened. */
function mergeWithStory(
  now: CharacterCopy,
  mine: CharacterCopy,
  { opened, sent }: Pick<StudioVisit, "opened" | "sent">,
): MergedVersion {
  const copyOf = ({ draft, picture }: CharacterCopy) => ({ content: characterText(draft), picture });
  // Without a note of how the character was when it was opened, everything in the draft counts as changed.
  const before = copyOf(opened.draft.id === undefined ? { ...now, picture: opened.picture } : opened);
  const base = sent ? addArrived(before, copyOf(sent), copyOf(now)) : before;
  return mergeVersions(copyOf(mine), copyOf(now), base);
}

/** The draft, updated with what the story now says about the character. */
export function withStoryText(row: Fields, draft: Fields): Fields {
  const profile = wholeProfile(recordOf(row.character_profile));
  const fields = recordOf(profile.fields);
  const texts = [
    ...[profile.description, fields.public_description, draft.description],
    ...[recordOf(row.profile).details, row.notes, row.description],
  ];
  const first = (...values: unknown[]) => values.map((text) => textOf(text)).find(Boolean) ?? "";
  return {
    ...withChanges(draft, changesBetween(draft, { fields })),
    title: first(row.name, row.title, draft.title),
    description: first(...texts),
  };
}

/** The fields to write into the row: only facts that differ from the story's. */
function changedFields(row: Fields, now: Fields, draft: Fields): Fields {
  const changes = changesBetween(characterText(now), draft);
  const title = changes.has("title") ? withNewName(row, textOf(draft.title).trim()) : null;
  const description = textOf(draft.description).trim();
  const isDescribed = changes.has("description");
  // Notes that the member has written in the story's cast stay. Notes that only repeat the description change with it.
  const areNotesTheSame = [row.description, now.description].includes(row.notes) && textOf(row.notes) !== "";
  const sheet = new Map([...changes].filter(([path]) => path.startsWith("fields.")));
  const profile = withChanges(wholeProfile(recordOf(row.character_profile)), sheet);
  return {
    ...title,
    ...(isDescribed && { description, ...(areNotesTheSame && { notes: description }) }),
    character_profile: isDescribed ? withDescription(profile, description) : profile,
  };
}

/** Some stories store the groups of a sheet without `fields` around them. */
export const wholeProfile = (profile: Fields): Fields =>
  !isRecord(profile.fields) && Object.keys(PERSON_SHEET).some((group) => isRecord(profile[group]))
    ? { fields: profile }
    : profile;
