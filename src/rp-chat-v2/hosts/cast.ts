/*
 * Connects the cast screen to the story: it hands the module the cast as `castIn` shows it, and
 * turns the module's callbacks into saves, removals, dialogs and navigation. Changes to the cast's
 * rows are left to the functions of `cast-records`, which run inside `saveInStory` or
 * `changeStory`. After mounting, it also takes in characters that were chosen on another page and
 * wait in the tab's storage.
 */
import { CHOSEN_CAST_KEY } from "../../creators/character/chooser-return";
import { libraryCharacters } from "../../device/character-library";
import { isolateBidi } from "../../kit/bidi";
import { findPublished } from "../../kit/publish";
import { listOf, looseTextOf, recordOf } from "../../kit/read";
import { reasonOf } from "../../kit/reason";
import { readJson, tabStore } from "../../kit/storage";
import type { RpChatApp } from "../app/app-types";
import { refreshBeforeSave } from "../app/form-conflicts";
import { listView } from "../app/list-views";
import { toast } from "../app/toast";
import type { Mount } from "../app/tool";
import { bibleRoute } from "../model/categories";
import type { CastMember } from "../modules/cast-characters/cast";
import { castModule, mountCastCharacters } from "../modules/cast-characters/cast-characters";
import { generatePortrait } from "../tools/pictures";
import { uploadPicture } from "../tools/save-image";
import { addFromLibrary, castIn, removeCastMember, saveCastMember } from "./cast-records";
import { chooseRpCharacter } from "./character-picker";
import { openCharacterStudio } from "./character-studio";
import { identityOf } from "./people";
import { changeStory, editorDrafts, recordInAddress, saveInStory } from "./story-connection";

/** The length of a picture's address that contains about 2 MB. */
const MAX_PICTURE_LENGTH = 2_800_000;

/** The story's cast. On a small screen, each character is shown at an address of their own (`cast/…`). */
export const castHost: Mount = (app, host, shown) => {
  castModule();
  const { model, navigate } = app;
  const rpId = model.activeId;
  // Keeps the address and the opened character in step: `onView` reports what the module shows,
  // and `shownAt` turns an address into data for it.
  const address = recordInAddress(app, "cast");
  const module = mountCastCharacters(host, {
    ...dataOf(app),
    rpId,
    showShell: false,
    list: listView(app, "cast"),
    drafts: editorDrafts(app, "cast"),
    onView: address.onView,
    // The order matters. The size is checked before anything is sent, and the story is refreshed
    // after the upload, so the time the upload takes doesn't lie between the fresh reading and the
    // merge.
    async onSaveCharacter(member, { previous }) {
      // This counts characters, not bytes. Base64 needs 4 characters for 3 bytes, so 2,800,000
      // characters hold about 2,100,000 bytes.
      if (member.portrait.length > MAX_PICTURE_LENGTH) throw new Error("Choose a picture under 2 MB.");
      const portrait = model.isLocal ? member.portrait : await uploadPicture(rpId, member.id, member.portrait);
      await refreshBeforeSave(app);
      const result = await saveInStory(app, ["RP character", previous, member], (data) =>
        saveCastMember(data, { ...member, portrait }, previous),
      );
      // Read from the story again, since the merge may have kept changes that `member` doesn't
      // have.
      return {
        ...result,
        character: castIn(model.data, model.present).find((row) => row.identityId === member.identityId),
      };
    },
    async onRemoveCharacter(member) {
      // One person can have several rows. They are collected before the removal because their ids
      // are needed afterwards.
      const leaving = model.data.cast.filter((each) => identityOf(each) === member.identityId);
      if (leaving.length === 0) return false;
      const result = await changeStory(app, ["Cast removed", leaving], (data) => {
        removeCastMember(data, member);
        // Marks each removed row as not in the scene, within the same change as the removal.
        for (const { id } of leaving) model.putManualFact(`presence:${id}`, false);
      });
      return { message: `${isolateBidi(member.name || "Character")} has left this RP.`, ...result };
    },
    ...(!model.isLocal && {
      // Choosing, the studio and generated portraits are left out for a local story: spreading
      // `false` adds no callbacks.
      async onOpenChooseCharacters() {
        const backend = findPublished("RerozoraBackend");
        if (!backend) throw new Error("Your account isn’t connected. Reload the page to try again.");
        const chosen = await chooseRpCharacter(model, backend);
        if (!chosen) return undefined;
        // Without a row of this id, the message speaks of "Someone new" and nobody is selected.
        const member = model.data.cast.find(({ id }) => id === chosen.characterId);
        return {
          characters: castIn(model.data, model.present),
          selectedIdentityId: member && identityOf(member),
          message:
            chosen.outcome === "later"
              ? model.texts.later
              : `${member ? isolateBidi(member.name) : "Someone new"} has joined the cast.`,
        };
      },
      onOpenCharacterStudio(member: CastMember) {
        // The module has the member as shown, but the studio gets the stored row.
        const stored = model.data.cast.find((each) => identityOf(each) === member.identityId);
        if (stored) openCharacterStudio(model, stored);
      },
      onGeneratePortrait: ({ id }: CastMember) => generatePortrait(app, id),
    }),
    onAutofill: () => model.rebuild("cast"),
    onOpenWorldBible: () => navigate(bibleRoute("characters")),
    onOpenRelationships: () => navigate("relationships"),
    onOpenMemories: () => navigate("memories"),
    onOpenTimeline: () => navigate("timeline"),
    onNavigateSection: (title) => navigate(SECTIONS.get(title) ?? "bible"),
  });
  const show = (view: string) => module.updateData({ ...dataOf(app), ...address.shownAt(view) });
  // Applies the address that the screen was opened with, which the mounting above doesn't receive.
  show(shown);
  // Not awaited, so the screen doesn't wait for this change.
  void takeChosenCast(app);
  return { update: show, destroy: module.destroy };
};

const dataOf = ({ model }: RpChatApp) => ({ characters: castIn(model.data, model.present) });

/**
 * Adds the characters that the member has chosen for this story on the page of their characters. The choice is kept in
 * the tab until the story has them.
 */
async function takeChosenCast(app: RpChatApp): Promise<void> {
  const chosen = readJson(tabStore, CHOSEN_CAST_KEY, recordOf);
  // A choice made for another story stays in the tab for that story.
  if (chosen.rpId !== app.model.activeId) return;
  const ids = listOf(chosen.ids).map((id) => looseTextOf(id));
  // Ids are compared as text, because the library's can be numbers. The order of the choice is
  // kept.
  const characters = ids.flatMap((id) => libraryCharacters().filter((character) => String(character.id) === id));
  try {
    await changeStory(app, ["RP cast", null, characters], (data) => addFromLibrary(data, characters));
    // Only reached once the change has succeeded. After a failure the choice remains for the next
    // visit, and `addFromLibrary` skips whoever is already in the cast.
    tabStore.remove(CHOSEN_CAST_KEY);
  } catch (failure) {
    toast(app, reasonOf(failure, "The characters you chose could not be added yet."));
  }
}

const SECTIONS = new Map([
  ["Relationships", "relationships"],
  ["Locations", bibleRoute("locations")],
  ["Organizations", bibleRoute("groups_factions")],
  ["Groups", bibleRoute("groups_factions")],
  ["Summary", bibleRoute("overview")],
]);
