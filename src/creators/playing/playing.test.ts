/*
 * Checks the two calculations behind `makePlayable` on plain values, without a store or a backend.
 * `withIds` gets parts of scenarios and a map from former to present ids, and must change
 * references to people but no texts. `planStart` gets a scenario, a library and an account, and
 * must sort the cast by what can be done about each character.
 */
import { expect, it, test } from "vitest";
import { mapItem } from "../../backend/transport/records";
import type { Fields } from "../../kit/read";
import { advancedItem } from "../scenario/item";
import { readScenario, withProfile } from "../scenario/record";
import { withIds } from "./people-ids";
import { planStart } from "./start-plan";

const [ANN, BOB, ZOE] = ["a", "b", "c"].map((digit) => `${digit.repeat(8)}-1111-4111-8111-111111111111`);
/**
 * The keys are texts, yet a number such as 10 in a scenario is found as well, because `withIds`
 * looks ids up as text.
 */
const IDS = new Map([
  ["9", `${ANN}`],
  ["10", `${BOB}`],
]);

// In the roles, number-like keys come first in JavaScript's order, so "Once a spy" is moved to
// Ann's id and then gives way to "Spy", which stood there already. Bob's empty role under his
// present id does not erase "Bard".
test.each<[string, Fields, Fields]>([
  ["the cast, each once", { carry: { cast: ["9", ANN, 10, "0"] } }, { carry: { cast: [ANN, BOB, "0"] } }],
  [
    "roles, of which the latest counts",
    { roles: { 9: "Once a spy", [`${ANN}`]: "Spy", 10: "Bard", [`${BOB}`]: "" } },
    { roles: { [`${ANN}`]: "Spy", [`${BOB}`]: "Bard" } },
  ],
  [
    "relationships, but not their words",
    { relationship_setup: { pairs: [{ id: "9", a: "9", b: "10", knownBy: ["10"], history: "9" }] } },
    { relationship_setup: { pairs: [{ id: "9", a: ANN, b: BOB, knownBy: [BOB], history: "9" }] } },
  ],
  [
    "places and things",
    { locations: [{ name: "9", ownerId: "9", associated_character_ids: ["10"] }], important_objects: "9" },
    { locations: [{ name: "9", ownerId: ANN, associated_character_ids: [BOB] }], important_objects: "9" },
  ],
  [
    "who is there",
    { present_cast: [{ id: "9", name: "Ann", position: "9" }], presentCast: ["10"], relativeAmount: 9 },
    { present_cast: [{ id: ANN, name: "Ann", position: "9" }], presentCast: [BOB], relativeAmount: 9 },
  ],
])("puts the present ids into %s", (_, before, after) => expect(withIds(before, IDS)).toEqual(after));

// Puts ids into the many places where a scenario can hold them and then searches the whole result
// as text. A field that carries an id but is missing from `PEOPLE_FIELDS` would leave a former id
// behind and fail the test.
it("finds every field in which a scenario refers to people", () => {
  // Both ids share their first digits, so one search finds what is left of either.
  const [one, other] = ["1767283200001", "1767283200002"];
  const entry = { id: "e", name: "E", linkedCharacterIds: [one], ownerId: other, associatedCharacterIds: [one, other] };
  const event = { id: "v", linkedCharacterIds: [one], knowledgeScope: "selected", knowledgeCharacterIds: [other] };
  const written = readScenario({
    carry: { cast: [one, other] },
    castSetup: {
      ...{ leadId: one, secondaryIds: [other], roles: { [one]: "Spy" } },
      relationships: [{ id: "r", a: one, b: other, knownBy: [one] }],
    },
    worldSetup: { locations: [entry], groups_factions: [entry], important_objects: [entry], world_rules: [entry] },
    timelineSetup: { events: [event], hooks: [event] },
    sceneSetup: { presentCast: [one], positions: { [one]: "By the door" } },
    reviewSetup: { secrets: [{ id: "s", title: "S", details: "D", knownBy: [other] }] },
  });
  const scenario = withProfile(written, [{ id: one, name: "Ann", role: "", image: "", portrait: 0 }]);
  const ids = new Map([
    [one, ANN ?? ""],
    [other, BOB ?? ""],
  ]);
  // Covers both forms at once: the item with its profile, which has field names of its own, and
  // the draft.
  const named = JSON.stringify(withIds({ ...advancedItem(scenario), creatorDraft: scenario }, ids));
  expect(named).not.toContain("17672832");
  // Shows that ids were replaced and not merely dropped.
  expect(named).toContain(ANN);
});

/**
 * `draftId` is the id the character had on the device where it was written, by which `planStart`
 * can link it to a library.
 */
const saved = (id: string | undefined, title: string, draftId: string) =>
  mapItem({ id, title, item_type: "character", payload: { creatorDraft: { id: draftId } } });
const own = (id: number | string | undefined, name: string, more: Fields = {}) => ({
  ...{ id, name, ownedByUser: true },
  ...more,
});

it("tells which characters still have to be saved, which have another id in the account, and which can't come", () => {
  // Each id is a case of its own: "0" is a sample, "9" was saved from here, "10" was saved
  // elsewhere, "11" belongs to two different people, and "12" is known only by its name in the
  // profile. The long number matches despite another name. `ZOE` is in neither list and turns up
  // in no result.
  const scenario = {
    cast_character_ids: ["0", "9", "10", "11", "12", "1767283200000", ZOE],
    profile: { key_characters: [{ id: "12", name: "Vera" }] },
  };
  const library = [
    { id: 0, name: "Osric" },
    own(ANN, "Ann", { formerId: 9 }),
    own(10, "Bob"),
    own(11, "Cy"),
    own(1767283200000, "Dot, renamed here"),
  ];
  // Another device has counted to 11 as well, for somebody else.
  const account = [saved(BOB, "Bob", "10"), saved("e", "Eve", "11"), saved("d", "Dot", "1767283200000")];
  const { ids, unsaved, samples, onOtherDevices } = planStart(scenario, library, account);
  // Sorted as text, which puts "10" and the long number before "9", so the order of the map
  // doesn't matter.
  expect([...ids].sort()).toEqual([
    ["10", BOB],
    ["1767283200000", "d"],
    ["9", ANN],
  ]);
  expect([unsaved.map(({ name }) => name), samples, onOtherDevices]).toEqual([["Cy"], ["Osric"], ["Vera"]]);
});
