/*
 * Defines the World Bible categories: how each is described, what kind it is and which fields its
 * editor offers. CATEGORIES holds the definitions by key, and CATEGORY_SPECS combines them with
 * ids, titles and positions in the order of BIBLE_KEYS. CATEGORY_BY_ID and categoryOf then find a
 * category by its id. The editor builds its form from the fields and checks them before saving, so
 * a field added here appears there without further code.
 */
import { BIBLE_KEYS, BIBLE_TITLES, type BibleKey, setupCategory } from "../../../service/world-bible";

/** A category as its page shows it. */
export interface WorldBibleCategorySpec {
  /**
   * Made by setupCategory from the key. Entries store this id as their category, and it isn't
   * necessarily the same text as the key.
   */
  readonly id: string;
  readonly title: string;
  readonly subtitle: string;
  /**
   * Decides how cards look and behave. "secrets" hides them until they are revealed, and
   * "characters" shows an initial where there is no picture.
   */
  readonly kind: CategoryKind;
  /** Counted from 1. */
  readonly index: number;
  /**
   * Empty for characters and the story timeline, which define no fields. Relationships and the
   * current scene do have some, for their own entries.
   */
  readonly fields: readonly WorldBibleFieldSpec[];
}

/**
 * Characters, relationships, the scene and the timeline belong to other screens and are only listed here. The
 * categories for relationships and the scene also have entries of their own, which come after those.
 */
export type CategoryKind = "standard" | "history" | "secrets" | SharedKind;
export type SharedKind = "characters" | "relationships" | "scene" | "timeline";

export interface WorldBibleFieldSpec {
  /**
   * Names the form control and the place where the value is stored. "name" and "description" are
   * properties of the entry itself, and other keys go into its `fields`. Renaming a key leaves
   * values stored under the old one out of the editor.
   */
  readonly key: string;
  readonly label: string;
  /** `text`, `textarea`, or `select:` followed by the options, separated by `|`. */
  readonly type: string;
  /**
   * Applies to new entries, and to stored ones that already have a value. A stored entry that
   * lacks the field can still be saved without it.
   */
  readonly required: boolean;
}

/**
 * A plain optional text unless told otherwise: field("scope", "Scope") gives type "text" and
 * required false.
 */
const field = (key: string, label: string, type = "text", required = false): WorldBibleFieldSpec => ({
  key,
  label,
  type,
  required,
});
/**
 * Each category with fields begins with this one and has a description too. Both are required, and
 * only the label differs.
 */
const name = (label: string) => field("name", label, "text", true);
const description = (label: string) => field("description", label, "textarea", true);

/**
 * The part of a category that is written by hand. Its id, title and index are added when
 * CATEGORY_SPECS is built.
 */
interface Category {
  kind: CategoryKind;
  subtitle: string;
  /**
   * When left out, the empty list set before the spread in CATEGORY_SPECS remains.
   */
  fields?: readonly WorldBibleFieldSpec[];
}

/**
 * The record type makes the compiler demand an entry for each BibleKey. The order here has no
 * effect, since the list follows BIBLE_KEYS. In a `select:` type the prefix is cut off and the
 * rest split, so "select:One-time|Annual" offers "One-time" and "Annual". An option therefore
 * can't contain "|", and its wording is also what the entry stores.
 */
