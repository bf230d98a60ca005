import { type IsSaidBy, meet, onItsOwn, standingFor } from "../../backend/cloud-sync/versions";
import { writtenAt } from "../../backend/cloud-sync/words";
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
  const inEach = (change: (drafts: Fields[], place: ShelfPlace) => Fields[]): boolean =>
    places.every((place) => {
      const before = on(place);
      const after = change(before, place);
      return sameJson(after, before) || writeJson(device, place.key, after);
    });
  return {
    all,
    // What was written in a story becomes the member's own.
    put({ story: _, ...given }) {
      const before = all().find(({ id }) => id === given.id);
      if (before && writtenAt(before) === writtenAt(given)) return true;
      const stands = before ? meet(given, before, isSaidBy) : "mine";
      const draft =
        !before || stands === "both"
          ? given
          : stands === "theirs"
            ? standingFor(before, given)
            : standingFor(given, before);
      const home = places.find(({ takes }) => takes?.(draft) !== false);
      return inEach((drafts, place) => {
        const others =
          stands === "both" ? drafts.map((each) => (each.id === draft.id ? onItsOwn(each) : each)) : drafts;
        if (place !== home) return others.filter(({ id }) => id !== draft.id);
        return others.some(({ id }) => id === draft.id)
          ? others.map((each) => (each.id === draft.id ? draft : each))
          : [draft, ...others];
      });
    },
    change: inEach,
  };
}
