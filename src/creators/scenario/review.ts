/*
 * Checks a scenario for the review and sums it up there. One half gathers a flat list of issues:
 * each check adds nothing or adds entries that carry a step, a reason and a link. The other half
 * turns the same scenario into six cards of named text rows. Both take their links from one table
 * of pages, in which the sixth step has no page and falls back to an anchor, and both ask `People`
 * for the names behind character ids.
 */
import { pluralize } from "../../kit/pluralize";
import { visibilityNow } from "../shared/visibility";
import { buildScenarioPreStorySeed } from "./pre-story-seed";
import { OWN_TONE, type Scenario, toneOf } from "./record";
import { OWN_PLACE, openingLocation } from "./scene";
import type { People } from "./sheets";
import { startOf } from "./timeline";
import { WORLD_LISTS, type WorldEntry, type WorldList } from "./world";

/** Something to correct before the scenario can be saved, with a link to the place. */
export interface ReviewIssue {
  /**
   * Text to show, such as "Step 4". The cards hold the bare number instead.
   */
  step: string;
  reason: string;
  /**
   * A page path, with a section anchor where one is known, or an anchor alone for step 6.
   */
  href: string;
}

/**
 * The empty path of step 6 matters: it is falsy, so the links built from it fall back to
 * `SECRETS`.
 */
const PAGES = {
  1: "creators/scenario/identity",
  2: "creators/scenario/cast",
  3: "creators/scenario/world",
  4: "creators/scenario/timeline",
  5: "creators/scenario/scene",
  6: "",
};
/**
 * The numbers 1 to 6, taken from the keys of `PAGES`, so a step can't be named without an entry
 * there.
 */
type Step = keyof typeof PAGES;

/** Secrets are corrected on the review page itself. */
const SECRETS = "#review-secrets";

/**
 * In `href`, `+` binds before `||`, so the fallback applies when page and section together are
 * empty. Step 4 with "#timeline-era" gives "creators/scenario/timeline#timeline-era"; step 6
 * without a section gives "#review-secrets".
 */
const issue = (step: Step, reason: string, section = ""): ReviewIssue => ({
  step: `Step ${step}`,
  reason,
  href: PAGES[step] + section || SECRETS,
});

/** Everything that is missing, or refers to something that is gone, in the order of the steps. */
export function reviewIssues(scenario: Scenario, people: People): ReviewIssue[] {
  const { carry, castSetup, worldSetup, timelineSetup, sceneSetup, reviewSetup } = scenario;
  const { cast } = carry;
  const { date, time } = startOf(timelineSetup);
  const { locationId, customLocation } = sceneSetup;
  // An empty id means no place was chosen, and `OWN_PLACE` has its own check for a name, so
  // neither counts as gone. Any other id has to belong to a place in the world: "gone" with no
  // places listed is reported.
  const isPlaceGone = !["", OWN_PLACE, ...worldSetup.locations.map(({ id }) => id)].includes(locationId);
  // An empty id is a choice not made, such as a scenario without a lead, and must not be reported
  // as a lost character.
  const isGone = (id: string) => id !== "" && !cast.includes(id);
  // Gives one issue for each id outside the cast, in the order of `ids`. A character may still
  // have a sheet and be reported here, because only membership of the cast counts.
  const missingPeople = (step: Step, subject: string, ids: readonly string[], section = "") =>
    ids
      .filter(isGone)
      .map((id) =>
        issue(step, `${subject} references a Character Sheet not in the scenario cast (${people.label(id)})`, section),
      );
  // Repeats are kept, so a missing character linked from two entries is reported twice.
  const linked = (entries: readonly { linkedCharacterIds: readonly string[] }[]) =>
    entries.flatMap(({ linkedCharacterIds }) => linkedCharacterIds);

  // Checks that don't apply spread an empty array and leave no trace. For a relationship, the
  // `Set` keeps a missing character who stands on both sides from being reported twice under
  // "Relationship"; the link to itself is a separate issue. The seed is built here just for its
  // unresolved points, whose reasons become issues of step 4.
  return [
    ...identityIssues(scenario),
    ...issueIf(!date, issue(4, "Choose a starting date, real or fictional", "#timeline-era")),
    ...issueIf(!time, issue(4, "Add a starting time for the chosen calendar", "#timeline-era")),
    ...issueIf(
      locationId === OWN_PLACE && !customLocation.trim(),
      issue(5, "Name your custom starting location", "#scene-location"),
    ),
    ...issueIf(!carry.opening.trim(), issue(5, "Write an opening message", "#scene-opening")),
    ...issueIf(isPlaceGone, issue(5, "Starting location no longer exists", "#scene-location")),
    ...issueIf(cast.length === 0, issue(2, "Add at least one Character Sheet to the scenario cast")),
    ...cast
      .filter((id) => !people.hasSheet(id))
      .map((id) => issue(2, `A cast member no longer has an accessible Character Sheet (${people.nameOrId(id)})`)),
    ...missingPeople(2, "Main character", [castSetup.leadId]),
    ...castSetup.relationships.flatMap(({ a, b, knownBy }) => [
      ...missingPeople(2, "Relationship", [...new Set([a, b])]),
      ...missingPeople(2, "Relationship visibility", knownBy),
      ...issueIf(a === b, issue(2, "Relationship connects a Character Sheet to itself")),
    ]),
    ...worldSetup.locations.flatMap(({ ownerId, associatedCharacterIds }: WorldEntry) => [
      ...missingPeople(3, "Place owner", [ownerId], "#world-places"),
      ...missingPeople(3, "Place residents", associatedCharacterIds, "#world-places"),
    ]),
    ...missingPeople(3, "World entry", linked([...worldSetup.groups_factions, ...worldSetup.important_objects])),
    ...missingPeople(4, "Timeline events", linked(timelineSetup.events)),
    ...missingPeople(4, "Timeline hooks", linked(timelineSetup.hooks)),
    ...sceneSetup.presentCast
      .filter(isGone)
      .map(() => issue(5, "An On Scene character is no longer selected in your cast", "#scene-cast")),
    ...reviewSetup.secrets.flatMap(({ title, knownBy }) => missingPeople(6, `Knowledge entry “${title}”`, knownBy)),
    ...buildScenarioPreStorySeed(scenario, { called: people.nameOrId }).unresolved.flatMap(({ issues }) =>
      issues.map((reason) => issue(4, reason, "#timeline-events")),
    ),
  ];
}

