/*
 * Turns a scenario's pre-story events into records that a story can take over. Each event is
 * checked first; one with issues goes to `unresolved`, and any other goes to exactly one of the
 * four lists of records. The checks come before the conversion because `listFor` and `recordFrom`
 * rely on a known type and scope. The scenario is read loosely as plain fields, and the function
 * is also published by name for callers outside the modules.
 */
import { publish } from "../../kit/publish";
import { type Fields, listOf, looseTextOf, recordOf, recordsOf } from "../../kit/read";
import type { PreStory } from "../shared/related-setup";
import { isPersonal } from "./event";
import { certaintyOf } from "./timeline";

/** One event in the shape that a story takes over. */
export interface PreStoryRecord extends Fields {
  /** Always the same for one story and event, so that no event is added twice. */
  rpSeedKey: string;
  templateEventId: string;
  title: string;
  details: string;
  impact: string;
  involvedCharacterIds: readonly string[];
  /**
   * Passed on as stored, or null when the event names no place.
   */
  knownPlaceId: unknown;
  knowledgeType: unknown;
  knowledgeScope: unknown;
  /**
   * The chosen knowers for the scope `selected`, otherwise the whole cast.
   */
  knownByCharacterIds: readonly string[];
}

export interface UnresolvedEvent {
  templateEventId: string;
  /**
   * The position among all events, faulty ones included, so it counts on across the lists and
   * shows the original sequence.
   */
  order: number;
  issues: readonly string[];
}

export interface PreStorySeed extends PreStory {
  publicFacts: PreStoryRecord[];
  restrictedFacts: PreStoryRecord[];
  characterKnowledge: PreStoryRecord[];
  theories: PreStoryRecord[];
  unresolved: UnresolvedEvent[];
}

declare global {
  interface Window {
    /**
     * Optional, as it is there only once `preStorySeed` has run.
     */
    buildScenarioPreStorySeed?: typeof buildScenarioPreStorySeed;
  }
}

export function preStorySeed(): void {
  publish("buildScenarioPreStorySeed", buildScenarioPreStorySeed);
}

/**
 * Sorts pre-story events by who may know them. Only facts that everybody knows are for a story's shared history; what
 * one character knows, believes or asks is only for them. Events with faults go into `unresolved`, each with what is
 * missing.
 */
export function buildScenarioPreStorySeed(
  scenario: Fields = {},
  { rpId = "", called = String }: { rpId?: string; called?(id: string): string } = {},
): PreStorySeed {
  const seed: PreStorySeed = {
    publicFacts: [],
    restrictedFacts: [],
    characterKnowledge: [],
    theories: [],
    unresolved: [],
  };
  const context = { ...contextOf(scenario), called };
  for (const [order, event] of recordsOf(listOf(context.start.events)).entries()) {
    const templateEventId = looseTextOf(event.id);
    // A character outside the cast who is both involved in an event and a knower of it would give
    // the same message twice; the set keeps one.
    const issues = [...new Set(issuesOf(event, context))];
    if (issues.length > 0) seed.unresolved.push({ templateEventId, order, issues });
    else {
      // The key joins story and event: "rp1" and "e2" give "rp1:prestory:e2", and without a story
      // id it is "prestory:e2". Changing this format would make events that were already taken
      // over look new.
      seed[listFor(event)].push({
        rpSeedKey: `${rpId ? `${rpId}:` : ""}prestory:${templateEventId}`,
        templateEventId,
        scenarioId: scenario.id ?? null,
        ...recordFrom(event, order, context.cast),
      });
    }
  }
  return seed;
}

/** What the events are checked against. */
interface CheckContext {
  cast: readonly string[];
  places: readonly string[];
  start: Fields;
  /** The character's name, for messages. */
  called(id: string): string;
}

const contextOf = (scenario: Fields): Omit<CheckContext, "called"> => ({
  cast: ids(recordOf(scenario.carry).cast),
  places: recordsOf(recordOf(scenario.worldSetup).locations).map(({ id }) => looseTextOf(id)),
  start: recordOf(scenario.timelineSetup),
});

/**
 * Duplicates are removed after the conversion to text, so ids that read the same count once.
 */
const ids = (list: unknown): string[] => [...new Set(listOf(list).map((id) => looseTextOf(id)))];

/**
 * The keys are also the types that `issuesOf` accepts, so a new type has to be added here.
 */
const TYPES: Record<string, "restrictedFacts" | "characterKnowledge" | "theories"> = {
  fact: "restrictedFacts",
  character_belief: "characterKnowledge",
  character_suspicion: "characterKnowledge",
  open_question: "characterKnowledge",
  theory: "theories",
};

