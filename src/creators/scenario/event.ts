import { type Fields, looseTextOf, textOf } from "../../kit/read";
import { choiceIn, firstText, type ScenarioEntry, withoutMoved } from "./entries";
import { idsIn } from "./sheets";

/**
 * When a story begins, on one of two calendars. The date on the other one is kept, in case the member switches back.
 */
export interface StoryStart extends Fields {
  startingDateMode: "real" | "fictional";
  realDate: string;
  realTime: string;
  fictionalDate: string;
  fictionalTime: string;
}

/** Only the date that `eventDateMode` names counts. */
export interface EventDate {
  eventDateMode: DateMode;
  when: string;
  realDate: string;
  realTime: string;
  fictionalDate: string;
  fictionalTime: string;
  /** How many units before the story begins. */
  relativeAmount: number;
  relativeUnit: string;
}

/** Something that happened before the story, and who may know it. */
export interface PreStoryEvent extends ScenarioEntry, EventDate {
  title: string;
  details: string;
  impact: string;
  milestone: boolean;
  linkedCharacterIds: readonly string[];
  knownPlaceId: string;
  knowledgeType: KnowledgeType;
  knowledgeScope: KnowledgeScope;
  /** Who knows of the event, when not everybody does. */
  knowledgeCharacterIds: readonly string[];
}

export const DATE_MODES = {
  approximate: "Approximate / chronology only",
  real: "Real date + time",
  fictional: "Fictional date + time",
  relative: "Relative to RP start",
};
export type DateMode = keyof typeof DATE_MODES;

export const RELATIVE_UNITS = { hours: "Hours", days: "Days", weeks: "Weeks", months: "Months", years: "Years" };

/** `needs_review`: the member hasn't decided yet. */
export const KNOWLEDGE_TYPES = {
  needs_review: "Choose knowledge type…",
  fact: "Established fact",
  character_belief: "Character belief (not verified fact)",
  character_suspicion: "Character suspicion (not verified fact)",
  theory: "Character theory / interpretation (unverified)",
  open_question: "Open question / unresolved",
};
export type KnowledgeType = keyof typeof KNOWLEDGE_TYPES;

export const KNOWLEDGE_SCOPES = {
  needs_review: "Choose knowledge boundary…",
  all_cast: "Known to all scenario characters",
  selected: "Only selected characters",
};
export type KnowledgeScope = keyof typeof KNOWLEDGE_SCOPES;

/** Beliefs and suspicions need a character who has them. */
export const isPersonal = (type: string): boolean => type === "character_belief" || type === "character_suspicion";

/**
 * Older versions had other names for an event's details. `body` and `description` win over `details`, and are always
 * removed: otherwise they would also win over what the member writes next.
 */
export function readTitleAndDetails({ body, description, ...entry }: ScenarioEntry, untitled: string) {
  const title = firstText(entry.title, entry.name);
  const details = firstText(body, description, entry.details, entry.text);
  return { ...withoutMoved(entry, ["name", "text"], [title, details]), title: title || untitled, details };
}

export const readEvent = (entry: ScenarioEntry): PreStoryEvent => ({
  ...readTitleAndDetails(entry, "Timeline Event"),
  impact: looseTextOf(entry.impact).trim(),
  milestone: Boolean(entry.milestone),
  linkedCharacterIds: idsIn(entry.linkedCharacterIds ?? entry.linked_character_ids),
  eventDateMode: choiceIn(DATE_MODES, entry.eventDateMode, "approximate"),
  when: looseTextOf(entry.when).trim(),
  realDate: textOf(entry.realDate).trim(),
  realTime: textOf(entry.realTime).trim(),
  fictionalDate: looseTextOf(entry.fictionalDate).trim(),
  fictionalTime: looseTextOf(entry.fictionalTime).trim(),
  relativeAmount: Number(entry.relativeAmount) || 0,
  relativeUnit: textOf(entry.relativeUnit).trim() || "days",
  knownPlaceId: looseTextOf(entry.knownPlaceId).trim(),
  knowledgeType: choiceIn(KNOWLEDGE_TYPES, entry.knowledgeType, "needs_review"),
  knowledgeScope: choiceIn(KNOWLEDGE_SCOPES, entry.knowledgeScope, "needs_review"),
  knowledgeCharacterIds: idsIn(entry.knowledgeCharacterIds ?? entry.knowledge_character_ids),
});
