import type { SelectOption } from "../../chat-ui/ui-components";
import { type Fields, textOf } from "../../kit/read";
import type { FormValues } from "../app/app-types";
import type { RpTimelineEvent } from "../model/story-data";

/** What the story's timeline consists of, and how members change it. */

export const PHASES = [
  "Dawn",
  "Early morning",
  "Morning",
  "Noon",
  "Afternoon",
  "Sunset",
  "Evening",
  "Late evening",
  "Night",
  "Midnight",
];

export const EVENT_TYPES = ["Scene event", "Conversation", "Confrontation", "Arrival", "Milestone", "Other"];

/** The id is encoded, since it may contain characters that an address can't. */
export const eventRoute = (id: string): string => `timeline/${encodeURIComponent(id)}`;
export const editRoute = (id: string): string => `timeline/edit:${encodeURIComponent(id)}`;

/** A change of time that the story engine has found in accepted replies. Members can read it, but not change it. */
export interface Transition {
  id: string;
  phase: string;
  variantId: string;
}

export const transitionsIn = (derived: readonly Fields[]): Transition[] =>
  derived
    .filter(({ key }) => textOf(key).startsWith("time:"))
    .map(({ key, value, sourceVariantId }) => ({
      id: `${textOf(key)}@${textOf(sourceVariantId)}`,
      phase: textOf(value),
      variantId: textOf(sourceVariantId),
    }));

/** The event with the changed texts of a form. Everything else stays, including fields that no form shows. */
export function editedEvent(row: RpTimelineEvent, { important, ...texts }: FormValues): RpTimelineEvent {
  const changed = Object.entries(texts)
    .map(([name, text]) => [name, name === "title" ? text.trim() : text] as const)
    .filter(([name, text]) => text !== textOf(row[name]));
  const words: FormValues = Object.fromEntries(changed);
  // The event of a scene has the same sentence as title and as text, so both are changed together.
  const isOneSentence = row.sceneEvent === true && row.text === row.title;
  const isImportant = important !== "";
  const hasMarkChanged = important !== undefined && isImportant !== (row.important === true);
  return {
    ...row,
    ...(isOneSentence && words.title && { text: words.title }),
    ...words,
    ...(hasMarkChanged && { important: isImportant }),
    // Once the member has changed the text, it no longer comes from a reply, and stays if that is deleted.
    ...(changed.length > 0 && { source: "manual" }),
  };
}

/** The choices of a field. If the record has no value, the first choice says so. */
export const orNone = (options: readonly string[], isMissing: boolean, none: string): SelectOption[] => [
  ...(isMissing ? [{ value: "", label: none }] : []),
  ...options,
];