/**
 * A fact is public only with the scope `all_cast`; with `selected` it is restricted. The scope
 * makes no difference to the list for the other types.
 */
const listFor = ({ knowledgeType, knowledgeScope }: Fields) =>
  knowledgeType === "fact" && knowledgeScope === "all_cast"
    ? "publicFacts"
    : (TYPES[looseTextOf(knowledgeType)] ?? "characterKnowledge");

const recordFrom = (event: Fields, order: number, cast: readonly string[]) => {
  const { eventDateMode: mode, knowledgeType, knowledgeScope } = event;
  // The mode is the first half of the property's name: "real" and "Date" read `realDate`. Other
  // modes have no exact date and give null.
  const dateField = (name: "Date" | "Time") =>
    mode === "real" || mode === "fictional" ? event[`${mode}${name}`] : null;
  return {
    source: "scenario_pre_story",
    order,
    title: looseTextOf(event.title).trim(),
    details: looseTextOf(event.details),
    impact: looseTextOf(event.impact),
    eventDateMode: mode ?? "approximate",
    date: dateField("Date"),
    time: dateField("Time"),
    approximateDate: event.when ?? null,
    relativeOffset: mode === "relative" ? { amount: event.relativeAmount, unit: event.relativeUnit } : null,
    involvedCharacterIds: ids(event.linkedCharacterIds),
    knownPlaceId: event.knownPlaceId ?? null,
    knowledgeType,
    knowledgeScope,
    epistemicStatus: certaintyOf(looseTextOf(knowledgeType)),
    knownByCharacterIds: knowledgeScope === "selected" ? ids(event.knowledgeCharacterIds) : cast,
    milestone: Boolean(event.milestone),
  };
};

/**
 * Runs through all checks instead of stopping at the first, so the author sees everything that is
 * missing at once. Each pair holds whether the issue applies and its text.
 */
function issuesOf(event: Fields, { cast, places, start, called }: CheckContext): string[] {
  const { knowledgeType: type, knowledgeScope: scope, knownPlaceId: place } = event;
  const knowers = ids(event.knowledgeCharacterIds);
  // Those involved and those who know are both held against the cast.
  const absent = [...ids(event.linkedCharacterIds), ...knowers].filter((id) => !cast.includes(id));
  const issues: [boolean, string][] = [
    [!looseTextOf(event.id) || !looseTextOf(event.title).trim(), "Missing event ID or title"],
    [!Object.hasOwn(TYPES, looseTextOf(type)), "Knowledge status not reviewed"],
    [scope !== "all_cast" && scope !== "selected", "Knowledge scope not reviewed"],
    [scope === "selected" && knowers.length === 0, "Select knowledge holders"],
    [isPersonal(looseTextOf(type)) && scope !== "selected", "Beliefs and suspicions require named knowers"],
    ...absent.map((id): [boolean, string] => [true, `Character Sheet not in scenario cast: ${called(id)}`]),
    [Boolean(place) && !places.includes(looseTextOf(place)), "Known Place not found"],
    ...dateIssues(event, start),
  ];
  return issues.flatMap(([applies, text]) => (applies ? [text] : []));
}

function dateIssues(event: Fields, start: Fields): [boolean, string][] {
  if (event.eventDateMode === "fictional") {
    return [[!event.fictionalDate || !event.fictionalTime, "Incomplete fictional date/time"]];
  }
  if (event.eventDateMode === "relative") {
    // Written as a negated "greater than", so that a missing or unreadable amount, which becomes
    // NaN, is an issue too. A test for "at most 0" would let NaN through.
    return [[!(Number(event.relativeAmount) > 0), "Relative offset must be positive"]];
  }
  // Approximate dates and events without a mode have nothing to compare.
  if (event.eventDateMode !== "real") return [];
  // The event and the start both need a date and a time, or the comparison below would work with
  // half a timestamp.
  const isWhole = [event, start].every(({ realDate, realTime }) => realDate && realTime);
  // Compared as text, which follows time as long as both are in the padded form of date and time
  // inputs: "2024-05-01T09:30" sorts before "2024-05-01T10:00". An event at the very moment of the
  // start counts as not before it.
  const moment = ({ realDate, realTime }: Fields) => `${looseTextOf(realDate)}T${looseTextOf(realTime)}`;
  return start.startingDateMode === "real" && isWhole
    ? [[moment(event) >= moment(start), "Event is not before RP start"]]
    : [[true, "Real dates need complete starting and event timestamps"]];
}
