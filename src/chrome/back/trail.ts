import { isRecord, numberOf, recordsOf, textOf } from "../../kit/read";

/** One page that this tab has shown. Its depth is the number of the app's pages before it. */
export interface NavigationTrailEntry {
  /** Path and query. The same page twice in a row is one entry. */
  page: string;
  url: string;
  depth: number;
}

const MAX_ENTRIES = 80;

export const readTrail = (value: unknown): NavigationTrailEntry[] =>
  recordsOf(value).map(({ page, url, depth }) => ({ page: textOf(page), url: textOf(url), depth: numberOf(depth) }));

/** Adds a page to the trail and returns its depth. `known` is the depth in its history entry, if there is one. */
export function visit(
  trail: readonly NavigationTrailEntry[],
  address: string,
  known: number | null,
): { depth: number; trail: readonly NavigationTrailEntry[] } {
  const { pathname, search } = new URL(address);
  const page = pathname + search;
  const previous = trail.at(-1);
  const isSame = previous?.page === page;
  const depth = known ?? (previous ? previous.depth + (isSame ? 0 : 1) : 0);
  return { depth, trail: isSame ? trail : [...trail, { page, url: address, depth }].slice(-MAX_ENTRIES) };
}

/** A depth that a history entry carries. */
export function depthIn(state: unknown, name: "rerozoraAppDepth" | "rerozoraRpDepth"): number | null {
  const depth = isRecord(state) ? state[name] : null;
  return Number.isInteger(depth) ? Number(depth) : null;
}
