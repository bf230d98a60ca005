/**
 * The World Bible's categories, by the names under which a story stores them. Stories and addresses refer to a category
 * by its position in this list, so a new one has to come last. Everything else about a category is in a
 * `Record<BibleKey, …>`, so the compiler asks for it.
 */
export const BIBLE_KEYS = [
  "overview",
  "history_backstory",
  "background_facts",
  "characters",
  "relationship_history",
  "core_canon",
  "locations",
  "secrets_knowledge",
  "groups_factions",
  "important_objects",
  "world_rules",
  "current_state",
  "physical_continuity",
  "important_dates",
  "story_timeline",
  "custom_entries",
] as const;
export type BibleKey = (typeof BIBLE_KEYS)[number];

export const BIBLE_TITLES: Record<BibleKey, string> = {
  overview: "Overview",
  history_backstory: "History & Backstory",
  background_facts: "Background Facts",
  characters: "Characters",
  relationship_history: "Relationships",
  core_canon: "Core Canon",
  locations: "Locations",
  secrets_knowledge: "Secrets & Knowledge",
  groups_factions: "Groups & Factions",
  important_objects: "Important Objects",
  world_rules: "World Rules",
  current_state: "Current State",
  physical_continuity: "Physical Continuity",
  important_dates: "Important Dates",
  story_timeline: "Story Timeline / Events",
  custom_entries: "Custom Entries",
};

/**
 * The names of the categories in the World Bible's module, and in what a creation stores for new stories. They differ
 * from the names above in one case.
 */
export type SetupCategory = Exclude<BibleKey, "relationship_history"> | "relationships";
export const setupCategory = (key: BibleKey): SetupCategory => (key === "relationship_history" ? "relationships" : key);
