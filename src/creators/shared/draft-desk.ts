import {
  isLeft,
  isMadeOf,
  laterThan,
  lineOf,
  type Meeting,
  meet,
  momentOf,
  onItsOwn,
  timeOf,
} from "../../backend/cloud-sync/versions";
import { madeOf, writtenAt } from "../../backend/cloud-sync/words";
import { isPictureData } from "../../kit/address";
import { type Fields, recordOf } from "../../kit/read";
import type { Store } from "../../kit/storage";
import { draftShelf, type ShelfPlace } from "./draft-shelf";
import { localPictures, noteOf, pictureIn } from "./local-pictures";
import { storedRow } from "./private-save";

/**
 * A creator's desk: one draft is being written, the others lie aside. Another one takes its place only after it lies
 * safe. How versions from several devices meet is told in `versions.ts`.
 */
export interface DraftDesk {
  /** The picture of the draft that is being written: its data, its address, or empty. */
  picture(): string;
  /** These return whether the device had room; without it nothing has changed. */
  changePicture(picture: string): boolean;
  /** The same picture now has an address, which stands for its data. */
  noteAddress(address: string): void;
  /** Lays a copy of the current draft aside. */
  keep(): boolean;
  /** The same, unless none is needed. */
  file(): boolean;
  /** Lays a draft aside that isn't the one being written. */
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
   * The draft is being saved, and is a version of its own as soon as it `isSent`. Returns the moment of the version that
   * is sent, when the draft was written, and whether the device had room to note it.
   */
  setOut(isSent: boolean): { sent: string; since: string; isNoted: boolean };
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
  picture: string;
  aside: readonly ShelfPlace[];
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
  const isSaidBy = (one: Fields, other: Fields) => pictureIn(one) === pictureIn(other) && rules.hasWordsOf(one, other);
  const shelf = draftShelf(device, places.aside, isSaidBy);
  const pictures = localPictures(device, places.picture);
  const isBlank = () => rules.isEmpty(rules.now(), pictures.onDesk());

  /** Whether a draft there has the same picture, which is on this device only. */
  const isAside = ({ localPicture }: Fields) => shelf.all().some((draft) => draft.localPicture === localPicture);

  /** Some drafts have no id yet, or don't say when they were written. */
  const named = (draft: Fields): Fields => ({
    ...draft,
    id: draft.id || rules.freshId(),
    ...(!writtenAt(draft) && timeOf(draft, momentOf(draft))),
  });
  const withPicture = (draft: Fields, picture: string): Fields => {
    const { localPortrait: _, ...named_ } = named(draft);
    return { ...named_, ...noteOf(picture) };
  };
  /** The draft that is being written, as a version like the others. */
  function current(): Fields {
    const draft = rules.now();
    return pictures.isElsewhere(draft) && !isPictureData(pictures.onDesk())
      ? named(draft)
      : withPicture(draft, pictures.onDesk());
  }
  const versionOf = (row: Fields): Fields => named({ ...rules.draftOf(row), over: madeOf(row), image: row.image });
  const savedOf = (draft: Fields): Fields | undefined => {
    const row = storedRow(rules.rows(), draft);
    return row && versionOf(row);
  };

  /** A saved creation lies there, too, while this device has a picture for it that was never saved. */
  function lying(): Fields[] {
    const drafts = shelf.all();
    const saved = rules.rows().filter(({ creatorDraft }) => pictures.isAside(recordOf(creatorDraft)));
    const others = saved.map(versionOf).filter((version) => !drafts.some((draft) => isMadeOf(draft, version)));
    return [...drafts, ...others.map((each) => (drafts.some(({ id }) => id === each.id) ? onItsOwn(each) : each))];
  }

  /** What fails halfway leaves the device as it was. */
  function allOrNothing(work: () => boolean): boolean {
    const own = [...places.current, ...places.aside.map(({ key }) => key)];
    const ownKeys = () => device.keys().filter((key) => own.includes(key) || key.startsWith(places.picture));
    const before = new Map(ownKeys().map((key) => [key, device.read(key) ?? ""]));
    if (work()) return true;
    for (const key of ownKeys()) if (!before.has(key)) device.remove(key);
    for (const [key, text] of before) if (device.read(key) !== text) device.write(key, text);
    return false;
  }

  /** What was saved is no draft any more, and neither are the versions that it was made of. */
  function tidy(): void {
    const rows = rules.rows();
    const isSaved = (draft: Fields) => {
      const row = storedRow(rows, draft);
      return row !== undefined && isMadeOf(row, draft) && writtenAt(row) !== writtenAt(draft);
    };
    shelf.change((drafts) => drafts.filter((draft) => !isSaved(draft)));
    pictures.tidy([...shelf.all(), ...rows.map(({ creatorDraft }) => recordOf(creatorDraft))]);
  }

