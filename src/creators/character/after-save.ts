import { STUDIO_KEY } from "../../backend/transport/studio-visit";
import { pageAddress } from "../../kit/address";
import { isRecord, listOf, wordOf } from "../../kit/read";
import { readJson, type Store } from "../../kit/storage";
import { changeLibrary } from "./stored";

/** The chooser's own address parameters, while its member is away. */
export const CHOOSER_KEY = "rerozora-character-picker-return";
/** The story whose cast is being chosen. Only the site's host sends somebody here for it, and writes this. */
export const RP_CAST_KEY = "rerozora-rp-cast-picker";
/** Whom they have chosen, until the story takes them in. */
export const CHOSEN_CAST_KEY = "rerozora-rp-cast-result";

/**
 * Members who left the choice of a cast to create somebody for it go back there, where the new character is chosen
 * already. Null for everybody else.
 */
export function wayToChooser(device: Store, tab: Store, id: string): string | null {
  if (tab.read(STUDIO_KEY) === null && readJson(tab, RP_CAST_KEY, isRecord)) {
    choose(device, () => [id]);
    return pageAddress("index", { rpCastReturn: 1 });
  }
  const query = tab.read(CHOOSER_KEY);
  if (query === null) return null;
  tab.remove(CHOOSER_KEY);
  choose(device, (selected) => (selected.some((each) => wordOf(each) === id) ? selected : [...selected, id]));
  return pageAddress("index", Object.fromEntries(new URLSearchParams(query)));
}

const choose = (device: Store, change: (selected: unknown[]) => unknown[]): boolean =>
  changeLibrary(device, (library) => ({ ...library, selected: change(listOf(library.selected)) }));
