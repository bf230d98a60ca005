import { CHARACTER_LIBRARY_KEY, SAMPLE_CHARACTERS } from "../../device/character-library";
import { newNumber } from "../../kit/ids";
import { listOf, recordOf, recordsOf } from "../../kit/read";
import { changeJson, type Store } from "../../kit/storage";

/** A character with only a name and a role, made while writing a scenario. */
export interface QuickCharacter {
  name: string;
  role: string;
}

/** Adds the character to the device's library, selects them and returns their id. Null when the device has no room. */
export function addQuickCharacter(device: Store, { name, role }: QuickCharacter): number | null {
  let id = 0;
  const library = changeJson(device, CHARACTER_LIBRARY_KEY, recordOf, ({ characters, selected, ...others }) => {
    const known = recordsOf(Array.isArray(characters) ? characters : SAMPLE_CHARACTERS);
    id = newNumber();
    return {
      ...others,
      characters: [
        ...known,
        { id, name, role, tags: ["Original"], description: PLACEHOLDERS.description, ownedByUser: true },
      ],
      selected: [...listOf(selected), id],
    };
  });
  return library ? id : null;
}

/** Placeholders for what the member hasn't written yet. They must not reach a story as facts. */
export const PLACEHOLDERS = { role: "New character", description: "A new story waiting to unfold." };
