/*
 * Checks that corrections, threads, events and bookmarks are written to the right places in a
 * story, and that `sceneIn` then shows them. Each test builds a story from a stored scene, changes
 * it with one of the record functions, and looks at the shown scene, the stored data or both.
 * Several scenes use older or looser forms, such as a thread that is only a text, to check that
 * these are read correctly too.
 */
import { expect, test } from "vitest";
import { recordsOf } from "../../kit/read";
import { turnsOf } from "../model/sample-turns";
import type { RpData } from "../model/story-data";
import { readStory } from "../model/story-state";
import type { RpTurnBundle } from "../model/types";
import { FIELD_KEYS } from "../modules/scene-manager/fields";
import type { SceneHistoryEntry } from "../modules/scene-manager/records";
import { addSceneEvent, bookmarkScene, correctScene, saveThread, sceneIn } from "./scene-records";

const rpId = "6f1c2f8e-8a52-4c1e-9a6e-0d3f5f1a7b11";
/**
 * The reader's result is completed with the empty lists and drafts that `RpData` also needs.
 */
const story = (scene = {}): RpData => ({
  ...readStory({ conversation: { persona_id: "p", persona_name: "Robin" }, state: { scene } }),
  commands: [],
  draft: "",
  formDrafts: {},
  suggestions: [],
});
const shown = (data: RpData) => sceneIn(data, { rpId, isPresent: () => undefined });

test("a corrected time leaves the date as it is, and is marked as the member's", () => {
  const data = story({ date: { era: "Spring 1023" }, story_time: "Dusk" });
  expect(shown(data)).toMatchObject({ storyDate: "Spring 1023", storyTime: "Dusk" });
  // The 3 is the number of committed turns. It is stored as `manualAfterTurns` beside the phase,
  // which records when the member set the time.
  correctScene(data, { changes: { storyTime: "Midnight", clockAccuracy: "exact" }, locks: { storyTime: true } }, 3);
  expect(shown(data)).toMatchObject({ storyTime: "Midnight", clockAccuracy: "exact", locks: { storyTime: true } });
  expect(data.date).toMatchObject({ phase: "Midnight", manualPhase: true, manualAfterTurns: 3, era: "Spring 1023" });
  expect(() => correctScene(data, { changes: { status: "ended", mood: "grim" } }, 0)).toThrow(
    "Unsupported scene field.",
  );
});

test("a time that was stored together with its date shows the date only once", () => {
  // The time repeats the era in front of the dot, so the shown time has to be cut down to "Dusk".
  const data = story({ date: { era: "Spring 1023" }, story_time: "Spring 1023 · Dusk" });
  expect(shown(data)).toMatchObject({ storyDate: "Spring 1023", storyTime: "Dusk" });
});

test.each([
  ["May 22, 2024", { mode: "Set a date", era: "2024-05-22" }, "May 22, 2024 · Dawn"],
  ["2024-05-22", { mode: "Set a date", era: "2024-05-22" }, "May 22, 2024 · Dawn"],
  [
    "14 Moonfall · Silver Era",
    { mode: "Custom calendar", era: "14 Moonfall · Silver Era" },
    "14 Moonfall · Silver Era · Dawn",
  ],
  ["", { mode: "Unknown" }, "Dawn"],
])("a date corrected to %j becomes the story's date, and is noted in its timeline", (storyDate, date, now) => {
  // The time stays "Dawn" throughout, so the timeline note comes from the date alone. Both
  // spellings of May 22 are stored as 2024-05-22, a text that is no such date becomes a custom
  // calendar, and an empty one makes the date unknown.
  const data = story({ date: { mode: "Set a date", era: "2024-05-01" }, story_time: "Dawn" });
  correctScene(data, { changes: { storyDate, storyTime: "Dawn" } }, 1);
  expect(data.date).toMatchObject({ ...date, phase: "Dawn" });
  // Leaves out an empty date, so that the last case gives "Dawn" without a dot in front.
  expect([shown(data).storyDate, "Dawn"].filter(Boolean).join(" · ")).toBe(now);
  expect(data.timeline).toMatchObject([{ text: `May 1, 2024 · Dawn → ${now}` }]);
});

