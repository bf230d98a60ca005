import { isRecord, numberOf, recordsOf, textOf } from "../../kit/read";

/** One page that this tab has shown. Its depth says how many pages of the app lie before it. */
export interface NavigationTrailEntry {
  /** Path and query: the same page again is no new entry. */
  page: string;
  url: string;
  depth: number;
}

const LONGEST = 80;

export const readTrail = (value: unknown): NavigationTrailEntry[] =>
  recordsOf(value).map(({ page, url, depth }) => ({ page: textOf(page), url: textOf(url), depth: numberOf(depth) }));

/** The page's depth, which its history entry knows when the member comes back to it, and the trail that holds it. */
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
  return { depth, trail: isSame ? trail : [...trail, { page, url: address, depth }].slice(-LONGEST) };
}

/** A depth that a history entry carries. */
export function depthIn(state: unknown, name: "rerozoraAppDepth" | "rerozoraRpDepth"): number | null {
  const depth = isRecord(state) ? state[name] : null;
  return Number.isInteger(depth) ? Number(depth) : null;
}
