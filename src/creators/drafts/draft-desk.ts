import {
  isLeft,
  isMadeOf,
  laterThan,
  lineOf,
  madeOf,
  meet,
  momentOf,
  nextVersion,
  onItsOwn,
  timeOf,
  writtenAt,
} from "../../backend/cloud-sync/versions";
import { type Fields, recordOf } from "../../kit/read";
import { allOrNothing, type Store } from "../../kit/storage";
import { isDraftOf } from "../shared/is-draft-of";
import { storedRow } from "../shared/private-save";
import { draftShelf, type ShelfPlace } from "./draft-shelf";
import { localPictures, pictureIn } from "./local-pictures";
import type { News } from "./news";

/**
 * A creator's desk: one draft is being written, the others lie aside (`draft-shelf.ts`). Another one takes its place only
 * after it lies safe. What happens where several devices have written is told in `cloud-sync/versions.ts`, and which
 * pictures belong to which draft in `local-pictures.ts`.
 */
export interface DraftDesk {
  /** The picture of the draft that is being written: its data, its address, or empty. */
  picture(): string;
  /** These return whether the device had room; without it nothing has changed. */
  changePicture(picture: string): boolean;
  /** Lays a copy of the current draft aside. */
  keep(): boolean;
  /** The same, unless one lies there or was thrown away, and nothing was written since. */
  file(): boolean;
  /** Lays a draft aside that isn't the one being written. */
  shelve(draft: Fields, picture: string): boolean;
  /** Goes on with another draft, or with a new one (no draft at all). */
  open(draft: Fields | null, picture?: string): boolean;
  /** Goes on with a creation of the device's list: with what was changed and not saved yet, else as it was saved. */
  edit(row: Fields): boolean;
  /** What was changed of it and not saved yet. */
  unsavedOf(row: Fields): Fields | undefined;
  /** Whether both are of one creation: it was begun under one of its own, and has the account's since it was saved. */
  areOne(draft: Fields, other: Fields): boolean;
  /** What lies aside, each with its picture. */
  aside(): { draft: Fields; picture: string }[];
  /** Throws away what lies aside under this id. */
  drop(id: unknown): boolean;
  /** Shows what was saved or laid aside elsewhere since, unless something was written here. */
  catchUp(): News;

