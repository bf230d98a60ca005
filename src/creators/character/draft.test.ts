/*
 * Checks how drafts of characters move between the open pages, My Drafts, drafts that wait for
 * their member, and visits to a story's character. Most tests follow one pattern: fill a memory
 * store, open or leave a draft, then compare what is open with what was put aside. The shared
 * concern is that no words or pictures get lost when one draft makes way for another. Some stores
 * have a size limit, to show what happens when a write doesn't fit.
 */
import { expect, it } from "vitest";
import { historyOf } from "../../backend/cloud-sync/versions";
import { storePendingDraft } from "../../backend/pending-drafts";
import { CHARACTER_DRAFT_KEYS } from "../../backend/transport/account-keys";
import { endStudioVisit, STUDIO_KEY } from "../../backend/transport/studio-visit";
import { memoryStore } from "../../kit/memory-store";
import { recordOf, recordsOf } from "../../kit/read";
import { changeJson } from "../../kit/storage";
import {
  beginCharacter,
  characterDesk,
  characterDraft,
  characterNow,
  SAVED_CHARACTERS_KEY,
  separateCharacters,
} from "./draft";
import { savePendingCharacters } from "./pending";
import { openStoryCharacter } from "./studio";

const PICTURE = `data:image/png;base64,${"A".repeat(500)}`;
/**
 * Maps the path of a field to its new value. A path such as fields.lore.species ends up nested, as
 * species within lore within fields.
 */
const words = (...entered: [string, unknown][]) => new Map(entered);
const named = (title: string) => words(["title", title]);

/** Two characters with sheets: Mira is in My Drafts, Bruno is open. */
function withTwo(limit?: number) {
  const device = memoryStore({}, limit);
  const draft = characterDraft(device, "advanced");
  const desk = characterDesk(device);
  draft.change(words(["title", "Mira"], ["fields.lore.species", "elf"]));
  desk.changePicture(PICTURE);
  // Opening Bruno is what moves Mira to My Drafts; no copy is saved by hand. The check stops a
  // test whose limit is too small even for this.
  expect(desk.open({ id: "b", title: "Bruno" })).toBe(true);
  return { device, draft, desk };
}
/**
 * Counts the records that contain the picture, not how often it occurs in one of them.
 */
const pictures = (device: ReturnType<typeof memoryStore>) =>
  Object.values(device.all()).filter((text) => text.includes(PICTURE));

it("the simple page and the steps edit the same character, and the latest name counts", async () => {
  const device = memoryStore();
  const [simple, steps] = [characterDraft(device, "simple"), characterDraft(device, "advanced")];
  simple.change(named("Mira"));
  steps.change(words(["fields.lore.species", "elf"]));
  // Puts some time between the two edits, so that the later name can be told by its time.
  await new Promise((done) => setTimeout(done, 2));
  simple.change(named("Mira Vane"));
  expect(steps.now()).toMatchObject({ title: "Mira Vane", fields: { lore: { species: "elf" } } });
  steps.change(words(["fields.lore.powers", "tides"]));
  expect(simple.now()).toMatchObject({ title: "Mira Vane", fields: { lore: { species: "elf", powers: "tides" } } });
});

it("opening another draft keeps the current one in My Drafts, and its picture is stored only once", () => {
  const { device, draft, desk } = withTwo();
  expect(pictures(device)).toHaveLength(1);
  expect(desk.picture()).toBe("");
  const [mira] = desk.savedDrafts();
  expect(mira).toMatchObject({ draft: { title: "Mira", fields: { lore: { species: "elf" } } }, picture: PICTURE });

  draft.change(named("Bruno Hale"));
  // The picture now belongs to the open draft and to the saved copy, and still only one record may
  // hold it.
  desk.open(mira?.draft ?? null, mira?.picture);
  expect([characterNow(device).title, desk.picture(), pictures(device).length]).toEqual(["Mira", PICTURE, 1]);
  // Mira's copy stays in the list while it is open, behind Bruno, who was put aside last.
  expect(desk.savedDrafts().map((each) => each.draft.title)).toEqual(["Bruno Hale", "Mira"]);

  // The saved copy keeps its picture.
  desk.changePicture("");
  expect(desk.savedDrafts()[1]?.picture).toBe(PICTURE);
});

