/*
 * Checks how pre-story events are judged, sorted and put into words. The first table sends each
 * event through both `eventFaults` and `buildScenarioPreStorySeed`, which word the same problem
 * differently. The later tests cover the groups of the seed, records that `readScenario` has not
 * completed, and the text that `whenOf` makes of a date.
 */
import { expect, it } from "vitest";
import type { Fields } from "../../kit/read";
import { readEvent } from "./event";
import { eventFaults } from "./event-faults";
import { buildScenarioPreStorySeed } from "./pre-story-seed";
import { readScenario, withProfile } from "./record";
import { whenOf } from "./timeline";

const START = { startingDateMode: "real", realDate: "1887-03-04", realTime: "20:00" };
/**
 * Has no faults by itself, so each case below adds just the values that cause its own.
 */
const FACT = { id: "e", title: "The gate falls", knowledgeType: "fact", knowledgeScope: "all_cast" };

/** A scenario with two characters, one place and these events. */
const before = (events: Fields[], start: Fields = START) =>
  readScenario({
    id: "s",
    carry: { cast: ["a", "b"] },
    worldSetup: { locations: [{ id: "bar", name: "The Lantern" }] },
    timelineSetup: { ...start, events },
  });

/**
 * One minute before `START`, the latest time that still counts as before the story.
 */
const REAL = { eventDateMode: "real", realDate: "1887-03-04", realTime: "19:59" };

/** What the timeline and the review each find wrong with an event. */
it.each<[name: string, event: Fields, step: string[], review: string[], start?: Fields]>([
  ["a plain fact", {}, [], []],
  ["the last minute", REAL, [], []],
  [
    "the first minute",
    { ...REAL, realTime: "20:00" },
    ["Event must be before RP starting date and time"],
    ["Event is not before RP start"],
  ],
  [
    "half a date, and a story on another calendar",
    { ...REAL, realTime: "" },
    ["Enter both real event date and time", "Real event date requires a real RP starting date"],
    ["Real dates need complete starting and event timestamps"],
    { startingDateMode: "fictional" },
  ],
  [
    "an unknown beginning",
    REAL,
    ["Set the RP real starting date and time before validating this event"],
    ["Real dates need complete starting and event timestamps"],
    { startingDateMode: "real" },
  ],
  [
    "a fictional day without an hour",
    { eventDateMode: "fictional", fictionalDate: "Third moon" },
    ["Enter both fictional event date and time"],
    ["Incomplete fictional date/time"],
  ],
  [
    "no time before the story",
    { eventDateMode: "relative" },
    ["Relative time must be greater than zero"],
    ["Relative offset must be positive"],
  ],
  [
    "nothing decided",
    { knowledgeType: "", knowledgeScope: "" },
    ["Choose fact, belief, suspicion, theory or open question", "Choose who knows about the event"],
    ["Knowledge status not reviewed", "Knowledge scope not reviewed"],
  ],
  [
    "everybody's belief",
    { knowledgeType: "character_belief" },
    ["Beliefs and suspicions require specific Character Sheet knowers"],
    ["Beliefs and suspicions require named knowers"],
  ],
  [
    "a belief of nobody",
    { knowledgeType: "character_belief", knowledgeScope: "selected" },
    ["Choose at least one Character Sheet who knows"],
    ["Select knowledge holders"],
  ],
  [
    "somebody who has left, in a place that is gone",
    { linkedCharacterIds: ["c"], knowledgeScope: "selected", knowledgeCharacterIds: ["c"], knownPlaceId: "x" },
    ["Character Sheet c is no longer in this scenario cast", "Linked Known Place is missing"],
    ["Character Sheet not in scenario cast: c", "Known Place not found"],
  ],
])("%s", (_, event, step, review, start) => {
  // Cases without a `start` pass undefined, so `before` falls back to `START`. An event's own
  // values come last and replace those of `FACT`.
  const scenario = before([{ ...FACT, ...event }], start);
  // Without `nameOf`, a character's id stands in for the name, hence “Character Sheet c”. That
  // character is involved and a knower, but is reported once. `toEqual` also fixes the order of
  // the sentences.
  expect(scenario.timelineSetup.events.flatMap((each) => eventFaults(each, scenario))).toEqual(step);
  expect(buildScenarioPreStorySeed(scenario).unresolved.flatMap(({ issues }) => issues)).toEqual(review);
});

