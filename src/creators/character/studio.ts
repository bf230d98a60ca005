import { accountData } from "../../backend/account-store";
import { STUDIO_KEY } from "../../backend/transport/studio-visit";
import type { Fields } from "../../kit/read";
import { type Store, writeJson } from "../../kit/storage";
import { CHARACTER_DRAFT_KEYS, characterDesk } from "./draft";

/** A character of a story, as its cast hands it to the creator. */
export interface StoryCharacter {
  rpId: string;
  chatId: string;
  /** Its id in the story's World Bible. */
  characterId: string;
  draft: Fields;
  picture: string;
}

/**
 * Puts a character of a story in the place of the member's own draft. The page `creators/character/simple` with
 * `?studio=1` then edits it, saves it into the story and leads back there. False when this device or tab has no room for
 * it: nothing has changed then.
 */
export function openStoryCharacter(device: Store, tab: Store, { draft, picture, ...visit }: StoryCharacter): boolean {
  const previous = Object.fromEntries(CHARACTER_DRAFT_KEYS.map((key) => [key, device.read(key)]));
  // What the story has is compared at the end: only what was changed goes back there.
  const opened = { draft, picture };
  if (!writeJson(tab, STUDIO_KEY, { ...visit, owner: accountData.owner(), previous, opened })) return false;
  if (characterDesk(device).open(draft, picture)) return true;
  tab.remove(STUDIO_KEY);
  return false;
}
