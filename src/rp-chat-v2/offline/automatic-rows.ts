import { newId } from "../../kit/ids";
import { looseTextOf } from "../../kit/read";
import { isProtected } from "../../service/protected";
import { BIBLE_KEYS } from "../../service/world-bible";
import { categoryIndex } from "../model/categories";
import type { BibleEntry, MemoryRecord } from "../model/story-data";
import { isSuppressed } from "../model/suppressed";
import { committedReply, type DerivedFact, type StoredStory } from "./stored-story";
import type { OfflineData } from "./story-records";

/**
 * The rows that the story writes by itself. Each comes from a committed reply, and is removed together with it. Rows
 * that the member has written or protected stay, and rows that they have deleted aren't written again.
 */

const canonOf = ({ turns }: StoredStory): Set<string> =>
  new Set(turns.flatMap((turn) => committedReply(turn)?.id ?? []));

/** A fact that comes from a reply. Only these become rows, not the member's own corrections. */
export type ReplyFact = DerivedFact & { sourceVariantId: string };

export const replyFacts = ({ derived }: StoredStory): ReplyFact[] =>
  derived.filter((fact): fact is ReplyFact => fact.sourceVariantId !== undefined);

/** Updates memories, World Bible and activity to the replies that are part of the story now. */
export function reconcileRows(data: OfflineData, story: StoredStory): void {
  const canon = canonOf(story);
  const isGone = (source: unknown) => source !== undefined && !canon.has(looseTextOf(source));
  const stays = (row: BibleEntry) =>
    row.source !== "automatic" || isProtected(row) || !isGone(row.sourceVariantId ?? "");
  data.activity = data.activity.map((row) =>
    isGone(row.sourceVariantId) && row.status !== "source-removed" ? { ...row, status: "source-removed" } : row,
  );
  data.memories = data.memories.filter(stays);
  for (const [place, rows] of Object.entries(data.bible)) data.bible[place] = rows.filter(stays);
  const missing = replyFacts(story).filter((fact) => isMissing(data, "memories", data.memories, fact));
  data.memories = [...data.memories, ...missing.map(memoryOf)];
}

/** Adds the rows that the World Bible lacks, in all categories or only in the one with the number `only`. */
export function fillBible(data: OfflineData, story: StoredStory, only: number | null): void {
  for (const fact of replyFacts(story)) {
    const place = fact.key.startsWith("time:") ? STORY_TIMELINE : CURRENT_STATE;
    const rows = data.bible[place] ?? [];
    if ((only !== null && only !== place) || !isMissing(data, `bible-${place}`, rows, fact)) continue;
    data.bible[place] = [...rows, { ...rowOf(fact), id: newId(), title: fact.key, text: wordsOf(fact.value) }];
  }
}

const KEYS: readonly string[] = BIBLE_KEYS;

/** The number of a category, which is given as a number or as a key. */
export const bibleListAt = (category: string): number =>
  /^\d+$/.test(category) ? Number(category) : KEYS.indexOf(category);

const CURRENT_STATE = categoryIndex("current_state");
const STORY_TIMELINE = categoryIndex("story_timeline");

function isMissing(data: OfflineData, kind: string, rows: readonly BibleEntry[], fact: ReplyFact): boolean {
  const isThere = rows.some((row) => row.key === fact.key && row.sourceVariantId === fact.sourceVariantId);
  return !isThere && !isSuppressed(data, kind, fact);
}

const rowOf = ({ key, sourceVariantId, sourceTurnId }: ReplyFact) => ({
  key,
  source: "automatic" as const,
  sourceVariantId,
  sourceTurnId,
});

const memoryOf = (fact: ReplyFact): MemoryRecord => ({
  ...rowOf(fact),
  id: `memory:${fact.sourceVariantId}:${fact.key}`,
  title: fact.key.startsWith("presence:") ? "A scene arrival or departure" : "An established change in time",
  text: `${fact.key}: ${wordsOf(fact.value)}`,
  archived: false,
  whoRemembers: [],
  participants: [],
  lockedFields: [],
  isPrivate: false,
});

const wordsOf = (value: unknown): string => (typeof value === "string" ? value : (JSON.stringify(value) ?? ""));