const CATEGORIES: Record<BibleKey, Category> = {
  overview: {
    kind: "standard",
    subtitle: "A concise foundation for your RP world.",
    fields: [name("World / RP name"), field("setting", "Setting or genre"), description("Short overview")],
  },
  history_backstory: {
    kind: "history",
    subtitle: "Established events and origins that happened before the RP began.",
    fields: [
      name("Historical event"),
      field("eventType", "Event type", "select:Character|Location|World Event|Faction|Relationship|Organisation|Other"),
      field("period", "Story date / period"),
      description("Established history"),
    ],
  },
  background_facts: {
    kind: "standard",
    subtitle: "Persistent established facts about people, places and the setting.",
    fields: [
      name("Fact title"),
      field("subject", "Fact concerns", "select:Character|Location|Organisation|Object|World|Other"),
      description("Confirmed background fact"),
    ],
  },
  characters: { kind: "characters", subtitle: "Stable shared character identities, biographies and development." },
  relationship_history: {
    kind: "relationships",
    subtitle: "Individual bonds, trust, dynamics and long-term history.",
    fields: [name("Entry title"), description("What is established between them")],
  },
  core_canon: {
    kind: "standard",
    subtitle: "High-priority established truths and non-negotiable world foundations.",
    fields: [name("Canon title"), field("scope", "Applies to"), description("Canonical statement")],
  },
  locations: {
    kind: "standard",
    subtitle: "Places, nested areas and their established characteristics.",
    fields: [
      name("Location name"),
      field("parentLocation", "Parent location"),
      description("Established location details"),
    ],
  },
  secrets_knowledge: {
    kind: "secrets",
    subtitle: "Private truths and knowledge boundaries, hidden by default.",
    fields: [
      name("Secret title"),
      field("knownBy", "Who knows? (established IDs)"),
      description("Secret / established fact"),
    ],
  },
  groups_factions: {
    kind: "standard",
    subtitle: "Families, units, alliances, organisations and their members.",
    fields: [
      name("Group name"),
      field("groupType", "Group type", "select:Family|Military|Organisation|Faction|Other"),
      field("members", "Member IDs / roles"),
      description("History, purpose and established alliances"),
    ],
  },
  important_objects: {
    kind: "standard",
    subtitle: "Significant items, ownership, whereabouts and changes.",
    fields: [
      name("Object name"),
      field("owner", "Current owner / custodian"),
      field("location", "Known location"),
      description("Properties and history"),
    ],
  },
  world_rules: {
    kind: "standard",
    subtitle: "Laws, hard limits, traditions, technology and exceptions.",
    fields: [
      name("Rule name"),
      field("scope", "Scope"),
      field("exceptions", "Established exceptions"),
      description("Rule and limitations"),
    ],
  },
  current_state: {
    kind: "scene",
    subtitle: "The current canonical scene, location, date and cast.",
    fields: [name("Entry title"), description("What is established right now")],
  },
  physical_continuity: {
    kind: "standard",
    subtitle: "Appearance, clothing, injuries, condition and recovery.",
    fields: [
      name("Continuity detail"),
      field("subject", "Character / object ID"),
      field("stateType", "Type", "select:Established feature|Temporary state|Long-term change|Object continuity"),
      description("What is established right now?"),
    ],
  },
  important_dates: {
    kind: "standard",
    subtitle: "Calendar anchors, anniversaries and recurring dates.",
    fields: [
      name("Date / occasion"),
      field("date", "Story date (calendar aware)"),
      field("recurrence", "Recurrence", "select:One-time|Annual|Monthly|Custom|Unknown"),
      description("Significance"),
    ],
  },
  story_timeline: { kind: "timeline", subtitle: "Canonical chronological events and branch-aware checkpoints." },
  custom_entries: {
    kind: "standard",
    subtitle: "Additional structured lore in user-defined categories.",
    fields: [
      name("Entry name"),
      field("customCategory", "Custom category", "text", true),
      description("Established custom lore"),
    ],
  },
};

/** In the order of `BIBLE_KEYS`, since a category's place in this list is its address. */
export const CATEGORY_SPECS: readonly WorldBibleCategorySpec[] = Object.freeze(
  BIBLE_KEYS.map((key, at) => ({
    id: setupCategory(key),
    title: BIBLE_TITLES[key],
    index: at + 1,
    fields: [],
    ...CATEGORIES[key],
  })),
);

/**
 * For ids known to be plain categories. Being an ordinary object, it also answers to inherited
 * names, so ids from outside should go through categoryOf. The freeze covers the lookup itself,
 * not the specs inside it.
 */
export const CATEGORY_BY_ID: Readonly<Record<string, WorldBibleCategorySpec>> = Object.freeze(
  Object.fromEntries(CATEGORY_SPECS.map((category) => [category.id, category])),
);

/** The category with this id. An id from outside could also be `constructor`, which every object has. */
export const categoryOf = (id: string): WorldBibleCategorySpec | undefined =>
  Object.hasOwn(CATEGORY_BY_ID, id) ? CATEGORY_BY_ID[id] : undefined;
