import { expect, test } from "vitest";
import { FIELD_KEYS } from "../features/scene-manager/fields";
import type { RpData } from "../model/story-data";
import { readStory } from "../model/story-state";
import { addSceneEvent, correctScene, saveThread, sceneIn } from "./scene-records";

const rpId = "6f1c2f8e-8a52-4c1e-9a6e-0d3f5f1a7b11";
const story = (scene = {}): RpData => ({
  ...readStory({ conversation: { persona_id: "p", persona_name: "Robin" }, state: { scene } }),
  commands: [],
  draft: "",
  formDrafts: {},
  suggestions: [],
});
const shown = (data: RpData) => sceneIn(data, { rpId, isPresent: () => undefined });

test("a corrected time shows until the story has moved on", () => {
  const data = story({ date: { era: "Spring 1023" }, story_time: "Dusk" });
  expect(shown(data).storyTime).toBe("Spring 1023 · Dusk");
  correctScene(data, { changes: { storyTime: "Midnight", clockAccuracy: "exact" }, locks: { storyTime: true } }, 3);
  expect(shown(data)).toMatchObject({ storyTime: "Midnight", clockAccuracy: "exact", locks: { storyTime: true } });
  expect(data.date).toMatchObject({ phase: "Midnight", manualPhase: true, manualAfterTurns: 3, era: "Spring 1023" });
  data.date = { ...data.date, phase: "Dawn" };
  expect(shown(data).storyTime).toBe("Spring 1023 · Dawn");
  expect(() => correctScene(data, { changes: { status: "ended", mood: "grim" } }, 0)).toThrow(
    "Unsupported scene field.",
  );
});

test.each(FIELD_KEYS)("a corrected %s is shown where it was corrected, and nowhere else", (field) => {
  const data = story();
  const fields = () => Object.fromEntries(FIELD_KEYS.map((key) => [key, shown(data)[key]]));
  const before = fields();
  correctScene(data, { changes: { [field]: "Changed" } }, 0);
  expect(fields()).toEqual({ ...before, [field]: "Changed" });
});

test("a thread keeps what is known of it, by whatever it is called now", () => {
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
  expect(data.threads).toBe("abc\nThe old debt");
  expect(data.sceneThreads[1]).toEqual({ ...thread, mine: 1 });
});

test("an event is written once, and the past of a copied story is its own", () => {
  const data = story({ checkpoints: [{ id: "c", title: "Before", branchId: "0b9f2f8e-8a52-4c1e-9a6e-0d3f5f1a7b22" }] });
  const event = { id: "e", text: "Rain", status: "ongoing", evidence: "", source: "manual" } as const;
  addSceneEvent(data, event, rpId);
  addSceneEvent(data, { ...event, text: "Hail" }, rpId);
  expect(shown(data)).toMatchObject({
    events: [{ id: "e", text: "Hail" }],
    history: [
      { title: "Hail", note: "Hail", branchId: "main" },
      { title: "Before", branchId: "main" },
    ],
  });
});
