import { isRecord, recordOf, wordOf } from "../../kit/read";

/** What a record notes besides the member's words. */
const NOTES = new Set([
  ...["id", "formerId", "created", "updated", "updatedAt", "lastUsed", "saved", "over"],
  ...["hasOwnNotes", "pageTexts"],
  ...["item_type", "status", "mode", "creatorMode", "creatorVersion", "relatedSetup", "selected"],
  ...["image", "image_url", "portrait", "localPortrait", "localPicture"],
]);

/** What a creation was made of says all of it; the rest of its row are copies. */
const written = (entry: unknown): unknown => {
  const { creatorDraft } = recordOf(entry);
  return isRecord(creatorDraft) ? creatorDraft : entry;
};

export function textsIn(value: unknown): string[] {
  if (Array.isArray(value)) return value.flatMap(textsIn);
  if (isRecord(value)) return Object.entries(value).flatMap(([name, each]) => (NOTES.has(name) ? [] : textsIn(each)));
  const text = wordOf(value).trim();
  return text ? [text] : [];
}

/** Whether one version says anything that the other doesn't say too. */
export function hasOwnWords(one: unknown, other: unknown): boolean {
  const said = textsIn(written(other)).join("\n");
  return textsIn(written(one)).some((text) => !says(said, text));
}

const LETTER = /[\p{L}\p{N}]/u;

/** "Bram" is said by "Bram, a smith", but not by "Bramble". */
export function says(whole: string, text: string): boolean {
  if (!text) return true;
  const isLetter = (sign = "") => LETTER.test(sign);
  for (let at = whole.indexOf(text); at >= 0; at = whole.indexOf(text, at + 1)) {
    if (!isLetter(whole[at - 1]) && !isLetter(whole[at + text.length])) return true;
  }
  return false;
}
