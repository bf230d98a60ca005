/*
 * Tests how a scenario is read, reviewed and turned into its profile, along with the rules for its
 * cast. Most cases lay a few changes over one complete scenario, pass the result through
 * `readScenario` as stored data would be, and compare what comes out. The review is tested as a
 * table of changes and expected issues, while the later tests follow single facts, such as a role
 * or a starting date, from the steps into the profile. The last ones cover the simple form's
 * faults, pairs of characters and changed ids.
 */
import { expect, it } from "vitest";
import { charactersIn } from "../../device/character-library";
import type { Fields } from "../../kit/read";
import { withChanges } from "../shared/changes";
import { castFor, type Relationship, readCastSetup, relationshipFault, withoutCharacter } from "./cast";
import { advancedItem, simpleFaults } from "./item";
import { readScenario, withProfile } from "./record";
import { reviewIssues } from "./review";
import { peopleOf } from "./sheets";

/**
 * The index serves as the portrait, so "a" has 0 and "b" has 1. Ids such as "c" and "x" are used
 * below because they have no sheet here.
 */
const SHEETS = ["a", "b"].map((id, portrait) => ({ id, name: `Name ${id}`, role: "Sailor", image: "", portrait }));
/**
 * Complete enough to pass the review without an issue, which the first row of the table proves.
 * Changes replace whole top-level fields, so a case that changes `carry` must repeat the opening,
 * or it also gets the issue for a missing one.
 */
const WHOLE = {
  title: "Storm",
  summary: "A pier at night",
  rating: "SFW",
  carry: { cast: ["a", "b"], opening: "Waves." },
  timelineSetup: { startingDateMode: "fictional", fictionalDate: "Third moon", fictionalTime: "Dusk" },
};

/**
 * Joins each issue into one line of step, reason and link, so a row of the table checks all three
 * together.
 */
const issuesOf = (changes: Fields) => {
  // People are built from the scenario after reading, so the names and the cast in the messages
  // come from the same data that is reviewed.
  const scenario = readScenario({ ...WHOLE, ...changes });
  return reviewIssues(scenario, peopleOf(scenario, SHEETS)).map(
    ({ step, reason, href }) => `${step} ${reason} ${href}`,
  );
};

// Each row lists the full result in order, so an extra issue or a moved check fails as well. In
// the row with the relationship, "a" is on both sides and in the cast, so just the link to itself
// is reported, while "b" has a sheet but isn't in the cast and is reported by name. The numeric id
// 3 is expected back as text. The event with no knowledge fields gets its two issues through the
// pre-story seed.
it.each<[Fields, string[]]>([
  [{}, []],
  [
    { title: " ", summary: "", rating: "", tone: "Custom" },
    [
      "Step 1 Scenario title is required creators/scenario/identity",
      "Step 1 A scenario description is required creators/scenario/identity",
      "Step 1 Choose SFW or NSFW creators/scenario/identity",
      "Step 1 Define your custom tone creators/scenario/identity",
    ],
  ],
  [
    { timelineSetup: {} },
    [
      "Step 4 Choose a starting date, real or fictional creators/scenario/timeline#timeline-era",
      "Step 4 Add a starting time for the chosen calendar creators/scenario/timeline#timeline-era",
    ],
  ],
  [
    { sceneSetup: { locationId: "__custom" } },
    ["Step 5 Name your custom starting location creators/scenario/scene#scene-location"],
  ],
  [
    { sceneSetup: { locationId: "gone", presentCast: ["c"] } },
    [
      "Step 5 Starting location no longer exists creators/scenario/scene#scene-location",
      "Step 5 An On Scene character is no longer selected in your cast creators/scenario/scene#scene-cast",
    ],
  ],
  [
    { carry: {} },
    [
      "Step 5 Write an opening message creators/scenario/scene#scene-opening",
      "Step 2 Add at least one Character Sheet to the scenario cast creators/scenario/cast",
    ],
  ],
  [
    {
      carry: { cast: ["a", "x"], opening: "Dusk." },
      castSetup: { leadId: "b", relationships: [{ a: "a", b: "a", knownBy: ["b"] }] },
    },
    [
      "Step 2 A cast member no longer has an accessible Character Sheet (x) creators/scenario/cast",
      "Step 2 Main character references a Character Sheet not in the scenario cast (Name b) creators/scenario/cast",
      "Step 2 Relationship visibility references a Character Sheet not in the scenario cast (Name b) creators/scenario/cast",
      "Step 2 Relationship connects a Character Sheet to itself creators/scenario/cast",
    ],
  ],
  [
    {
      worldSetup: { locations: [{ ownerId: "c" }], important_objects: [{ linkedCharacterIds: ["c"] }] },
      reviewSetup: { secrets: [{ title: "The heir", details: "Lives.", knownBy: ["c"] }] },
    },
    [
      "Step 3 Place owner references a Character Sheet not in the scenario cast (Missing Character Sheet · c) creators/scenario/world#world-places",
      "Step 3 World entry references a Character Sheet not in the scenario cast (Missing Character Sheet · c) creators/scenario/world",
      "Step 6 Knowledge entry “The heir” references a Character Sheet not in the scenario cast (Missing Character Sheet · c) #review-secrets",
    ],
  ],
  [
    {
      timelineSetup: {
        ...WHOLE.timelineSetup,
        events: [{ id: "e", title: "Fall" }],
        hooks: [{ linkedCharacterIds: [3] }],
      },
    },
    [
      "Step 4 Timeline hooks references a Character Sheet not in the scenario cast (Missing Character Sheet · 3) creators/scenario/timeline",
      "Step 4 Knowledge status not reviewed creators/scenario/timeline#timeline-events",
      "Step 4 Knowledge scope not reviewed creators/scenario/timeline#timeline-events",
    ],
  ],
  [
    {
      carry: { cast: ["a"], opening: "Dusk." },
      timelineSetup: {
        ...WHOLE.timelineSetup,
        events: [
          { id: "e", title: "Fall", knowledgeType: "fact", knowledgeScope: "selected", knowledgeCharacterIds: ["b"] },
        ],
      },
    },
    ["Step 4 Character Sheet not in scenario cast: Name b creators/scenario/timeline#timeline-events"],
  ],
])("the review of %j", (changes, issues) => expect(issuesOf(changes)).toEqual(issues));