test.each(FIELD_KEYS)("a corrected %s is shown where it was corrected, and nowhere else", (field) => {
  const data = story();
  // A function, because the fields are read once before the correction and again after it.
  // Comparing all of them reveals a correction that also shows up in another field.
  const fields = () => Object.fromEntries(FIELD_KEYS.map((key) => [key, shown(data)[key]]));
  const before = fields();
  correctScene(data, { changes: { [field]: "Changed" } }, 0);
  expect(fields()).toEqual({ ...before, [field]: "Changed" });
});

test("a renamed thread keeps everything that is known of it", () => {
  // The plain text "abc" has to get an id and default values. `mine` is a field that the editor
  // doesn't know, and it must outlast the renaming.
  const data = story({ threads: ["abc", { id: "t2", title: "The debt", status: "resolved", locked: true, mine: 1 }] });
  expect(shown(data).threads).toMatchObject([
    { id: "thread-7aigaz", title: "abc", status: "open", kind: "other" },
    { id: "t2", status: "resolved", locked: true },
  ]);
  const thread = {
    id: "t2",
    title: "The old debt",
    status: "open",
    kind: "promise",
    locked: true,
    evidence: "",
  } as const;
  saveThread(data, thread);
  // Threads are stored twice: as lines of one text, and as records in `sceneThreads`. A renaming
  // has to reach both.
  expect(data.threads).toBe("abc\nThe old debt");
  expect(data.sceneThreads[1]).toEqual({ ...thread, mine: 1 });
  // Neither a new thread nor a renamed one may take a title that another thread has.
  expect(() => saveThread(data, { ...thread, id: "new" })).toThrow("already listed");
  expect(() => saveThread(data, { ...thread, title: "abc" })).toThrow("already listed");
});

test("two threads with the same title, and one that was stored with extra spaces, each keep their own record", () => {
  // The line break in the first title has to become a space, as the text of all threads has one
  // title per line. Both titles are then equal, so only the ids tell the records apart.
  const data = story({
    threads: [
      { id: "1", title: "Find\nthe key " },
      { id: "2", title: "Find the key", locked: true },
    ],
  });
  const threads = () => recordsOf(shown(data).threads).map(({ id, title, locked }) => [id, title, locked]);
  expect(threads()).toEqual([
    ["1", "Find the key", false],
    ["2", "Find the key", true],
  ]);
  saveThread(data, { id: "2", title: "Lose it", status: "open", kind: "other", locked: true, evidence: "" });
  expect(threads()).toEqual([
    ["1", "Find the key", false],
    ["2", "Lose it", true],
  ]);
});

test("an event is stored once, and a copied story counts the original's past as its own", () => {
  // The checkpoint's branch is the id of another story, as in a copy. It still has to be shown as
  // "main".
  const data = story({ checkpoints: [{ id: "c", title: "Before", branchId: "0b9f2f8e-8a52-4c1e-9a6e-0d3f5f1a7b22" }] });
  const event = { id: "e", text: "Rain", status: "ongoing", evidence: "", source: "manual" } as const;
  addSceneEvent(data, event, rpId);
  // The same id replaces the event, so "Rain" is gone from both the events and the history.
  addSceneEvent(data, { ...event, text: "Hail" }, rpId);
  expect(shown(data)).toMatchObject({
    events: [{ id: "e", text: "Hail" }],
    history: [
      { title: "Hail", note: "Hail", branchId: "main" },
      { title: "Before", branchId: "main" },
    ],
  });
});

test("a checkpoint names the last turn that has a reply", () => {
  const data = story();
  // The third turn has no replies, so the bookmark has to point to the second, at index 1, and to
  // the variant displayed there.
  const turns = turnsOf({ says: "One" }, { says: "Two" }, { says: "Anybody?", replies: [] });
  const checkpoint = { id: "c", title: "Here" } as SceneHistoryEntry;
  bookmarkScene(data, checkpoint, { id: rpId, revision: "1", turns } as unknown as RpTurnBundle);
  expect(data.checkpoints).toMatchObject([{ turnId: turns[1]?.id, variantId: turns[1]?.displayedVariantId }]);
});
