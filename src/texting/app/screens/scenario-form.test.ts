/*
 * Tests how edits in the scenario form are laid over stored data and turned into a request. The
 * data passes from `storedForm` through `withChange` and `readChanges` to `applyChanges` and
 * `toRequest`.
 */
import { expect, test } from "vitest";
import type { TextingSources } from "../../core/records";
import type { OpenScenario } from "../scenarios";
import { applyChanges, type FormChanges, readChanges, storedForm, toRequest, withChange } from "./scenario-form";

const sources: TextingSources = {
  characters: [],
  personas: [
    { id: "p1", name: "Sam", summary: "", is_default: false },
    { id: "p2", name: "Ada", summary: "", is_default: false },
  ],
  story_rps: [],
};
const open = (scenario: object) =>
  ({
    scenario: { title: "Pier", description: "", rating: "SFW", persona_snapshot: { name: "Robin" }, ...scenario },
    participants: [{ content_id: "Wren" }],
    threads: [],
  }) as unknown as OpenScenario;

test("only the changed fields are saved, and the rest stays as it is at that time", () => {
  const seen = storedForm(open({ background_enabled: false }), sources);
  const typed: FormChanges[] = [{ title: "Pie" }, { title: "Pier" }, { description: "Rain" }, { characters: ["Jo"] }];
  // "Pie" is recorded, then "Pier" equals the stored title and drops out again. `{ description:
  // "Rain", characters: ["Jo"] }` remains, so the later title "Harbour" gets through.
  const changes = typed.reduce((before, change) => withChange(seen, before, change), {});
  // The JSON round trip stands in for changes that were kept as text and read back.
  const kept = readChanges(JSON.parse(JSON.stringify(changes)));
  const now = storedForm(open({ title: "Harbour", background_enabled: true }), sources);
  expect(toRequest(applyChanges(now, kept))).toMatchObject({
    title: "Harbour",
    description: "Rain",
    character_ids: ["Wren", "Jo"],
    background_enabled: true,
    // The scenario's persona isn't one of the member's own, and stays.
    persona_id: "",
  });
});

test("a new scenario begins with the persona that the form shows", () => {
  // Neither persona is marked as default, so the first one is taken.
  expect(storedForm(null, sources).persona).toBe("p1");
});
