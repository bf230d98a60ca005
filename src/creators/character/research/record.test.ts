/*
 * Checks changesOfResearch by writing its changes into a plain character with withChanges, so that
 * the expectations are about the resulting record and not about paths.
 */
import { expect, it } from "vitest";
import { withChanges } from "../../shared/changes";
import { changesOfResearch, type Provenance } from "./record";

const SOURCE: Provenance = {
  source_url: "https://a.example/mira",
  source_name: "Lanterns",
  references: [],
  demo: false,
};

it("takes over what was approved for this step, and remembers where it came from", () => {
  // Returns the changed character, which can be passed in again to stack one round of research on
  // another.
  const take = (character: object, path: string, value: unknown, source = SOURCE) =>
    withChanges(
      { ...character },
      changesOfResearch(
        { ...character },
        ["public_description", "identity.age"],
        [{ path, value }],
        source,
        new Date(0),
      ),
    );
  const described = take({ payload: { kept: 1 } }, "public_description", "x".repeat(2500));
  const references = Array.from({ length: 40 }, (_, at) => ({ title: `${at}`, url: "https://a.example" }));
  const sample = { source_url: "", source_name: "", references, demo: true };
  // The age is accepted twice but listed once, 40 references are cut to 25, and the sample, which
  // names no source, leaves the earlier one in place.
  const aged = take(take(described, "identity.age", "31"), "identity.age", "32", sample);
  expect(aged).toMatchObject({
    description: "x".repeat(2000),
    fields: { identity: { age: "32" } },
    payload: {
      kept: 1,
      autofill: {
        ...{ source_url: SOURCE.source_url, source_name: "Lanterns", demo: true },
        accepted_paths: ["public_description", "identity.age"],
        references: references.slice(0, 25),
      },
    },
  });
  // One fact that isn't allowed stops the whole change.
  expect(() => take({}, "lore.species", "elf")).toThrow("Out-of-stage research path rejected: lore.species");
});