/**
 * Wraps the issue in an array so that it can be spread into a list. `found` is built before the
 * condition is looked at, so building it must work even when the check doesn't apply.
 */
const issueIf = (applies: boolean, found: ReviewIssue): ReviewIssue[] => (applies ? [found] : []);

/** What the first step requires. */
const identityIssues = ({ title, summary, rating, tone, customTone }: Scenario): ReviewIssue[] => [
  ...issueIf(!title.trim(), issue(1, "Scenario title is required")),
  ...issueIf(!summary.trim(), issue(1, "A scenario description is required")),
  ...issueIf(rating !== "SFW" && rating !== "NSFW", issue(1, "Choose SFW or NSFW")),
  ...issueIf(tone === OWN_TONE && !customTone.trim(), issue(1, "Define your custom tone")),
];

/** One step as the review shows it. */
export interface ReviewCard {
  step: Step;
  title: string;
  href: string;
  /**
   * Pairs rather than an object, so the order of display is explicit.
   */
  rows: readonly (readonly [name: string, value: string])[];
}

/** How each list of the world is counted; null for one that is left out. */
const WORLD_ROWS: Record<WorldList, { name: string; word: string } | null> = {
  locations: { name: "Known Places", word: "place" },
  groups_factions: { name: "Factions", word: "group" },
  important_objects: { name: "Important Objects", word: "item" },
  world_rules: null,
};

/**
 * Makes one card for each step, in step order. It doesn't judge the scenario: a blank value is
 * shown as "Not set", and counts are shown even when they are zero.
 */
export function reviewCards(scenario: Scenario, people: People): ReviewCard[] {
  const { carry, castSetup, worldSetup, timelineSetup, sceneSetup, reviewSetup } = scenario;
  const { date, time } = startOf(timelineSetup);
  const { secrets } = reviewSetup;
  // `label` is handed over without its object, so it must work without `this`. An empty list gives
  // an empty text, which lets the cast card put "No characters selected" in its place.
  const namesOf = (ids: readonly string[]) => ids.map(people.label).join(", ");
  // Blank parts are dropped before joining, so a genre without a tone shows no stray separator.
  const join = (...texts: string[]) => texts.filter((text) => text.trim()).join(" · ");
  // Rows follow the order in which the keys are written below. That holds for names like these;
  // keys that look like whole numbers would move to the front.
  const card = (step: Step, title: string, rows: Record<string, string>): ReviewCard => ({
    step,
    title,
    href: PAGES[step] || SECRETS,
    rows: Object.entries(rows).map(([name, value]) => [name, value.trim() || "Not set"]),
  });
  return [
    card(1, "Identity & Setup", {
      Title: scenario.title,
      Description: scenario.summary,
      "Universe / Source": scenario.source,
      "Genre / Tone": join(scenario.genre, toneOf(scenario)),
      "Visibility / Rating": join(visibilityNow(scenario.visibility), scenario.rating),
      "Canon Mode": scenario.canon,
    }),
    card(2, "Characters & Relationships", {
      Characters: namesOf(carry.cast) || "No characters selected",
      "Lead Character": castSetup.leadId ? people.label(castSetup.leadId) : "Not selected",
      Relationships: pluralize(castSetup.relationships.length, "relationship"),
      "Relationship Setup": castSetup.summary,
    }),
    card(3, "World & Setting", {
      ...Object.fromEntries(
        WORLD_LISTS.flatMap((list) => {
          const row = WORLD_ROWS[list];
          // The double brackets are needed: `flatMap` removes the outer array and leaves the name
          // and value pair for `Object.fromEntries`. A list marked null adds no row.
          return row ? [[row.name, pluralize(worldSetup[list].length, row.word)]] : [];
        }),
      ),
      "World History": worldSetup.history_backstory,
      "Physical Continuity": worldSetup.physical_continuity,
    }),
    card(4, "Timeline & Events", {
      "Starting Date": date,
      "Starting Time": time,
      Calendar: timelineSetup.startingDateMode === "real" ? "Real" : "Fictional",
      "Timeline Events": pluralize(timelineSetup.events.length, "event"),
      "Story Hooks": pluralize(timelineSetup.hooks.length, "hook"),
    }),
    card(5, "Starting Scene & RP Rules", {
      Location: openingLocation(scenario),
      "On Scene": namesOf(sceneSetup.presentCast),
      "Initial Situation": sceneSetup.situation,
      "Opening Message": carry.opening,
      "RP Rules": pluralize(sceneSetup.rules.length, "custom rule"),
    }),
    card(6, "Secrets & Continuity", {
      "Knowledge Entries": pluralize(secrets.length, "entry", "entries"),
      "Hidden Facts": pluralize(secrets.filter(({ kind }) => kind === "secret").length, "secret"),
      "Final Notes": reviewSetup.continuityNotes,
    }),
  ];
}
