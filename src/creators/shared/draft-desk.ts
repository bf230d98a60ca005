import { writtenAt } from "../../backend/cloud-sync/words";
import { type Fields, recordOf, recordsOf, textOf, wordOf } from "../../kit/read";
import { changeJson, readJson, type Store } from "../../kit/storage";

/**
 * A creator's desk: one draft is being written, the others lie aside. Each has its picture on the device once, beside
 * its words. Whatever is to be written next takes the place of a draft only after that lies safe.
 */
export interface DraftDesk {
  /** The picture of the draft that is being written: its data, its address, or empty. */
  picture(): string;
  /** These answer whether the device had room; without it nothing has changed. */
  changePicture(picture: string): boolean;
  /** The same picture now has an address, which stands for its data. */
  noteAddress(address: string): void;
  /** Lays a copy of the current draft aside, in the place of the one with its id, else first. They share the picture. */
  keep(): boolean;
  /** The same, unless a copy lies there already or none is needed. */
  file(): boolean;
  /** Lays a draft aside that isn't the one being written. */
  shelve(draft: Fields, picture: string): boolean;
  /** Goes on with another draft, or with a new one (no draft at all). A picture that waits here for it comes along. */
  open(draft: Fields | null, picture?: string): boolean;
  /** What lies aside, each with its picture. */
  aside(): { draft: Fields; picture: string }[];
  /** Throws away what lies aside under this id. */
  drop(id: unknown): boolean;
  /** Whether nothing was written here since a copy was laid aside, and that is there no more. */
  isCopyGone(): boolean;
  /** Whether what lies aside of this draft was written on since, here or elsewhere, and is saved nowhere else. */
  isWrittenOn(sent: Fields): boolean;
}

/**
 * After a save, a creation that the device has room to show is no draft any more, unless it was written on and laid aside
 * before the answer came. Of another the copy is renewed: whoever resumes it later would save older words over the newer
 * ones.
 */
export function settleCopy(desk: DraftDesk, sent: Fields, isShown: boolean): void {
  if (!desk.aside().some(({ draft }) => draft.id === sent.id) || desk.isWrittenOn(sent)) return;
  if (isShown) desk.drop(sent.id);
  else desk.keep();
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
  listed(draft: Fields): { draft: Fields; picture: string } | null;
  freshId(): string;
}

/**
 * A draft notes under `copied` when the copy aside was written that it knows (empty for none). Other devices write there,
 * too: another copy is never replaced by it. And whoever throws the copy away has done with the draft.
 */
