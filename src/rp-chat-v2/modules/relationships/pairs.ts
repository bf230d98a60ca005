import { pictureAddress } from "../../../kit/address";
import { foldText } from "../../../kit/fold";
import { type Fields, isRecord, looseTextOf } from "../../../kit/read";

/** Somebody who can be part of a relationship. */
export interface CharacterIdentity {
  identityId: string;
  name: string;
  role: string;
  portrait: string;
  kind: "persona" | "character";
}

/** The fields of a pair, in the order of the editor. Each has a label there, and one in each view that shows it. */
export const PAIR_FIELDS = [
  { name: "phase", label: "Phase / status", isLine: true, overview: "Phase / status" },
  { name: "trust", label: "Trust", isLine: true, overview: "Trust" },
  { name: "affection", label: "Affection / closeness", isLine: true, overview: "Affection / closeness" },
  { name: "status", label: "Current standing", isLine: true, overview: "Current standing" },
  {
    name: "summary",
    label: "Relationship summary",
    overview: "Relationship summary",
    notes: "Current relationship notes",
  },
  {
    name: "unresolvedHurt",
    label: "Unresolved hurt / tension",
    overview: "Unresolved hurt / tension",
    notes: "Unresolved conflicts",
  },
  {
    name: "habits",
    label: "Relationship habits",
    overview: "Relationship habits",
    notes: "Habits and patterns",
  },
  { name: "history", label: "Shared history", history: "Shared relationship history" },
  { name: "behaviour", label: "Observable behaviour", dynamics: "Observed behaviour" },
  { name: "confirmedFeelings", label: "Confirmed feelings", dynamics: "Confirmed feelings" },
  { name: "possibleFeelings", label: "Possible feelings (not confirmed)", dynamics: "Possible feelings — not canon" },
] as const;

export type PairField = (typeof PAIR_FIELDS)[number]["name"];
export const RELATIONSHIP_FIELDS: readonly PairField[] = Object.freeze(PAIR_FIELDS.map(({ name }) => name));

/** The relationship of two people. It doesn't matter which of them is named first. */
export type RelationshipPair = Record<PairField, string> & {
  id: string;
  participants: readonly [string, string];
  tags: readonly string[];
  updatedAt: string;
  source: "manual" | "canon";
  /** The host's revision of the record, which is sent back with each change. */
  revision: unknown;
  /** Fields that automatic processing must leave alone. */
  locks: Readonly<Record<PairField, boolean>>;
};

export const RELATIONSHIPS_CATEGORY = "relationships";

const trimmed = (value: unknown): string => looseTextOf(value).trim();

const byField = <Value>(read: (field: PairField) => Value): Record<PairField, Value> =>
  Object.fromEntries(RELATIONSHIP_FIELDS.map((field) => [field, read(field)])) as Record<PairField, Value>;

/** The id of a pair. It is the same for both orders and on devices in any language, and no other pair has it. */
export function pairId(a: unknown, b: unknown): string {
  const ids = [trimmed(a), trimmed(b)].sort((one, other) => one.localeCompare(other, "en"));
  if (!ids[0] || ids[0] === ids[1]) throw new Error("Select two different existing identities.");
  return ids.map((id) => `${id.length}:${id}`).join("|");
}

/** Merges the rows of each person. Later rows only fill in what the first one lacks. */
export function normalizeCharacters(rows: readonly unknown[] = []): CharacterIdentity[] {
  const people = new Map<string, CharacterIdentity>();
  for (const row of rows.filter(isRecord)) {
    const identityId = (looseTextOf(row.identityId) || looseTextOf(row.id)).trim();
    if (!identityId) continue;
    const before = people.get(identityId);
    const [role, portrait] = [trimmed(row.role), imageSrc(row.portrait)];
    people.set(identityId, {
      identityId,
      name: before?.name ?? (trimmed(row.name) || "Unnamed"),
      kind: before?.kind ?? (row.kind === "persona" ? "persona" : "character"),
      role: before?.role || role,
      portrait: before?.portrait || portrait,
    });
  }
  return [...people.values()];
}

