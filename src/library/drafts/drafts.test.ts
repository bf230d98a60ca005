/*
 * Runs the drafts list, the opening of drafts and the creators' desks against stores in memory,
 * and checks mainly what is stored afterwards. Each test builds its own store, so none depends on
 * another. Drafts are looked up by the title that the list shows, then renamed, saved or opened,
 * and the stored JSON or the current draft is compared. Two tests limit the size of the store to
 * show that a failed change leaves everything as it was.
 */
import { expect, it } from "vitest";
import { storePendingDraft } from "../../backend/pending-drafts";
import { chosenCast } from "../../creators/cast/chosen-cast";
import { characterDesk, characterDraft, characterNow } from "../../creators/character/draft";
import { scenarioDesk, scenarioDraft, scenarioNow } from "../../creators/scenario/draft";
import { memoryStore } from "../../kit/memory-store";
import { recordOf } from "../../kit/read";
import { listAllDrafts, openCreatorDraft, saveCreatorDrafts } from "./creator-drafts";
import { DRAFT_KEYS, draftEntries, draftsToShow, elapsed, renameDraft, saveCharacterDraft } from "./draft-entries";
import { newScenario, openScenario } from "./open-scenario";

/**
 * A fixed noon makes the samples' ages exact. The functions for opening drafts take no time and
 * use the real clock.
 */
const NOW = new Date("2026-03-01T12:00:00Z");
/**
 * Finds the first entry with the title as shown, so fallback titles work too. It throws because a
 * missing draft should fail here by name, not later as an undefined entry.
 */
const titled = (device: Parameters<typeof draftEntries>[0], title: string) => {
  const entry = draftEntries(device, NOW).find((each) => each.title === title);
  if (!entry) throw new Error(`no draft "${title}"`);
  return entry;
};
/**
 * A key that was never written reads as null instead of failing in the parser.
 */
const stored = (device: ReturnType<typeof memoryStore>, key: string): unknown => JSON.parse(device.read(key) ?? "null");

it("lists the samples until they are changed, and changes only the given draft", () => {
  // The ids 7 and "7" differ only in type. Rows are compared strictly, so renaming the first must
  // leave the second alone.
  const device = memoryStore({
    "rerozora-scenarios": '[{"id":7,"description":"A long beginning","kept":1},{"id":"7"}]',
  });
  const listed = draftEntries(device, NOW);
  // The first row has no title and borrows the start of its description. The second has neither,
  // so it gets the general name. Scenarios are listed before the samples.
  expect(listed.map(({ title }) => title).slice(0, 3)).toEqual([
    "A long beginning",
    "Untitled Scenario",
    "Seaside Festival (Draft)",
  ]);
  expect(elapsed(listed[2]?.updated ?? "", NOW)).toBe("2 hours ago");
  // The search ignores case and also looks at descriptions: only Osric, the "Stoic Knight",
  // matches.
  expect(draftsToShow(listed, "character", "KNIGHT")).toHaveLength(1);

  renameDraft(device, titled(device, "A long beginning"), "Storm", NOW);
  expect(stored(device, "rerozora-scenarios")).toEqual([
    { id: 7, description: "A long beginning", kept: 1, title: "Storm" },
    { id: "7" },
  ]);
  renameDraft(device, titled(device, "Seaside Festival (Draft)"), "Pier", NOW);
  // Changing one sample stores all five; otherwise the other four would vanish from the list.
  expect(stored(device, "rerozora-demo-drafts")).toHaveLength(5);

  const wren = { source: "characters", id: 9, row: { id: 9, type: "character" } } as const;
  // Two tabs have the same draft open.
  for (const written of [{ title: "Wren" }, { description: "Ferryman" }, { title: "Wren Hale" }]) {
    // Each save starts from the stored row, not from the outdated one passed in. So the third
    // save, which has only a title, keeps the description from the second.
    saveCharacterDraft(device, wren, written, NOW);
  }
  expect(stored(device, "rerozora-character-drafts")).toMatchObject([
    { id: 9, title: "Wren Hale", description: "Ferryman" },
  ]);
});

// Hours are rounded down and never negative: 30 minutes gives 0, a future time is raised to 0, 61
// minutes gives 1, and 72 hours becomes 3 days. An empty time can't be parsed and gives no words.
it.each([
  ["2026-03-01T11:30:00Z", "just now"],
  ["2027-01-01T00:00:00Z", "just now"],
  ["2026-03-01T10:59:00Z", "1 hour ago"],
  ["2026-02-26T12:00:00Z", "3 days ago"],
  ["", ""],
])("%s was %s", (updated, words) => expect(elapsed(updated, NOW)).toBe(words));

