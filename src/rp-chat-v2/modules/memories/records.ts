/*
 * Turns loosely shaped host records into complete memories, and searches, sorts, counts, checks
 * and dates them. `filterMemories` and `memoryStats` pass their input through `normalizeMemories`
 * first, so their tests can rely on text fields, known types and lists without duplicates. Draft
 * checks accept partial memories instead, since an unfinished draft lacks fields. Nothing here
 * keeps state between calls or changes the records it is given.
 */
import { compareTexts } from "../../../kit/compare-texts";
import { foldText } from "../../../kit/fold";
import { storyDay } from "../../../kit/local-time";
import { type Fields, isRecord, listOf, oneOf, recordsOf } from "../../../kit/read";

/** The category of autofill requests. This module asks for no other. */
export const MEMORY_CATEGORY = "memories";
/**
 * `normalizeMemory` falls back to "Other" for a type that isn't listed here, so that entry has to
 * stay.
 */
export const MEMORY_TYPES = [
  "Event",
  "Conversation",
  "Relationship",
  "Personal",
  "Mission",
  "Daily Life",
  "Injury",
  "Other",
] as const;
/** From the least to the most important. */
export const SIGNIFICANCE = ["Low", "Moderate", "High", "Major"] as const;
/**
 * "All Memories" has no test in `TABS`, which is why it lets everything through. A new tab without
 * a test there would do the same.
 */
export const MEMORY_TABS = [
  "All Memories",
  "My Persona",
  "Characters",
  "Relationships",
  "Important Moments",
  "Daily Life",
  "Other",
] as const;
/**
 * Pairs of picture and label. `normalizeMemory` keeps an image only if it equals the first value
 * of a pair.
 */
export const ILLUSTRATIONS = [
  ["first-kiss.webp", "First meeting"],
  ["campfire.webp", "Campfire"],
  ["blackridge.webp", "Mission"],
  ["letter.webp", "Letter"],
  ["quiet-morning.webp", "Quiet moment"],
] as const;
/** The illustration of a memory that has none of its own. */
export const DEFAULT_ILLUSTRATION = "quiet-morning.webp";

/** An experience in the story, and who remembers it. Other fields of the host's record are kept. */
export interface StoryMemory extends Fields {
  /**
   * Never empty and never repeated in the result of `normalizeMemories`.
   */
  id: string;
  title: string;
  summary: string;
  type: (typeof MEMORY_TYPES)[number];
  significance: (typeof SIGNIFICANCE)[number];
  /** The date in the story's own words, or a day if it was chosen in the editor. */
  date: string;
  participants: string[];
  whoRemembers: string[];
  relatedIds: string[];
  /** By the id of each person: what they remember or believe. */
  perspectives: Record<string, string>;
  /** Fields that automatic processing must leave alone. */
  lockedFields: string[];
  image: string;
  /** Hidden until the member reveals it. */
  isPrivate: boolean;
  evidenceKind: "fact" | "perspective";
  origin: "canon" | "manual";
  updatedAt: string;
  /**
   * The type allows only true, because `normalizeMemories` leaves out records whose `active` is
   * false.
   */
  active: true;
}

export interface MemoryPerson extends Fields {
  id: string;
  name: string;
  isPersona: boolean;
}

/**
 * A filter that is left out doesn't narrow the list, and neither does "All" for type, person and
 * significance.
 */
export interface MemoryFilters {
  query?: string;
  tab?: string;
  type?: string;
  person?: string;
  significance?: string;
  sort?: string;
  revealed?: Iterable<string>;
}

/**
 * Null and undefined become "", but 0 and false keep their text.
 */
const toText = (value: unknown): string => String(value ?? "");
/**
 * Values become text before duplicates are dropped, so 7 and "7" count as one. Anything but an
 * array gives an empty list.
 */
const distinct = (list: unknown): string[] => (Array.isArray(list) ? [...new Set(list.map(String))] : []);

/**
 * Order is kept, and the first record with an id wins over later ones. Anything but an array gives
 * an empty list.
 */
export function normalizeMemories(records: unknown): StoryMemory[] {
  const memories = new Map<string, StoryMemory>();
  for (const record of Array.isArray(records) ? records : []) {
    if (!isRecord(record) || record.active === false) continue;
    const memory = normalizeMemory(record);
    if (memory.id && !memories.has(memory.id)) memories.set(memory.id, memory);
  }
  return [...memories.values()];
}

