import type { LastingStore } from "../kit/lasting-store";
import type { OpenPages } from "../kit/open-pages";
import { recordOf } from "../kit/read";
import { readJson, type Store } from "../kit/storage";
import { freshSuffix } from "./recovery-copies";
import { keepTyped, otherCopy, readWords, wordsAt } from "./transport/typed-words";

/** All that a member has typed in one place and that hasn't arrived, by the keys under which the tab holds it. */
export type Words = Readonly<Record<string, string>>;

/**
 * What one page has of a place where something is said: a story, a conversation. Each word is in the tab at once, and
 * on the device at the next pause, so that it outlasts both. As long as a page is open, its words are its own; those of
 * a closed one are taken up by the next page of the same place.
 */
export interface KeptWords {
  /** Where this member's pages that are closed by now left words of this place. */
  leftOver(): Promise<string[]>;
  /**
   * From now on these words are this page's. `join` makes one of what each page has left: what is here comes first,
   * then what was left earlier.
   */
  takeUp(places: readonly string[], join: (left: readonly Words[]) => Words): Words;
  read(key: string): string;
  /** Returns whether it would outlast the page, as far as is known before the next pause. */
  keep(key: string, text: string): boolean;
  /** Doesn't wait for a pause. Returns whether nothing would be lost with the page. */
  settle(): boolean;
  /** What is here waits for the next page of the place, as if this one were closed. It may take it up again itself. */
  leave(): void;
}

export interface KeptWordsPartners {
  device: LastingStore;
  tab: Store;
  pages: OpenPages;
  /** Does the work once the member pauses; asked again before that, it begins to wait anew. */
  atPause: (work: () => void) => void;
}

/** Storing each letter would wake the other pages of this browser as often. */
export const TYPING_PAUSE = 400;

const LEFT = "rerozora.unsent.";

/** Where a member's words of a place are kept, followed by the name of the page that has them. */
const placesOf = (member: string, place: string): string => `${LEFT}${member}.${place}.`;

const leftPlaces = (device: Store, member: string): string[] =>
  device.keys().filter((key) => key.startsWith(`${LEFT}${member}.`));

export function keptWords(
  { device, tab, pages, atPause }: KeptWordsPartners,
  member: string,
  place: string,
): KeptWords {
  let own = placesOf(member, place) + freshSuffix();
  /** Null until they have been taken up. */
  let words: Words | null = null;
  /** How often they were changed. Of two copies the one with more changes counts: a crash can leave an older one. */
  let count = 0;
  /** As they lie on the device. */
  let written = "";
  let isRefused = false;
  let letGo: (() => void) | null = null;

  function forget(): boolean {
    if (!device.remove(own)) return false;
    tab.remove(otherCopy(place));
    letGo?.();
    letGo = null;
    return true;
  }

  function settle(): boolean {
    const text = words && Object.keys(words).length > 0 ? JSON.stringify({ count, words }) : "";
    if (text === written) {
      isRefused = false;
      return true;
    }
    if (text) letGo ??= pages.hold(own);
    isRefused = !(text ? device.write(own, text) : forget());
    if (isRefused) return false;
    written = text;
    if (text) nameCopy();
    return true;
  }

  const nameCopy = () => tab.write(otherCopy(place), `${own} ${count}`);

  /** What the tab still has from its last page, unless another page has taken it up since. */
  function leftInTab(places: readonly string[]): Kept {
    const [copy = "", changes] = tab.read(otherCopy(place))?.split(" ") ?? [];
    const inTab = { count: Number(changes) || 0, words: wordsAt(tab, place) };
    if (!copy) return inTab;
    if (!places.includes(copy) || device.read(copy) === null) return NOTHING;
    const onDevice = readJson(device, copy, readKept);
    return inTab.count < onDevice.count ? onDevice : inTab;
  }

  return {
    settle,
    async leftOver() {
      await device.recovered?.();
      const left = leftPlaces(device, member).filter((key) => key.startsWith(placesOf(member, place)) && key !== own);
      return pages.unheld(left.sort());
    },
    takeUp(places, join) {
      const copy = tab.read(otherCopy(place))?.split(" ")[0];
      const others = places.filter((each) => each !== copy).map((each) => readJson(device, each, readKept));
      const left = [words ? { count, words } : leftInTab(places), ...others];
      const taken = join(left.map((each) => each.words).filter((each) => Object.keys(each).length > 0));
      const keys = new Set([...Object.keys(wordsAt(tab, place)), ...Object.keys(taken)]);
      for (const key of keys) keepTyped(tab, member, key, taken[key] ?? "");
      words = taken;
      count = 1 + Math.max(...left.map((each) => each.count));
      const isKept = settle();
      for (const each of places) device.remove(each);
      // They may have stood in the way of their own copy.
      if (!isKept) settle();
      return taken;
    },
    read: (key) => words?.[key] ?? "",
    keep(key, text) {
      const { [key]: before = "", ...others } = words ?? {};
      if (text === before) return !isRefused;
      words = text ? { ...others, [key]: text } : others;
      count += 1;
      keepTyped(tab, member, key, text);
      // The first word tells whether the device takes any; what is gone must not come back.
      if (!written || !text || isRefused) return settle();
      nameCopy();
      atPause(settle);
      return true;
    },
    leave() {
      // What the device doesn't take is only here.
      if (!settle()) return;
      letGo?.();
      letGo = null;
      own = placesOf(member, place) + freshSuffix();
      [words, count, written] = [null, 0, ""];
    },
  };
}

interface Kept {
  count: number;
  words: Words;
}

const NOTHING: Kept = { count: 0, words: {} };

function readKept(kept: unknown): Kept {
  const { count, words } = recordOf(kept);
  return { count: Number(count) || 0, words: readWords(words) };
}

/** What closed pages have left of a member's words, in all places. */
export async function wordsLeftBy(member: string, device: Store, pages: OpenPages): Promise<Words[]> {
  const places = await pages.unheld(leftPlaces(device, member));
  return places.map((each) => readJson(device, each, readKept).words);
}
