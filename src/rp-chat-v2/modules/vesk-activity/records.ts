/*
 * Turns loosely typed log rows into uniform events, then filters, counts or exports them. The
 * exported functions take unknown input and run it through normalizeActivity themselves, so
 * callers may pass raw rows or events that are already normalised. Filtering keeps private events
 * but lets a search match them only once they are revealed, and the exports leave them out
 * altogether. The lists of kinds and statuses at the top define which values are accepted;
 * anything else falls back to a default.
 */
import { foldText } from "../../../kit/fold";
import { looseTextOf, recordsOf, textOf } from "../../../kit/read";

/** The story engine's own log: what it did behind the scenes, not what happened in the story. */

export const ACTIVITY_KINDS = Object.freeze([
  "chat",
  "world_bible",
  "memory",
  "timeline",
  "knowledge",
  "system",
  "import",
] as const);
export type ActivityKind = (typeof ACTIVITY_KINDS)[number];

export const LABELS: Readonly<Record<ActivityKind, string>> = Object.freeze({
  chat: "Chat & RP",
  world_bible: "World Bible",
  memory: "Memories",
  timeline: "Timeline & Events",
  knowledge: "Knowledge & Theories",
  system: "System",
  import: "Import",
});

export const OUTCOMES = Object.freeze({
  completed: "Processed",
  skipped: "Skipped",
  failed: "Failed",
  running: "Running",
  queued: "Queued",
} as const);
export type ActivityStatus = keyof typeof OUTCOMES;
/**
 * Repeats the keys of OUTCOMES as a list for normalizeActivity to search. The type rejects an
 * unknown word but doesn't notice a missing one, and events with a status missing here would be
 * read as "completed".
 */
export const ACTIVITY_STATUSES: readonly ActivityStatus[] = Object.freeze([
  "completed",
  "skipped",
  "failed",
  "running",
  "queued",
]);

export interface ActivityRef {
  id: string;
  label: string;
  kind: string;
}

export interface EngineActivityEvent {
  id: string;
  type: ActivityKind;
  status: ActivityStatus;
  /**
   * Kept as text and not checked, so it may be empty or unreadable as a date. Code that needs a
   * time has to handle that itself.
   */
  at: string;
  title: string;
  summary: string;
  entityLabel: string;
  entityId: string;
  characterIds: string[];
  sources: ActivityRef[];
  links: ActivityRef[];
  changes: { field: string; before: string; after: string }[];
  private: boolean;
  image: string;
  jobId: string;
  correlationId: string;
  attempt: number;
}

/**
 * Anything that isn't an array counts as an empty list, so missing fields need no special case.
 */
const rows = (value: unknown) => (Array.isArray(value) ? recordsOf(value) : []);

/**
 * References without an id are dropped because nothing could be opened with them. The second
 * argument is the kind given to those that name none.
 */
const refs = (value: unknown, otherwise: string): ActivityRef[] =>
  rows(value)
    .map(({ id, label, kind }) => ({
      id: looseTextOf(id),
      label: looseTextOf(label),
      kind: looseTextOf(kind) || otherwise,
    }))
    .filter(({ id }) => id !== "");

/**
 * Never rejects the input as a whole: rows without an id are skipped and other gaps are filled
 * with defaults. The result keeps the order of the rows.
 */
export function normalizeActivity(items: unknown): EngineActivityEvent[] {
  const events = new Map<string, EngineActivityEvent>();
  for (const row of rows(items)) {
    const id = looseTextOf(row.id);
    // The first row with an id wins; later ones with the same id are ignored, not merged.
    if (!id || events.has(id)) continue;
    events.set(id, {
      id,
      type: ACTIVITY_KINDS.find((kind) => kind === row.type) ?? "system",
      status: ACTIVITY_STATUSES.find((status) => status === row.status) ?? "completed",
      at: looseTextOf(row.at),
      title: looseTextOf(row.title),
      summary: looseTextOf(row.summary),
      entityLabel: looseTextOf(row.entityLabel),
      entityId: looseTextOf(row.entityId),
      characterIds: [
        ...new Set((Array.isArray(row.characterIds) ? row.characterIds : []).map((each) => looseTextOf(each))),
      ].filter(Boolean),
      sources: refs(row.sources, "message"),
      links: refs(row.links, "entry"),
      changes: rows(row.changes).map(({ field, before, after }) => ({
        field: looseTextOf(field),
        before: looseTextOf(before),
        after: looseTextOf(after),
      })),
      private: row.private === true,
      image: ARTWORK.includes(textOf(row.image)) ? textOf(row.image) : "",
      jobId: looseTextOf(row.jobId),
      correlationId: looseTextOf(row.correlationId),
      attempt: Math.max(0, Number(row.attempt) || 0),
    });
  }
  return [...events.values()];
}

/**
 * The only pictures an event may name; any other value becomes an empty string, and the inspector
 * then shows no picture. The names are written with a hyphen, "world-bible", unlike the kind
 * "world_bible".
 */