it("opens a scenario with those of its cast who still exist, and keeps what was being written", () => {
  // The banquet's cast is 1 and 2, but the library has 1 and the text "2". Only 1 counts as
  // existing, and `recent` must survive the change.
  const device = memoryStore({
    "rerozora-draft": '{"characters":[{"id":1},{"id":"2"}],"selected":[],"recent":[5]}',
    "rerozora-scenario-current": '{"description":"Half a sentence","mode":"advanced"}',
  });
  expect(openScenario(device, titled(device, "Royal Banquet – Tensions"))).toEqual({
    page: "scenario",
    route: "create/simple",
  });
  expect(stored(device, "rerozora-draft")).toMatchObject({ selected: [1], recent: [5] });
  // The sample has no setting, so the empty one comes from the defaults.
  expect(stored(device, "rerozora-scenario-current")).toMatchObject({ title: "Royal Banquet – Tensions", setting: "" });
  expect(stored(device, "rerozora-scenario-current")).not.toHaveProperty("id");
  // The sample that the member has only opened doesn't become a draft of theirs.
  newScenario(device);
  // This text was filed when the banquet was opened, before the sample took its place as the
  // current scenario.
  expect(stored(device, "rerozora-scenarios")).toMatchObject([{ description: "Half a sentence", status: "draft" }]);
  // The mode was filed together with the text, so the draft returns to the advanced form.
  expect(openScenario(device, titled(device, "Half a sentence"))?.route).toBe("create/advanced");
});

it("opens an example with its own cast if the member has no characters yet", () => {
  const device = memoryStore();
  openScenario(device, titled(device, "Royal Banquet – Tensions"));
  // The store is empty, so the samples have to become the library before 1 and 2 can be selected
  // in it.
  expect(chosenCast(device).selected).toEqual([1, 2]);
});

it("opens the scenario that is being written with its newest text and title", () => {
  const device = memoryStore({
    "rerozora-scenarios":
      '[{"id":1,"title":"Storm","description":"Rain."},{"id":2,"title":"Pier","description":"Sun."}]',
  });
  openScenario(device, titled(device, "Storm"));
  // Stands for typing: only the current scenario gets the new text, while the row in the list
  // still says "Rain."
  device.write(
    "rerozora-scenario-current",
    JSON.stringify({ ...recordOf(stored(device, "rerozora-scenario-current")), description: "Rain, and hail." }),
  );
  // Has to change the title in both places. Opening the draft lays the current fields over the
  // row, so an old title there would come back.
  renameDraft(device, titled(device, "Storm"), "Gale", NOW);
  openScenario(device, titled(device, "Gale"));
  const newest = { id: 1, title: "Gale", description: "Rain, and hail." };
  expect(stored(device, "rerozora-scenario-current")).toMatchObject(newest);
  openScenario(device, titled(device, "Pier"));
  // There are still two rows in the same order, because the newer text went into the row with id 1
  // instead of a new one.
  expect(stored(device, "rerozora-scenarios")).toMatchObject([newest, { id: 2, description: "Sun." }]);
});

it("opens a scenario in the form in which the creator has saved it", () => {
  // `creatorVersion` sends the row to the creator's desk, and `creatorMode` chooses the first page
  // there. The inner draft is empty, so the expected id is that of the row.
  const row = { id: "s1", title: "Storm", creatorVersion: "unified-v1", creatorMode: "advanced", creatorDraft: {} };
  const device = memoryStore({ "rerozora-scenarios": JSON.stringify([row]) });
  expect(openScenario(device, titled(device, "Storm"))).toEqual({ page: "creators/scenario/identity" });
  expect(scenarioNow(device).id).toBe("s1");
});

it("opens nothing when the device is full", () => {
  // A limit of 60 holds the current text, but not a second copy with an id and a status. Filing
  // fails, and the current scenario must not be replaced after that.
  const device = memoryStore({ "rerozora-scenario-current": '{"description":"Mine"}' }, 60);
  const before = device.all();
  expect(newScenario(device)).toBeNull();
  expect(device.all()).toEqual(before);
});

it("lists the member's draft from before a visitor wrote another one", () => {
  const device = memoryStore();
  for (const [key, title] of [
    ["rerozora.preview.character.current.v1", "Mira"],
    ["rerozora.scenario.simple.current.v1", "Storm"],
  ] as const) {
    storePendingDraft(device, key, { [key]: JSON.stringify({ id: title, title }) });
  }
  saveCreatorDrafts(device);
  const titles = listAllDrafts(device).map(({ title }) => title);
  // Other titles may stand beside these two, in any order.
  expect(titles).toEqual(expect.arrayContaining(["Mira", "Storm"]));
});