it("the profile repeats what the steps say, and reading the scenario again changes nothing", () => {
  // Mixes both sources on purpose: the place comes from the profile alone, while the history, the
  // rule and the secret come from the steps. `other` is a field that the steps don't know, and it
  // has to survive.
  const scenario = readScenario({
    ...WHOLE,
    profile: { locations: ["The Lantern"], starting_scene: { location: "The Lantern" }, other: 1 },
    worldSetup: { history_backstory: " Long ago ", world_rules: [{ id: "r", name: "Magic", details: "It tires." }] },
    castSetup: { roles: { a: "Keeper" }, summary: "Old friends" },
    reviewSetup: { secrets: [{ id: "x", title: "T", details: "D", kind: "belief", knownBy: ["a"] }] },
  });
  const written = withProfile(scenario, SHEETS, readScenario({}));
  // Compares just the fields named here, though lists must have the same length. The history loses
  // its outer spaces, the rule's name and details become one text, and the kind "belief" becomes
  // "character_belief".
  expect(written.profile).toMatchObject({
    other: 1,
    key_characters: [{ name: "Name a" }, { name: "Name b" }],
    history_backstory: [{ stable_key: "scenario:history_backstory:manual", details: "Long ago" }],
    locations: [{ details: "The Lantern" }],
    world_rules: [{ stable_key: "scenario:world_rules:r", details: "Magic — It tires." }],
    starting_scene: { date_or_era: "Third moon", time: "Dusk", location: "The Lantern" },
    secrets_knowledge: [{ title: "T", epistemic_type: "character_belief", known_by_ids: ["a"] }],
  });
  // The trip through JSON imitates a scenario that was stored and loaded. Anything that reading
  // made anew each time, or trimmed a second time, would break the equality below.
  const again = withProfile(readScenario(JSON.parse(JSON.stringify(written))), SHEETS);
  expect(again).toEqual(written);
  // No source was given, yet the item is expected to name "Original".
  expect(advancedItem(written)).toMatchObject({
    source_name: "Original",
    payload: { opening_message: "Waves.", cast_character_ids: ["a", "b"], cast_setup: { summary: "Old friends" } },
  });
  // A character without a sheet keeps the name that the scenario has noted.
  expect(peopleOf(written, []).label("a")).toBe("Name a");
});

it("a character who leaves the cast no longer leads it, and gets their role back with their return", () => {
  // "a" is the lead, a secondary character and the holder of a role, so leaving the cast touches
  // each of these.
  const castSetup = { leadId: "a", secondaryIds: ["a", "b"], roles: { a: "Keeper" } };
  const scenario = readScenario({ ...WHOLE, castSetup });
  // `withoutCharacter` gives the changes and `withChanges` applies them to the scenario.
  const left = withChanges(scenario, withoutCharacter(scenario, "a"));
  // An empty review shows that the lead was cleared, since a `leadId` still set to "a" would be
  // reported as outside the cast.
  expect(issuesOf(left)).toEqual([]);
  // The scene still lists "a" as present. The profile leaves them out because they have a sheet
  // but are no longer in the cast; "b" stays.
  const { profile } = withProfile(readScenario({ ...left, sceneSetup: { presentCast: ["a", "b"] } }), SHEETS);
  expect(profile.starting_scene).toMatchObject({ present_cast: [{ id: "b" }] });
  // The role of "a" is kept although "a" is gone from the cast and the secondary characters.
  // Clearing it would lose the role on their return.
  expect(left).toMatchObject({ carry: { cast: ["b"] }, castSetup: { secondaryIds: ["b"], roles: { a: "Keeper" } } });
});

