import { eachOf, textOf } from "../../kit/read";
import { readJson, type Store, writeJson } from "../../kit/storage";
import { freshSuffix } from "../recovery-copies";

/**
 * Text that a member has typed but not sent or submitted stays in their tab, even while the member is signed out. When
 * another member signs in there, the text is moved to the device until its own member signs in again. Text for a story
 * or a conversation is on the device from the start (`backend/unsent-store.ts`).
 */
export const TYPED_MESSAGE = "rerozora.draft.";
export const TYPED_FORMS = "rerozora.form-drafts.";
/** Hidden commands that go with the next reply. */
export const TYPED_COMMANDS = "rerozora.commands.";
/** The request that sent a message, until it is answered. */
export const TYPED_REQUEST = "rerozora.request.";
/** Messages to other members and texts to characters: unfinished, being sent, or not delivered. */
export const TYPED_TALK = "rerozora.talk.";

/** Each of these prefixes is followed by the name of the place, such as a story. */
const KINDS = [TYPED_MESSAGE, TYPED_COMMANDS, TYPED_REQUEST, TYPED_TALK, TYPED_FORMS];

/** Followed by the name of the place, too. Stores the device's key for its copy of what was typed there. */
const COPY_KEY = "rerozora.also-in.";
export const otherCopyKey = (place: string): string => COPY_KEY + place;

/** Returns what was typed in one place in this tab, by its keys. */
export const typedTextsAt = (tab: Store, place: string): Record<string, string> =>
  Object.fromEntries(KINDS.flatMap((kind) => [[kind + place, tab.read(kind + place)]]).filter(([, text]) => text));

const hasOtherCopy = (tab: Store, key: string): boolean =>
  KINDS.some((kind) => key.startsWith(kind) && tab.read(otherCopyKey(key.slice(kind.length))) !== null);

/** The member who typed the text in this tab. */
const TYPED_BY = "rerozora.typed-by";

/** Device keys for a member's words from tabs in which another member has signed in. */
const PUT_ASIDE = "rerozora.typed.";

export const readTexts = (kept: unknown): Record<string, string> => eachOf(kept, (text) => textOf(text));

const typedKeys = (tab: Store): string[] => tab.keys().filter((key) => KINDS.some((kind) => key.startsWith(kind)));

/** Keeps a member's words in the tab, or removes them if the text is empty. Returns whether that worked. */
export function keepTyped(tab: Store, member: string, key: string, text: string): boolean {
  const isKept = text ? tab.write(key, text) : tab.remove(key);
  if (typedKeys(tab).length > 0) tab.write(TYPED_BY, member);
  else tab.remove(TYPED_BY);
  return isKept;
}

/**
 * Prepares the tab for this member: moves another member's words to the device, and brings this member's words back.
 */
export function handOverTyped(device: Store, tab: Store, member: string): void {
  const before = tab.read(TYPED_BY);
  if (before !== member) {
    const keys = typedKeys(tab);
    const only = keys.filter((key) => !hasOtherCopy(tab, key));
    const words = Object.fromEntries(only.map((key) => [key, tab.read(key)]));
    if (before && only.length > 0) writeJson(device, `${PUT_ASIDE}${before}.${freshSuffix()}`, words);
    const copies = tab.keys().filter((key) => key.startsWith(COPY_KEY));
    for (const key of [...keys, ...copies, TYPED_BY]) tab.remove(key);
  }
  const places = device.keys().filter((key) => key.startsWith(`${PUT_ASIDE}${member}.`));
  // Newest first: if there are several texts for one place, the older ones are dropped.
  for (const place of places.sort().reverse()) {
    const words = Object.entries(readJson(device, place, readTexts));
    if (words.every(([key, text]) => tab.read(key) !== null || keepTyped(tab, member, key, text))) device.remove(place);
  }
}
