/*
 * Checks the assembled setup for the two paths through the assembler, a single person and a
 * scenario. The scenario runs twice, without and with a builder for the pre-story, because the
 * timeline is filled only from what that builder returns.
 */
import { expect, it } from "vitest";
import { assembleRerozoraCreation } from "./related-setup";

it("a persona brings an overview and a character, without the setup that was stored before", () => {
  const persona = {
    id: 7,
    name: "Mira",
    description: "A keeper.",
    relatedSetup: { version: 0 },
    profile: { lore: { a: "b" } },
  };
  const { relatedSetup } = assembleRerozoraCreation("persona", persona);
  // The profile has no overview, so name and description stand in for it. The numeric id 7 becomes
  // text, and the entry's position 0 serves as its record id.
  expect(relatedSetup.worldBible.overview).toEqual([
    {
      id: "7:overview:0",
      title: "Mira",
      details: "A keeper.",
      source: "creator_manual",
      sourceEntityId: "7",
      sourceRecordId: "0",
    },
  ]);
  expect(relatedSetup.characters).toMatchObject([{ id: "7", entityType: "persona", name: "Mira" }]);
  // The character sheet is a copy of the whole record, so a setup that wasn't removed first would
  // turn up in it.
  expect(JSON.stringify(relatedSetup)).not.toContain('"relatedSetup"');
  // Each category has a list, even if nothing was entered for it.
  expect(Object.keys(relatedSetup.worldBible)).toHaveLength(16);
  expect(() => assembleRerozoraCreation("persona", { name: "x" })).toThrow("A stable creation ID is required.");
});

it("a scenario brings its cast, places and history, and names what is missing", () => {
  const draft = {
    title: "Skerry Light",
    profile: { locations: [{ id: "pier", name: "Pier" }], secrets_knowledge: "The lamp is out." },
    carry: { cast: [3, "3", "gone"] },
    castSetup: { relationships: [{ a: "3", b: "gone" }] },
    worldSetup: { locations: [{ id: "pier" }, { name: "Lamp room" }] },
    timelineSetup: { events: [{ id: "storm" }] },
  };
  const library = [{ id: 3, name: "Ines" }];
  const { relatedSetup: setup } = assembleRerozoraCreation(
    "scenario",
    { id: "s", creatorDraft: draft },
    { characters: library },
  );
  // 3 and "3" are the same member once they are text, so three entries leave two ids.
  expect(setup.castIds).toEqual(["3", "gone"]);
  expect(setup.characters).toMatchObject([
    { name: "Ines", role: "" },
    { id: "gone", missing: true },
  ]);
  // The second `pier` is skipped because the profile has it already. The lamp room has no id and
  // takes the next position, 1.
  expect(setup.worldBible.locations.map(({ id }) => id)).toEqual(["s:locations:pier", "s:locations:1"]);
  expect(setup.worldBible.secrets_knowledge).toMatchObject([{ details: "The lamp is out.", isPrivate: true }]);
  expect(setup.worldBible.relationships).toMatchObject([{ id: "s:relationship:0", participants: ["3", "gone"] }]);
  // Missing cast members come before the events, which stay unresolved as no builder was given.
  expect(setup.unresolved).toMatchObject([{ kind: "character", id: "gone" }, { templateEventId: "storm" }]);

  const seed = {
    publicFacts: [{ id: "f" }],
    restrictedFacts: [],
    characterKnowledge: [],
    theories: [],
    unresolved: [],
  };
  const seeded = assembleRerozoraCreation(
    "scenario",
    { id: "s", creatorDraft: draft },
    { buildPreStorySeed: () => seed },
  );
  expect(seeded.relatedSetup.worldBible.story_timeline).toEqual([{ id: "f" }]);
});
