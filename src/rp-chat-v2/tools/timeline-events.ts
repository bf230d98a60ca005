import type { SelectOption } from "../../conversation/ui-components";
import { newId } from "../../kit/ids";
import { type Fields, textOf } from "../../kit/read";
import type { FormValues } from "../app/app-types";
import type { RpData, RpTimelineEvent, StoryDate } from "../model/story-data";
import { dateInWords, dayInWords } from "../model/story-day";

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

export const whenOf = ({ date, phase }: Pick<RpTimelineEvent, "date" | "phase">): string =>
  [dayInWords(date), phase].filter(Boolean).join(" · ");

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
  };
}

export const newEvent = (id: string): RpTimelineEvent => ({ id, title: "", text: "", source: "manual" });

/** A date or time that the member corrects leaves a trace in the story's past. */
export function noteTimeCorrection(data: RpData, before: StoryDate): void {
  const [was, is] = [before, data.date].map((date) => whenOf({ date: dateInWords(date), phase: date.phase }));
  if (was === is) return;
  const text = `${was || "Unspecified"} → ${is || "Unspecified"}`;
  const { era: date, phase } = data.date;
  data.timeline = [{ ...newEvent(newId()), title: "Manual time correction", text, date, phase }, ...data.timeline];
}

/** The choices of a field that a row may lack: then the first one says so, and stays until another is chosen. */
export const orNone = (options: readonly string[], isMissing: boolean, none: string): SelectOption[] => [
  ...(isMissing ? [{ value: "", label: none }] : []),
  ...options,
];
