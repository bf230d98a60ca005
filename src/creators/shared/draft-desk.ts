import {
  isLeft,
  isMadeOf,
  laterFirst,
  laterThan,
  lineOf,
  type Meeting,
  meet,
  momentOf,
  onItsOwn,
  standingFor,
  timeOf,
} from "../../backend/cloud-sync/versions";
import { madeOf, writtenAt } from "../../backend/cloud-sync/words";
import { isPictureData } from "../../kit/address";
import { type Fields, recordsOf } from "../../kit/read";
import { changeJson, readJson, type Store } from "../../kit/storage";
import { imageOf, type LaidPicture, laidPictures } from "./laid-pictures";
import { storedRow } from "./private-save";

/**
 * A creator's desk: one draft is being written, the others lie aside. Whatever is to be written next takes the place of
 * a draft only after that lies safe. How versions from several devices meet is told in `versions.ts`.
 */
export interface DraftDesk {
  /** The picture of the draft that is being written: its data, its address, or empty. */
  picture(): string;
  /** These return whether the device had room; without it nothing has changed. */
  changePicture(picture: string): boolean;
  /** The same picture now has an address, which stands for its data. */
  noteAddress(address: string): void;
  /** Lays a copy of the current draft aside, in the place of the one with its id, else first. They share the picture. */
  keep(): boolean;
  /** The same, unless none is needed. */
  file(): boolean;
  /** Lays a draft aside that isn't the one being written, unless it needs no copy. */
  shelve(draft: Fields, picture: string): boolean;
  /** Goes on with another draft, or with a new one (no draft at all). */
  open(draft: Fields | null, picture?: string): boolean;
  /** What lies aside, each with its picture. */
  aside(): Pictured[];
  /** Throws away what lies aside under this id. */
  drop(id: unknown): boolean;
  /** Shows what was saved or laid aside elsewhere since, unless something was written here. */
  catchUp(): News;
  /** The draft is about to take the place of this saved version, which goes among the drafts if it is news. */
  replace(saved: Fields): News;
  /**
   * The draft is being saved, and is a version of its own as soon as it `isSent`. Returns the moment of the version that is sent, when the draft was written, and whether
   * the device had room to note it.
   */
  setOut(isSent: boolean): { sent: string; since: string; isNoted: boolean };
  /** Drafts that were saved are none any more. */
  tidy(): boolean;
  /** Whether the row of the device's list has taken the draft in. */
  isSaved(draft: Fields, row: Fields): boolean;
  /** Whether both are of one creation: it was begun under one of its own, and has the account's since it was saved. */
  areOne(draft: Fields, other: Fields): boolean;
}

/** A draft that lies aside, with its picture. */
export interface Pictured {
  draft: Fields;
  picture: string;
}

/** What members hear of other devices. */
export type News = "" | "newer" | "differs" | "kept" | "no-room";

export interface DeskPlaces {
  /** The draft that is being written, whatever keys it has. */
  current: readonly string[];
  /** Its picture. With a dot and the moment of a version it is a picture that only this device has. */
  picture: string;
  /** A draft lies on the first shelf that takes it, and on no other. */
  aside: readonly Shelf[];
}

export interface Shelf {
  key: string;
  takes?(draft: Fields): boolean;
}

export interface DeskRules {
  now(): Fields;
  /** Puts a draft in the place of the one that is being written; null empties it. */
  write(draft: Fields | null): boolean;
  isEmpty(draft: Fields, picture: string): boolean;
  /** Whether another copy has every word of the draft. */
  hasWordsOf(draft: Fields, copy: Fields): boolean;
  /** The device's list of what was saved, and a draft of one of its rows. */
  rows(): Fields[];
  draftOf(row: Fields): Fields;
  freshId(): string;
}

