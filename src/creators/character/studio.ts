import { accountData, accountStore } from "../../backend/account-store";
import type { Backend } from "../../backend/client";
import { CHARACTER_DRAFT_KEYS } from "../../backend/transport/account-keys";
import { STUDIO_KEY } from "../../backend/transport/studio-visit";
import { pageAddress } from "../../kit/address";
import { type Fields, isRecord, recordOf, recordsOf, textOf, wordOf } from "../../kit/read";
import { changeJson, readJson, type Store, writeJson } from "../../kit/storage";
import { readCurrentRp } from "../../service/current-rp";
import { saveDocument } from "../../service/playing";
import { changesBetween, withChanges } from "../shared/changes";
import { answered } from "../shared/confirmed-save";
import { PERSON_SHEET } from "../shared/person-sheet";
import { isNameTaken, NAME_TAKEN, renamed } from "../shared/renamed";
import { characterDesk, characterNow, freshId } from "./draft";
import { describedAs } from "./item";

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
 * Puts a character of a story in the place of the member's own draft. The page `creators/character/simple` with
 * `?studio=1` then edits it, saves it into the story and leads back there. False when this device or tab has no room for
 * it: nothing has changed then.
 */
export function openStoryCharacter(device: Store, tab: Store, { picture, ...visit }: StoryCharacter): boolean {
  // With an id of its own it never meets the library's original, nor what was left of an earlier visit. Other tabs show it
  // too, and are told by `story` that it isn't theirs to save.
  const draft = { ...visit.draft, id: freshId(), story: visit.rpId };
  const previous = Object.fromEntries(CHARACTER_DRAFT_KEYS.map((key) => [key, device.read(key)]));
  // What the story has is compared at the end: only what was changed goes back there.
  const opened = { draft, picture };
  if (!writeJson(tab, STUDIO_KEY, { ...visit, owner: accountData.owner(), previous, opened })) return false;
  if (characterDesk(device).open(draft, picture)) return true;
  tab.remove(STUDIO_KEY);
  return false;
}

export interface StudioVisit {
  rpId: string;
  characterId: string;
  opened: { draft: Fields; picture: string };
  /** The story's cast, from where the member has come. Every page there ends the visit. */
  wayBack: string;
}

/** The story whose character is open in this tab, if there is one. Whoever resumes another draft has left it. */
export function studioVisit(tab: Store, device: Store = accountStore): StudioVisit | null {
  const visit = readJson(tab, STUDIO_KEY, recordOf);
  const rpId = wordOf(visit.rpId);
  const opened = recordOf(visit.opened);
  const { id = null } = recordOf(opened.draft);
  if (!rpId || (id !== null && id !== characterNow(device).id)) return null;
  return {
    rpId,
    characterId: wordOf(visit.characterId),
    opened: { draft: recordOf(opened.draft), picture: textOf(opened.picture) },
    wayBack: pageAddress("rp-chat-v2/index", { rp: rpId, savedChat: wordOf(visit.chatId) }, "/cast"),
  };
}

/** What the story has by now: whatever is written from here on isn't saved yet. */
export const noteSavedToStory = (tab: Store, opened: StudioVisit["opened"]): boolean =>
  changeJson(tab, STUDIO_KEY, recordOf, (visit) => ({ ...visit, opened })) !== null;

/** Saves what the member has changed of the character into its story. Everything else there stays as the story has it. */
export async function saveToStory(
  backend: Pick<Backend, "requireUser" | "rpc" | "uploadImage" | "edge">,
  { rpId, characterId, opened }: StudioVisit,
  { draft, picture }: StudioVisit["opened"],
): Promise<void> {
  if (!textOf(draft.title).trim()) throw new Error("A name or title is required.");
  await backend.requireUser();
  const isRepainted = picture !== opened.picture;
  const image = isRepainted
    ? { image_url: await answered(backend.uploadImage(picture, "character", characterId), UNCONFIRMED) }
    : null;
  // Read last: what is written over must be as the story has it now.
  const { state } = await answered(readCurrentRp(backend, rpId), UNREAD);
  const world = recordOf(state.world_bible);
  const characters = recordsOf(world.characters);
  const row = characters.find(({ id, stable_key, identityId }) =>
    [id, stable_key, identityId].some((known) => wordOf(known) === characterId),
  );
  if (!row) throw new Error("This RP character is no longer available. Return to the RP.");

  const words = rewritten(row, opened.draft, draft);
  if (words.name !== undefined && isNameTaken(characters, row.id, textOf(words.name))) throw new Error(NAME_TAKEN);
  const written = { ...row, ...words, ...image, authorship: "manual" };
  const save = (type: string, payload: Fields) => answered(saveDocument(backend, rpId, type, payload), UNCONFIRMED);
  await save("world_bible", { ...world, characters: characters.map((each) => (each === row ? written : each)) });
  if (!image) return;
  const scene = recordOf(state.scene);
  await save("scene", { ...scene, portraits: { ...recordOf(scene.portraits), [characterId]: image.image_url } });
}

const UNCONFIRMED = "The server did not confirm the RP character update.";
const UNREAD = "The RP could not be read. Nothing was changed there.";

/** What the row says anew: only the facts that differ from those with which the character was opened. */
function rewritten(row: Fields, opened: Fields, draft: Fields): Fields {
  const changes = changesBetween(opened, draft);
  const title = changes.has("title") ? renamed(row, textOf(draft.title).trim()) : null;
  const description = textOf(draft.description).trim();
  const isDescribed = changes.has("description");
  // Notes of their own, written in the story's cast, aren't part of the sheet.
  const areNotesTheSame = [row.description, opened.description].includes(row.notes) && textOf(row.notes) !== "";
  const sheet = new Map([...changes].filter(([path]) => path.startsWith("fields.")));
  const profile = withChanges(wholeProfile(recordOf(row.character_profile)), sheet);
  return {
    ...title,
    ...(isDescribed && { description, ...(areNotesTheSame && { notes: description }) }),
    character_profile: isDescribed ? describedAs(profile, description) : profile,
  };
}

/** Some stories hold the groups of a sheet by themselves. */
export const wholeProfile = (profile: Fields): Fields =>
  !isRecord(profile.fields) && Object.keys(PERSON_SHEET).some((group) => isRecord(profile[group]))
    ? { fields: profile }
    : profile;