it("a character has the role that the scenario gives them, otherwise their usual one", () => {
  // Only "a" gets a role from the scenario, so "b" shows the fallback to the "Sailor" of the
  // sheet.
  const { profile } = withProfile(readScenario({ ...WHOLE, castSetup: { roles: { a: "Keeper" } } }), SHEETS);
  expect(profile.key_characters).toMatchObject([{ role: "Keeper" }, { role: "Sailor" }]);
});

it.each([
  ["real", "2026-05-04", "08:00"],
  ["fictional", "Third moon", "Dusk"],
])("by the %s calendar, the story begins when, where and as the steps say", (startingDateMode, date, time) => {
  // Both calendars are filled in each run, so the result depends on `startingDateMode` alone and a
  // mix of the two would show.
  const scenario = readScenario({
    ...WHOLE,
    timelineSetup: {
      ...{ startingDateMode, realDate: "2026-05-04", realTime: "08:00" },
      ...{ fictionalDate: "Third moon", fictionalTime: "Dusk" },
    },
    worldSetup: { locations: [{ id: "inn", name: "The Lantern" }] },
    sceneSetup: {
      locationId: "inn",
      presentCast: ["a"],
      positions: { a: "At the bar" },
      situation: "It rains.",
      rules: [{ id: "1", text: "Nobody flies." }],
    },
    reviewSetup: { secrets: [{ id: "x", title: "The heir", details: "Lives.", reveal: "After the storm" }] },
  });
  // The scene stores the id "inn", and the profile must carry the place's name instead. Only "a"
  // is present, although the cast also has "b".
  expect(withProfile(scenario, SHEETS).profile).toMatchObject({
    starting_scene: {
      date_or_era: date,
      time,
      location: "The Lantern",
      present_cast: [{ name: "Name a", position: "At the bar" }],
      situation: "It rains.",
    },
    hard_scenario_rules: [{ details: "Nobody flies." }],
    secrets_knowledge: [{ title: "The heir", details: "Lives.", reveal_condition: "After the storm" }],
  });
});

it("names what a simple scenario is missing", () => {
  // The order counts too, as `toEqual` compares the lists item by item.
  expect(simpleFaults(readScenario({}))).toEqual([
    "A scenario title is required.",
    "Choose at least one character.",
    "A scenario description is required.",
    "An opening message is required.",
    "Select SFW or NSFW.",
  ]);
  // An empty rating must stay a fault and not turn into a default.
  expect(simpleFaults(readScenario({ ...WHOLE, rating: "" }))).toEqual(["Select SFW or NSFW."]);
});

it("a relationship is between two different characters, who can have only one", () => {
  // The second pair is the first one reversed, the third lacks its other side, and the fourth
  // names someone outside the cast given below.
  const pairs = [
    { id: "1", a: "a", b: "b" },
    { id: "2", a: "b", b: "a" },
    { id: "3", a: "a" },
    { id: "4", a: "a", b: "gone" },
  ];
  const { relationships } = readCastSetup({ relationships: pairs }, {});
  const [first] = relationships;
  // The first relationship is checked against a list that contains itself and must still pass, as
  // it does when it is edited. The guard is there for the type, since `first` may be undefined.
  const faults = relationships.map((each: Relationship) => relationshipFault(each, first ? [first] : [], ["a", "b"]));
  // Nine characters are enough to tell "Choose tw" from "Choose ch", and leave the rest of the
  // wording free to change.
  expect(faults.map((fault) => fault.slice(0, 9))).toEqual(["", "These two", "Choose tw", "Choose ch"]);
});

it("a character with a new id keeps the role and relationships that the scenario has under the former one", () => {
  // The key 9 becomes the text "9", which is how the former id has to be matched.
  const scenario = readScenario({ ...WHOLE, castSetup: { roles: { 9: "Keeper" } } });
  const characters = charactersIn({
    characters: [{ id: "wren", formerId: 9 }, { id: "ines", formerId: 10 }, { id: 0 }],
  });
  // "wren" goes by "9" because the scenario has a role under it. Nothing is stored under 10, so
  // "ines" keeps the new id. The id 0 is valid and must not be dropped as empty.
  expect(castFor(scenario, { characters, selected: ["wren", "ines", 0], recent: [] })).toEqual(["9", "ines", "0"]);
});
