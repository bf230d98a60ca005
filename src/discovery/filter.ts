import { compareTexts } from "../kit/compare-texts";
import { recordOf } from "../kit/read";
import { comparableValues } from "./item-values";
import { comparable, label } from "./label";

/** The filters that a member has set. A page has one such object, which the panel changes in place. */
export interface DiscoveryState {
  rating: string;
  canon: string;
  sort: string;
  /** The chosen options by group. */
  selected: Record<string, string[]>;
  /** What is typed into the panel's own search. */
  filterSearch: string;
}

export const initial = (): DiscoveryState => ({
  rating: "Any",
  canon: "Any",
  sort: "Relevance",
  selected: {},
  filterSearch: "",
});

export const ALLOWED_RATINGS: readonly string[] = ["SFW"];

/** The items that match the filters, in the chosen order. */
export function apply<Item extends object>(
  items: readonly Item[],
  state: DiscoveryState,
  allowed: readonly string[] = ALLOWED_RATINGS,
): Item[] {
  return sorted(
    items.filter((item) => passesBasics(item, state, allowed) && passesGroups(item, chosenGroups(state))),
    state.sort,
  );
}

/**
 * How many items each option would show if it were the only choice in its group. One pass over the items counts all
 * options of a group.
 */
export function optionCounts(
  items: readonly object[],
  state: DiscoveryState,
  allowed: readonly string[],
): (key: string) => (option: string) => number {
  const candidates = items.filter((item) => passesBasics(item, state, allowed));
  const groups = chosenGroups(state);
  return (key) => {
    const others = groups.filter(([group]) => group !== key);
    const counts = new Map<string, number>();
    for (const item of candidates) {
      if (!passesGroups(item, others)) continue;
      for (const value of comparableValues(item, key)) counts.set(value, (counts.get(value) ?? 0) + 1);
    }
    return (option) => counts.get(comparable(option)) ?? 0;
  };
}

type ChosenGroup = readonly [key: string, options: readonly string[]];

const chosenGroups = (state: DiscoveryState): ChosenGroup[] =>
  Object.entries(state.selected)
    .filter(([, options]) => options.length > 0)
    .map(([key, options]) => [key, options.map(comparable)]);

/** An item must match every group in which something is chosen, but only one of the options chosen there. */
const passesGroups = (item: object, groups: readonly ChosenGroup[]): boolean =>
  groups.every(([key, options]) => {
    const own = comparableValues(item, key);
    return options.some((option) => own.has(option));
  });

function passesBasics(given: object, state: DiscoveryState, allowed: readonly string[]): boolean {
  const item = recordOf(given);
  const rating = label(item.rating || item.content_rating || "SFW").toUpperCase();
  if (!allowed.includes(rating) || (state.rating !== "Any" && state.rating !== rating)) return false;
  const canon = item.canon || item.canon_mode || recordOf(item.taxonomy).canon;
  return state.canon === "Any" || comparable(canon) === comparable(state.canon);
}

function sorted<Item extends object>(items: Item[], order: string): Item[] {
  if (order === "A–Z") return sortedBy(items, titleOf, compareTexts);
  if (order === "Newest") return sortedBy(items, createdAt, (one, other) => other - one);
  return items;
}

function sortedBy<Item, Key>(items: Item[], keyOf: (item: Item) => Key, compare: (one: Key, other: Key) => number) {
  return items
    .map((item) => ({ item, key: keyOf(item) }))
    .sort((one, other) => compare(one.key, other.key))
    .map(({ item }) => item);
}

const titleOf = (given: object): string => {
  const item = recordOf(given);
  return label(item.title || item.name);
};

const createdAt = (given: object): number => {
  const item = recordOf(given);
  const created = item.created_at || item.created || "";
  return new Date(typeof created === "number" ? created : String(created)).getTime() || 0;
};
