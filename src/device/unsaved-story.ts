import { newId } from "../kit/ids";
import type { Fields } from "../kit/read";
import { type Store, writeJson } from "../kit/storage";
import { saveNamesIn } from "../service/save-names";

/** How the keys of a member's unsaved changes of an RP begin. The name of the page that made them follows. */
export const unsavedKeyPrefix = (member: string, rpId: string): string => `rerozora.unsaved.${member}.${rpId}.`;

interface SavedChange {
  member: string;
  rpId: string;
  /** The document that was saved, and its type. */
  type: string;
  document: Fields;
  /** The changed fields of the story state, as they were before and as they were saved. */
  before: Fields;
  after: Fields;
}

/**
 * Keeps a change of an RP that was saved by a page which doesn't have the RP open, such as the character studio. Another
 * device may have overwritten it at the same moment. The next page that opens the RP notices that, and saves it again
 * (`rp-chat-v2/model/own-saves.ts`).
 */
export function keepSavedChange(device: Store, { member, rpId, type, document, before, after }: SavedChange): void {
  const save = { before, after, type, names: saveNamesIn(document), at: Date.now(), counts: true };
  writeJson(device, unsavedKeyPrefix(member, rpId) + newId(), { base: after, mine: after, saves: [save] });
}
