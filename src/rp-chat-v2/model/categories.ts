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

/** A group of the RP Control Centre: its page is the route `group/` plus its id. */
export interface ControlGroup {
  readonly id: string;
  readonly name: string;
  readonly icon: string;
  readonly description: string;
  /** Route and label of each screen. */
  readonly links: readonly (readonly [route: string, label: string])[];
}

export const GROUPS: readonly ControlGroup[] = [
  {
    id: "story",
    name: "Story & Scene",
    icon: "scene",
    description: "The world around this moment",
    links: [
      ["scene", "Scenario & Current Scene"],
      ["scenes", "Scene Manager"],
      ["on-scene", "On Scene"],
      ["date", "Date & Timeline"],
      ["flow", "Scene Flow"],
    ],
  },
  {
    id: "characters",
    name: "Characters & Relationships",
    icon: "people",
    description: "The people who make it matter",
    links: [
      ["persona", "Playing As"],
      ["cast", "Live Cast & Characters"],
      ["on-scene", "On Scene"],
      ["relationships", "Live Relationships"],
      ["pictures", "Pictures & Avatars"],
    ],
  },
  {
    id: "vesk",
    name: "VESK & Continuity",
    icon: "spark",
    description: "A story that remembers",
    links: [
      ["bible", "World Bible"],
      ["memories", "Memories"],
      ["timeline", "Timeline & Events"],
      ["knowledge", "Knowledge & Theories"],
      ["imports", "Imported RP History"],
    ],
  },
  {
    id: "pov",
    name: "POV & Narration",
    icon: "eye",
    description: "Choose where the story looks",
    links: [["pov", "POV & Narration"]],
  },
  {
    id: "ai",
    name: "AI & Generation",
    icon: "sliders",
    description: "Shape your next reply",
    links: [
      ["ai", "Generation Settings"],
      ["models", "Available Models"],
      ["context", "Active Context"],
      ["advanced", "Advanced Generation Settings"],
    ],
  },
  {
    id: "management",
    name: "RP Management",
    icon: "folder",
    description: "Keep your story in good hands",
    links: [["management", "Manage this RP"]],
  },
];
