import type { SelectOption } from "../../conversation/ui-components";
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

/** Ids may hold anything, an address can't. */
export const eventRoute = (id: string): string => `timeline/${encodeURIComponent(id)}`;
export const editRoute = (id: string): string => `timeline/edit:${encodeURIComponent(id)}`;

/** What the story engine has derived from accepted replies. It is told of, never changed. */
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

/** The row with what a form says otherwise laid over it. Everything else stays, also what no form shows. */
export function writtenEvent(row: RpTimelineEvent, { important, ...texts }: FormValues): RpTimelineEvent {
  const changed = Object.entries(texts)
    .map(([name, text]) => [name, name === "title" ? text.trim() : text] as const)
    .filter(([name, text]) => text !== textOf(row[name]));
  const words: FormValues = Object.fromEntries(changed);
  // What happens in a scene is one sentence, which is the title and the text.
  const isOneSentence = row.sceneEvent === true && row.text === row.title;
  const isImportant = important !== "";
  const isMarked = important !== undefined && isImportant !== (row.important === true);
  return {
    ...row,
    ...(isOneSentence && words.title && { text: words.title }),
    ...words,
    ...(isMarked && { important: isImportant }),
    // Their own words don't go with the reply that had told of it.
    ...(changed.length > 0 && { source: "manual" }),
  };
}

/** The choices of a field that a row may lack: then the first one says so, and stays until another is chosen. */
export const orNone = (options: readonly string[], isMissing: boolean, none: string): SelectOption[] => [
  ...(isMissing ? [{ value: "", label: none }] : []),
  ...options,
];