const ARTWORK = ["chat", "world-bible", "memory", "timeline", "knowledge", "system", "import"].map(
  (name) => `${name}.webp`,
);

export function activityCounts(items: unknown): Record<ActivityKind | "total", number> {
  const events = normalizeActivity(items);
  // Goes through the list of kinds rather than the events, so a kind without events still gets a
  // 0.
  const counts = ACTIVITY_KINDS.map((kind) => [kind, events.filter(({ type }) => type === kind).length]);
  return { total: events.length, ...Object.fromEntries(counts) };
}

export interface ActivityQuery {
  tab?: string;
  search?: string;
  status?: string;
  character?: string;
  /**
   * Understands "today", "7d" and "30d"; other values set no limit.
   */
  date?: string;
  sort?: string;
  revealed?: ReadonlySet<string>;
  /**
   * The current time in milliseconds, to be given where the result must not depend on the real
   * clock.
   */
  now?: number;
}

const DAY = 86_400_000;

/**
 * An omitted field doesn't restrict the result. The filters apply together, and the sorting works
 * on the fresh array from normalizeActivity, so the caller's own list keeps its order.
 */
export function filterActivity(events: unknown, query: ActivityQuery = {}): EngineActivityEvent[] {
  const { tab = "all", status = "all", character = "all", sort = "newest", revealed = new Set() } = query;
  // Folded in the same way as searchTextOf, since the comparison is a plain includes. " CAFE "
  // thus finds "Café", and a search of mere spaces counts as none.
  const wanted = foldText((query.search ?? "").trim());
  const since = earliest(query.date, query.now ?? Date.now());
  const order = sort === "oldest" ? 1 : -1;
  // Without a search term private events pass even unrevealed, and the card conceals their
  // content. With one they must be revealed, because a match alone would betray a hidden word.
  const isFound = (event: EngineActivityEvent) =>
    !wanted || ((!event.private || revealed.has(event.id)) && searchTextOf(event).includes(wanted));
  // An event without a readable date fails a date filter, as comparing NaN yields false, but it
  // stays in the list when no such filter is set.
  return normalizeActivity(events)
    .filter(({ type }) => tab === "all" || type === tab)
    .filter((event) => status === "all" || event.status === status)
    .filter(({ characterIds }) => character === "all" || characterIds.includes(character))
    .filter(({ at }) => since === null || Date.parse(at) >= since)
    .filter(isFound)
    .sort((one, other) => order * (timeOf(one) - timeOf(other)));
}

/**
 * Undated events count as 1970, which puts them last among newest first and first among oldest
 * first. A NaN here would make the sorting unreliable.
 */
const timeOf = ({ at }: EngineActivityEvent): number => Date.parse(at) || 0;

/**
 * Covers the labels of links and sources but not the recorded changes or any ids.
 */
const searchTextOf = ({ title, summary, entityLabel, links, sources }: EngineActivityEvent): string =>
  foldText([title, summary, entityLabel, ...[...links, ...sources].map(({ label }) => label)].join(" "));

/** The earliest time that a date filter shows. There is no latest one, so events from the future are shown, too. */
function earliest(date: string | undefined, now: number): number | null {
  // Midnight in the local time zone; setHours returns the timestamp that is needed here.
  if (date === "today") return new Date(now).setHours(0, 0, 0, 0);
  // A span counted back from this moment, not from midnight. An event exactly 604,800,000 ms old
  // is still included.
  if (date === "7d") return now - 7 * DAY;
  return date === "30d" ? now - 30 * DAY : null;
}

/** Private events are never exported, not even while the member has revealed them. */
const publicEvents = (events: unknown): EngineActivityEvent[] =>
  normalizeActivity(events).filter((event) => !event.private);

/**
 * The order has to match the cells in exportActivityCsv, which are placed by position.
 */
const HEADERS = ["timestamp", "type", "status", "title", "summary", "entity", "sources"];

/**
 * Each cell is quoted and its inner quotes doubled, so commas and line breaks in a title don't
 * split the row: A "quote" becomes "A ""quote""". Several source ids share one cell, separated by
 * semicolons.
 */
export const exportActivityCsv = (events: unknown): string =>
  [
    HEADERS,
    ...publicEvents(events).map(({ at, type, status, title, summary, entityLabel, sources }) => [
      at,
      type,
      status,
      title,
      summary,
      entityLabel,
      sources.map(({ id }) => id).join(";"),
    ]),
  ]
    .map((cells) => cells.map((cell) => `"${cell.replaceAll('"', '""')}"`).join(","))
    .join("\r\n");

/**
 * Holds the complete events, including links, changes and job ids that the CSV omits. The export
 * time comes from the real clock, so two exports of the same log differ.
 */
export const exportActivityJson = (events: unknown): string =>
  JSON.stringify(
    { schema: "rerozora-vesk-activity-export-v1", exportedAt: new Date().toISOString(), events: publicEvents(events) },
    null,
    2,
  );