export function draftDesk(device: Store, places: DeskPlaces, rules: DeskRules): DraftDesk {
  const on = ({ key }: Shelf) => readJson(device, key, recordsOf);
  const drafts = () => places.aside.flatMap(on);
  const copyOf = ({ id }: Fields) => drafts().find((draft) => draft.id === id);
  const laid = laidPictures(device, places.picture);
  const pictureNow = () => device.read(places.picture) ?? "";
  const meeting = (mine: Fields, theirs: Fields) =>
    meet(mine, theirs, (one, other) => imageOf(one) === imageOf(other) && rules.hasWordsOf(one, other));
  const forget = (draft: Fields) =>
    laid.forget(
      draft,
      drafts().filter(({ id }) => id !== draft.id),
    );
  const versionOf = (row: Fields): Fields => named({ ...rules.draftOf(row), over: madeOf(row), image: row.image });
  const savedOf = (draft: Fields): Fields | undefined => {
    const row = storedRow(rules.rows(), draft);
    return row && versionOf(row);
  };

  /** A saved creation lies there, too, while this device has a picture for it that was never saved. */
  function lying(): Fields[] {
    const all = drafts();
    const pictured = laid.all().length > 0 ? rules.rows().filter((row) => laid.of(row)) : [];
    return [...all, ...pictured.map(versionOf).filter(({ id }) => all.every((each) => each.id !== id))];
  }

  const inEach = (change: (drafts: Fields[], shelf: Shelf) => Fields[]): boolean =>
    places.aside.every((shelf) => {
      const before = on(shelf);
      const after = change(before, shelf);
      return after === before || changeJson(device, shelf.key, recordsOf, () => after) !== null;
    });

  /** What fails halfway leaves the device as it was. */
  function allOrNothing(work: () => boolean): boolean {
    const own = [...places.current, ...places.aside.map(({ key }) => key)];
    const ownKeys = () => device.keys().filter((key) => own.includes(key) || key.startsWith(places.picture));
    const before = ownKeys().map((key) => [key, device.read(key) ?? ""] as const);
    if (work()) return true;
    const known = new Map(before);
    for (const key of ownKeys()) if (!known.has(key)) device.remove(key);
    for (const [key, text] of before) if (device.read(key) !== text) device.write(key, text);
    const gone = laid.all().filter((each) => homesOf(each).length === 0);
    for (const each of gone) laid.remove(each);
    return gone.length > 0 && allOrNothing(work);
  }

  /** What was made of the version that the picture was chosen for. */
  const homesOf = (picture: LaidPicture) => [...drafts(), ...rules.rows()].filter((each) => isMadeOf(each, picture));

  /** Some drafts have no id yet, or don't say when they were written. */
  const named = (draft: Fields): Fields => ({
    ...draft,
    id: draft.id || rules.freshId(),
    ...(!writtenAt(draft) && timeOf(draft, momentOf(draft))),
  });

  /** A picture without an address can't go along to other devices. */
  const withImage = (draft: Fields, picture: string): Fields =>
    isPictureData(picture) ? draft : { ...draft, image: picture };

  /** Whatever lies aside is the member's own, also if it was written in a story. */
  function putAside({ localPortrait: _, story: _story, ...given }: Fields): boolean {
    const copy = copyOf(given);
    const stands = copy ? meeting(given, copy) : "mine";
    if (copy && stands === "theirs") {
      return inEach((all) => all.map((each) => (each.id === copy.id ? standingFor(copy, given) : each)));
    }
    const [last, first] = copy && stands === "same" ? laterFirst(given, copy) : [given, copy];
    const draft = standingFor(last, stands !== "both" && first ? first : {});
    const place = places.aside.find(({ takes }) => takes?.(draft) !== false);
    return inEach((all, shelf) => {
      const others = all.map((each) =>
        each.id === draft.id && stands === "both" ? { ...each, id: onItsOwn(each).id } : each,
      );
      if (shelf !== place) return others.filter(({ id }) => id !== draft.id);
      return others.some(({ id }) => id === draft.id)
        ? others.map((each) => (each.id === draft.id ? draft : each))
        : [draft, ...others];
    });
  }

  function layAside(given: Fields, picture: string): boolean {
    if (rules.isEmpty(given, picture)) return true;
    const draft = withImage(named(given), picture);
    if (!isLeft(draft)) {
      forget(given);
      const saved = savedOf(draft);
      const isSaved = saved && imageOf(saved) === picture && meeting(draft, saved) === "same";
      if (!isSaved && !putAside(draft)) return false;
    }
    return !isPictureData(picture) || draft.thrown === writtenAt(draft) || laid.lay(draft, picture);
  }

  /** A version with a picture that only this device has, while its creation has got another one elsewhere. */
  function part(version: Fields, picture: string): boolean {
    // With a moment of its own, since the picture belongs to nothing else that was made of the version.
    const own = { ...onItsOwn(version), ...timeOf(version, writtenAt(version).replace("Z", "1Z")), over: [] };
    return putAside(own) && laid.lay(own, picture);
  }

  /** The draft that is being written gives way to a version that has all of it. */
  function take(version: Fields): boolean {
    const [draft, picture] = [rules.now(), pictureNow()];
    const isOwn = isPictureData(picture);
    const stays = isOwn && imageOf(version) === imageOf(draft);
    return (
      (!isOwn || stays || part(version, picture)) &&
      rules.write({ ...version, over: lineOf(version, { over: madeOf(draft) }) }) &&
      (stays || device.write(places.picture, imageOf(version)))
    );
  }

  function tidy(): boolean {
    const rows = rules.rows();
    const isSaved = (copy: Fields) => {
      const row = storedRow(rows, copy);
      return row !== undefined && isMadeOf(row, copy) && writtenAt(row) !== writtenAt(copy);
    };
    inEach((all) => (all.some(isSaved) ? all.filter((copy) => !isSaved(copy)) : all));
    return laid.all().every((each) => {
      const homes = homesOf(each);
      if (homes.some((home) => imageOf(home) === each.before)) return true;
      const [home] = homes;
      // Another device may have taken its draft away to save it, and the one may arrive here before the other.
      if (!home && Date.now() - Date.parse(each.updated) < WEEK) return true;
      const isKept = !home || allOrNothing(() => part(home.creatorDraft ? versionOf(home) : home, each.picture));
      if (isKept) laid.remove(each);
      return isKept;
    });
  }

  function tidied(isDone: boolean): boolean {
    if (isDone) tidy();
    return isDone;
  }

  const keep = () =>
    allOrNothing(() => {
      const draft = withImage(named(rules.now()), pictureNow());
      forget(rules.now());
      return putAside(draft) && rules.write({ ...draft, over: lineOf(draft) });
    });

  /** Returns what the draft has to do with this version, after it has taken it in where that stands. */
  function follow(version: Fields): Meeting | "no-room" {
    const draft = withImage(rules.now(), pictureNow());
    const stands = meeting(draft, version);
    if (stands === "mine" || stands === "both" || writtenAt(version) === writtenAt(draft)) return stands;
    if (stands === "same" && !isMadeOf(version, draft)) {
      // With a picture that nobody else has, the draft still has news.
      const known = isPictureData(pictureNow()) ? { over: madeOf(draft) } : draft;
      rules.write({ ...rules.now(), over: lineOf(known, version) });
      return stands;
    }
    const isNews = !rules.hasWordsOf(version, draft) || !rules.hasWordsOf(draft, version);
    if (!allOrNothing(() => take(version))) return "no-room";
    return isNews ? "theirs" : "same";
  }

  return {
    picture: pictureNow,
    changePicture: (next) =>
      allOrNothing(() => {
        const [draft, picture] = [rules.now(), pictureNow()];
        const isShared = isLeft(draft) && isPictureData(picture) && copyOf(draft) !== undefined;
        return (
          (!isShared || laid.lay(draft, picture)) &&
          device.write(places.picture, next) &&
          (!writtenAt(draft) || rules.write({ ...draft, ...timeOf(draft, laterThan(writtenAt(draft))) }))
        );
      }),
    noteAddress(address) {
      device.write(places.picture, address);
      rules.write({ ...rules.now(), image: address });
    },
    keep,
    file() {
      const draft = rules.now();
      return isLeft(draft) || rules.isEmpty(draft, pictureNow()) || keep();
    },
    shelve: (draft, picture) => tidied(allOrNothing(() => layAside(draft, picture))),
    open: (next, given = "") => {
      const isOpen = allOrNothing(() => {
        const [draft, picture] = [rules.now(), pictureNow()];
        const isSame = next?.id === draft.id && writtenAt(next) === writtenAt(draft);
        const own = next && !isSame ? laid.of(next) : undefined;
        // Whoever goes back to an older copy keeps the newer words too.
        const isBack = next !== null && next.id === draft.id && !isLeft(draft);
        device.remove(places.picture);
        if (!layAside(isBack ? { ...draft, id: onItsOwn(named(draft)).id } : draft, picture)) return false;
        if (!next) return rules.write(null);
        if (own) laid.remove(own);
        const version = next.image === undefined ? withImage(named(next), given) : named(next);
        return (
          rules.write({ ...version, over: lineOf(version) }) && device.write(places.picture, own ? own.picture : given)
        );
      });
      return tidied(isOpen);
    },
    aside() {
      const current = rules.now();
      return lying().map((draft) => {
        const isOpen = draft.id === current.id && isMadeOf(current, draft);
        const isSame = isOpen && writtenAt(current) === writtenAt(draft);
        const own = isSame ? undefined : laid.of(draft);
        // Older drafts don't say which picture was saved.
        const isNoted = (draft.image ?? draft.localPortrait) !== undefined;
        const image = imageOf(isNoted ? draft : (savedOf(draft) ?? {}));
        return { draft, picture: own?.picture ?? (isOpen ? pictureNow() : image) };
      });
    },
    drop(id) {
      const copy = lying().find((each) => each.id === id);
      if (copy) forget(copy);
      const draft = rules.now();
      if (draft.id === id && isLeft(draft)) {
        // It is still open: unless it is written on, it goes with its picture.
        rules.write({ ...draft, thrown: writtenAt(draft) });
      }
      return tidied(inEach(without(id)));
    },
    catchUp() {
      tidy();
      const saved = savedOf(rules.now());
      const stands = saved ? follow(saved) : "same";
      if (stands === "both") return "differs";
      const copy = isLeft(rules.now()) && copyOf(rules.now());
      const last = copy ? follow(copy) : stands;
      return [stands, last].includes("no-room") ? "no-room" : [stands, last].includes("theirs") ? "newer" : "";
    },
    replace(saved) {
      const stands = follow(saved);
      if (stands === "no-room") return stands;
      if (stands !== "both") return stands === "theirs" ? "newer" : "";
      const isKept = allOrNothing(() => {
        const draft = rules.now();
        return putAside(onItsOwn(saved)) && rules.write({ ...draft, over: lineOf({ over: madeOf(draft) }, saved) });
      });
      return isKept ? "kept" : "no-room";
    },
    setOut(isSent) {
      const now = rules.now();
      const draft = laterThan(writtenAt(now), ...madeOf(now));
      const sent = laterThan(draft);
      const over = lineOf({ over: [...madeOf(now), sent] });
      return { sent, since: writtenAt(now), isNoted: rules.write({ ...now, ...(isSent && timeOf(now, draft)), over }) };
    },
    tidy,
    isSaved: (draft, row) => isMadeOf(versionOf(row), draft),
    areOne(draft, other) {
      const saved = storedRow(rules.rows(), draft);
      return saved !== undefined && saved.id === storedRow(rules.rows(), other)?.id;
    },
  };
}

const WEEK = 7 * 86_400_000;

const without = (gone: unknown) => (drafts: Fields[]) =>
  drafts.some(({ id }) => id === gone) ? drafts.filter(({ id }) => id !== gone) : drafts;

export const NEWS: Record<News, string> = {
  "": "",
  newer: "A newer version was saved on another device. It is open here now.",
  differs: "Another device has saved a newer version. If you save yours, the other one goes to My Drafts.",
  kept: "Another device had saved a newer version in the meantime. Yours is saved, and the other one is in My Drafts.",
  "no-room": "Another device has saved a newer version, and this device has no room to keep both.",
};
