import { listOf, recordOf } from "../../kit/read";
import { changeJson, readJson, type Store } from "../../kit/storage";
import {
  CHARACTER_LIBRARY_KEY,
  type LibraryCharacter,
  libraryCharacters,
  SAMPLE_CHARACTERS,
} from "../../library/character-library";

/** Who is chosen for the next scenario, from this device's character library. */
export interface ChosenCast {
  characters: readonly LibraryCharacter[];
  /** In the order in which they were chosen. */
  selected: readonly CharacterId[];
  /** Who was chosen or left out last, newest first. */
  recent: readonly CharacterId[];
}

export type CharacterId = LibraryCharacter["id"];

const MOST_RECENT = 9;

/** Whoever has no library yet sees what a cast is. */
const FIRST_CAST = { selected: [0, 1] };

export function chosenCast(device: Store): ChosenCast {
  const characters = libraryCharacters(device);
  const { selected, recent } = readJson(device, CHARACTER_LIBRARY_KEY, (library) => recordOf(library ?? FIRST_CAST));
  const isKnown = (id: unknown): id is CharacterId => characters.some((character) => character.id === id);
  const known = (ids: unknown) => [...new Set(listOf(ids).filter(isKnown))];
  return { characters, selected: known(selected), recent: known(recent) };
}

/** The change is made to the library as it is by then. False when the device has no room for it. */
function changeCast(device: Store, change: (cast: ChosenCast) => Partial<ChosenCast>): boolean {
  const cast = chosenCast(device);
  const { selected, recent } = { ...cast, ...change(cast) };
  return (
    changeJson(device, CHARACTER_LIBRARY_KEY, recordOf, (library) => ({
      ...library,
      characters: Array.isArray(library.characters) ? library.characters : SAMPLE_CHARACTERS,
      selected,
      recent,
    })) !== null
  );
}

export const castCharacter = (device: Store, character: CharacterId, isCast: boolean): boolean =>
  changeCast(device, ({ selected, recent }) => ({
    selected: [...selected.filter((id) => id !== character), ...(isCast ? [character] : [])],
    recent: [character, ...recent.filter((id) => id !== character)].slice(0, MOST_RECENT),
  }));

export const castNobody = (device: Store): boolean => changeCast(device, () => ({ selected: [] }));

/** From now on the device has a library with this cast, be it that of the samples. */
export const keepCast = (device: Store): boolean => changeCast(device, () => ({}));

/**
 * Shows the chooser whom a scenario casts already, by ids as text. A device without a library of its own has nobody to
 * choose yet but the samples.
 */
export const showCast = (device: Store, cast: readonly string[]): boolean =>
  device.read(CHARACTER_LIBRARY_KEY) === null ||
  changeCast(device, ({ characters }) => ({
    selected: cast.flatMap((id) => characters.find((character) => String(character.id) === id)?.id ?? []),
  }));

export type CastOrder = "" | "az" | "selected";

/** What the chooser shows: a tab, what was typed into the search, and an order. */
export function charactersToShow(
  { characters, selected, recent }: ChosenCast,
  shown: { onlyRecent: boolean; search: string; order: CastOrder },
): LibraryCharacter[] {
  const wanted = shown.search.toLowerCase();
  const found = characters.filter(
    ({ id, name, role, tags }) =>
      (!shown.onlyRecent || recent.includes(id)) && [name, role, ...tags].join(" ").toLowerCase().includes(wanted),
  );
  if (shown.order === "az") return found.sort((one, other) => one.name.localeCompare(other.name));
  const isLeftOut = ({ id }: LibraryCharacter) => Number(!selected.includes(id));
  return shown.order === "selected" ? found.sort((one, other) => isLeftOut(one) - isLeftOut(other)) : found;
}