it("no other draft opens if the device has no room to keep the current one", () => {
  const { device, draft, desk } = withTwo(1400);
  draft.change(words(["description", "x".repeat(200)]));
  const before = device.all();
  // The added BB makes a picture that isn't stored yet. It has 524 characters and the stored one
  // 522, which leaves 354 of 1400 for all the rest. The refusal must also leave no half of the
  // change in the store.
  expect(desk.open({ id: "c", title: "Carla" }, `${PICTURE}BB`)).toBe(false);
  expect(device.all()).toEqual(before);
});

it("opening an older copy of the current draft keeps the newer one in My Drafts", () => {
  const device = memoryStore();
  const [draft, desk] = [characterDraft(device, "simple"), characterDesk(device)];
  const resume = () => desk.open(desk.savedDrafts()[0]?.draft ?? null, desk.savedDrafts()[0]?.picture);
  const savedTexts = () => desk.savedDrafts().map((each) => each.draft.description);
  draft.change(words(["title", "Mira"], ["description", "A keeper."]));
  desk.changePicture(PICTURE);
  desk.saveCopy();
  resume();
  // The open draft equals its copy, so opening the copy adds no second entry.
  expect(savedTexts()).toEqual(["A keeper."]);
  draft.change(words(["description", "A keeper, and all that came later."]));
  // Opens the copy with the short text while the long one is open for the same character. The long
  // one has to be put aside first, or it would be lost.
  resume();
  draft.change(named("Mira Vane"));
  desk.saveCopy();
  // Saving the renamed draft leaves two entries, not three, and the next check finds the picture
  // with both.
  expect(savedTexts()).toEqual(["A keeper, and all that came later.", "A keeper."]);
  expect(desk.savedDrafts().map(({ picture }) => picture)).toEqual([PICTURE, PICTURE]);
});

it("unsaved changes are opened again, even if another device has saved the character since", () => {
  const row = (description: string, updated: string) => ({
    ...{ id: "server", creatorVersion: "unified-v1", image: "" },
    creatorDraft: { id: "d", title: "Odo", description, updated },
  });
  const device = memoryStore();
  characterDesk(device).edit(row("A clerk.", "2020"));
  characterDraft(device, "simple").change(words(["description", "A clerk who left."]));
  const elsewhere = row("A clerk who stayed.", "2021");
  device.write("rerozora-draft", JSON.stringify({ characters: [elsewhere] }));
  // The row from elsewhere has the same id and a later time than the first one. The open draft has
  // unsaved words, so edit keeps it open and catchUp only reports the difference.
  characterDesk(device).edit(elsewhere);
  expect(characterDesk(device).catchUp()).toBe("differs");
  expect(characterNow(device)).toMatchObject({ id: "server", description: "A clerk who left." });

  // The same after another draft was opened.
  characterDesk(device).open(null);
  // The unsaved draft is no longer open, so edit has to find it where open(null) put it and prefer
  // it to the row.
  characterDesk(device).edit(elsewhere);
  expect(characterNow(device)).toMatchObject({ id: "server", description: "A clerk who left." });
});

it("a new character begins with empty pages once the last one is saved", () => {
  const device = memoryStore();
  const draft = characterDraft(device, "simple");
  draft.change(named("Mira"));
  // Mira has no saved copy yet, so beginning anew leaves that draft open.
  beginCharacter(device);
  expect(characterNow(device).title).toBe("Mira");
  characterDesk(device).saveCopy();
  beginCharacter(device);
  expect(characterNow(device)).toEqual({});

  const row = { id: "server", creatorVersion: "unified-v1", creatorDraft: { id: "d", title: "Odo" }, image: "" };
  device.write("rerozora-draft", JSON.stringify({ characters: [row] }));
  // The id d is also that of the stored row's draft. Unlike Mira, who existed only as a draft, Odo
  // is put aside with the unsaved name as soon as the next character begins.
  characterDesk(device).open({ id: "d", title: "Odo" });
  draft.change(named("Odo the Old"));
  beginCharacter(device);
  expect(characterNow(device)).toEqual({});
  expect(
    characterDesk(device)
      .savedDrafts()
      .map((each) => each.draft.title),
  ).toEqual(["Odo the Old", "Mira"]);
});

