import type { DurableStore } from "../kit/durable-store";
import type { PageLocks } from "../kit/page-locks";
import { recordOf } from "../kit/read";
import { readJson, type Store } from "../kit/storage";
import { freshSuffix } from "./recovery-copies";
import { keepTyped, otherCopyKey, readTexts, typedTextsAt } from "./transport/typed-texts";

/**
 * What a member has typed in one place and the service hasn't received yet, by the keys under which the tab keeps it.
 */
export type TextsByKey = Readonly<Record<string, string>>;

/**
 * One page's unsent texts for one place: a story or a conversation. They are stored in the tab at once, and on the
 * device at the next pause in typing, so they survive the loss of either. An open page's texts belong to that page.
 * Those of a closed page are taken over by the next page that opens the same place.
 */
export interface UnsentStore {
  /** The device keys under which this member's closed pages have left texts for this place. */
  leftOver(): Promise<string[]>;
  /**
   * Makes the texts under these keys this page's own. `join` merges what each page has left, this page's texts first.
   */
  takeOver(places: readonly string[], join: (left: readonly TextsByKey[]) => TextsByKey): TextsByKey;
  read(key: string): string;
  /** Returns whether the text would survive if the page were closed, as far as that is known before the next pause. */
  keep(key: string, text: string): boolean;
  /** Stores everything now instead of at the next pause. Returns whether the page can close without losing text. */
  settle(): boolean;
  /** Leaves the texts to the next page that opens this place (perhaps this one again), as if this page had closed. */
  leave(): void;
}

export interface UnsentStoreParts {
  device: DurableStore;
  tab: Store;
  pages: PageLocks;
  /** A debounce: runs the work when the member pauses typing. */
  atPause: (work: () => void) => void;
}

/**
 * After this long without typing, the texts are stored on the device. To store each letter would send as many events to
 * the browser's other pages.
 */
export const TYPING_PAUSE = 400;

const LEFT = "rerozora.unsent.";

/** The start of the device keys for a member's texts in one place. The name of the page that has them follows. */
const placesOf = (member: string, place: string): string => `${LEFT}${member}.${place}.`;

const leftPlaces = (device: Store, member: string): string[] =>
  device.keys().filter((key) => key.startsWith(`${LEFT}${member}.`));

export function unsentStore(
  { device, tab, pages, atPause }: UnsentStoreParts,
  member: string,
  place: string,
): UnsentStore {
  let own = placesOf(member, place) + freshSuffix();
  /** Null until `takeOver` has run. */
  let texts: TextsByKey | null = null;
  /** How often the texts were changed. Of two copies, the one with fewer changes is outdated, as after a crash. */
  let count = 0;
  /** What was last written to the device. */
  let written = "";
  let isRefused = false;
  let release: (() => void) | null = null;

  function forget(): boolean {
    if (!device.remove(own)) return false;
    tab.remove(otherCopyKey(place));
    release?.();
    release = null;
    return true;
  }

  function settle(): boolean {
    const text = texts && Object.keys(texts).length > 0 ? JSON.stringify({ count, words: texts }) : "";
    if (text === written) {
      isRefused = false;
      return true;
    }
    if (text) release ??= pages.hold(own);
    isRefused = !(text ? device.write(own, text) : forget());
    if (isRefused) return false;
    written = text;
    if (text) nameCopy();
    return true;
  }

  const nameCopy = () => tab.write(otherCopyKey(place), `${own} ${count}`);

  /** What the tab still has from its previous page, unless another page has taken it over since. */
  function leftInTab(places: readonly string[]): StoredTexts {
    const [copy = "", changes] = tab.read(otherCopyKey(place))?.split(" ") ?? [];
    const inTab = { count: Number(changes) || 0, words: typedTextsAt(tab, place) };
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
      return pages.unlocked(left.sort());
    },
    takeOver(places, join) {
      const copy = tab.read(otherCopyKey(place))?.split(" ")[0];
      const others = places.filter((each) => each !== copy).map((each) => readJson(device, each, readKept));
      const left = [texts ? { count, words: texts } : leftInTab(places), ...others];
      const taken = join(left.map((each) => each.words).filter((each) => Object.keys(each).length > 0));
      const keys = new Set([...Object.keys(typedTextsAt(tab, place)), ...Object.keys(taken)]);
      for (const key of keys) keepTyped(tab, member, key, taken[key] ?? "");
      texts = taken;
      count = 1 + Math.max(...left.map((each) => each.count));
      const isKept = settle();
      for (const each of places) device.remove(each);
      // On a full device, the old copies may have taken the room that the new one needs.
      if (!isKept) settle();
      return taken;
    },
    read: (key) => texts?.[key] ?? "",
    keep(key, text) {
      const { [key]: before = "", ...others } = texts ?? {};
      if (text === before) return !isRefused;
      texts = text ? { ...others, [key]: text } : others;
      count += 1;
      keepTyped(tab, member, key, text);
      // The first write shows whether the device has room. Deletions aren't delayed: sent words must not come back.
      if (!written || !text || isRefused) return settle();
      nameCopy();
      atPause(settle);
      return true;
    },
    leave() {
      // If the device refuses the texts, only this page has them.
      if (!settle()) return;
      release?.();
      release = null;
      own = placesOf(member, place) + freshSuffix();
      [texts, count, written] = [null, 0, ""];
    },
  };
}

interface StoredTexts {
  count: number;
  words: TextsByKey;
}

const NOTHING: StoredTexts = { count: 0, words: {} };

function readKept(kept: unknown): StoredTexts {
  const { count, words } = recordOf(kept);
  return { count: Number(count) || 0, words: readTexts(words) };
}

/** A member's unsent texts that closed pages have left, for all places. */
export async function leftOverTexts(member: string, device: Store, pages: PageLocks): Promise<TextsByKey[]> {
  const places = await pages.unlocked(leftPlaces(device, member));
  return places.map((each) => readJson(device, each, readKept).words);
}
