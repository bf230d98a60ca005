/*
 * Defines what a knowledge entry is and turns unchecked input into such entries. Host data, edited
 * entries and queries all go through normalizeKnowledge, so later code can rely on complete fields
 * and allowed values. On top of it sit the rule for what counts as an established fact, the status
 * label derived from that rule, and the search that feeds the list. Nothing here keeps state;
 * which entries are revealed is passed in by the caller.
 */
import { foldText } from "../../../kit/fold";
import { looseTextOf, oneOf, recordsOf, textOf } from "../../../kit/read";

/** What the story's people know, believe and wonder about. Storing a belief never turns it into a fact. */

export const KNOWLEDGE_SCOPE = "knowledge_theories";

/**
 * A new kind also needs a label and a drawing below, which the types enforce. A status is
 * optional, and without one statusOf uses its general wording.
 */
export const KINDS = Object.freeze([
  "known_information",
  "theory",
  "character_belief",
  "character_suspicion",
  "open_question",
  "research",
] as const);
export type KnowledgeKind = (typeof KINDS)[number];

export const EVIDENCE = Object.freeze(["explicit", "supported", "possible", "speculation"] as const);
export const IMPORTANCE = Object.freeze(["Low", "Moderate", "High", "Major"] as const);
export const STANCES = Object.freeze(["knows", "believes", "suspects"] as const);
const ORIGINS = ["accepted_rp", "manual", "research", "unknown"] as const;
/** The fields that a member can protect one by one, with their names for use in a sentence. */
export const KNOWLEDGE_LOCKS: Readonly<Record<string, string>> = {
  title: "entry title",
  summary: "short explanation",
  details: "additional context",
  kind: "knowledge classification",
  evidence: "evidence status",
  holders: "character knowledge boundaries",
  linkedIds: "links to existing records",
  restricted: "spoiler-safe display",
};
/**
 * Serves as the list of allowed names: normalizeKnowledge discards a lock on a field that is not
 * in it.
 */
export const LOCKABLE = Object.keys(KNOWLEDGE_LOCKS);

export const KINDS_LABELS: Readonly<Record<KnowledgeKind, string>> = Object.freeze({
  known_information: "Known Information",
  theory: "Theory",
  character_belief: "Character Belief",
  character_suspicion: "Suspicion",
  open_question: "Open Question",
  research: "Research",
});

export const DRAWINGS = {
  known_information: "book",
  theory: "spark",
  character_belief: "people",
  character_suspicion: "eye",
  open_question: "question",
  research: "search",
} as const satisfies Readonly<Record<KnowledgeKind, string>>;

/**
 * The pictures an entry may name. Another name is replaced by an empty string when the entry is
 * normalized.
 */
const ARTWORK = ["archive", "letter", "lantern", "map", "mirror", "observatory"].map((name) => `${name}.webp`);

export interface Holder {
  personId: string;
  stance: (typeof STANCES)[number];
}

export interface KnowledgeItem {
  id: string;
  title: string;
  summary: string;
  details: string;
  kind: KnowledgeKind;
  evidence: (typeof EVIDENCE)[number];
  importance: (typeof IMPORTANCE)[number];
  holders: Holder[];
  linkedIds: string[];
  sourceIds: string[];
  image: string;
  restricted: boolean;
  lockedFields: string[];
  origin: (typeof ORIGINS)[number];
  accepted: boolean;
  updatedAt: string;
  storyDate: string;
  revision: string;
  /**
   * Inactive records are dropped on reading, so an entry that exists is active.
   */
  active: true;
}

/**
 * Drops empty ids and repeats, keeping the first of each: "a", "", "b", "a" gives "a", "b".
 */
const ids = (value: unknown): string[] =>
  Array.isArray(value) ? [...new Set(value.map((id) => looseTextOf(id)).filter(Boolean))] : [];

/**
 * Builds new objects and arrays, so callers may sort or change the result without touching the
 * input.
 */
export function normalizeKnowledge(input: unknown): KnowledgeItem[] {
  if (!Array.isArray(input)) return [];
  const items = new Map<string, KnowledgeItem>();
  for (const row of recordsOf(input)) {
    const id = looseTextOf(row.id);
    // The first record with an id wins and later ones are ignored. Only an explicit false makes a
    // record inactive; a missing flag keeps it.
    if (!id || items.has(id) || row.active === false) continue;
    const image = textOf(row.image);
    items.set(id, {
      id,
      title: looseTextOf(row.title),
      summary: looseTextOf(row.summary),
      details: looseTextOf(row.details),
      kind: oneOf(KINDS, row.kind, "theory"),
      evidence: oneOf(EVIDENCE, row.evidence, "speculation"),
      importance: oneOf(IMPORTANCE, row.importance, "Moderate"),
      holders: (Array.isArray(row.holders) ? recordsOf(row.holders) : [])
        .map(({ personId, stance }) => ({
          personId: looseTextOf(personId),
          stance: oneOf(STANCES, stance, "believes"),
        }))
        .filter(({ personId }) => personId !== ""),
      linkedIds: ids(row.linkedIds),
      sourceIds: ids(row.sourceIds),
      image: ARTWORK.includes(image) ? image : "",
      restricted: row.restricted === true,
      lockedFields: ids(row.lockedFields).filter((name) => LOCKABLE.includes(name)),
      origin: oneOf(ORIGINS, row.origin, "unknown"),
      accepted: row.accepted === true,
      updatedAt: looseTextOf(row.updatedAt),
      storyDate: looseTextOf(row.storyDate),
      revision: looseTextOf(row.revision),
      active: true,
    });
  }
  // A Map keeps the order of insertion, so entries come out in the order of the input.
  return [...items.values()];
}