/**
 * The record is spread first, so the host's extra fields survive while the checked fields below
 * replace the raw ones. Moving the spread to the end would bring the raw values back.
 */
export const normalizeMemory = (given: Fields): StoryMemory => ({
  ...given,
  id: toText(given.id),
  title: toText(given.title),
  summary: toText(given.summary),
  type: oneOf(MEMORY_TYPES, given.type, "Other"),
  significance: oneOf(SIGNIFICANCE, given.significance, "Moderate"),
  date: toText(given.date),
  participants: distinct(given.participants),
  whoRemembers: distinct(given.whoRemembers),
  relatedIds: distinct(given.relatedIds),
  perspectives: isRecord(given.perspectives) ? ({ ...given.perspectives } as Record<string, string>) : {},
  lockedFields: distinct(given.lockedFields),
  image: ILLUSTRATIONS.some(([picture]) => picture === given.image) ? toText(given.image) : "",
  isPrivate: given.isPrivate === true,
  evidenceKind: given.evidenceKind === "perspective" ? "perspective" : "fact",
  origin: given.origin === "canon" ? "canon" : "manual",
  updatedAt: toText(given.updatedAt),
  active: true,
});

/**
 * Finds a memory again after the list has changed. If the service has given it another id, it is a record that wasn't
 * there before and has the same title and text.
 */
export function findAgainAfter(before: readonly StoryMemory[]) {
  // Taken when `findAgainAfter` is called, so that has to happen before the list changes.
  // Otherwise the new record's id would count as known.
  const knownIds = new Set(before.map(({ id }) => id));
  // The same id wins over equal text. The second search skips ids known before, so another memory
  // with the same title and summary isn't mistaken for this one.
  return ({ id, title, summary }: StoryMemory, now: readonly StoryMemory[]): StoryMemory | undefined =>
    now.find((each) => each.id === id) ??
    now.find((each) => !knownIds.has(each.id) && each.title === title && each.summary === summary);
}

const isSignificant = ({ significance }: StoryMemory): boolean => significance === "High" || significance === "Major";

type Test = (memory: StoryMemory, people: readonly MemoryPerson[]) => boolean;

/**
 * Goes through the known people, so a memory remembered only by an id that isn't among them
 * appears under neither tab. Participants don't count here.
 */
const isRememberedBy =
  (wanted: "persona" | "others"): Test =>
  ({ whoRemembers }, people) =>
    people.some(({ id, isPersona }) => isPersona === (wanted === "persona") && whoRemembers.includes(id));

const TABS = new Map<string, Test>([
  ["My Persona", isRememberedBy("persona")],
  ["Characters", isRememberedBy("others")],
  ["Relationships", ({ type }) => type === "Relationship"],
  ["Important Moments", isSignificant],
  ["Daily Life", ({ type }) => type === "Daily Life"],
  ["Other", ({ type }) => type === "Other"],
]);

type Order = (one: StoryMemory, other: StoryMemory) => number;

/**
 * A memory without `updatedAt` is placed by its story date, so both kinds of text are compared
 * with each other.
 */
const whenOf = ({ updatedAt, date }: StoryMemory): string => updatedAt || date;
const mostRecent: Order = (one, other) => compareTexts(whenOf(other), whenOf(one));
/**
 * From 0 for "Low" to 3 for "Major", which relies on `SIGNIFICANCE` running from least to most
 * important.
 */
const rank = ({ significance }: StoryMemory): number => SIGNIFICANCE.indexOf(significance);
/**
 * "recent" isn't listed: `filterMemories` falls back to `mostRecent` for it and for any unknown
 * name.
 */
const ORDERS = new Map<string, Order>([
  ["oldest", (one, other) => compareTexts(one.date, other.date)],
  ["importance", (one, other) => rank(other) - rank(one)],
  ["title", (one, other) => compareTexts(one.title, other.title)],
]);

/** The text in which a search looks for a hidden memory, instead of its own. */
const HIDDEN = "Private memory Hidden";

/**
 * Every filter has to match. Type, person, significance and tab look at the real fields even of a
 * hidden memory; only the search is kept from its content.
 */
