import { type IsSaidBy, meet, onItsOwn, standingFor, writtenAt } from "../../backend/cloud-sync/versions";
import { sameJson } from "../../kit/json";
import { type Fields, recordsOf } from "../../kit/read";
import { readJson, type Store, writeJson } from "../../kit/storage";

/** A list on the device. A draft lies in the first one that takes it, and in no other. */
export interface ShelfPlace {
  key: string;
  takes?(draft: Fields): boolean;
}

/** The drafts of one creator that lie aside, which members find in My Drafts. */
export interface DraftShelf {
  all(): Fields[];
  /** Puts a draft in the place of the one with its id, else first. Two that don't know of each other both stay. */
  put(draft: Fields): boolean;
  change(change: (drafts: Fields[]) => Fields[]): boolean;
}

export function draftShelf(device: Store, places: readonly ShelfPlace[], isSaidBy: IsSaidBy): DraftShelf {
  const on = ({ key }: ShelfPlace) => readJson(device, key, recordsOf);
  const all = () => places.flatMap(on);
  const change = (changed: (drafts: Fields[], place: ShelfPlace) => Fields[]): boolean =>
    places.every((place) => {
      const before = on(place);
      const after = changed(before, place);
      return sameJson(after, before) || writeJson(device, place.key, after);
    });

  /** What was written in a story becomes the member's own here. */
  function put({ story: _, ...given }: Fields): boolean {
    const there = all().find(({ id }) => id === given.id);
    if (there && writtenAt(there) === writtenAt(given)) return true;
    const stands = there ? meet(given, there, isSaidBy) : "mine";
    const [draft, other] = there && stands === "theirs" ? [there, given] : [given, there];
    const standing = other && stands !== "both" ? standingFor(draft, other) : draft;
    const home = places.find(({ takes }) => takes?.(draft) !== false);
    return change((drafts, place) => {
      const at = Math.max(
        drafts.findIndex(({ id }) => id === draft.id),
        0,
      );
      const others = drafts.flatMap((each) => {
        if (each.id !== draft.id) return [each];
        return stands === "both" ? [onItsOwn(each)] : [];
      });
      return place === home ? [...others.slice(0, at), standing, ...others.slice(at)] : others;
    });
  }

  return { all, put, change };
}
