import { isRecord, looseTextOf, recordOf } from "../../kit/read";

/** In these fields, older versions of the app noted what a draft was based on, with the text that it had then. */
export const OLDER_NOTES: readonly string[] = ["began", "copied", "sent"];

/** Fields that the member hasn't written. */
const UNWRITTEN_FIELDS = new Set([
  ...OLDER_NOTES,
  ...["id", "formerId", "created", "updated", "updatedAt", "lastUsed", "saved", "over"],
  ...["hasOwnNotes", "pageTexts"],
  ...["item_type", "status", "mode", "creatorMode", "creatorVersion", "relatedSetup", "selected"],
  ...["image", "image_url", "portrait", "localPortrait", "localPicture"],
]);

/**
 * A creation's draft has all of its text, except for a new name from My Drafts. The other fields of its row are copies.
 */
const writtenFields = (entry: unknown): unknown => {
  const { creatorDraft, title, name } = recordOf(entry);
  return isRecord(creatorDraft) ? { ...creatorDraft, title: title || name || creatorDraft.title } : entry;
};

export function textsIn(value: unknown): string[] {
  if (Array.isArray(value)) return value.flatMap(textsIn);
  if (isRecord(value))
    return Object.entries(value).flatMap(([name, each]) => (UNWRITTEN_FIELDS.has(name) ? [] : textsIn(each)));
  const text = looseTextOf(value).trim();
  return text ? [text] : [];
}

/** Whether the first version has any text that the other one doesn't contain. */
export function hasOwnWords(one: unknown, other: unknown): boolean {
  const otherText = textsIn(writtenFields(other)).join("\n");
  return textsIn(writtenFields(one)).some((text) => !containsWords(otherText, text));
}

const LETTER = /[\p{L}\p{N}]/u;

/** Whether a text contains another one as whole words: "Bram, a smith" contains "Bram", but "Bramble" doesn't. */
export function containsWords(whole: string, text: string): boolean {
  if (!text) return true;
  const isLetter = (sign = "") => LETTER.test(sign);
  for (let at = whole.indexOf(text); at >= 0; at = whole.indexOf(text, at + 1)) {
    if (!isLetter(whole[at - 1]) && !isLetter(whole[at + text.length])) return true;
  }
  return false;
}