it("sorts events by who may know them, and puts only what everybody knows into the shared history", () => {
  // One event for each group of the seed. The unclear one comes first, to show that it still takes
  // up a position: it has order 0 and the known one order 1.
  const scenario = before([
    { ...FACT, id: "unclear", title: "?", knowledgeType: "needs_review" },
    { ...FACT, id: "known", details: "At dawn.", impact: "The road is open.", milestone: true },
    { ...FACT, id: "secret", knowledgeScope: "selected", knowledgeCharacterIds: ["b", "b"] },
    { ...FACT, id: "asked", knowledgeType: "open_question" },
    { ...FACT, id: "guessed", knowledgeType: "theory" },
  ]);
  // The `rpId` becomes the first part of `rpSeedKey`, as in `rp:prestory:known`.
  const { publicFacts, restrictedFacts, characterKnowledge, theories, unresolved } = buildScenarioPreStorySeed(
    scenario,
    { rpId: "rp" },
  );
  // `toMatchObject` compares the length of arrays, so each group must hold exactly one event.
  // `all_cast` is written out as the ids of the whole cast, here a and b.
  expect(publicFacts).toMatchObject([{ rpSeedKey: "rp:prestory:known", order: 1, knownByCharacterIds: ["a", "b"] }]);
  // The knower b was given twice and is listed once.
  expect(restrictedFacts).toMatchObject([{ templateEventId: "secret", knownByCharacterIds: ["b"] }]);
  expect(characterKnowledge).toMatchObject([{ templateEventId: "asked", knownByCharacterIds: ["a", "b"] }]);
  expect(theories).toMatchObject([{ epistemicStatus: "speculation", scenarioId: "s" }]);
  expect(unresolved).toEqual([{ templateEventId: "unclear", order: 0, issues: ["Knowledge status not reviewed"] }]);
  // The profile is the shared history, so an event that got in besides the known one, such as the
  // secret, would fail this check. The known event has no `when`, which gives “date unspecified”.
  expect(withProfile(scenario, []).profile.story_timeline).toMatchObject([
    {
      stable_key: "scenario:story_timeline:known",
      details:
        "Before the RP · date unspecified — The gate falls: At dawn. | Impact: The road is open. | Major milestone",
      epistemic_status: "explicit",
    },
  ]);
});

it("builds the seed from incomplete records, too", () => {
  expect(buildScenarioPreStorySeed({}).publicFacts).toEqual([]);
  // Has no id, which alone makes it unresolved, although its title and knowledge are complete.
  const events = [{ title: "Nameless", knowledgeType: "fact", knowledgeScope: "all_cast" }];
  const relative = { ...FACT, eventDateMode: "relative", relativeAmount: "3", relativeUnit: "days" };
  // These events go in without `readScenario`, so the amount is still the text "3" in the result.
  // The faulty first event doesn't keep the second out of the public facts, and a scenario without
  // an id gives a `scenarioId` of null.
  const seed = buildScenarioPreStorySeed({ timelineSetup: { events: [...events, relative] } });
  expect(seed.unresolved).toMatchObject([{ templateEventId: "", issues: ["Missing event ID or title"] }]);
  expect(seed.publicFacts).toMatchObject([{ relativeOffset: { amount: "3", unit: "days" }, scenarioId: null }]);
});

// Only the date of the event's own mode is put into words: in the second row the mode falls back
// to `approximate`, so `realDate` is ignored. Half a fictional date is shown without a separator,
// the unit stays plural even for 1, and a relative date without an amount gives an empty text.
it.each([
  [{}, "Before the RP · date unspecified"],
  [{ when: "Long ago", realDate: "1887-01-01" }, "Long ago"],
  [REAL, "1887-03-04 · 19:59"],
  [{ eventDateMode: "fictional", fictionalTime: "Third bell" }, "Third bell"],
  [{ eventDateMode: "relative", relativeAmount: 1, relativeUnit: "days" }, "1 days before RP start"],
  [{ eventDateMode: "relative" }, ""],
])("%j happened: %s", (date, words) => expect(whenOf(readEvent({ id: "e", ...date }))).toBe(words));
