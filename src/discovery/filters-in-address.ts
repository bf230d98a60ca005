/*
 * Turns a page's address into filter state and the state back into address fields, with the same
 * field names and group keys both ways.
 */
import type { View } from "../kit/kept-view";
import { type DiscoveryState, initial } from "./filter";
import { CANONS, GROUPS, RATINGS, SORTS } from "./taxonomy";

/** The filters in a page's address. All others have their initial values. */
export function filtersInAddress(query: URLSearchParams): DiscoveryState {
  const state = initial();
  for (const [field, options] of BASICS) {
    const option = query.get(field);
    if (option && options.includes(option)) state[field] = option;
  }
  for (const { key } of GROUPS) {
    const options = query.getAll(key);
    // Unlike the basic filters, these options aren't checked against a list, since a catalogue can
    // bring its own.
    if (options.length > 0) state.selected[key] = options;
  }
  return state;
}

export function filtersView(state: DiscoveryState): View {
  const unset = initial();
  // Initial values become empty texts, which `filtersInAddress` skips when it reads them.
  return Object.fromEntries([
    ...BASICS.map(([field]) => [field, state[field] === unset[field] ? "" : state[field]]),
    ...GROUPS.map(({ key }) => [key, state.selected[key] ?? []]),
  ]);
}

const BASICS: readonly (readonly [field: "rating" | "canon" | "sort", options: readonly string[]])[] = [
  ["rating", RATINGS],
  ["canon", CANONS],
  ["sort", SORTS],
];
