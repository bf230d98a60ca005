import { numberOf, recordOf } from "../../kit/read";
import { sectionOf, type ViewName, viewNamed } from "./sections";

/**
 * The hub's address names the screen, so that Back, links from other pages and notifications lead to the same ones.
 * Each of the hub's entries in the browser's history stores how many others come before it.
 */
export type HubParams = Readonly<Record<string, string | number | null | undefined>>;

/**
 * `?view=thread&id=…`, without empty parameters. Members are named by id, since a handle may belong to somebody else
 * later.
 */
export function hubQuery(view: ViewName, params: HubParams = {}): string {
  const query = new URLSearchParams({ view });
  for (const [name, value] of Object.entries(params)) {
    if (value !== null && value !== undefined && value !== "") query.append(name, String(value));
  }
  return `?${query}`;
}

export const paramsOf = (query: string): Record<string, string> => Object.fromEntries(new URLSearchParams(query));

export const withParam = (query: string, name: string, value: string | number | null | undefined): string => {
  const changed = new URLSearchParams(query);
  if (value === null || value === undefined || value === "") changed.delete(name);
  else changed.set(name, String(value));
  return `?${changed}`;
};

export interface HubEntry {
  social: true;
  depth: number;
}

/** Null for an entry that isn't the hub's own. */
export const entryIn = (state: unknown): HubEntry | null =>
  recordOf(state).social === true ? { social: true, depth: numberOf(recordOf(state).depth) } : null;

/** Where Back leads from the hub's first entry: to the section that the view belongs to. */
export const parentAddress = (query: string): string => hubQuery(sectionOf(viewNamed(paramsOf(query).view)));

const ABOUT_ONE_THING = new Set<string | undefined>([undefined, "thread", "group-info", "creation"]);

/** The address after another member has signed in: the same screen, without what the last member had open there. */
export function forNewSession(query: string): string {
  const { view } = paramsOf(query);
  return hubQuery(ABOUT_ONE_THING.has(view) ? "feed" : viewNamed(view));
}