  function layAside(draft: Fields): boolean {
    pictures.bringBack(draft);
    return shelf.put(draft);
  }

  function keep(): boolean {
    const draft = current();
    return allOrNothing(() => layAside(draft) && rules.write({ ...draft, over: lineOf(draft) }));
  }

  /** The draft that is being written gives way to one that was made of it. */
  const take = (version: Fields): boolean =>
    allOrNothing(
      () =>
        rules.write({ ...version, over: lineOf(version, { over: madeOf(rules.now()) }) }) &&
        pictures.put(pictures.of(version)),
    );

  /** Returns what the draft has to do with this version, after it has given way where that stands. */
  function follow(version: Fields): Meeting | "no-room" {
    const draft = current();
    const stands = meet(draft, version, isSaidBy);
    if (stands === "mine" || stands === "both" || writtenAt(version) === writtenAt(draft)) return stands;
    const isNews = !isSaidBy(draft, version) || !isSaidBy(version, draft);
    if (!take(version)) return "no-room";
    return isNews ? "theirs" : "same";
  }

  return {
    picture: pictures.onDesk,
    changePicture: (picture) =>
      allOrNothing(() => {
        const [draft, written] = [current(), rules.now()];
        // Another device has the picture that was chosen there.
        const isKept = !pictures.isElsewhere(draft) || shelf.put(onItsOwn(draft));
        const at = laterThan(writtenAt(written));
        return (
          isKept &&
          (isAside(draft) || pictures.throwAway(draft)) &&
          pictures.put(picture) &&
          (!writtenAt(written) || rules.write({ ...withPicture(written, picture), ...timeOf(written, at) }))
        );
      }),
    noteAddress(address) {
      const draft = current();
      const isSame = ({ localPicture }: Fields) => localPicture && localPicture === draft.localPicture;
      shelf.change((drafts) => drafts.map((each) => (isSame(each) ? { ...each, ...noteOf(address) } : each)));
      pictures.throwAway(draft);
      pictures.put(address);
      rules.write({ ...rules.now(), ...noteOf(address) });
    },
    keep,
    file: () => isLeft(rules.now()) || isBlank() || keep(),
    shelve: (draft, picture) =>
      rules.isEmpty(draft, picture) ||
      allOrNothing(() => (isLeft(draft) || layAside(withPicture(draft, picture))) && pictures.lay(picture)),
    open(next, picture = next ? pictures.of(next) : "") {
      const isOpen = allOrNothing(() => {
        const draft = current();
        const needsCopy = !isLeft(draft) && !isBlank();
        // Members who go back to an older copy keep the newer words too.
        const copy = next?.id === draft.id ? onItsOwn(draft) : draft;
        if (needsCopy && !layAside(copy)) return false;
        const version = next && (pictures.isElsewhere(next) ? named(next) : withPicture(next, picture));
        return rules.write(version && { ...version, over: lineOf(version) }) && pictures.put(picture);
      });
      if (isOpen) tidy();
      return isOpen;
    },
    aside: () => lying().map((draft) => ({ draft, picture: pictures.of(draft) })),
    drop(id) {
      const gone = lying().filter((draft) => draft.id === id);
      const isGone = shelf.change((drafts) => drafts.filter((draft) => draft.id !== id));
      for (const draft of gone) if (!isAside(draft)) pictures.throwAway(draft);
      return isGone;
    },
    catchUp() {
      tidy();
      const saved = savedOf(rules.now());
      const stands = saved ? follow(saved) : "same";
      if (stands === "both") return "differs";
      const copy = isLeft(rules.now()) && shelf.all().find(({ id }) => id === rules.now().id);
      const last = copy ? follow(copy) : stands;
      return [stands, last].includes("no-room") ? "no-room" : [stands, last].includes("theirs") ? "newer" : "";
    },
    replace(saved) {
      const stands = follow(saved);
      if (stands === "no-room") return stands;
      if (stands !== "both") return stands === "theirs" ? "newer" : "";
      const isKept = allOrNothing(() => {
        const draft = rules.now();
        return shelf.put(onItsOwn(saved)) && rules.write({ ...draft, over: lineOf({ over: madeOf(draft) }, saved) });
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
    isSaved: (draft, row) => isMadeOf(versionOf(row), draft),
    areOne(draft, other) {
      const saved = storedRow(rules.rows(), draft);
      return saved !== undefined && saved.id === storedRow(rules.rows(), other)?.id;
    },
  };
}

export const NEWS: Record<News, string> = {
  "": "",
  newer: "A newer version was saved on another device. It is open here now.",
  differs: "Another device has saved a newer version. If you save yours, the other one goes to My Drafts.",
  kept: "Another device had saved a newer version in the meantime. Yours is saved, and the other one is in My Drafts.",
  "no-room": "Another device has saved a newer version, and this device has no room to keep both.",
};
