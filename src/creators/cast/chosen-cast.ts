import {
  CHARACTER_LIBRARY_KEY,
  charactersIn,
  type LibraryCharacter,
  SAMPLE_CHARACTERS,
} from "../../device/character-library";
import { foldText } from "../../kit/fold";
import { listOf, recordOf } from "../../kit/read";
import { changeJson, readJson, type Store } from "../../kit/storage";

/** Who is chosen for the next scenario, from this device's character library. */
export interface ChosenCast {
  characters: readonly LibraryCharacter[];
  /** In the order in which they were chosen. */
  selected: readonly CharacterId[];
  /** The characters that were chosen or removed last, newest first. */
  recent: readonly CharacterId[];
}

export type CharacterId = LibraryCharacter["id"];

const MAX_RECENT = 9;

/** An example cast for members who have no library yet: the first two samples. */
const FIRST_CAST = { selected: [0, 1] };

export const chosenCast = (device: Store): ChosenCast => readJson(device, CHARACTER_LIBRARY_KEY, readCast);

function readCast(library: unknown): ChosenCast {
  const characters = charactersIn(library);
  const { selected, recent } = recordOf(library ?? FIRST_CAST);
  const own = new Set<unknown>(characters.map(({ id }) => id));
  const known = (ids: unknown) => [...new Set(listOf(ids).filter((id): id is CharacterId => own.has(id)))];
  return { characters, selected: known(selected), recent: known(recent) };
}

type Choice = Pick<ChosenCast, "selected" | "recent">;

/**
 * Changes the stored library, which may be newer than what the page shows. Returns the new choice, or null when the
 * device has no room.
 */
function changeCast(device: Store, change: (cast: ChosenCast) => Partial<Choice>): Choice | null {
  let choice: Choice = { selected: [], recent: [] };
  const library = changeJson(
    device,
    CHARACTER_LIBRARY_KEY,
    (value) => value,
    (value) => {
      const cast = readCast(value);
      const { selected, recent } = { ...cast, ...change(cast) };
      choice = { selected, recent };
      const { characters, ...others } = recordOf(value);
      return { ...others, characters: Array.isArray(characters) ? characters : SAMPLE_CHARACTERS, ...choice };
    },
  );
  return library === null ? null : choice;
}

export const castCharacter = (device: Store, character: CharacterId, isCast: boolean): Choice | null =>
  changeCast(device, ({ selected, recent }) => ({
    selected: [...selected.filter((id) => id !== character), ...(isCast ? [character] : [])],
    recent: [character, ...recent.filter((id) => id !== character)].slice(0, MAX_RECENT),
  }));

export const clearCast = (device: Store): Choice | null => changeCast(device, () => ({ selected: [] }));

/** Stores the cast that is shown. A device without a library gets one, with the samples in it. */
export const keepCast = (device: Store): Choice | null => changeCast(device, () => ({}));

/**
 * Selects the characters that a scenario already casts, before the chooser opens. `cast` has their ids as text. A
 * device without a library has only the samples, so there is nothing to select.
 */
export const selectCast = (device: Store, cast: readonly string[]): boolean =>
  device.read(CHARACTER_LIBRARY_KEY) === null ||
  changeCast(device, ({ characters }) => ({
    selected: cast.flatMap(
      (name) => characters.find(({ id, formerId }) => [id, formerId].some((each) => String(each) === name))?.id ?? [],
    ),
  })) !== null;

export type CastOrder = "" | "az" | "selected";

export function charactersToShow(
  { characters, selected, recent }: ChosenCast,
  shown: { onlyRecent: boolean; search: string; order: CastOrder },
): LibraryCharacter[] {
  const wanted = foldText(shown.search);
  const found = characters.filter(
    ({ id, name, role, tags }) =>
      (!shown.onlyRecent || recent.includes(id)) && foldText([name, role, ...tags].join(" ")).includes(wanted),
  );
  if (shown.order === "az") return found.sort((one, other) => one.name.localeCompare(other.name));
  const selectedFirst = ({ id }: LibraryCharacter) => Number(!selected.includes(id));
  return shown.order === "selected" ? found.sort((one, other) => selectedFirst(one) - selectedFirst(other)) : found;
}
