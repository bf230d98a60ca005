import { newId } from "../../kit/ids";
import { type Fields, recordOf, textOf } from "../../kit/read";

/**
 * A save puts a whole document in place of the stored one, also of what another device has stored there since it was read. So
 * each document names the last saves that it knows of: where one is missing, it was written over by somebody who hadn't seen it.
 */
const PLACE = "last_saves";
const NAMED = 20;

export const savesIn = (document: unknown): string => textOf(recordOf(document)[PLACE]);

/**
 * `before` is the stored document that this one replaces. The first save follows its length, so that two first saves have
 * something before them in common, unless the document was written anew between them, by somebody who forgets the names.
 */
export function withSave(document: Fields, before: Fields): Fields {
  const known = savesIn(before) || String(JSON.stringify(before).length);
  return { ...document, [PLACE]: [...known.split(" "), newId().slice(0, 8)].slice(-NAMED).join(" ") };
}

/** Whether the document lacks the last of these saves, and has one before it. */
export function isUnknownTo(document: unknown, saves = ""): boolean {
  const named = savesIn(document).split(" ");
  const [last = "", ...before] = saves.split(" ").reverse();
  return savesIn(document) !== "" && !named.includes(last) && before.some((save) => named.includes(save));
}