it("lists drafts that were begun in a creator, and opens them there with their newest text", () => {
  const device = memoryStore();
  const character = characterDraft(device, "simple");
  const describe = (text: string) => character.change(new Map([["description", text]]));
  character.change(new Map([["title", "Mira"]]));
  describe("A keeper.");
  scenarioDraft(device, "advanced").change(new Map([["title", "Storm at the pier"]]));
  saveCreatorDrafts(device);
  // Written after the first save, so the second save has to bring the listed draft up to date.
  describe("A keeper of lamps.");
  saveCreatorDrafts(device);
  expect(openCreatorDraft(device, titled(device, "Mira"))).toEqual({ page: "creators/character/simple" });
  expect(characterNow(device).description).toBe("A keeper of lamps.");
  expect(openCreatorDraft(device, titled(device, "Storm at the pier"))?.page).toBe("creators/scenario/identity");

  // Clears the desk, so that Bruno begins as a new draft and doesn't overwrite Mira.
  characterDesk(device).open(null);
  characterDraft(device, "advanced").change(new Map([["title", "Bruno"]]));
  // Bruno was never saved explicitly. Opening Mira has to keep him, or the last lookup would
  // throw.
  openCreatorDraft(device, titled(device, "Mira"));
  expect(characterNow(device).description).toBe("A keeper of lamps.");
  expect(openCreatorDraft(device, titled(device, "Bruno"))).toEqual({ page: "creators/character/identity" });
});

it.each([
  ["character", "rerozora.preview.character.current.v1", "rerozora.preview.character.advanced.v1", characterDesk],
  ["scenario", "rerozora.scenario.simple.current.v1", "rerozora.scenario.advanced.current.v1", scenarioDesk],
] as const)("keeps both current drafts that an older version of the app has left: %s", (_, simple, steps, desk) => {
  const device = memoryStore({
    [simple]: '{"id":"a","title":"Anna","updated":"2026-05-01"}',
    [steps]: '{"id":"b","title":"Berta","updated":"2026-05-02","fields":{},"premise":"Fog."}',
  });
  saveCreatorDrafts(device);
  // With the desk emptied, neither title can come from a draft that is still current.
  desk(device).open(null);
  const titles = listAllDrafts(device).map(({ title }) => title);
  expect(titles).toEqual(expect.arrayContaining(["Anna", "Berta"]));
});

it.each([
  ["character", "rerozora.preview.character.current.v1", "rerozora.preview.character.advanced.v1", characterDraft],
  ["scenario", "rerozora.scenario.simple.current.v1", "rerozora.scenario.advanced.current.v1", scenarioDraft],
] as const)("writes over neither of them if the device has no room to separate them: %s", (_, simple, steps, draft) => {
  const description = "A keeper of lamps. ".repeat(500);
  const before = {
    [simple]: JSON.stringify({ id: "a", title: "Anna", description, updated: "2026-05-01" }),
    [steps]: '{"id":"b","title":"Berta","updated":"2026-05-02","fields":{},"premise":"Fog."}',
  };
  // Leaves room for 5000 more, while Anna's description alone takes 19 × 500 = 9500. A second copy
  // of her draft can't fit.
  const device = memoryStore(before, Object.values(before).join("").length + 5000);
  expect(draft(device, "advanced").change(new Map([["title", "Berta Vane"]]))).toBe(false);
  // Compares the whole store, so a half-finished move would fail as well.
  expect(device.all()).toEqual(before);
});

it("shows no time for a draft that was stored without one", () => {
  const device = memoryStore({ "rerozora.scenario.simple.current.v1": '{"id":null,"title":"Anna","updatedAt":null}' });
  // Saving must not stamp the draft with the present time.
  saveCreatorDrafts(device);
  expect(titled(device, "Anna").updated).toBe("");
});

it("opens the chosen one of two drafts with the same number from different devices", () => {
  const device = memoryStore({ [DRAFT_KEYS.sheets]: '[{"id":"7","title":"Ann","updated":"2026-01"}]' });
  // Tom has the same id and a newer time, so neither of these may decide which draft is opened.
  characterDesk(device).open({ id: "7", title: "Tom", updated: "2026-02" });
  openCreatorDraft(device, titled(device, "Ann"));
  expect(characterNow(device).title).toBe("Ann");
});

it("lists a saved scenario and opens it with the newer picture that only this device has", () => {
  // `localPicture` is the last part of the key under which the picture is stored below. The row's
  // own `image` is empty, so the picture can only come from there.
  const creatorDraft = { id: "begun", title: "Storm", updatedAt: "2026-02", localPicture: "newer" };
  const row = { id: "s1", title: "Storm", creatorVersion: "unified-v1", image: "", creatorDraft };
  const device = memoryStore({
    "rerozora-scenarios": JSON.stringify([row]),
    "rerozora.creator.picture.scenario.newer": "data:image/png;base64,AAAA",
  });
  const [storm] = listAllDrafts(device).filter(({ title }) => title === "Storm");
  // If the scenario isn't listed, `storm` is undefined and this fails too.
  expect(storm && openScenario(device, storm)).toBeTruthy();
  expect(scenarioDesk(device).picture()).toBe("data:image/png;base64,AAAA");
});