it("two different characters in the two records become two drafts, even while they wait for their member", () => {
  const two = {
    "rerozora.preview.character.current.v1": '{"id":"a","title":"Mira"}',
    "rerozora.preview.character.advanced.v1": '{"id":"b","title":"Bruno","fields":{}}',
  };
  const [device, later] = [memoryStore(two), memoryStore()];
  // The second argument names the record that stays open. The character in the other one goes to
  // My Drafts.
  expect(separateCharacters(device, "simple")).toBe(true);
  expect([characterNow(device).title, characterDesk(device).savedDrafts()[0]?.draft.title]).toEqual(["Mira", "Bruno"]);
  // Both records are handed over as one pending draft, and saving it has to make two drafts here
  // as well.
  storePendingDraft(later, "rerozora.preview.character.current.v1", two);
  savePendingCharacters(later);
  expect(characterDesk(later).savedDrafts()).toHaveLength(2);
});

it("opening a story's character leaves every draft with the same picture its own", () => {
  const { device, desk } = withTwo();
  // Bruno gets the same picture as Mira, while the story's character has none. Leaving the story
  // must take it from neither.
  desk.changePicture(PICTURE);
  const tab = memoryStore();
  openStoryCharacter(device, tab, {
    rpId: "r",
    chatId: "main",
    characterId: "c1",
    draft: { title: "Vesk" },
    picture: "",
  });
  endStudioVisit(device, tab, "");
  const faces = desk.savedDrafts().map(({ draft, picture }) => [draft.title, picture]);
  expect([desk.picture(), faces]).toEqual([PICTURE, expect.arrayContaining([["Mira", PICTURE]])]);
});

it("a draft that was open before a story's character never replaces another device's newer version", () => {
  const [device, tab] = [memoryStore(), memoryStore()];
  const draft = characterDraft(device, "simple");
  draft.change(words(["title", "Mira"]));
  openStoryCharacter(device, tab, {
    ...{ rpId: "r", chatId: "main", characterId: "c1", picture: "" },
    draft: { title: "Vesk" },
  });
  const elsewhere = { description: "Of lamps.", updated: new Date().toISOString() };
  // Plays the other device: the copy that opening the story's character left in My Drafts gets
  // newer words, along with the history of the version they replace.
  changeJson(device, SAVED_CHARACTERS_KEY, recordsOf, (aside) =>
    aside.map((copy) => ({ ...copy, ...elsewhere, over: historyOf(copy) })),
  );
  endStudioVisit(device, tab, "");
  for (const text of ["A", "A keeper."]) draft.change(words(["description", text]));
  characterDesk(device).saveCopy();
  const texts = characterDesk(device)
    .savedDrafts()
    .map((each) => each.draft.description);
  // Sorted, since the order isn't the point. Two texts mean that the second edit went into the
  // same draft as the first, and that neither replaced the words from the other device.
  expect(texts.sort()).toEqual(["A keeper.", "Of lamps."]);
});

it("changes to a story's character stay open if the device has no room to keep them beside the draft from before", () => {
  const tab = memoryStore();
  const before = memoryStore();
  characterDraft(before, "simple").change(words(["title", "Mira"], ["description", "Of lamps. ".repeat(200)]));
  openStoryCharacter(before, tab, {
    ...{ rpId: "r", chatId: "main", characterId: "c1", picture: "" },
    draft: { id: "c1", title: "Vesk" },
  });
  characterDraft(before, "simple").change(words(["description", "Bold."]));
  // The limit is exactly what the keys and values take up now. Mira's description alone has 2000
  // characters, 10 times 200, so there is no room to store it a second time.
  const device = memoryStore(before.all(), Object.entries(before.all()).flat().join("").length);
  endStudioVisit(device, tab, "");
  expect(characterNow(device)).toMatchObject({ title: "Vesk", description: "Bold." });
  expect(characterDesk(device).savedDrafts()).toMatchObject([{ draft: { title: "Mira" } }]);
});

