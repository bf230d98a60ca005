import {
  compareVersions,
  madeUpTime,
  separateCopy,
  timeField,
  withHistoryOf,
  writtenAt,
} from "../../backend/cloud-sync/versions";
import { sameJson } from "../../kit/json";
import { type Fields, recordsOf } from "../../kit/read";
import { readJson, type Store, writeJson } from "../../kit/storage";

/** A list on the device. Each draft is stored in the first list that accepts it. */
export interface DraftList {
  key: string;
  accepts?(draft: Fields): boolean;
}

/** The drafts of one creator that members see in My Drafts. */
export interface SavedDrafts {
  all(): Fields[];
  /**
   * Adds a draft at the top, or in the place of an older version of it. If the version in the list has forked from this
   * one, both are kept.
   */
  put(draft: Fields): boolean;
  change(change: (drafts: Fields[]) => Fields[]): boolean;
}

export function savedDrafts(
  device: Store,
  lists: readonly DraftList[],
  isEqual: (one: Fields, other: Fields) => boolean,
): SavedDrafts {
  const draftsIn = ({ key }: DraftList) => readJson(device, key, recordsOf).map(withTime);
  const all = () => lists.flatMap(draftsIn);
  const change = (changed: (drafts: Fields[], list: DraftList) => Fields[]): boolean =>
    lists.every((list) => {
      const before = draftsIn(list);
      const after = changed(before, list);
      return sameJson(after, before) || writeJson(device, list.key, after);
    });

  // A draft that was written for a story becomes the member's own in My Drafts.
  function put({ story: _, ...given }: Fields): boolean {
    const present = all().find(({ id }) => id === given.id);
    if (present && writtenAt(present) === writtenAt(given)) return true;
    const result = present ? compareVersions(given, present, isEqual) : "own";
    const [newer, older] = present && result === "theirs" ? [present, given] : [given, present];
    const draft = older && result !== "forked" ? withHistoryOf(newer, older) : newer;
    const home = lists.find(({ accepts }) => accepts?.(draft) !== false);
    return change((drafts, list) => {
      const at = Math.max(
        drafts.findIndex(({ id }) => id === draft.id),
        0,
      );
      const others = drafts.flatMap((each) => {
        if (each.id !== draft.id) return [each];
        return result === "forked" ? [separateCopy(each)] : [];
      });
      return list === home ? [...others.slice(0, at), draft, ...others.slice(at)] : others;
    });
  }

  return { all, put, change };
}

/** Older versions of the app stored some drafts without a time. */
export const withTime = (draft: Fields): Fields =>
  writtenAt(draft) ? draft : { ...draft, ...timeField(draft, madeUpTime(draft)) };
