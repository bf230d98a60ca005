import { expect, it } from "vitest";
import { storePendingDraft } from "../../backend/pending-drafts";
import { PERSONAS_KEY, readPersona } from "../../device/personas";
import { memoryStore } from "../../kit/memory-store";
import { stepData } from "../persona-record";
import { personaAt, personasInProgress, storePendingPersona, takeOverTexts, takePendingDrafts } from "./drafts";

const MIRA = {
  ...{ id: "p1", name: "Mira", description: "A keeper.", notes: "From her page.", image: "https://a.example/x.png" },
  ...{ shortDescription: "An older copy.", additionalNotes: "An older copy.", preferences: "slow burn", gender: "" },
  profile: { identity: { gender: "Non-binary" }, continuity: { secrets: "She sank the ferry." } },
};
const withMira = () => memoryStore({ [PERSONAS_KEY]: JSON.stringify({ personas: [MIRA] }) });
const ROUTE = { mode: "advanced", step: 5 } as const;
const words = (...entered: [string, unknown][]) => new Map(entered);

it("the steps see a persona as its pages have it, under all the names of a fact", () => {
  const data = stepData(readPersona(MIRA));
  expect(data).toMatchObject({
    shortDescription: "A keeper.",
    additionalNotes: "From her page.",
    gender: "Non-binary",
  });
  expect(data).not.toHaveProperty("preferences");
  expect(data).not.toHaveProperty("image");
});

it("an edit holds only what was changed, and never meets somebody new", () => {
  const device = withMira();
  const somebody = personaAt(device, "");
  somebody.enter(words(["name", "Aurel"]), ROUTE);
  const edit = personaAt(device, "p1");
  expect(personasInProgress(device).map(({ place }) => place)).toEqual([""]);
  edit.enter(words(["profile.continuity.immutable_facts", "She can't swim."]), ROUTE);
  expect([edit.now().data, edit.picture()]).toEqual([
    { profile: { continuity: { immutable_facts: "She can't swim." } } },
    MIRA.image,
  ]);
  expect(edit.data().profile).toMatchObject({
    continuity: { secrets: "She sank the ferry.", immutable_facts: "She can't swim." },
  });
  expect(somebody.data()).toEqual({ name: "Aurel" });
  expect(personaAt(device, "unknown").place).toBe("");
});

it("a draft goes on that was begun before its persona had an id of the account", () => {
  const device = memoryStore({ [PERSONAS_KEY]: JSON.stringify({ personas: [{ ...MIRA, id: 5 }] }) });
  personaAt(device, "5").enter(words(["style", "Patched."]), ROUTE);
  device.write(PERSONAS_KEY, JSON.stringify({ personas: [{ ...MIRA, formerId: 5 }] }));
  expect(personaAt(device, "p1").now().data).toEqual({ style: "Patched." });
});

it("somebody new takes over what was changed in an edit that was left, once, and only in sight", () => {
  const device = withMira();
  const edit = personaAt(device, "p1");
  edit.enter(words(["name", "Bruno"], ["profile.continuity.secrets", "He burned it."]), ROUTE);
  const somebody = personaAt(device, "");
  takeOverTexts(device, somebody, "simple");
  expect(somebody.data()).toEqual({ name: "Bruno" });
  somebody.discard();
  takeOverTexts(device, somebody, "simple");
  expect([somebody.now().mode, edit.data().name]).toEqual(["", "Bruno"]);
});

it("drafts that had to give way wait with their pictures, also those of a member who signed in while writing", () => {
  const device = memoryStore();
  const somebody = personaAt(device, "");
  somebody.enter(words(["name", "Mira"]), ROUTE);
  somebody.changePicture("data:mira");
  const asStored = device.all();
  expect(storePendingPersona(device)).toBe(true);
  somebody.enter(words(["name", "Bruno"]), ROUTE);
  storePendingDraft(device, "rerozora-persona-creator-v2", asStored);
  takePendingDrafts(device);
  const waiting = personasInProgress(device).map((each) => [each.data().name, each.picture()]);
  expect(waiting.sort()).toEqual([
    ["Bruno", ""],
    ["Mira", "data:mira"],
    ["Mira", "data:mira"],
  ]);
  expect(device.keys().filter((key) => key.includes("waiting"))).toEqual([]);
});