export function filterMemories(
  records: unknown,
  filters: MemoryFilters = {},
  people: readonly MemoryPerson[] = [],
): StoryMemory[] {
  const { tab = "", type = "All", person = "All", significance = "All", sort = "recent" } = filters;
  const wanted = foldText((filters.query ?? "").trim());
  const revealed = new Set(filters.revealed);
  const names = new Map(people.map(({ id, name }) => [id, name]));
  const searchTextOf = (memory: StoryMemory): string => {
    // Without this, a search for "letter" would give away that a hidden memory mentions one. An id
    // in `revealed` makes its own words searchable.
    if (memory.isPrivate && !revealed.has(memory.id)) return HIDDEN;
    const { title, summary, participants, whoRemembers } = memory;
    const named = [...participants, ...whoRemembers].map((id) => names.get(id) ?? "");
    return [title, summary, memory.type, memory.significance, memory.date, ...named].join(" ");
  };
  // Normalizing builds a new array, so sorting in place leaves the caller's list as it was.
  return normalizeMemories(records)
    .filter(
      (memory) =>
        (TABS.get(tab)?.(memory, people) ?? true) &&
        (type === "All" || memory.type === type) &&
        (person === "All" || memory.whoRemembers.includes(person) || memory.participants.includes(person)) &&
        (significance === "All" || memory.significance === significance) &&
        (wanted === "" || foldText(searchTextOf(memory)).includes(wanted)),
    )
    .sort(ORDERS.get(sort) ?? mostRecent);
}

/**
 * Counts the whole list, whatever filters are set. `rememberedBy` counts distinct ids, so a person
 * who remembers five memories adds one.
 */
export function memoryStats(records: unknown) {
  const memories = normalizeMemories(records);
  return {
    total: memories.length,
    significant: memories.filter(isSignificant).length,
    private: memories.filter(({ isPrivate }) => isPrivate).length,
    rememberedBy: new Set(memories.flatMap(({ whoRemembers }) => whoRemembers)).size,
  };
}

const isBlank = (value: unknown): boolean => toText(value).trim() === "";

interface Needed {
  field: "title" | "summary" | "whoRemembers" | "perspectives";
  isMissing(memory: Partial<StoryMemory>): boolean;
  message: string;
}

/**
 * The order decides which message comes first: a draft lacking both title and summary is told
 * about the title.
 */
const NEEDED: readonly Needed[] = [
  { field: "title", isMissing: ({ title }) => isBlank(title), message: "Give the memory a title." },
  { field: "summary", isMissing: ({ summary }) => isBlank(summary), message: "Describe the memory." },
  {
    field: "whoRemembers",
    isMissing: ({ whoRemembers }) => listOf(whoRemembers).length === 0,
    message: "Select at least one character who remembers this.",
  },
  {
    field: "perspectives",
    // `every` is true for an empty object, so a subjective memory without perspectives is missing
    // them, as is one whose texts are all blank. Facts need none.
    isMissing: ({ evidenceKind, perspectives = {} }) =>
      evidenceKind === "perspective" && Object.values(perspectives).every(isBlank),
    message: "Add at least one character perspective for a subjective memory.",
  },
];

/** The first required field that is missing. */
export const missingIn = (memory: Partial<StoryMemory> | null | undefined): Needed | undefined =>
  NEEDED.find(({ isMissing }) => isMissing(memory ?? {}));

/**
 * An empty string means that nothing is missing.
 */
export const validateMemoryDraft = (memory: Partial<StoryMemory> | null | undefined): string =>
  missingIn(memory)?.message ?? "";

/** A day in words. Any other date stays as the story has it. */
export function formatDay(date: string): string {
  if (!date) return "Date unknown";
  const isDay = /^\d{4}(-\d\d){0,2}$/.test(date);
  // Adds what the date lacks: "2024" has 4 characters and gets "-01-01", "2024-05" has 7 and gets
  // "-01", and a full day has 10 and gets nothing. If `storyDay` returns nothing for the result,
  // the original text is used.
  return (isDay && storyDay(`${date}${"-01-01".slice(date.length - 4)}`)) || date;
}

/**
 * Entries without an id or a name are left out, and only a real `true` marks a persona.
 */
export const peopleIn = (given: unknown): MemoryPerson[] =>
  recordsOf(given).flatMap((person) =>
    person.id && person.name
      ? [{ ...person, id: toText(person.id), name: toText(person.name), isPersona: person.isPersona === true }]
      : [],
  );