  /** For a save: the draft notes the version that is on its way. Returns its moment; empty if the device had no room. */
  setOut(): string;
  /** The draft is about to take the place of what was saved, which goes among the drafts if it isn't known here. */
  replace(saved: Fields): News;
  /**
   * The picture was uploaded and has this address. Its data stays here for other drafts until the returned function is
   * called, which says that the draft was saved.
   */
  noteAddress(address: string): () => void;
}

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

  const own = [...places.current, ...places.aside.map(({ key }) => key)];
  const safely = (work: () => boolean) =>
    allOrNothing(device, (key) => own.includes(key) || key.startsWith(places.picture), work);

  /** Some drafts have no id yet, or don't say when they were written. */
  const named = (draft: Fields): Fields => ({
    ...draft,
    id: draft.id || rules.freshId(),
    ...(!writtenAt(draft) && timeOf(draft, momentOf(draft))),
  });
  /** The draft that is being written, as a version like the others. */
  const current = () => pictures.noted(named(rules.now()), pictures.onDesk());
  const versionOf = (row: Fields) => named({ ...rules.draftOf(row), over: madeOf(row), image: row.image });
  const isBlank = () => rules.isEmpty(rules.now(), pictures.onDesk());

  /** All that lies aside. A saved creation does, too, while this device has a picture for it that was never saved. */
  function lying(): Fields[] {
    const drafts = shelf.all();
    const pictured = rules.rows().filter(({ creatorDraft }) => pictures.isAside(recordOf(creatorDraft)));
    const others = pictured.map(versionOf).filter((version) => !drafts.some((draft) => isMadeOf(draft, version)));
    return [...drafts, ...others.map((each) => (drafts.some(({ id }) => id === each.id) ? onItsOwn(each) : each))];
  }

  function unsavedOf(row: Fields): Fields | undefined {
    const begun = [row, recordOf(row.creatorDraft)];
    return [rules.now(), ...lying()].find(
      (draft) =>
        begun.some((each) => isDraftOf(draft, each, row.title ?? row.name)) && !isMadeOf(versionOf(row), draft),
    );
  }

  function put(draft: Fields): boolean {
    pictures.bringBack(draft);
    return shelf.put(draft);
  }

  function keep(): boolean {
    const draft = current();
    return safely(() => put(draft) && rules.write({ ...draft, over: lineOf(draft) }));
  }

  /** Unless a draft that lies aside has the same picture. */
  function throwPictureAway(draft: Fields): boolean {
    const isNeeded = shelf.all().some(({ localPicture }) => localPicture === draft.localPicture);
    return isNeeded || pictures.throwAway(draft);
  }

  function open(next: Fields | null, picture = next ? pictures.of(next) : ""): boolean {
    const isOpen = safely(() => {
      const draft = current();
      // Members who go back to an older copy keep the newer words too.
      const copy = next?.id === draft.id ? onItsOwn(draft) : draft;
      if (!isLeft(draft) && !isBlank() && !put(copy)) return false;
      const version = next && pictures.noted(named(next), picture);
      return rules.write(version && { ...version, over: lineOf(version) }) && pictures.put(picture);
    });
    if (isOpen) tidy();
    return isOpen;
  }

  /** What was saved is no draft any more, and neither are the versions that it was made of. */
  function tidy(): void {
    const rows = rules.rows();
    const isSaved = (draft: Fields) => {
      const row = storedRow(rows, draft);
      // A copy of just this version is there because its member wants it.
      return row !== undefined && isMadeOf(row, draft) && writtenAt(row) !== writtenAt(draft);
    };
    shelf.change((drafts) => drafts.filter((draft) => !isSaved(draft)));
    pictures.tidy([...shelf.all(), ...rows.map(({ creatorDraft }) => recordOf(creatorDraft))]);
  }

  /** The draft gives way to a version that was made of it. */
  function follow(version: Fields | undefined): News {
    if (!version) return "";
    const draft = current();
    const stands = meet(draft, version, isSaidBy);
    if (stands === "both") return "differs";
    if (stands === "mine" || writtenAt(version) === writtenAt(draft)) return "";
    const over = lineOf(version, { over: madeOf(draft) });
    const isDone = safely(() => rules.write({ ...version, over }) && pictures.put(pictures.of(version)));
    if (!isDone) return "no-room";
    return isSaidBy(draft, version) && isSaidBy(version, draft) ? "" : "newer";
  }

  return {
    picture: pictures.onDesk,
    changePicture: (picture) =>
      safely(() => {
        const [draft, written] = [current(), rules.now()];
        // The picture that was chosen on another device stays there, with a draft of its own.
        const isKept = !pictures.isElsewhere(draft) || shelf.put(onItsOwn(draft));
        if (!isKept || !throwPictureAway(draft) || !pictures.put(picture)) return false;
        if (!writtenAt(written)) return true;
        const next = { ...written, localPicture: undefined, ...nextVersion(written) };
        return rules.write(pictures.noted(next, picture));
      }),
    keep,
    file: () => isLeft(rules.now()) || isBlank() || keep(),
    shelve: (draft, picture) =>
      rules.isEmpty(draft, picture) ||
      safely(() => (isLeft(draft) || put(pictures.noted(named(draft), picture))) && pictures.lay(picture)),
    open,
    edit(row) {
      const left = unsavedOf(row);
      const isOpen = left !== undefined && left.id === rules.now().id && writtenAt(left) === writtenAt(rules.now());
      return isOpen || open(left ?? versionOf(row));
    },
    unsavedOf,
    areOne(draft, other) {
      const rows = rules.rows();
      const saved = storedRow(rows, draft);
      return saved !== undefined && saved === storedRow(rows, other);
    },
    aside: () => lying().map((draft) => ({ draft, picture: pictures.of(draft) })),
    drop(id) {
      const gone = lying().filter((draft) => draft.id === id);
      return shelf.change((drafts) => drafts.filter((draft) => draft.id !== id)) && gone.every(throwPictureAway);
    },
    catchUp() {
      tidy();
      const row = storedRow(rules.rows(), rules.now());
      const news = follow(row && versionOf(row));
      if (news === "differs" || !isLeft(rules.now())) return news;
      const copy = shelf.all().find(({ id }) => id === rules.now().id);
      const later = follow(copy);
      return later === "differs" ? news : later || news;
    },
    setOut() {
      const draft = rules.now();
      const sent = laterThan(writtenAt(draft), ...madeOf(draft));
      // Members who save a draft want to have it, also if they had thrown its copy away.
      const before = madeOf(draft).filter((at) => at !== writtenAt(draft));
      return rules.write({ ...draft, over: lineOf({ over: [...before, sent] }) }) ? sent : "";
    },
    replace(row) {
      const saved = versionOf(row);
      const news = follow(saved);
      if (news !== "differs") return news;
      const { over, ...draft } = rules.now();
      const isKept = safely(
        () => shelf.put(onItsOwn(saved)) && rules.write({ ...draft, over: lineOf({ over }, saved) }),
      );
      return isKept ? "kept" : "no-room";
    },
    noteAddress(address) {
      const draft = current();
      const withAddress = (each: Fields) => pictures.noted({ ...each, localPicture: undefined }, address);
      pictures.put(address);
      rules.write(withAddress(rules.now()));
      return () => {
        const isSame = ({ localPicture }: Fields) => Boolean(localPicture) && localPicture === draft.localPicture;
        shelf.change((drafts) => drafts.map((each) => (isSame(each) ? withAddress(each) : each)));
        pictures.throwAway(draft);
      };
    },
  };
}