it("a pending draft is in My Drafts with its picture, even if the device has no room to store the picture twice", () => {
  const before = memoryStore();
  const [simple, , picture] = CHARACTER_DRAFT_KEYS;
  const large = `${PICTURE}${"A".repeat(10_000)}`;
  storePendingDraft(before, simple, {
    [simple]: '{"id":"c1","title":"Vesk","updated":"2027-01-01"}',
    [picture]: large,
  });
  // The picture has 10,522 characters: the 522 of PICTURE and 10,000 more. One fits into 15,000,
  // but two would need 21,044, so it can't be stored in both places even for a moment.
  const device = memoryStore(before.all(), 15_000);
  savePendingCharacters(device);
  expect(characterDesk(device).savedDrafts()).toMatchObject([{ draft: { title: "Vesk" }, picture: large }]);
  expect(device.keys().join()).not.toContain("waiting-draft");
});

it("after leaving a story's character, the draft from before is open again, but never for another member", () => {
  const [device, tab] = [memoryStore(), memoryStore()];
  characterDraft(device, "advanced").change(words(["title", "Mira"], ["fields.lore.species", "elf"]));
  characterDesk(device).changePicture(PICTURE);
  const visit = { rpId: "r", chatId: "main", characterId: "c1", draft: { id: "c1", title: "Vesk" }, picture: "" };
  expect(openStoryCharacter(device, tab, visit)).toBe(true);
  expect(characterNow(device).title).toBe("Vesk");
  // Copies from the middle of the visit, so that the same visit can end once for its own member
  // and once for another.
  const [elsewhere, later] = [memoryStore(device.all()), memoryStore(tab.all())];
  endStudioVisit(device, tab, "");
  expect([characterNow(device), pictures(device).length]).toMatchObject([{ title: "Mira", fields: {} }, 1]);
  endStudioVisit(elsewhere, later, "somebody else");
  expect(characterNow(elsewhere).title).toBe("Vesk");

  // What was written into the story's character and not saved there is found among the drafts, with its latest words.
  openStoryCharacter(device, tab, { ...visit, draft: { ...visit.draft, fields: { lore: { species: "orc" } } } });
  characterDraft(device, "simple").change(words(["description", "Bold."]));
  endStudioVisit(device, tab, "");
  savePendingCharacters(device);
  // The newest draft is the story's character with the words written last. The empty fields ask
  // only that there is a sheet.
  expect(characterDesk(device).savedDrafts()[0]?.draft).toMatchObject({
    title: "Vesk",
    description: "Bold.",
    fields: {},
  });

  // What the story has by now is no draft any more.
  openStoryCharacter(device, tab, { ...visit, draft: { ...visit.draft, title: "Odo", fields: {} } });
  characterDraft(device, "simple").change(words(["description", "Kind."]));
  const opened = { draft: characterNow(device), picture: "" };
  // Makes the tab's record say that the visit began with the present words. Nothing counts as
  // unsaved then, so ending the visit leaves no draft behind.
  changeJson(tab, STUDIO_KEY, recordOf, (saved) => ({ ...saved, opened }));
  endStudioVisit(device, tab, "");
  savePendingCharacters(device);
  expect(JSON.stringify(characterDesk(device).savedDrafts())).not.toContain("Odo");

  // The tab with the story's character was closed. The next new character replaces it, and it can be opened from My
  // Drafts as the member's own.
  openStoryCharacter(device, memoryStore(), visit);
  expect([beginCharacter(device), characterNow(device)]).toEqual([true, {}]);
  characterDesk(device).open(characterDesk(device).savedDrafts()[0]?.draft ?? null);
  expect(characterNow(device)).toMatchObject({ title: "Vesk" });
  // Opened from My Drafts, the character has no tie to the story any more.
  expect(characterNow(device).story).toBeUndefined();

  // Opening another draft also leaves the story's character.
  openStoryCharacter(device, tab, visit);
  characterDesk(device).open({ id: "b", title: "Bruno" });
  // The visit ends after another draft was opened, so it mustn't put anything in Bruno's place.
  endStudioVisit(device, tab, "");
  expect(characterNow(device).title).toBe("Bruno");
});
