/** The sixteen categories in their one order, which is part of the stored data: a category's place is its address. */
export interface WorldBibleCategorySpec {
  readonly id: string;
  readonly title: string;
  readonly subtitle: string;
  /**
   * Not the same as the id: current_state has the kind "scene" and story_timeline the kind
   * "timeline". Code that branches on the kind must not compare it with ids.
   */
  readonly kind: CategoryKind;
  /** Counted from 1. */
  readonly index: number;
  /**
   * In the order of the row. The four categories of a shared kind have an empty list, never
   * undefined, so it can be walked without a check.
   */
  readonly fields: readonly WorldBibleFieldSpec[];
}

/** Characters, relationships, the scene and the timeline belong to other screens and are only listed here. */
export type CategoryKind = "standard" | "history" | "secrets" | SharedKind;
/**
 * Apart from the other kinds, so that code can ask for exactly the categories whose entries are
 * kept by another screen. Each of the four stands in one row below.
 */
export type SharedKind = "characters" | "relationships" | "scene" | "timeline";

export interface WorldBibleFieldSpec {
  /**
   * Unique within its category only: "scope" is found in both core_canon and world_rules, under
   * different labels. A value therefore needs its category beside the key.
   */
  readonly key: string;
  readonly label: string;
  /** `text`, `textarea`, or `select:` and the options with bars between them. */
  readonly type: string;
  /**
   * True for name and description, which every category with fields has, and for customCategory;
   * the other fields may stay empty.
   */
  readonly required: boolean;
}

/**
 * Key and label alone make an optional line of text: field("scope", "Scope") has the type "text"
 * and required false. To make a field required, the type has to be written out too, as
 * customCategory does.
 */
const field = (key: string, label: string, type = "text", required = false): WorldBibleFieldSpec => ({
  key,
  label,
  type,
  required,
});
/**
 * The label changes with the category, the key does not: "Secret title" and "Rule name" both
 * belong to `name`, so a title can be read from any entry in the same way.
 */
const name = (label: string) => field("name", label, "text", true);
const description = (label: string) => field("description", label, "textarea", true);

/**
 * The kind stands before the subtitle here, unlike in the finished spec. A subtitle in the place
 * of the kind fails to compile, but an exchanged id and title would not, as both are plain
 * strings.
 */
type Row = readonly [
  id: string,
  title: string,
  kind: CategoryKind,
  subtitle: string,
  fields?: readonly WorldBibleFieldSpec[],
];

/**
 * The place of a row gives its index, so a new one belongs at the end. Put before locations, which
 * is 7, it would move locations to 8 and shift all that follow, and stored data would point to the
 * wrong categories.
 */
const ROWS: readonly Row[] = [
  [
    "overview",
    "Overview",
    "standard",
    "A concise foundation for your RP world.",
    [name("World / RP name"), field("setting", "Setting or genre"), description("Short overview")],
  ],
  [
    "history_backstory",
    "History & Backstory",
    "history",
    "Established events and origins that happened before the RP began.",
    [
      name("Historical event"),
      field("eventType", "Event type", "select:Character|Location|World Event|Faction|Relationship|Organisation|Other"),
      field("period", "Story date / period"),
      description("Established history"),
    ],
  ],
  [
    "background_facts",
    "Background Facts",
    "standard",
    "Persistent established facts about people, places and the setting.",
    [
      name("Fact title"),
      field("subject", "Fact concerns", "select:Character|Location|Organisation|Object|World|Other"),
      description("Confirmed background fact"),
    ],
  ],
  ["characters", "Characters", "characters", "Stable shared character identities, biographies and development."],
  ["relationships", "Relationships", "relationships", "Individual bonds, trust, dynamics and long-term history."],
  [
    "core_canon",
    "Core Canon",
    "standard",
    "High-priority established truths and non-negotiable world foundations.",
    [name("Canon title"), field("scope", "Applies to"), description("Canonical statement")],
  ],
  [
    "locations",
    "Locations",
    "standard",
    "Places, nested areas and their established characteristics.",
    [name("Location name"), field("parentLocation", "Parent location"), description("Established location details")],
  ],
  [
    "secrets_knowledge",
    "Secrets & Knowledge",
    "secrets",
    "Private truths and knowledge boundaries, hidden by default.",
    [name("Secret title"), field("knownBy", "Who knows? (established IDs)"), description("Secret / established fact")],
  ],
  [
    "groups_factions",
    "Groups & Factions",
    "standard",
    "Families, units, alliances, organisations and their members.",
    [
      name("Group name"),
      field("groupType", "Group type", "select:Family|Military|Organisation|Faction|Other"),
      field("members", "Member IDs / roles"),
      description("History, purpose and established alliances"),
    ],
  ],
  [
    "important_objects",
    "Important Objects",
    "standard",
    "Significant items, ownership, whereabouts and changes.",
    [
      name("Object name"),
      field("owner", "Current owner / custodian"),
      field("location", "Known location"),
      description("Properties and history"),
    ],
  ],
  [
    "world_rules",
    "World Rules",
    "standard",
    "Laws, hard limits, traditions, technology and exceptions.",
    [
      name("Rule name"),
      field("scope", "Scope"),
      field("exceptions", "Established exceptions"),
      description("Rule and limitations"),
    ],
  ],
  ["current_state", "Current State", "scene", "The current canonical scene, location, date and cast."],
  [
    "physical_continuity",
    "Physical Continuity",
    "standard",
    "Appearance, clothing, injuries, condition and recovery.",
    [
      name("Continuity detail"),
      field("subject", "Character / object ID"),
      field("stateType", "Type", "select:Established feature|Temporary state|Long-term change|Object continuity"),
      description("What is established right now?"),
    ],
  ],
  [
    "important_dates",
    "Important Dates",
    "standard",
    "Calendar anchors, anniversaries and recurring dates.",
    [
      name("Date / occasion"),
      field("date", "Story date (calendar aware)"),
      field("recurrence", "Recurrence", "select:One-time|Annual|Monthly|Custom|Unknown"),
      description("Significance"),
    ],
  ],
  [
    "story_timeline",
    "Story Timeline / Events",
    "timeline",
    "Canonical chronological events and branch-aware checkpoints.",
  ],
  [
    "custom_entries",
    "Custom Entries",
    "standard",
    "Additional structured lore in user-defined categories.",
    [
      name("Entry name"),
      field("customCategory", "Custom category", "text", true),
      description("Established custom lore"),
    ],
  ],
];

/**
 * Counts from 1: overview gets 1 and custom_entries 16. Rows without fields get the empty list
 * here. The freeze covers the array itself; the specs within are read-only by their type alone.
 */
export const CATEGORY_SPECS: readonly WorldBibleCategorySpec[] = Object.freeze(
  ROWS.map(([id, title, kind, subtitle, fields = []], at) => ({ id, title, subtitle, kind, index: at + 1, fields })),
);

/**
 * Holds the same spec objects as the list, not copies. Of two rows with one id only the later
 * would be found. A plain object also answers to inherited names such as "constructor", so ids
 * from outside go through categoryOf, which looks at own keys only.
 */
export const CATEGORY_BY_ID: Readonly<Record<string, WorldBibleCategorySpec>> = Object.freeze(
  Object.fromEntries(CATEGORY_SPECS.map((spec) => [spec.id, spec])),
);

/** The category of this id; an id from outside may be anything. */
export const categoryOf = (id: string): WorldBibleCategorySpec | undefined =>
  Object.hasOwn(CATEGORY_BY_ID, id) ? CATEGORY_BY_ID[id] : undefined;
