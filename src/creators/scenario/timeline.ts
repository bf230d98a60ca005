/*
 * Turns the stored timeline of a scenario into typed fields, and those fields into the lists of
 * its profile. `readTimelineSetup` settles the calendar first, then fills gaps from the profile.
 * `timelineProfile` goes the other way: it takes the start from `startOf`, keeps the events that
 * pass `isCommonFact`, and sums them up with `whenOf` in front. The profile can therefore hold
 * fewer events than the setup, and isn't a full replacement for it.
 */
import { isCalendarDate } from "../../kit/local-time";
import { type Fields, looseTextOf, recordOf, textOf } from "../../kit/read";
import { profileEntry, readEntries, type ScenarioEntry } from "./entries";
import { type EventDate, type PreStoryEvent, readEvent, readTitleAndDetails, type StoryStart } from "./event";
import { eventFaults } from "./event-faults";
import type { Scenario } from "./record";
import { idsIn } from "./sheets";

/** When the story begins, what happened before, and what could set it in motion. */
export interface TimelineSetup extends StoryStart {
  events: readonly PreStoryEvent[];
  hooks: readonly StoryHook[];
}

export interface StoryHook extends ScenarioEntry {
  title: string;
  details: string;
  linkedCharacterIds: readonly string[];
}

/** A draft without a timeline takes it from its profile. */
export function readTimelineSetup(value: unknown, profile: Fields): TimelineSetup {
  const setup = recordOf(value);
  const scene = recordOf(profile.starting_scene);
  // An older `startingEra` goes before the profile's date. With `??` an empty one counts as given
  // too.
  const date = looseTextOf(setup.startingEra ?? scene.date_or_era).trim();
  const startingDateMode = modeOf(setup.startingDateMode, date);
  // The older value fills only the calendar that is in use. With "Third of Mist" from the profile
  // and no stored mode, `fictionalDate` gets that text and `realDate` stays empty. A stored empty
  // string is kept, so a date that was cleared doesn't come back.
  const stored = (name: string, otherwise: unknown, mode: string) =>
    looseTextOf(setup[name] ?? (startingDateMode === mode ? otherwise : "")).trim();
  // A stored list wins even when it is empty, or deleted events would return from the profile.
  const listed = (name: "events" | "hooks", older: string) =>
    Array.isArray(setup[name]) ? setup[name] : profile[older];
  // The spread comes first: fields unknown to this code survive, and the values read here replace
  // their stored forms.
  return {
    ...setup,
    startingDateMode,
    realDate: stored("realDate", date, "real"),
    realTime: stored("realTime", scene.time, "real"),
    fictionalDate: stored("fictionalDate", date, "fictional"),
    fictionalTime: stored("fictionalTime", scene.time, "fictional"),
    events: readEntries(listed("events", "story_timeline"), (details) => ({ details }), readEvent),
    hooks: readEntries(listed("hooks", "goals_hooks"), (details) => ({ details }), readHook),
  };
}

/**
 * A valid stored mode wins whatever the date looks like. Otherwise no date or a calendar date
 * means "real", and any other text means "fictional".
 */
const modeOf = (stored: unknown, date: string): StoryStart["startingDateMode"] =>
  stored === "real" || stored === "fictional" ? stored : !date || isCalendarDate(date) ? "real" : "fictional";

export const readHook = (entry: ScenarioEntry): StoryHook => ({
  ...readTitleAndDetails(entry, "Story Hook"),
  linkedCharacterIds: idsIn(entry.linkedCharacterIds ?? entry.linked_character_ids),
});

/** The story's start on the chosen calendar. */
export const startOf = (timeline: StoryStart): { date: string; time: string } =>
  timeline.startingDateMode === "real"
    ? { date: timeline.realDate, time: timeline.realTime }
    : { date: timeline.fictionalDate, time: timeline.fictionalTime };

/** When an event happened, in the way that the member has dated it. */
export function whenOf({ eventDateMode, when, relativeAmount, relativeUnit, ...dates }: EventDate): string {
  // Drops empty parts, so a time without a date appears without a stray separator.
  const join = (...parts: string[]) => parts.filter(Boolean).join(" · ");
  if (eventDateMode === "real") return join(dates.realDate, dates.realTime);
  if (eventDateMode === "fictional") return join(dates.fictionalDate, dates.fictionalTime);
  if (eventDateMode === "approximate") return when || "Before the RP · date unspecified";
  // Also the way out for any mode not handled above. An amount of 3 with "years" gives "3 years
  // before RP start"; an amount of 0 gives an empty string, which `eventSummary` leaves out.
  return relativeAmount > 0 ? `${relativeAmount} ${relativeUnit} before RP start` : "";
}

/** Only facts that everybody knows may enter a story's shared history. */
export const isCommonFact = (event: PreStoryEvent, scenario: Scenario): boolean =>
  event.knowledgeType === "fact" && event.knowledgeScope === "all_cast" && eventFaults(event, scenario).length === 0;

/**
 * Types that aren't listed, and an empty one, become "possible" in `certaintyOf`.
 */
const CERTAINTY = new Map([
  ["fact", "explicit"],
  ["theory", "speculation"],
]);

/** How sure a story may be of it. */
export const certaintyOf = (knowledgeType: string): string => CERTAINTY.get(knowledgeType) ?? "possible";

export function timelineProfile(scenario: Scenario): Fields {
  const { timelineSetup, profile } = scenario;
  const { date, time } = startOf(timelineSetup);
  // Serves both events and hooks. `StoryHook` declares no knowledge fields, so they are read as
  // loose texts here; an empty one becomes null, with the status "possible".
  const knowledgeOf = (entry: ScenarioEntry) => ({
    linked_character_ids: idsIn(entry.linkedCharacterIds),
    knowledge_type: textOf(entry.knowledgeType) || null,
    knowledge_scope: textOf(entry.knowledgeScope) || null,
    epistemic_status: certaintyOf(textOf(entry.knowledgeType)),
    knowledge_character_ids: idsIn(entry.knowledgeCharacterIds),
    known_place_id: textOf(entry.knownPlaceId) || null,
  });
  // Events are filtered and hooks are not. The starting scene keeps its other fields, such as the
  // location, and gets just a new date and time.
  return {
    story_timeline: timelineSetup.events
      .filter((event) => isCommonFact(event, scenario))
      .map((event) => profileEntry("story_timeline", event.id, eventSummary(event), knowledgeOf(event))),
    goals_hooks: timelineSetup.hooks.map((hook) =>
      profileEntry("goals_hooks", hook.id, [hook.title, hook.details].filter(Boolean).join(" — "), knowledgeOf(hook)),
    ),
    starting_scene: { ...recordOf(profile.starting_scene), date_or_era: date, time },
  };
}

/**
 * With every part given, the result is like "3 years before RP start — The flood: Half the town. |
 * Impact: No trade. | Major milestone". Each part brings its own separator, so leaving one out
 * leaves no gap.
 */
function eventSummary(event: PreStoryEvent): string {
  const { title, details, impact, milestone } = event;
  const head = [whenOf(event), title].filter(Boolean).join(" — ");
  return [head, details && `: ${details}`, impact && ` | Impact: ${impact}`, milestone && " | Major milestone"]
    .filter(Boolean)
    .join("");
}
