import { foldText } from "../../../kit/fold";
import { type Fields, isRecord, looseTextOf, recordOf, recordsOf, textOf } from "../../../kit/read";
import { type CategoryKind, categoryOf } from "./categories";

/** An entry of one of the categories that the World Bible itself edits. */
export interface WorldBibleEntry {
  id: string;
  category: string;
  name: string;
  description: string;
  /** What its category asks for besides name and description. */
  fields: Record<string, string>;
  /** Characters that it is linked to. */
  relatedIds: string[];
  /** Keys that automatic processing must leave alone. */
  lockedFields: string[];
  source: "canon" | "manual";
  active: boolean;
  updatedAt: string;
  image: string;
}

/** Records of other screens. The World Bible lists and opens them, but never changes them. */
export interface WorldBibleShared {
  characters?: readonly Fields[];
  relationships?: readonly Fields[];
  scene?: Fields;
  timeline?: readonly Fields[];
  /** Names of people by their id. */
  labels?: Readonly<Record<string, string>>;
}

/** A row of a category: an entry, or a record of another screen, which has a `recordType`. */
export type BibleRow = Fields;

export function cleanEntry(value: unknown, category = ""): WorldBibleEntry {
  const given = recordOf(value);
  // The number 0 counts as missing, like an empty text.
  const toText = (each: unknown) => (each === 0 ? "" : looseTextOf(each));
  return {
    id: toText(given.id),
    category: category || toText(given.category),
    name: toText(given.name),
    description: toText(given.description),
    fields: isRecord(given.fields) ? ({ ...given.fields } as Record<string, string>) : {},
    relatedIds: distinct(given.relatedIds),
    lockedFields: distinct(given.lockedFields),
    source: given.source === "canon" || given.source === "canonical" ? "canon" : "manual",
    active: given.active !== false,
    updatedAt: toText(given.updatedAt),
    image: toText(given.image),
  };
}

const distinct = (list: unknown): string[] => (Array.isArray(list) ? [...new Set(list.map(String))] : []);

type Listing = (entries: readonly unknown[], shared: WorldBibleShared, category: string) => BibleRow[];

const withRecordType = (rows: readonly Fields[] | undefined, recordType: string): BibleRow[] =>
  (rows ?? []).map((row) => ({ ...row, recordType }));

const own: Listing = (entries, _shared, category) => {
  const listed = new Map<string, BibleRow>();
  for (const entry of recordsOf(entries)) {
    if (entry.category !== category || entry.active === false) continue;
    const row = cleanEntry(entry, category);
    if (row.id && !listed.has(row.id)) listed.set(row.id, { ...row });
  }
  return [...listed.values()];
};

const LISTINGS: Record<CategoryKind, Listing> = {
  standard: own,
  history: own,
  secrets: own,
  characters: (_entries, { characters }) => withRecordType(characters, "character"),
  relationships: (entries, shared, category) => [
    ...withRecordType(shared.relationships, "relationship"),
    ...own(entries, shared, category),
  ],
  scene: (entries, shared, category) => [
    ...withRecordType(shared.scene && [shared.scene], "scene"),
    ...own(entries, shared, category),
  ],
  timeline: (_entries, { timeline }) => withRecordType(timeline, "timeline"),
};

export function categoryItems(
  category: string,
  entries: readonly unknown[] = [],
  shared: WorldBibleShared = {},
): BibleRow[] {
  const known = categoryOf(category);
  if (!known) throw new Error("Unknown World Bible category");
  return LISTINGS[known.kind](entries, shared, category);
}

export const isProtected = ({ locked, lockedFields }: BibleRow): boolean =>
  locked === true || (Array.isArray(lockedFields) && lockedFields.length > 0);

export function categoryStats(
  category: string,
  entries?: readonly unknown[],
  shared?: WorldBibleShared,
): { count: number; locked: number; fromCanon: number } {
  const rows = categoryItems(category, entries, shared);
  return {
    count: rows.length,
    locked: rows.filter(isProtected).length,
    fromCanon: rows.filter(({ source }) => source === "canon").length,
  };
}

export interface ItemFilters {
  search?: string;
  sort?: string;
  source?: string;
}

export const titleOf = ({ name, title }: BibleRow): string => looseTextOf(name) || looseTextOf(title);

export function filterItems(
  rows: readonly BibleRow[],
  { search = "", sort = "recent", source = "all" }: ItemFilters = {},
): BibleRow[] {
  const wanted = foldText(search.trim());
  return rows
    .filter((row) => source === "all" || (textOf(row.source) || "manual") === source)
    .filter((row) => foldText(searchTextOf(row)).includes(wanted))
    .sort(sort === "name" ? (one, other) => titleOf(one).localeCompare(titleOf(other)) : mostRecent);
}

const searchTextOf = (row: BibleRow): string =>
  [
    titleOf(row),
    looseTextOf(row.description) || looseTextOf(row.summary),
    ...Object.values(recordOf(row.fields)),
    row.role,
  ]
    .map((value) => looseTextOf(value))
    .join(" ");

const timeOf = ({ updatedAt }: BibleRow): number => Date.parse(textOf(updatedAt)) || 0;
const mostRecent = (one: BibleRow, other: BibleRow): number => timeOf(other) - timeOf(one);

/** The address of a picture. A bare file name is looked up in the module's own folder. */
export function pictureOf(image: unknown, inFolder: (name: string) => string): string {
  const picture = textOf(image);
  if (/^https?:\/\//.test(picture)) return picture;
  return /^[\w-]+\.webp$/.test(picture) ? inFolder(picture) : "";
}

/** The picture for rows of a category that have none. Null if they show an icon or an initial instead. */
export const categoryPicture = (category: string, kind: CategoryKind): string | null =>
  ["secrets", "characters", "relationships"].includes(kind) ? null : `${category.replaceAll("_", "-")}.webp`;
