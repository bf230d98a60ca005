import {
  CHARACTER_LIBRARY_KEY,
  SAMPLE_CHARACTERS,
  samplePortrait,
  withFormerIds,
} from "../../device/character-library";
import { type Fields, isRecord, looseTextOf, recordOf, recordsOf, textOf } from "../../kit/read";
import { readJson, type Store } from "../../kit/storage";

/**
 * A scenario doesn't copy its characters. It has the ids of their sheets, so that each page shows them as they are now.
 */
export interface CharacterSheet {
  id: string;
  name: string;
  role: string;
  image: string;
  /** Its sample portrait, for a character without a picture. */
  portrait: number | null;
}

/** Older versions kept a second list, with characters that the library doesn't know. */
export const OLDER_SHEETS_KEY = "rerozora.scenario.preview.characters.v1";

/**
 * The library can be long, and each typed letter asks for its characters. So it is read again only after it has
 * changed.
 */
let known: { texts: string; sheets: readonly CharacterSheet[] } | null = null;

/** All characters that this device knows. */
export function sheetsOnDevice(device: Store): readonly CharacterSheet[] {
  const texts = [CHARACTER_LIBRARY_KEY, OLDER_SHEETS_KEY].map((key) => device.read(key)).join("\n");
  if (known?.texts !== texts) known = { texts, sheets: readSheets(device) };
  return known.sheets;
}

function readSheets(device: Store): readonly CharacterSheet[] {
  const characters = readJson(device, CHARACTER_LIBRARY_KEY, (library) => recordOf(library).characters);
  const library = sheetsIn(Array.isArray(characters) ? withFormerIds(recordsOf(characters)) : null);
  const older = sheetsIn(readJson(device, OLDER_SHEETS_KEY, (sheets) => (Array.isArray(sheets) ? sheets : null)));
  const own = new Set(library?.map(({ id }) => id));
  return [...(library ?? samples("")), ...(older ?? samples("demo-")).filter(({ id }) => !own.has(id))];
}

const sheetsIn = (rows: unknown[] | null): CharacterSheet[] | undefined =>
  rows?.filter(isRecord).map((row) => ({
    id: looseTextOf(row.id),
    name: looseTextOf(row.name) || looseTextOf(row.title),
    role: looseTextOf(row.role),
    image: textOf(row.image),
    portrait: samplePortrait({ id: row.id as string, ownedByUser: row.ownedByUser === true }),
  }));

/** The samples, for a list that the device doesn't have. The example scenario refers to them by name: `demo-osric`. */
const samples = (prefix: "" | "demo-"): CharacterSheet[] =>
  SAMPLE_CHARACTERS.map(({ id, name, role }, portrait) => ({
    id: prefix ? prefix + name.toLowerCase() : String(id),
    name,
    role,
    image: "",
    portrait,
  }));

/** Ids as text, each once. */
export const idsIn = (value: unknown): string[] =>
  Array.isArray(value) ? [...new Set(value.map((id) => looseTextOf(id).trim()).filter(Boolean))] : [];

/** The people of one scenario. */
export interface People {
  /** The ids of the cast, in their order. */
  cast: readonly string[];
  sheet(id: string): CharacterSheet | undefined;
  /** Their name. When their sheet is gone, the name that the scenario has noted. */
  label(id: string): string;
  /** The same for use within a sentence. The id when no name is known. */
  nameOrId(id: string): string;
  hasSheet(id: string): boolean;
}

export function peopleOf(
  { carry, profile }: { carry: { cast: readonly string[] }; profile: Fields },
  sheets: readonly CharacterSheet[],
): People {
  const noted = sheetsIn(recordsOf(profile.key_characters)) ?? [];
  const known = new Map([...noted.filter(({ name }) => name), ...sheets].map((sheet) => [sheet.id, sheet]));
  const own = new Set(sheets.map(({ id }) => id));
  return {
    cast: carry.cast,
    sheet: (id) => known.get(id),
    label: (id) => known.get(id)?.name || `Missing Character Sheet · ${id}`,
    nameOrId: (id) => known.get(id)?.name || id,
    hasSheet: (id) => own.has(id),
  };
}
