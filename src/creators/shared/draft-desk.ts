import { type Fields, isRecord, recordOf, recordsOf, textOf } from "../../kit/read";
import { changeJson, readJson, type Store } from "../../kit/storage";
import { draftPictures, type Pictured } from "./draft-pictures";
import { hasThrownCopy, isKnownElsewhere, isLeft, isOwnCopy, noteOfCopy, withoutCopy } from "./own-copy";
import { madeOf, writtenOn } from "./versions";

/**
 * A creator's desk: one draft is being written, the others lie aside. Each has its picture on the device once, beside
 * its words. Whatever is to be written next takes the place of a draft only after that lies safe. What a draft notes of
 * other versions (`began`, `sent`, `copied`) is told in `versions.ts`.
 */
export interface DraftDesk {
  /** The picture of the draft that is being written: its data, its address, or empty. */
  picture(): string;
  /** These return whether the device had room; without it nothing has changed. */
  changePicture(picture: string): boolean;
  /** The same picture now has an address, which stands for its data. */
  noteAddress(address: string): void;
  /**
   * Lays a copy of the current draft aside, in the place of the one with its id, else first. They share the picture.
   */
  keep(): boolean;
  /** The same, unless a copy lies there already or none is needed. */
  file(): boolean;
  /** Lays a draft aside that isn't the one being written, unless it needs no copy. */
  shelve(draft: Fields, picture: string): boolean;
  /** Goes on with another draft, or with a new one (no draft at all). */
  open(draft: Fields | null, picture?: string): boolean;
  /** What lies aside, each with its picture. */
  aside(): Pictured[];
  /** Throws away what lies aside under this id. */
  drop(id: unknown): boolean;
  /** What was saved is no draft any more, unless its copy was written on since, here or elsewhere. */
  settle(sent: Fields): void;
}

export interface DeskPlaces {
  /** The draft that is being written, whatever keys it has. */
  current: readonly string[];
  /** Its picture. With a dot and a draft's id it is the picture of one that lies aside. */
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
  /** Whether a draft needs no copy: nothing is written there, or it is stored elsewhere word for word. */
  isSafe(draft: Fields, picture: string): boolean;
  /** Whether another copy has every word of the draft. */
  hasWordsOf(draft: Fields, copy: Fields): boolean;
  /** What the device's list has of it: as it was last saved to the account. */
  listed(draft: Fields): Pictured | null;
  freshId(): string;
}