export function draftDesk(device: Store, places: DeskPlaces, rules: DeskRules): DraftDesk {
  const picture = () => device.read(places.picture) ?? "";
  const pictureAside = (id: unknown) => `${places.picture}.${wordOf(id)}`;
  const on = ({ key }: Shelf) => readJson(device, key, recordsOf);
  const aside = () => places.aside.flatMap(on);
  /** A draft aside that is written on shares the current picture until one of them gets another. */
  const sharesPicture = (id: unknown) =>
    aside().some((draft) => draft.id === id && draft.localPortrait === undefined) &&
    device.read(pictureAside(id)) === null;

  /** Whatever lies aside is the member's own, also if it was written in a story. */
  function putAside({ localPortrait: _, story: _story, copied: _copied, ...draft }: Fields): boolean {
    const lies = (shelf: Shelf) => on(shelf).some(({ id }) => id === draft.id);
    const place = places.aside.find((shelf) => shelf.takes?.(draft) !== false || lies(shelf));
    return (
      places.aside
        .filter((shelf) => shelf === place || lies(shelf))
        .every((shelf) => {
          const change = shelf === place ? withDraft(draft) : without(draft.id);
          return changeJson(device, shelf.key, recordsOf, change) !== null;
        }) && tidyPictures()
    );
  }

  /** A picture goes with its draft, unless another device has saved that without it: then it waits to be saved, too. */
  function tidyPictures(): boolean {
    for (const key of picturesAlone()) if (savedOf(key)?.picture !== "") device.remove(key);
    return true;
  }
  function picturesAlone(): string[] {
    const known = new Set(aside().map(({ id }) => pictureAside(id)));
    return device.keys().filter((key) => key.startsWith(pictureAside("")) && !known.has(key));
  }
  const savedOf = (key: string) => rules.listed({ id: key.slice(pictureAside("").length) });

  /** It lies under the id with which the creation was begun, or under the account's. */
  function takeWaitingPicture({ id }: Fields): string {
    tidyPictures();
    // An empty draft may have no id: nothing waits for that.
    const key = picturesAlone().find((each) => id && savedOf(each)?.draft.id === id);
    if (!key) return "";
    const waiting = device.read(key) ?? "";
    device.remove(key);
    return waiting;
  }

  /** All of it or nothing. */
  function together(work: () => boolean): boolean {
    const ownKeys = () =>
      device
        .keys()
        .filter(
          (key) =>
            [...places.current, ...places.aside.map((shelf) => shelf.key)].includes(key) ||
            key.startsWith(places.picture),
        );
    const before = ownKeys().map((key) => [key, device.read(key) ?? ""] as const);
    if (work()) return true;
    for (const key of ownKeys()) device.remove(key);
    for (const [key, text] of before) device.write(key, text);
    return false;
  }

  /** Where there is none, nothing is noted: another device may give the draft one, and that would seem taken away here. */
  const layPicture = (draft: Fields, given: string): boolean =>
    given || savedPicture(draft) ? device.write(pictureAside(draft.id), given) : device.remove(pictureAside(draft.id));

  /** The current draft gives way to the next one, and its picture moves with it. */
  function clear(next: Fields | null, nextPicture: string): boolean {
    const draft = rules.now();
    const given = picture();
    const isSame = next !== null && next.id === draft.id;
    const isSafe =
      rules.isSafe(draft, given) ||
      (isThrownAway(draft) && !(given && isSavedSince(draft))) ||
      copiesOf(draft, given).length > 0 ||
      (isSame && given === nextPicture && rules.hasWordsOf(draft, recordOf(next)));
    // Whoever goes back to an older copy keeps the newer words too: under one id the next save would replace them.
    const kept = isSame ? { ...draft, id: rules.freshId() } : draft;
    const needsPicture = sharesPicture(draft.id);
    device.remove(places.picture);
    return (
      (isSafe || (makeWay(kept) && putAside(kept) && layPicture(kept, given))) &&
      (!needsPicture || layPicture(draft, given))
    );
  }

  /** Other words that lie aside under the next one's id get an id of their own, or its next copy would replace them. */
  function setApart(next: Fields): boolean {
    const isOther = (draft: Fields) => draft.id === next.id && !rules.hasWordsOf(draft, next);
    if (!aside().some(isOther)) return true;
    const id = rules.freshId();
    const given = device.read(pictureAside(next.id));
    const rename = (draft: Fields) => (isOther(draft) ? { ...draft, id } : draft);
    device.remove(pictureAside(next.id));
    return (
      places.aside.every(({ key }) => changeJson(device, key, recordsOf, (drafts) => drafts.map(rename)) !== null) &&
      (given === null || device.write(pictureAside(id), given))
    );
  }

  const copyOf = ({ id }: Fields) => aside().find((draft) => draft.id === id);
  const withCopy = (draft: Fields): Fields => ({ ...draft, copied: writtenAt(copyOf(draft) ?? {}) });
  const isFromElsewhere = (copy: Fields, { copied }: Fields) => copied !== undefined && copied !== writtenAt(copy);
  /** Unless something was written into it since. */
  const isThrownAway = (draft: Fields) =>
    Boolean(draft.copied) && draft.copied === writtenAt(draft) && copyOf(draft) === undefined;
  /** Then the copy went with the save. Another device didn't know the picture. */
  const isSavedSince = (draft: Fields) => writtenAt(rules.listed(draft)?.draft) > writtenAt(draft);
  /** For a copy of the draft. What another device has written there gets an id of its own. */
  function makeWay(draft: Fields): boolean {
    const copy = copyOf(draft);
    return !copy || !isFromElsewhere(copy, draft) || setApart(draft);
  }

  const keep = () =>
    together(() => {
      const draft = rules.now();
      if (!makeWay(draft)) return false;
      device.remove(pictureAside(draft.id));
      return putAside(draft) && rules.write(withCopy(draft));
    });

  const savedPicture = (draft: Fields) => textOf(recordOf(draft.began).picture, rules.listed(draft)?.picture);
  const asideWithPictures = () =>
    aside().map((draft) => ({
      draft,
      // Drafts follow their member to another device, and leave their pictures behind. There they have the saved one.
      picture:
        device.read(pictureAside(draft.id)) ??
        textOf(draft.localPortrait, draft.id === rules.now().id ? picture() : savedPicture(draft)),
    }));

  /**
   * The copy of the current draft is renewed with it, so that one doesn't count. Nor does what was begun with a saved
   * version: newer words take the place of those that were left alone there.
   */
  const copiesOf = (draft: Fields, given: string) =>
    asideWithPictures().filter(
      (copy) =>
        copy.draft.id !== rules.now().id &&
        copy.draft.began === undefined &&
        copy.picture === given &&
        rules.hasWordsOf(draft, copy.draft),
    );

  return {
    picture,
    keep,
    file() {
      const draft = rules.now();
      return rules.isSafe(draft, picture()) || isThrownAway(draft) || copyOf(draft) !== undefined || keep();
    },
    changePicture: (next) =>
      together(() => {
        const { id } = rules.now();
        return (!sharesPicture(id) || device.write(pictureAside(id), picture())) && device.write(places.picture, next);
      }),
    noteAddress: (address) => void device.write(places.picture, address),
    shelve: (draft, given) =>
      // A copy of what is saved leaves with the next save, also on another device.
      copiesOf(draft, given).some((copy) => !rules.listed(copy.draft)) ||
      together(() => putAside(draft) && device.write(pictureAside(draft.id), given)),
    open: (next, given = "") =>
      together(() => {
        if (!clear(next, given) || (next && !setApart(next))) return false;
        if (!next) return rules.write(null);
        if (device.read(pictureAside(next.id)) === given) device.remove(pictureAside(next.id));
        return rules.write(withCopy(next)) && device.write(places.picture, given || takeWaitingPicture(next));
      }),
    aside: asideWithPictures,
    drop(id) {
      const isDropped = places.aside.every(({ key }) => changeJson(device, key, recordsOf, without(id)) !== null);
      if (isDropped) device.remove(pictureAside(id));
      return isDropped && tidyPictures();
    },
    isCopyGone: () => isThrownAway(rules.now()),
    isWrittenOn: (sent) =>
      asideWithPictures().some(
        ({ draft, picture }) =>
          draft.id === sent.id &&
          (writtenAt(draft) > writtenAt(sent) || isFromElsewhere(draft, sent)) &&
          !rules.isSafe(draft, picture),
      ),
  };
}

/** Whoever writes a part of a creation alone leaves the rest as it lies. Its picture has a place of its own by now. */
const withDraft =
  (draft: Fields) =>
  (drafts: Fields[]): Fields[] =>
    drafts.some(({ id }) => id === draft.id)
      ? drafts.map((each) =>
          each.id === draft.id ? { ...each, localPortrait: undefined, began: undefined, ...draft } : each,
        )
      : [draft, ...drafts];

const without =
  (gone: unknown) =>
  (drafts: Fields[]): Fields[] =>
    drafts.filter(({ id }) => id !== gone);
