import { isKeptScenario, keptScenariosIn } from "../../backend/cloud-sync/kept-scenarios";
import { historyOf, shownTime, timeAfter, writtenAt } from "../../backend/cloud-sync/versions";
import { SAVED_CHARACTERS_KEY } from "../../creators/character/draft";
import { SAVED_ADVANCED_KEY, SAVED_SIMPLE_KEY, SCENARIOS_KEY } from "../../creators/scenario/draft";
import { LOCAL_SCENARIO_KEY } from "../../creators/scenario/local-scenario";
import { foldText } from "../../kit/fold";
import { pluralize } from "../../kit/pluralize";
import { type Fields, isRecord, recordOf, recordsOf, textOf } from "../../kit/read";
import { changeJson, readJson, type Store } from "../../kit/storage";
import { storedRows } from "../device-rps/device-rps";
import { sampleDrafts } from "./samples";

/** One draft in the page's list. `row` is the stored record, with all of its fields. */
export interface DraftEntry {
  source: DraftSource;
  id: string | number;
  type: "scenario" | "character";
  title: string;
  description: string;
  /** Empty if the time is unknown. */
  updated: string;
  /** The artwork that is shown if there is no picture. */
  cover: string;
  /** The draft's own picture, or empty. */
  picture: string;
  selected: readonly unknown[];
  row: Fields;
}

export type DraftSource = "scenarios" | "characters" | "samples" | CreatorSource;
type CreatorSource = "sheets" | "advancedScenarios" | "simpleScenarios" | "keptScenarios";

/**
 * Where the drafts are stored. `sheets` are those of the character creator, and `characters` the short ones that are
 * written in My Drafts itself.
 */
export const DRAFT_KEYS: Readonly<Record<DraftSource, string>> = {
  sheets: SAVED_CHARACTERS_KEY,
  advancedScenarios: SAVED_ADVANCED_KEY,
  simpleScenarios: SAVED_SIMPLE_KEY,
  keptScenarios: SCENARIOS_KEY,
  scenarios: SCENARIOS_KEY,
  characters: "rerozora-character-drafts",
  samples: "rerozora-demo-drafts",
};

/** Whether the draft was written in one of the creators. Only that creator changes it. */
export const isFromCreator = (source: DraftSource): source is CreatorSource =>
  ["sheets", "advancedScenarios", "simpleScenarios", "keptScenarios"].includes(source);

/**
 * All drafts on the device: those of the creators, the member's scenarios and character drafts, and the samples. The
 * samples are stored only when one of them is changed.
 */
export const draftEntries = (device: Store, now = new Date()): DraftEntry[] =>
  (Object.keys(DRAFT_KEYS) as DraftSource[]).flatMap((source) =>
    readJson(device, DRAFT_KEYS[source], (value) => recordsOf(rowsOf(source, value, now)))
      .filter((row) => source !== "scenarios" || !isKeptScenario(row))
      .map((row) => entryOf(source, row)),
  );

function rowsOf(source: DraftSource, value: unknown, now: Date): unknown[] {
  if (source === "keptScenarios") return keptScenariosIn(value);
  return source === "samples" && !Array.isArray(value) ? sampleDrafts(now) : storedRows(value);
}

function entryOf(source: DraftSource, row: Fields): DraftEntry {
  const { id, cover, selected } = row;
  const isScenario = source === "scenarios" || (isFromCreator(source) && source !== "sheets");
  const isCharacter = source === "sheets" || (!isScenario && row.type === "character");
  const description = textOf(row.description) || textOf(row.summary);
  return {
    source,
    id: typeof id === "number" ? id : textOf(id),
    type: isCharacter ? "character" : "scenario",
    title: textOf(row.title) || description.slice(0, 45) || `Untitled ${isCharacter ? "Character" : "Scenario"}`,
    description,
    updated: shownTime(row),
    cover: isScenario ? "castle" : textOf(cover) || (isCharacter ? "character" : "castle"),
    picture: textOf(row.image),
    selected: Array.isArray(selected) ? selected : [],
    row,
  };
}

/** Whether this is a sample in which the member has changed nothing. */
export const isExample = ({ source, id, title, description }: DraftEntry): boolean =>
  source === "samples" &&
  sampleDrafts(new Date()).some((each) => each.id === id && each.title === title && each.description === description);

type Place = Pick<DraftEntry, "source" | "id">;

/** False when the device had no room for the new title. */
export function renameDraft(device: Store, place: Place, title: string, now = new Date()): boolean {
  const renamed = ({ creatorDraft, ...row }: Fields): Fields => ({
    ...row,
    title,
    // The new title makes a saved scenario a newer version, so that pages on which it is open notice the change.
    ...(isRecord(creatorDraft) && {
      creatorDraft: { ...creatorDraft, updatedAt: timeAfter(writtenAt(creatorDraft)), over: historyOf(creatorDraft) },
    }),
  });
  const isRenamed = changeRows(device, place, now, (rows, isOwn) =>
    rows.map((row) => (isOwn(row) ? renamed(recordOf(row)) : row)),
  );
  // This scenario is also the one being written, so the next save there would bring back the old title.
  const isCurrent = place.source === "scenarios" && readJson(device, LOCAL_SCENARIO_KEY, recordOf).id === place.id;
  if (isRenamed && isCurrent) changeJson(device, LOCAL_SCENARIO_KEY, recordOf, (current) => ({ ...current, title }));
  return isRenamed;
}

/**
 * Saves the changed texts of a character draft. A new draft comes first in the list. Returns false if the device had no
 * room.
 */
export function saveCharacterDraft(
  device: Store,
  { source, id, row }: Pick<DraftEntry, "source" | "id" | "row">,
  written: { title?: string; description?: string },
  now = new Date(),
): boolean {
  const saved = (before: Fields) => ({ ...before, ...written, updated: now.toISOString() });
  return changeRows(device, { source, id }, now, (rows, isOwn) =>
    rows.some(isOwn) ? rows.map((each) => (isOwn(each) ? saved(recordOf(each)) : each)) : [saved(row), ...rows],
  );
}

const changeRows = (
  device: Store,
  { source, id }: Place,
  now: Date,
  change: (rows: unknown[], isOwn: (row: unknown) => boolean) => unknown[],
): boolean =>
  changeJson(
    device,
    DRAFT_KEYS[source],
    (value) => rowsOf(source, value, now),
    (rows) => change(rows, (row) => isRecord(row) && row.id === id),
  ) !== null;

export const draftsToShow = (entries: readonly DraftEntry[], type: string, search: string): DraftEntry[] => {
  const wanted = foldText(search);
  return entries.filter(
    (entry) =>
      (type === "all" || entry.type === type) && foldText(`${entry.title} ${entry.description}`).includes(wanted),
  );
};

/** For example "2 hours ago"; empty if the time is unknown. */
export function elapsed(updated: string, now = new Date()): string {
  const hours = Math.max(0, Math.floor((now.getTime() - Date.parse(updated)) / 3_600_000));
  if (Number.isNaN(hours)) return "";
  if (hours < 1) return "just now";
  const [number, unit] = hours < 24 ? [hours, "hour"] : [Math.floor(hours / 24), "day"];
  return `${pluralize(number, unit)} ago`;
}
