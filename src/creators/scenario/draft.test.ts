/*
 * Checks how the two stored records of a scenario act as one draft, and how that draft moves to
 * and from My Drafts. Each test starts with its own store in memory, changes it through the forms
 * or the desk, and then reads the joined scenario, the raw records or the saved titles. Several
 * results depend on two things: whether the records have the same id, and which `updatedAt` is
 * later.
 */
import { expect, it } from "vitest";
import { storePendingDraft } from "../../backend/pending-drafts";
import { memoryStore } from "../../kit/memory-store";
import {
  beginScenario,
  SCENARIOS_KEY,
  saveScenarioCopy,
  scenarioDesk,
  scenarioDraft,
  scenarioNow,
  separateScenarios,
} from "./draft";

const SIMPLE = "rerozora.scenario.simple.current.v1";
const WHOLE = "rerozora.scenario.advanced.current.v1";
/**
 * A dot in a name leads into a nested field: "carry.cast" is `cast` within `carry`.
 */
const changes = (...entered: [string, unknown][]) => new Map(entered);
const stored = (text: string | null): unknown => JSON.parse(text ?? "null");
/**
 * The simple record's text wins only if its `updatedAt` is strictly later. Without a pause, two
 * changes could get the same time, and the steps would win.
 */
const aMoment = () => new Promise((done) => setTimeout(done, 2));
/**
 * This isn't a mere reading: opening the desk first moves a second, different scenario out of the
 * current records.
 */
const savedTitles = (device: ReturnType<typeof memoryStore>) =>
  scenarioDesk(device)
    .savedDrafts()
    .map(({ draft }) => draft.title);

it("both forms edit the same scenario, and the latest text counts", async () => {
  const device = memoryStore();
  const [simple, steps] = [scenarioDraft(device, "simple"), scenarioDraft(device, "advanced")];
  simple.change(changes(["title", "Storm"], ["summary", "Old"], ["carry.cast", ["a"]]));
  steps.change(changes(["premise", "A sealed gate"], ["carry.opening", "Dusk"]));
  await aMoment();
  // The steps already have a record with an id, so this writes only the simple record. The steps
  // must still show "New" and "Night", because that record is now the later one.
  simple.change(changes(["summary", "New"], ["carry.opening", "Night"]));
  expect(steps.now()).toMatchObject({ premise: "A sealed gate", summary: "New", sceneSetup: { opening: "Night" } });
  steps.change(changes(["title", "The Storm"]));
  expect(stored(device.read(WHOLE))).toMatchObject({ description: "New", opening: "Night", cast: ["a"] });
  expect(stored(device.read(SIMPLE))).toMatchObject({ title: "The Storm", description: "New", cast: ["a"] });

  // A character that was removed from the cast in one form is gone in the other, too.
  await aMoment();
  simple.change(changes(["carry.cast", ["b"]]));
  // A change in the steps starts from the joined draft, so it must not bring back "a" from the
  // older record of the steps.
  steps.change(changes(["premise", "An open gate"]));
  expect(steps.now().profile).toMatchObject({ key_characters: [{ id: "b" }] });
});

it("reads a scenario that older versions of the app have stored in two forms", () => {
  const whole = { id: "s", summary: "Old", premise: "P", carry: { cast: ["a"], opening: "Old" }, updatedAt: "2026-01" };
  const simple = { id: "s", description: "New", opening: "", cast: [1], updatedAt: "2026-02" };
  const device = memoryStore({ [WHOLE]: JSON.stringify(whole), [SIMPLE]: JSON.stringify(simple) });
  // "2026-02" is later than "2026-01", so the simple text counts, even its empty opening. The
  // premise, which only the steps have, stays.
  expect(scenarioNow(device)).toMatchObject({ summary: "New", premise: "P", carry: { cast: ["1"], opening: "" } });
  // Times are compared as text: "2025" sorts before "2026-01", so the steps win now.
  device.write(SIMPLE, JSON.stringify({ ...simple, updatedAt: "2025" }));
  expect(scenarioNow(device)).toMatchObject({ summary: "Old", carry: { cast: ["a"] } });

  // Two scenarios: the page shows its own.
  device.write(SIMPLE, JSON.stringify({ ...simple, id: null, title: "Another" }));
  // A missing id counts as different from "s". The steps are shown, so the simple record goes to
  // My Drafts.
  separateScenarios(device, "advanced");
  expect([scenarioNow(device).summary, savedTitles(device)]).toEqual(["Old", ["Another"]]);
});

it("text from the simple form is shown even if neither form has an id yet", () => {
  const begun = { id: null, title: "Storm", updatedAt: "2026-01" };
  const device = memoryStore({ [SIMPLE]: JSON.stringify(begun), [WHOLE]: JSON.stringify({ ...begun, premise: "P" }) });
  // The change gives the scenario its first id. It has to be written to both records: with the id
  // in the simple one alone, the two would count as different scenarios.
  scenarioDraft(device, "simple").change(changes(["summary", "New"]));
  expect(scenarioNow(device)).toMatchObject({ summary: "New", premise: "P" });
});

