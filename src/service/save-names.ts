import { newId } from "../kit/ids";
import { type Fields, recordOf, textOf } from "../kit/read";

/** The field of a story's document that has the names of its latest saves, separated by spaces. */
const FIELD = "last_saves";
/** How many of them a document keeps. */
const MAX_NAMES = 20;

export const saveNamesIn = (document: unknown): string[] =>
  textOf(recordOf(document)[FIELD]).split(" ").filter(Boolean);

/**
 * Adds a new save's name to a document, after those of `before`, the stored document that it replaces. By these names a
 * page notices when another device has overwritten its save (`rp-chat-v2/model/own-saves.ts`).
 *
 * If `before` has no names yet, its length serves as the first one. So two devices that both make the first save of the
 * same document have a name in common, by which each notices that the other has replaced its save.
 */
export function withSaveName(document: Fields, before: Fields): Fields {
  const known = saveNamesIn(before);
  if (known.length === 0) known.push(String(JSON.stringify(before).length));
  return { ...document, [FIELD]: [...known, newId().slice(0, 8)].slice(-MAX_NAMES).join(" ") };
}
