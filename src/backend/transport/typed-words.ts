import { eachOf, textOf } from "../../kit/read";
import { readJson, type Store, writeJson } from "../../kit/storage";
import { freshSuffix } from "../recovery-copies";

/**
 * Words that a member has typed into a story or conversation and not yet sent or submitted stay in their tab, also
 * while the member is signed out. Once somebody else is signed in there, they wait on the device until their member
 * comes back. What belongs to a story or a conversation lies on the device from the start (`backend/kept-words.ts`).
 */
export const TYPED_MESSAGE = "rerozora.draft.";
export const TYPED_FORMS = "rerozora.form-drafts.";
/** Hidden commands that go with the next reply. */
export const TYPED_COMMANDS = "rerozora.commands.";
/** The request that took a message along, as long as it has no answer. */
export const TYPED_REQUEST = "rerozora.request.";
/** To other members, and to characters by text: half-written, on their way, or not delivered. */
export const TYPED_TALK = "rerozora.talk.";

/** What is typed in one place: each followed by the same name of that place. */
const KINDS = [TYPED_MESSAGE, TYPED_COMMANDS, TYPED_REQUEST, TYPED_TALK, TYPED_FORMS];

/** Where on the device the tab's words of a place lie besides, followed by the name of that place. */
const ALSO_IN = "rerozora.also-in.";
export const otherCopy = (place: string): string => ALSO_IN + place;

/** The words of one place that the tab holds, by their keys. */
export const wordsAt = (tab: Store, place: string): Record<string, string> =>
  Object.fromEntries(KINDS.flatMap((kind) => [[kind + place, tab.read(kind + place)]]).filter(([, text]) => text));

const hasOtherCopy = (tab: Store, key: string): boolean =>
  KINDS.some((kind) => key.startsWith(kind) && tab.read(otherCopy(key.slice(kind.length))) !== null);

/** Whose words the tab holds. */
const TYPED_BY = "rerozora.typed-by";

/** On the device, a member's words from each tab that somebody else has taken over. */
const PUT_ASIDE = "rerozora.typed.";

export const readWords = (kept: unknown): Record<string, string> => eachOf(kept, (text) => textOf(text));

const wordsIn = (tab: Store): string[] => tab.keys().filter((key) => KINDS.some((kind) => key.startsWith(kind)));

/** Keeps the words of this member, or forgets them when nothing is left. Returns whether the tab took them. */
export function keepTyped(tab: Store, member: string, key: string, text: string): boolean {
  const isKept = text ? tab.write(key, text) : tab.remove(key);
  if (wordsIn(tab).length > 0) tab.write(TYPED_BY, member);
  else tab.remove(TYPED_BY);
  return isKept;
}

/** The tab is this member's from now on. */
export function handOverTyped(device: Store, tab: Store, member: string): void {
  const before = tab.read(TYPED_BY);
  if (before !== member) {
    const keys = wordsIn(tab);
    const only = keys.filter((key) => !hasOtherCopy(tab, key));
    const words = Object.fromEntries(only.map((key) => [key, tab.read(key)]));
    if (before && only.length > 0) writeJson(device, `${PUT_ASIDE}${before}.${freshSuffix()}`, words);
    const copies = tab.keys().filter((key) => key.startsWith(ALSO_IN));
    for (const key of [...keys, ...copies, TYPED_BY]) tab.remove(key);
  }
  const places = device.keys().filter((key) => key.startsWith(`${PUT_ASIDE}${member}.`));
  // The newest first: older words for the same place give way.
  for (const place of places.sort().reverse()) {
    const words = Object.entries(readJson(device, place, readWords));
    if (words.every(([key, text]) => tab.read(key) !== null || keepTyped(tab, member, key, text))) device.remove(place);
  }
}
