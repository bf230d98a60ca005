import { CHARACTER_LIBRARY_KEY, SAMPLE_CHARACTERS } from "../../device/character-library";
import { newNumber } from "../../kit/ids";
import { listOf, recordOf, recordsOf } from "../../kit/read";
import { changeJson, type Store } from "../../kit/storage";

/** Somebody with a name and a role, made while a scenario is being written. */
export interface QuickCharacter {
  name: string;
  role: string;
}

/**
 * Puts them into the device's library, where they are chosen from now on, and returns their id. Null when the device
 * has no room for them.
 */
export function addQuickCharacter(device: Store, { name, role }: QuickCharacter): number | null {
  let id = 0;
  const library = changeJson(device, CHARACTER_LIBRARY_KEY, recordOf, ({ characters, selected, ...others }) => {
    const known = recordsOf(Array.isArray(characters) ? characters : SAMPLE_CHARACTERS);
    id = newNumber();
    return {
      ...others,
      characters: [
        ...known,
        { id, name, role, tags: ["Original"], description: UNSAID.description, ownedByUser: true },
      ],
      selected: [...listOf(selected), id],
    };
  });
  return library ? id : null;
}

/** What stands there while nobody has said anything. No story should take it for a fact. */
export const UNSAID = { role: "New character", description: "A new story waiting to unfold." };
