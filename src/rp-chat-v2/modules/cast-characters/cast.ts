import { foldText } from "../../../kit/fold";
import { newId } from "../../../kit/ids";
import { type Fields, isRecord, looseTextOf, recordOf, textOf, textsOf } from "../../../kit/read";

/** A character of the story. All rows with the same identity are merged into one. */
export interface CastMember extends Fields {
  id: string;
  /** Null as long as the character has no identity. */
  identityId: string | null;
  name: string;
  role: string;
  /** For this story only. */
  notes: string;
  portrait: string;
  profile: Fields;
  presence: Presence;
  /** Fields that automatic processing must leave alone. */
  lockFields: Readonly<Record<string, boolean>>;
  /** The ids of all rows that are this person. */
  variantIds: readonly string[];
}

/** Where a character is. Only the continuity engine decides that. */
export const PRESENCE = { present: "On Scene", offscreen: "Off-screen", unknown: "Unknown" } as const;
export type Presence = keyof typeof PRESENCE;
export const PRESENCES = Object.keys(PRESENCE) as readonly Presence[];

export const CAST_CATEGORY = "cast_characters";

/** A row as the host gives it: every field may be missing. */
type Row = Fields;

export const identityKey = ({ identityId, canonicalCharacterId, id }: Row): string =>
  [identityId, canonicalCharacterId, id]
    .map((key) => looseTextOf(key))
    .find(Boolean)
    ?.trim() ?? "";

export const presenceOf = ({ presence }: Row): Presence => PRESENCES.find((known) => known === presence) ?? "unknown";

/** Merges rows with the same identity, in the order in which they come. Rows without an identity aren't merged. */
export function canonicalizeCast(rows: unknown): CastMember[] {
  const known = new Map<string, Row>();
  const kept: Row[] = [];
  for (const row of Array.isArray(rows) ? rows.filter(isRecord) : []) {
    const identity = identityKey(row);
    const before = known.get(identity);
    if (before) {
      mergeRows(before, row);
      continue;
    }
    const first = identity
      ? { ...row, id: looseTextOf(row.id) || identity, identityId: identity, variantIds: idsOf(row) }
      : { ...row, id: `unlinked-${kept.length}-${newId()}`, identityId: null, needsIdentityReview: true };
    if (identity) known.set(identity, first);
    kept.push(first);
  }
  return kept.map(readMember);
}

const idsOf = ({ id, variantIds }: Row): string[] =>
  distinct([looseTextOf(id), ...(Array.isArray(variantIds) ? variantIds.map((each) => looseTextOf(each)) : [])]);

const distinct = (texts: readonly string[]): string[] => [...new Set(texts.filter(Boolean))];

/** In these fields, a character of the library or the story takes precedence over its texting and VIP variants. */
const OVER_VARIANTS = [
  "name",
  "role",
  "notes",
  "portrait",
  "profile",
  "presence",
  "presenceEvidence",
  "sourceType",
  "libraryCharacterId",
  "worldBibleId",
] as const;

const isVariant = ({ sourceType }: Row): boolean => ["texting", "vip"].includes(textOf(sourceType).toLowerCase());

function mergeRows(kept: Row, row: Row): void {
  if (isVariant(kept) && !isVariant(row)) {
    for (const field of OVER_VARIANTS) kept[field] = row[field] ?? kept[field];
  }
  kept.variantIds = distinct([...idsOf({ variantIds: kept.variantIds }), ...idsOf(row)]);
  kept.portrait ||= row.portrait;
}

const readMember = (row: Row): CastMember => ({
  ...row,
  id: looseTextOf(row.id),
  identityId: textOf(row.identityId) || null,
  name: looseTextOf(row.name),
  role: looseTextOf(row.role),
  notes: looseTextOf(row.notes),
  portrait: textOf(row.portrait),
  profile: recordOf(row.profile),
  presence: presenceOf(row),
  lockFields: { ...recordOf(row.lockFields) } as Record<string, boolean>,
  variantIds: textsOf(row.variantIds),
});

export type CastCounts = { total: number } & Record<Presence, number>;

/** Counts characters, not rows. */
export function castCounts(rows: unknown): CastCounts {
  const members = canonicalizeCast(rows);
  const count = (wanted: Presence) => members.filter(({ presence }) => presence === wanted).length;
  return {
    total: members.length,
    present: count("present"),
    offscreen: count("offscreen"),
    unknown: count("unknown"),
  };
}

export interface CastCriteria {
  query?: string;
  presence?: string;
  role?: string;
  source?: string;
  sort?: string;
}

export function filterCast<Member extends Row>(
  rows: readonly Member[],
  { query = "", presence = "all", role = "all", source = "all", sort = "name" }: CastCriteria = {},
): Member[] {
  const wanted = foldText(query).trim();
  return rows
    .filter((row) => searchTextsOf(row).some((text) => text.includes(wanted)))
    .filter((row) => presence === "all" || presence === presenceOf(row))
    .filter((row) => role === "all" || role === row.role)
    .filter((row) => source === "all" || source === (row.sourceType ?? "rp"))
    .sort(ORDERS.get(sort) ?? byName);
}

const searchTextsOf = ({ name, role, notes, profile, aliases }: Row): string[] =>
  [name, role, notes, recordOf(profile).bio, ...(Array.isArray(aliases) ? aliases : [])].map((text) =>
    foldText(looseTextOf(text)),
  );

type Order = (one: Row, other: Row) => number;
const byName: Order = (one, other) => looseTextOf(one.name).localeCompare(looseTextOf(other.name));
const ORDERS = new Map<string, Order>([
  ["recent", (one, other) => looseTextOf(other.updatedAt).localeCompare(looseTextOf(one.updatedAt))],
  [
    "presence",
    (one, other) => PRESENCES.indexOf(presenceOf(one)) - PRESENCES.indexOf(presenceOf(other)) || byName(one, other),
  ],
]);

/**
 * The request for the app's own dialog to choose characters. That dialog links or creates a character. Whether they are
 * present is up to the continuity engine.
 */
export const buildChooseCharactersRequest = (rpId: unknown, cast: unknown = []) => ({
  rpId: looseTextOf(rpId),
  destination: "current_rp_cast",
  existingIdentityIds: distinct(canonicalizeCast(cast).map(identityKey)),
  allowExisting: true,
  createNewViaExistingAppFlow: true,
  presenceControlledBy: "VESK",
});
export type ChooseCharactersRequest = ReturnType<typeof buildChooseCharactersRequest>;
