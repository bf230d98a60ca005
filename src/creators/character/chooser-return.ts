import { STUDIO_KEY } from "../../backend/transport/studio-visit";
import { pageAddress } from "../../kit/address";
import { isRecord, listOf, looseTextOf } from "../../kit/read";
import { readJson, type Store } from "../../kit/storage";
import { changeLibrary } from "./stored";

/** The chooser's address parameters, kept while the member creates a character. */
export const CHOOSER_KEY = "rerozora-character-picker-return";
/** The story whose cast is being chosen. Only the site's host writes this, before it opens the chooser for a story. */
export const RP_CAST_KEY = "rerozora-rp-cast-picker";
/** The chosen characters, until the story adds them to its cast. */
export const CHOSEN_CAST_KEY = "rerozora-rp-cast-result";

/**
 * The way back to the chooser, for members who left it to create a character. The new character is then already
 * selected. Null for everybody else.
 */
export function chooserReturnAddress(device: Store, tab: Store, id: string): string | null {
  if (tab.read(STUDIO_KEY) === null && readJson(tab, RP_CAST_KEY, isRecord)) {
    choose(device, () => [id]);
    return pageAddress("index", { rpCastReturn: 1 });
  }
  const query = tab.read(CHOOSER_KEY);
  if (query === null) return null;
  tab.remove(CHOOSER_KEY);
  choose(device, (selected) => (selected.some((each) => looseTextOf(each) === id) ? selected : [...selected, id]));
  return pageAddress("index", Object.fromEntries(new URLSearchParams(query)));
}

const choose = (device: Store, change: (selected: unknown[]) => unknown[]): boolean =>
  changeLibrary(device, (library) => ({ ...library, selected: change(listOf(library.selected)) }));