/** The address of a picture, or an empty text if it isn't safe to show. */
export function imageSrc(value: unknown): string {
  const address = trimmed(value);
  const isOwn = /^\.?(?:\/|assets\/)[\w./-]+$/.test(address) && !/\.\.|\/\//.test(address);
  const isData = /^data:image\/(?:png|jpeg|webp|gif);base64,[a-z\d+/=]+$/i.test(address);
  const isWeb = pictureAddress(address) !== "" && /^[^\s"'<>]{9,}$/.test(address);
  return isOwn || isData || isWeb || address.startsWith("blob:") ? address : "";
}

/** One record for each pair of known people. If a pair has two, the first one counts. */
export function normalizeRelationships(
  rows: readonly unknown[] = [],
  people: readonly CharacterIdentity[] = [],
): RelationshipPair[] {
  const known = new Set(people.map(({ identityId }) => identityId));
  const pairs = new Map<string, RelationshipPair>();
  for (const row of rows.filter(isRecord)) {
    const [first, second] = Array.isArray(row.participants) ? row.participants : [];
    const a = (looseTextOf(first) || looseTextOf(row.aId)).trim();
    const b = (looseTextOf(second) || looseTextOf(row.bId)).trim();
    if (!known.has(a) || !known.has(b) || a === b) continue;
    const id = pairId(a, b);
    if (!pairs.has(id)) pairs.set(id, readPair(row, id, [a, b]));
  }
  return [...pairs.values()];
}

const MAX_TAGS = 5;

function readPair(row: Fields, id: string, participants: [string, string]): RelationshipPair {
  const locks = isRecord(row.locks) ? row.locks : {};
  return {
    ...byField((field) => trimmed(row[field])),
    id,
    participants,
    tags: (Array.isArray(row.tags) ? row.tags : []).map(trimmed).filter(Boolean).slice(0, MAX_TAGS),
    updatedAt: trimmed(row.updatedAt),
    source: row.source === "manual" ? "manual" : "canon",
    revision: row.revision ?? null,
    locks: byField((field) => locks[field] === true),
  };
}

export interface PairCriteria {
  search?: string;
  character?: string;
  tag?: string;
  sort?: string;
}

export function filterRelationships(
  pairs: readonly RelationshipPair[],
  people: readonly CharacterIdentity[],
  { search = "", character = "all", tag = "all", sort = "name" }: PairCriteria = {},
): RelationshipPair[] {
  const names = new Map(people.map(({ identityId, name }) => [identityId, name]));
  const namesOf = ({ participants }: RelationshipPair) => participants.map((id) => names.get(id) ?? "");
  const wanted = foldText(search).trim();
  const isFound = (pair: RelationshipPair) =>
    foldText([...namesOf(pair), pair.phase, pair.trust, pair.affection, pair.status, ...pair.tags].join(" ")).includes(
      wanted,
    );
  const label = (pair: RelationshipPair) => namesOf(pair).join(" ↔ ");
  return pairs
    .filter(({ participants }) => character === "all" || participants.includes(character))
    .filter(({ tags }) => tag === "all" || tags.some((each) => each.toLowerCase() === tag.toLowerCase()))
    .filter(isFound)
    .sort((one, other) =>
      sort === "updated" ? other.updatedAt.localeCompare(one.updatedAt) : label(one).localeCompare(label(other)),
    );
}

export type PairPatch = Readonly<Partial<Record<PairField, unknown>>>;

const has = (record: object, field: string): boolean => Object.hasOwn(record, field);

/** The record with the member's texts and locks. */
export function applyManualPatch(
  record: RelationshipPair,
  patch: PairPatch,
  locked: PairPatch = {},
  { timestamp = new Date().toISOString() }: { timestamp?: string } = {},
): RelationshipPair {
  return {
    ...structuredClone(record),
    ...byField((field) => (has(patch, field) ? trimmed(patch[field]) : record[field])),
    locks: byField((field) => (has(locked, field) ? locked[field] === true : record.locks[field])),
    source: "manual",
    updatedAt: timestamp,
  };
}

/**
 * The record with the changes of the continuity engine. Locked fields stay as they are, and are listed in `rejected`.
 */
export function safeModelChange(
  record: RelationshipPair,
  changes: PairPatch,
): { record: RelationshipPair; rejected: PairField[] } {
  const changed = structuredClone(record);
  const named = Object.keys(changes).flatMap((name) => RELATIONSHIP_FIELDS.filter((field) => field === name));
  const rejected = named.filter((field) => record.locks[field]);
  for (const field of named) if (!rejected.includes(field)) changed[field] = trimmed(changes[field]);
  return { record: changed, rejected };
}

const MODES = ["update_missing", "rebuild_category"] as const;

export function relationshipRequest(rpId: string, mode: string) {
  const known = MODES.find((each) => each === mode);
  if (!known) throw new Error("Invalid processing mode");
  return {
    rpId,
    category: RELATIONSHIPS_CATEGORY,
    mode: known,
    scope: "current_rp",
    source: "accepted_canon_only",
  } as const;
}
export type RelationshipRequest = ReturnType<typeof relationshipRequest>;
