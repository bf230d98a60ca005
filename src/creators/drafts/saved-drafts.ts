import {
  compareVersions,
  madeUpTime,
  separateCopy,
  timeField,
  withHistoryOf,
  writtenAt,
} from "../../backend/cloud-sync/versions";
import { sameJson } from "../../kit/json";
import { type Fields, parseJson, recordsOf } from "../../kit/read";
import { allOrNothing, type Store, writeJson } from "../../kit/storage";
import { pictureIn } from "./local-pictures";

/** A list on the device. Each draft is stored in the first list that accepts it. */
export interface DraftList {
  key: string;
  accepts?(draft: Fields): boolean;
  /** For a list that has other entries, too: finds the drafts in it, and returns it with other drafts. */
  read?(list: unknown): Fields[];
  write?(list: unknown, drafts: readonly Fields[]): unknown;
}

/** The drafts of one creator that members see in My Drafts. */
export interface SavedDrafts {
  all(): Fields[];
  /**
   * Saves a draft in the place of an older version, or else at the top, or behind the draft with the id `after`. If the
   * saved version has forked from this one, both are kept.
   */
  put(draft: Fields, after?: unknown): boolean;
  /** Returns a list of drafts in which one is saved in the same way. */
  withDraft(drafts: Fields[], draft: Fields, after?: unknown): Fields[];
  change(change: (drafts: Fields[]) => Fields[]): boolean;
  /** Whether two drafts have the same text and the same picture. */
  isEqual(one: Fields, other: Fields): boolean;
}

export function savedDrafts(
  device: Store,
  lists: readonly DraftList[],
  hasSameWords: (one: Fields, other: Fields) => boolean,
): SavedDrafts {
  const isEqual = (one: Fields, other: Fields) => pictureIn(one) === pictureIn(other) && hasSameWords(one, other);
  const stored = ({ key }: DraftList) => parseJson(device.read(key));
  const draftsIn = (list: DraftList) => (list.read ?? recordsOf)(stored(list)).map(withTime);
  const all = () => listedOnce(lists.flatMap(draftsIn));
  const listOf = (draft: Fields) => lists.find(({ accepts }) => accepts?.(draft) !== false);

  function change(changed: (drafts: Fields[]) => Fields[]): boolean {
    const after = listedOnce(changed(all()));
    const write = (list: DraftList) => {
      const drafts = after.filter((draft) => listOf(draft) === list);
      if (sameJson(drafts, draftsIn(list))) return true;
      return writeJson(device, list.key, list.write ? list.write(stored(list), drafts) : drafts);
    };
    // A draft that moves to another list stays in its old one if the device is full.
    return allOrNothing(
      device,
      (name) => lists.some(({ key }) => key === name),
      () => lists.every(write),
    );
  }

  // A draft that was written for a story becomes the member's own in My Drafts.
  function withDraft(drafts: Fields[], { story: _, ...given }: Fields, after?: unknown): Fields[] {
    const present = drafts.find(({ id }) => id === given.id);
    if (present && writtenAt(present) === writtenAt(given)) return drafts;
    const result = present ? compareVersions(given, present, isEqual) : "own";
    const [newer, older] = present && result === "theirs" ? [present, given] : [given, present];
    const draft = older && result !== "forked" ? withHistoryOf(newer, older) : newer;
    const place = drafts.findIndex(({ id }) => id === draft.id);
    const at = place < 0 ? drafts.findIndex(({ id }) => id === after) + 1 : place;
    const others = drafts.flatMap((each) => {
      if (each.id !== draft.id) return [each];
      return compareVersions(draft, each, isEqual) === "forked" ? [separateCopy(each)] : [];
    });
    return [...others.slice(0, at), draft, ...others.slice(at)];
  }

  /**
   * A draft can be stored twice until the next change: another device may have moved it to a synced list, and older
   * versions of the app could list a saved creation's draft under its first id and under the account's.
   */
  const listedOnce = (drafts: readonly Fields[]) =>
    drafts.reduceRight<Fields[]>((list, draft) => withDraft(list, draft), []);
  const put = (draft: Fields, after?: unknown) => change((drafts) => withDraft(drafts, draft, after));

  return { all, put, withDraft, change, isEqual };
}

/** Older versions of the app stored some drafts without a time. */
export const withTime = (draft: Fields): Fields =>
  writtenAt(draft) ? draft : { ...draft, ...timeField(draft, madeUpTime(draft)) };
