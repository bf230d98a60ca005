/**
 * The sixteen World Bible categories in their one order. The place of a category is also its stored list, its key in
 * `bible` of the story state, and its route `bible/` n.
 */
const CATEGORIES = [
  ["overview", "Overview"],
  ["history_backstory", "History & Backstory"],
  ["background_facts", "Background Facts"],
  ["characters", "Characters"],
  ["relationship_history", "Relationships"],
  ["core_canon", "Core Canon"],
  ["locations", "Locations"],
  ["secrets_knowledge", "Secrets & Knowledge"],
  ["groups_factions", "Groups & Factions"],
  ["important_objects", "Important Objects"],
  ["world_rules", "World Rules"],
  ["current_state", "Current State"],
  ["physical_continuity", "Physical Continuity"],
  ["important_dates", "Important Dates"],
  ["story_timeline", "Story Timeline / Events"],
  ["custom_entries", "Custom Entries"],
] as const;

export type BibleKey = (typeof CATEGORIES)[number][0];

export const BIBLE_KEYS: readonly BibleKey[] = CATEGORIES.map(([key]) => key);
export const BIBLE: readonly string[] = CATEGORIES.map(([, label]) => label);

export const placeOf = (key: BibleKey): number => BIBLE_KEYS.indexOf(key);
export const bibleRoute = (key: BibleKey): string => `bible/${placeOf(key)}`;
