/*
 * Checks the rules of the scene records without a page: reading incomplete data, merging the cast,
 * respecting locks, filtering the history and building an update request. The tests pass raw
 * objects on purpose, since the functions have to accept whatever a host hands over.
 */
import { expect, test } from "vitest";
import {
  applySceneCorrection,
  applyVeskSceneUpdate,
  distinctCast,
  filterHistory,
  normalizeScene,
  normalizeThreadUpdate,
  sceneRequest,
} from "./records";

/**
 * The full set of locks expected when only the title is locked; fields that aren't named in the
 * input must come out as false.
 */
const locks = {
  title: true,
  locationId: false,
  locationLabel: false,
  storyDate: false,
  storyTime: false,
  environment: false,
  description: false,
  notes: false,
};

test("a scene with missing or unknown values is read with defaults", () => {
  expect(normalizeScene()).toMatchObject({
    id: "scene-current",
    revision: null,
    title: "",
    branchId: "main",
    clockAccuracy: "unknown",
    status: "active",
    origin: "accepted_canon",
    threads: [],
  });
  // A revision of 0 must not turn into null. Only a real `true` locks a field, so "yes" doesn't,
  // and the unknown key "other" is dropped.
  expect(normalizeScene({ revision: 0, locks: { title: true, notes: "yes", other: true } })).toMatchObject({
    revision: 0,
    locks,
  });
  // Of the three thread rows only the first is kept, since the second has no id and the third is
  // no record.
  const { threads, events, history } = normalizeScene({
    threads: [{ id: " t ", title: "The debt", kind: "feud" }, { title: "no id" }, "text"],
    events: [{ id: "e", status: "over" }],
    history: [{ id: "h", kind: "jump" }],
  });
  expect([threads, events, history]).toMatchObject([
    [{ id: "t", kind: "other", status: "open", locked: false }],
    [{ status: "ongoing", source: "canon" }],
    [{ kind: "transition", branchId: "main", source: "accepted_canon" }],
  ]);
});

test("each person is listed once, with a picture that is safe to show", () => {
  // "ada" comes once under `identityId` and once under `id`, and both count as the same person.
  const cast = distinctCast([
    { identityId: "ada", name: "Ada", presence: "here", portrait: "http://elsewhere.example/a.png" },
    { id: "ada", name: "Countess", role: "Heir", presence: "present", portrait: "assets/ada.png" },
    { id: "bo", presence: "off_screen", portrait: "./assets/../secret.png" },
    { id: "bo", presence: "present" },
    { name: "Nobody" },
  ]);
  // Ada keeps her first name, while the second row supplies role, presence and picture: "here" was
  // read as unknown, and her first address was turned down. For "bo" the presence "off_screen" is
  // already known, so the later "present" doesn't replace it.
  expect(cast).toMatchObject([
    { name: "Ada", role: "Heir", presence: "present", portrait: "assets/ada.png" },
    { name: "Unnamed", presence: "off_screen", portrait: "" },
  ]);
});

test("a lock stops automatic changes, but not those of the member", () => {
  const scene = { title: "Old", notes: "", locks: { title: true } };
  // "paused" is no scene status, so the scene stays active, while the valid precision is taken
  // over.
  const corrected = applySceneCorrection(scene, { title: " New ", status: "paused", clockAccuracy: "exact" });
  expect(corrected).toMatchObject({ title: "New", status: "active", clockAccuracy: "exact", origin: "manual", locks });
  expect(applySceneCorrection(scene, {}, { title: false }).locks.title).toBe(false);
  // An automatic update handles texts only, so the status "ended" is neither applied nor listed as
  // blocked.
  const { scene: updated, blocked } = applyVeskSceneUpdate(scene, { title: "New", notes: "Rain", status: "ended" });
  expect(updated).toMatchObject({ title: "Old", notes: "Rain", status: "active" });
  expect(blocked).toEqual(["title"]);
  const thread = { id: "t", title: "", status: "open", kind: "plan", locked: true, evidence: "" } as const;
  // The lock is checked before the status: the same invalid "over" gives another error once the
  // thread is unlocked.
  expect(() => normalizeThreadUpdate(thread, "over")).toThrow("This thread is locked.");
  expect(() => normalizeThreadUpdate({ ...thread, locked: false }, "over")).toThrow("Invalid thread status");
});

test("the history can be filtered, and an update is only asked for the current scene", () => {
  const scene = normalizeScene({
    history: [
      { id: "1", title: "Harbour", location: "Pier", branchId: "main" },
      { id: "2", title: "Later", kind: "checkpoint", branchId: "copy" },
    ],
  });
  // Without a filter only the branch "main" is listed. The search matches across title and place,
  // whatever its case and outer spaces.
  const ids = (filter?: Parameters<typeof filterHistory>[1]) => filterHistory(scene, filter).map(({ id }) => id);
  expect([
    ids(),
    ids({ branch: "all" }),
    ids({ search: " harbour PIER " }),
    ids({ branch: "all", kind: "checkpoint" }),
  ]).toEqual([["1"], ["1", "2"], ["1"], ["2"]]);
  expect(sceneRequest(" rp ", "update_latest")).toMatchObject({ rpId: "rp", category: "current_scene" });
  expect(() => sceneRequest("rp", "everything")).toThrow("Unsupported scene-only mode");
});