it.each([
  ["its newest text", "s", ["New"]],
  ["both drafts from an older version of the app", "another", ["Old", "New"]],
])("when a visitor's scenario is open at sign-in, My Drafts has the member's own with %s", (_, id, titles) => {
  const device = memoryStore({ [SIMPLE]: '{"id":"v","title":"Visitor\'s"}' });
  // With the id "s" both pending records are one scenario, and the later text "New" is saved once.
  // With "another" they are two, and each becomes a draft. The visitor's own stays open and isn't
  // listed.
  storePendingDraft(device, SIMPLE, {
    [SIMPLE]: JSON.stringify({ id, title: "New", updatedAt: "2026-02" }),
    [WHOLE]: JSON.stringify({ id: "s", title: "Old", premise: "P", updatedAt: "2026-01" }),
  });
  separateScenarios(device, "simple");
  expect(savedTitles(device)).toEqual(titles);
});

it("a saved scenario opens with the text from the form that was saved last, and the current draft is kept", () => {
  const creatorDraft = {
    summary: "Steps",
    description: "Simple",
    carry: { cast: ["a"], opening: "Dusk" },
    premise: "P",
    updatedAt: "2026-02",
  };
  const row = {
    id: "s1",
    title: "Storm",
    image: "https://a.example/1.webp",
    creatorVersion: "unified-v1",
    creatorDraft,
  };
  const device = memoryStore();
  scenarioDraft(device, "simple").change(changes(["title", "Begun"]));
  const desk = scenarioDesk(device);
  desk.changePicture("https://a.example/begun.webp");

  expect(scenarioDesk(device).edit({ ...row, creatorMode: "advanced" })).toBe(true);
  expect(scenarioNow(device)).toMatchObject({ id: "s1", title: "Storm", summary: "Steps", premise: "P" });
  expect([desk.picture(), savedTitles(device)]).toEqual([row.image, ["Begun"]]);
  // The row holds both `summary` and `description` for the same text. The form it was saved with
  // decides which one counts.
  scenarioDesk(device).edit({ ...row, creatorMode: "simple" });
  expect(scenarioNow(device)).toMatchObject({ summary: "Simple", premise: "P" });

  const [begun] = desk.savedDrafts().filter(({ draft }) => draft.title === "Begun");
  expect(desk.open(begun?.draft ?? null, begun?.picture)).toBe(true);
  expect([scenarioNow(device).title, desk.picture()]).toEqual(["Begun", "https://a.example/begun.webp"]);
});

it("opens a scenario that was saved without a draft", () => {
  const device = memoryStore();
  scenarioDesk(device).edit({ id: 17, description: "A pier", opening: "Waves", selected: [2], tone: "Cozy" });
  expect(scenarioNow(device)).toMatchObject({ id: "17", summary: "A pier", carry: { cast: ["2"], opening: "Waves" } });
});

it("a saved scenario is found by its first id and by the account's", () => {
  const saved = { id: "s1", creatorVersion: "unified-v1", creatorDraft: { id: "begun" } };
  const { isSameCreation } = scenarioDesk(memoryStore({ [SCENARIOS_KEY]: JSON.stringify([saved]) }));
  expect(isSameCreation({ id: "begun" }, { id: "s1" })).toBe(true);
  expect(isSameCreation({ id: "begun" }, { id: "another" })).toBe(false);
  // Neither id belongs to a stored row. Finding no row for both must not make them the same.
  expect(isSameCreation({ id: "another" }, { id: "a third" })).toBe(false);
});

it("a new scenario begins empty if the last one is saved, otherwise that one stays open", () => {
  const device = memoryStore();
  const draft = scenarioDraft(device, "advanced");
  draft.change(changes(["title", "Storm"]));
  // This copy doesn't set the `saved` note, so `beginScenario` keeps the draft open. The desk's
  // `saveCopy` below does set it, and the next scenario begins empty.
  saveScenarioCopy(device);
  beginScenario(device);
  expect(scenarioNow(device).title).toBe("Storm");
  scenarioDesk(device).saveCopy();
  beginScenario(device);
  expect([scenarioNow(device).title, savedTitles(device)]).toEqual(["", ["Storm"]]);
});

it("nothing opens if the device has no room to keep the current draft", () => {
  const device = memoryStore({}, 2300);
  scenarioDraft(device, "simple").change(changes(["title", "Storm"], ["summary", "x".repeat(500)]));
  const before = device.all();
  expect(scenarioDesk(device).edit({ id: "b", title: "Long", description: "y".repeat(900) })).toBe(false);
  // Comparing the whole store also catches a copy that was written before the room ran out.
  expect(device.all()).toEqual(before);
});
