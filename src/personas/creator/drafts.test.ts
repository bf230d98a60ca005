/*
 * Runs the drafts against a store in memory, from the first entry to moving, resuming and taking
 * over. Most tests write through one draft object and then look again through `findDraft` or
 * `listDrafts`, because what counts is what the device holds. New personas live at the place "",
 * edits at the persona's id.
 */
import { expect, it } from "vitest";
import { storePendingDraft } from "../../backend/pending-drafts";
import { PERSONAS_KEY, readPersona } from "../../device/personas";
import { memoryStore } from "../../kit/memory-store";
import { stepData } from "../persona-record";
import { findDraft, listDrafts, makeRoomForNewPersona, takeOverTexts, takePendingDrafts } from "./drafts";

/**
 * Holds several fields twice under different names, with different values, so that the tests show
 * which one wins.
 */
const MIRA = {
  ...{ id: "p1", name: "Mira", description: "A keeper.", notes: "From her page.", image: "https://a.example/x.png" },
  ...{ shortDescription: "An older copy.", additionalNotes: "An older copy.", preferences: "slow burn", gender: "" },
  profile: { identity: { gender: "Non-binary" }, continuity: { secrets: "She sank the ferry." } },
};
const withMira = () => memoryStore({ [PERSONAS_KEY]: JSON.stringify({ personas: [MIRA] }) });
const ROUTE = { mode: "advanced", step: 5 } as const;
const changes = (...entered: [string, unknown][]) => new Map(entered);

it("the steps show the same values as the persona's page, whichever names they use for a field", () => {
  const data = stepData(readPersona(MIRA));
  expect(data).toMatchObject({
    shortDescription: "A keeper.",
    additionalNotes: "From her page.",
    gender: "Non-binary",
  });
  expect(data).not.toHaveProperty("preferences");
  expect(data).not.toHaveProperty("image");
});

it("an edit only stores the changed fields, and is separate from the draft of a new persona", () => {
  const device = withMira();
  const newDraft = findDraft(device, "");
  newDraft.enter(changes(["name", "Aurel"]), ROUTE);
  const edit = findDraft(device, "p1");
  // The edit has been found but nothing was entered, so it has no mode yet and isn't listed.
  expect(listDrafts(device).map(({ place }) => place)).toEqual([""]);
  edit.enter(changes(["profile.continuity.immutable_facts", "She can't swim."]), ROUTE);
  // The draft holds just the changed path. The picture comes from the saved persona, since none
  // was chosen.
  expect([edit.now().data, edit.picture()]).toEqual([
    { profile: { continuity: { immutable_facts: "She can't swim." } } },
    MIRA.image,
  ]);
  expect(edit.data().profile).toMatchObject({
    continuity: { secrets: "She sank the ferry.", immutable_facts: "She can't swim." },
  });
  expect(newDraft.data()).toEqual({ name: "Aurel" });
  // An id without a persona or a draft leads to the draft of a new persona.
  expect(findDraft(device, "unknown").place).toBe("");
});

it("an edit continues after its persona has got an id from the account", () => {
  const device = memoryStore({ [PERSONAS_KEY]: JSON.stringify({ personas: [{ ...MIRA, id: 5 }] }) });
  findDraft(device, "5").enter(changes(["style", "Patched."]), ROUTE);
  // The draft still lies at the place "5". `findDraft` reaches it through `formerId`, after
  // finding no started draft at "p1".
  device.write(PERSONAS_KEY, JSON.stringify({ personas: [{ ...MIRA, formerId: 5 }] }));
  expect(findDraft(device, "p1").now().data).toEqual({ style: "Patched." });
});

it("a new persona starts with the changes of an unfinished edit, once, and only with those that its steps show", () => {
  const device = withMira();
  const edit = findDraft(device, "p1");
  edit.enter(changes(["name", "Bruno"], ["profile.continuity.secrets", "He burned it."]), ROUTE);
  const newDraft = findDraft(device, "");
  takeOverTexts(device, newDraft, "simple");
  // Simple mode drops `profile`, so the secret stays behind in the edit.
  expect(newDraft.data()).toEqual({ name: "Bruno" });
  newDraft.discard();
  takeOverTexts(device, newDraft, "simple");
  // The first takeover marked the edit as used, so the second enters nothing and the new draft
  // keeps its empty mode. The edit itself is unchanged.
  expect([newDraft.now().mode, edit.data().name]).toEqual(["", "Bruno"]);
});

it("older drafts of new personas are kept with their pictures, even if the member signed in while writing", () => {
  const device = memoryStore();
  const newDraft = findDraft(device, "");
  newDraft.enter(changes(["name", "Mira"]), ROUTE);
  newDraft.changePicture("data:mira");
  // This copy has to be made before the draft moves away. It later plays the part of a draft set
  // aside at sign-in.
  const asStored = device.all();
  expect(makeRoomForNewPersona(device)).toBe(true);
  newDraft.enter(changes(["name", "Bruno"]), ROUTE);
  storePendingDraft(device, "rerozora-persona-creator-v2", asStored);
  takePendingDrafts(device);
  const waiting = listDrafts(device).map((each) => [each.data().name, each.picture()]);
  // Mira appears twice: once moved by `makeRoomForNewPersona`, once taken in from the copy. Each
  // gets a place of its own, so neither overwrites the other or Bruno, whose draft began without a
  // picture.
  expect(waiting.sort()).toEqual([
    ["Bruno", ""],
    ["Mira", "data:mira"],
    ["Mira", "data:mira"],
  ]);
  expect(device.keys().filter((key) => key.includes("waiting"))).toEqual([]);
});