export function draftDesk(device: Store, places: DeskPlaces, rules: DeskRules): DraftDesk {
  const on = ({ key }: Shelf) => readJson(device, key, recordsOf);
  const drafts = () => places.aside.flatMap(on);
  const copyOf = ({ id }: Fields) => drafts().find((draft) => draft.id === id);
  const pictures = draftPictures(device, places.picture, { now: rules.now, aside: drafts, listed: rules.listed });
  const pictureOf = (copy: Fields) => pictures.with(copy).picture;
  const aside = () => [...drafts().map(pictures.with), ...pictures.alone()];

  /** Whatever lies aside is the member's own, also if it was written in a story. */
  function putAside({ localPortrait: _, story: _story, copied: _copied, ...draft }: Fields): boolean {
    const lies = (shelf: Shelf) => on(shelf).some(({ id }) => id === draft.id);
    const place = places.aside.find((shelf) => shelf.takes?.(draft) !== false || lies(shelf));
    return places.aside
      .filter((shelf) => shelf === place || lies(shelf))
      .every((shelf) => {
        const change = shelf === place ? withDraft(draft) : without(draft.id);
        return changeJson(device, shelf.key, recordsOf, change) !== null;
      });
  }

  /** What fails halfway leaves the device as it was. */
  function allOrNothing(work: () => boolean): boolean {
    const own = [...places.current, ...places.aside.map(({ key }) => key)];
    const ownKeys = () => device.keys().filter((key) => own.includes(key) || key.startsWith(places.picture));
    const before = ownKeys().map((key) => [key, device.read(key) ?? ""] as const);
    const isDone = work();
    if (isDone) pictures.tidy();
    else {
      for (const key of ownKeys()) device.remove(key);
      for (const [key, text] of before) device.write(key, text);
    }
    return isDone;
  }

  const needsNoCopy = (draft: Fields, given: string) => rules.isSafe(draft, given) || isLeft(draft);

  function drop(id: unknown): boolean {
    const isDropped = places.aside.every(({ key }) => changeJson(device, key, recordsOf, without(id)) !== null);
    if (isDropped) pictures.remove(id);
    return isDropped;
  }

  /** For a copy of the draft. One that isn't its own gets another id, unless it is saved by now. */
  function makeWay(draft: Fields): boolean {
    const copy = copyOf(draft);
    if (!copy || isOwnCopy(copy, draft)) return true;
    if (rules.isSafe(copy, pictures.saved(copy))) return drop(copy.id);
    const id = rules.freshId();
    const rename = (each: Fields) => (each.id === copy.id ? { ...copy, id } : each);
    return places.aside.every(({ key }) => changeJson(device, key, recordsOf, (all) => all.map(rename)) !== null);
  }

  function withCopy(draft: Fields): Fields {
    const copy = copyOf(draft);
    return { ...draft, copied: noteOfCopy(copy && rules.hasWordsOf(draft, copy) ? copy : undefined) };
  }

  /** Older versions began drafts without an id. Two of them would take each other's place. */
  const named = (draft: Fields): Fields => ({ ...draft, id: draft.id || rules.freshId() });

  /**
   * Once it lies aside other devices can have it: then its beginning is what it says now, for all of them. That also
   * names the copies before this one.
   */
  function shared(given: Fields): Fields {
    const draft = named(given);
    const { began } = draft;
    if (isRecord(began)) return { ...draft, began: { ...began, over: madeOf(draft) } };
    return isKnownElsewhere(draft) || copyOf(draft) || rules.listed(draft)
      ? draft
      : { ...draft, began: noteOfCopy(draft) };
  }

  /** For a draft that was being written: it lies aside as `kept`, unless it needs no copy. */
  function layAside(draft: Fields, given: string, kept = shared(draft)): boolean {
    return (
      (needsNoCopy(draft, given) || (makeWay(kept) && putAside(kept) && pictures.lay(kept, given))) &&
      // What was thrown away here goes with its picture.
      (hasThrownCopy(draft) || pictures.leave(draft, given))
    );
  }

  /** The current draft gives way to the next one, and its picture moves with it. */
  function clear(next: Fields | null): boolean {
    const [draft, given] = [rules.now(), pictures.now()];
    // Whoever goes back to an older copy keeps the newer words too: under one id the next save would replace them.
    const kept = shared(next && next.id === draft.id ? { ...draft, id: rules.freshId() } : draft);
    device.remove(places.picture);
    return layAside(draft, given, kept);
  }

  function shelve(older: Fields, given: string): boolean {
    const draft = named(older);
    // Another draft may have all of it. One of a saved creation leaves with the next save, though, also
    // on another device.
    const isThere = ({ draft: copy, picture }: Pictured) =>
      picture === given && rules.hasWordsOf(draft, copy) && copy.id !== rules.now().id && !rules.listed(copy);
    return aside().some(isThere) || allOrNothing(() => layAside(draft, given));
  }

  /** Two devices gave the draft a picture. What the other one has sent without an answer may be nowhere else. */
  function keepSentPicture({ sent, began, ...draft }: Fields, known: readonly unknown[]): boolean {
    const picture = textOf(recordOf(sent).picture);
    const isKept = ["", recordOf(began).picture, ...known].includes(picture);
    return isKept || shelve({ ...draft, id: rules.freshId() }, picture);
  }

  const keep = () =>
    allOrNothing(() => {
      const draft = shared(rules.now());
      if (!makeWay(draft)) return false;
      pictures.remove(draft.id);
      return putAside(draft) && rules.write(withCopy(draft));
    });

  return {
    picture: pictures.now,
    keep,
    file() {
      const draft = rules.now();
      return needsNoCopy(draft, pictures.now()) || copyOf(draft) !== undefined || keep();
    },
    changePicture: (next) =>
      allOrNothing(() => {
        const draft = rules.now();
        const copy = copyOf(draft);
        const isShared = copy !== undefined && isOwnCopy(copy, draft);
        return (
          (!isShared || pictures.leave(draft, pictures.now())) &&
          device.write(places.picture, next) &&
          (!isLeft(draft) || rules.write(writtenOn(draft)))
        );
      }),
    noteAddress: (address) => void device.write(places.picture, address),
    shelve,
    open: (next, given = "") =>
      allOrNothing(() => {
        const known = [given, pictures.replaced(next?.id)];
        if (!clear(next)) return false;
        if (!next) return rules.write(null);
        if (pictureOf(next) === given) pictures.remove(next.id);
        return rules.write(withCopy(next)) && device.write(places.picture, given) && keepSentPicture(next, known);
      }),
    aside,
    drop(id) {
      const draft = rules.now();
      return drop(id) && (draft.id !== id || rules.write(withoutCopy(draft)));
    },
    settle(sent) {
      const copy = copyOf(sent);
      if (copy && (isOwnCopy(copy, sent) || rules.isSafe(copy, pictureOf(copy)))) drop(copy.id);
    },
  };
}

/** Whoever writes a part of a creation alone leaves the rest as it lies. Its picture has a place of its own by now. */
const withDraft =
  (draft: Fields) =>
  (drafts: Fields[]): Fields[] =>
    drafts.some(({ id }) => id === draft.id)
      ? drafts.map((each) =>
          each.id === draft.id
            ? { ...each, localPortrait: undefined, began: undefined, sent: undefined, ...draft }
            : each,
        )
      : [draft, ...drafts];

const without =
  (gone: unknown) =>
  (drafts: Fields[]): Fields[] =>
    drafts.filter(({ id }) => id !== gone);