/** What decides whether an entry counts as a fact. */
type Claim = Pick<KnowledgeItem, "kind" | "evidence" | "origin" | "accepted">;

/**
 * Three conditions have to hold together: kind, evidence and origin. A manual entry needs no
 * acceptance, but one from the RP does. Known information with supported evidence and origin
 * accepted_rp is therefore a fact when accepted is true and not when it is false; with origin
 * research or unknown it is not a fact in either case.
 */
export const isEstablishedFact = (item?: Claim | null): boolean =>
  item?.kind === "known_information" &&
  (item.evidence === "explicit" || item.evidence === "supported") &&
  (item.origin === "manual" || (item.origin === "accepted_rp" && item.accepted));

type Status = readonly [label: string, look: "supported" | "unconfirmed" | "nonfact" | "open"];

/**
 * Known information is left out on purpose of the lookup: when it fails the test for facts,
 * statusOf falls through to "Awaiting sufficient evidence".
 */
const STATUS: Partial<Record<KnowledgeKind, Status>> = {
  theory: ["Theory · not canon fact", "nonfact"],
  character_belief: ["Character belief · truth unverified", "nonfact"],
  character_suspicion: ["Suspicion · unverified", "nonfact"],
  open_question: ["Open question", "open"],
  research: ["Research · not promoted", "nonfact"],
};

export function statusOf(item: Claim): Status {
  // Comes first because the kind alone does not show whether known information has enough behind
  // it.
  if (isEstablishedFact(item)) return ["Canon-supported", "supported"];
  return STATUS[item.kind] ?? ["Awaiting sufficient evidence", "unconfirmed"];
}

export const knowledgeStatus = (item: Claim): string => statusOf(item)[0];

/**
 * Without a set of revealed ids, restricted entries count as concealed.
 */
export const mayView = (
  { restricted, id }: Pick<KnowledgeItem, "restricted" | "id">,
  revealed: ReadonlySet<string> = new Set(),
): boolean => !restricted || revealed.has(id);

export interface KnowledgeQuery {
  tab?: string;
  search?: string;
  kind?: string;
  holder?: string;
  importance?: string;
  evidence?: string;
  sort?: string;
  revealed?: ReadonlySet<string>;
}

/**
 * Filters are combined, so an entry has to pass all of them. The value "all" switches a filter
 * off, and "restricted" is a tab that tests the flag instead of the kind. A concealed entry still
 * appears while the search is empty, but drops out of a search, since a match would betray what
 * its text contains.
 */
export function queryKnowledge(entries: unknown, query: KnowledgeQuery = {}): KnowledgeItem[] {
  const { tab = "all", search = "", kind = "all", holder = "all", importance = "all", evidence = "all" } = query;
  // Search text and entry text are folded by the same function, so they stay comparable. Spaces
  // alone count as no search.
  const wanted = foldText(search.trim());
  const is = (filter: string, value: string) => filter === "all" || filter === value;
  return normalizeKnowledge(entries)
    .filter((item) => (tab === "restricted" ? item.restricted : is(tab, item.kind)))
    .filter((item) => is(kind, item.kind) && is(importance, item.importance) && is(evidence, item.evidence))
    .filter(({ holders }) => holder === "all" || holders.some(({ personId }) => personId === holder))
    .filter(
      (item) =>
        !wanted ||
        (mayView(item, query.revealed) &&
          foldText([item.title, item.summary, item.details].join(" ")).includes(wanted)),
    )
    .sort(ORDERS.get(query.sort ?? "") ?? newest);
}

type Order = (one: KnowledgeItem, other: KnowledgeItem) => number;
/**
 * Compares the dates as text, which follows time for ISO strings in UTC such as those the editor
 * writes. An entry without a date comes last here and first under "oldest".
 */
const newest: Order = (one, other) => other.updatedAt.localeCompare(one.updatedAt);
/**
 * Has no key for "newest": that value, a missing one and an unknown one all end in the fallback of
 * queryKnowledge.
 */
const ORDERS = new Map<string, Order>([
  ["title", (one, other) => one.title.localeCompare(other.title)],
  ["oldest", (one, other) => one.updatedAt.localeCompare(other.updatedAt)],
]);
