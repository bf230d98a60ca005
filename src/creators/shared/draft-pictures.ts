import { writtenAt } from "../../backend/cloud-sync/words";
import { type Fields, isRecord, recordOf, textOf, wordOf } from "../../kit/read";
import { readJson, type Store, writeJson } from "../../kit/storage";

/** A draft that lies aside, or what the device's list has of it, with its picture. */
export interface Pictured {
  draft: Fields;
  picture: string;
}

/**
 * The pictures of a creator's drafts, each of them once: that of the one which is being written, and beside it
 * those of what lies aside, under their drafts' ids. Drafts follow their member to other devices, and leave their
 * pictures behind. So each picture notes which one it replaces, and is a change like any other, whatever has become
 * of its draft.
 */
export interface DraftPictures {
  now(): string;
  /** What lies aside, with its picture: one of its own, or the one that was saved. */
  with(copy: Fields): Pictured;
  /** The picture that was saved when the draft was begun. */
  saved(draft: Fields): string;
  /** The picture that this draft's own has replaced; undefined where it has none of its own. */
  replaced(id: unknown): unknown;
  lay(draft: Fields, picture: string): boolean;
  /**
   * Keeps the picture of the draft that was being written, before another one is. Its copy has shared it so far, unless
   * that has one of its own. Other devices may have changed or deleted the copy, but never knew the picture.
   */
  leave(draft: Fields, picture: string): boolean;
  remove(id: unknown): boolean;
  /**
   * Pictures whose drafts were saved or deleted on another device, where nobody could see them: each counts as a change
   * of what was saved.
   */
  alone(): Pictured[];
  /** Removes the pictures that belong to no draft any more. */
  tidy(): void;
}

interface Drafts {
  now(): Fields;
  aside(): Fields[];
  /** As it was last saved to the account. */
  listed(draft: Fields): Pictured | null;
}

export function draftPictures(device: Store, place: string, drafts: Drafts): DraftPictures {
  const keyOf = (id: unknown) => `${place}.${wordOf(id)}`;
  const noteOf = (id: unknown) => `${keyOf(id)}${NOTE}`;
  /** Which picture it replaces, and whose it is: a number alone tells nobody apart. */
  const noted = (id: unknown) => readJson(device, noteOf(id), recordOf);
  const replaced = (id: unknown) => noted(id).picture;
  const now = () => device.read(place) ?? "";
  /**
   * Older versions kept an empty place for each draft without a picture. One whose picture was removed on purpose has a
   * note.
   */
  const isVacant = (id: unknown) => device.read(keyOf(id)) === "" && device.read(noteOf(id)) === null;
  const ownOf = ({ id, localPortrait }: Fields) => (isVacant(id) ? null : device.read(keyOf(id))) ?? localPortrait;
  /**
   * Where the draft itself doesn't note it, its `copy` may, or else the device's list, whose picture can be a newer
   * one.
   */
  const savedOf = (draft: Fields, copy: Fields = {}): string =>
    textOf((notedBy(draft, copy) ?? drafts.listed(draft))?.picture);
  const remove = (id: unknown) => device.remove(keyOf(id)) && device.remove(noteOf(id));

  /**
   * Notes which picture this one replaces: the one that the draft names, since what another device has saved later was
   * never seen here.
   */
  function lay(draft: Fields, picture: string): boolean {
    const before = textOf(notedBy(draft)?.picture);
    if (picture === before) return remove(draft.id);
    const note = { picture: before, title: draft.title };
    return device.write(keyOf(draft.id), picture) && writeJson(device, noteOf(draft.id), note);
  }

  function withPicture(copy: Fields): Pictured {
    const [own, current] = [ownOf(copy), drafts.now()];
    // Until another draft is written, the picture of this one is its copy's, too.
    const picture = own ?? (copy.id === current.id ? now() : undefined);
    const before = own === undefined ? savedOf(current, copy) : replaced(copy.id);
    if (picture === undefined || picture === before) return { draft: copy, picture: savedOf(copy) };
    const began = isRecord(copy.began) && before !== undefined ? { ...copy.began, picture: before } : copy.began;
    return { draft: { ...copy, began }, picture: textOf(picture) };
  }

  /** What was saved of the draft, with the picture that it had here. */
  function changeOf(id: string): Pictured[] {
    const saved = drafts.listed({ id, title: noted(id).title });
    if (!saved || isVacant(id)) return [];
    const before = textOf(replaced(id));
    const began = { at: writtenAt(saved.draft), picture: before, otherwise: {} };
    const change = withPicture({ ...saved.draft, id, began });
    return [saved.picture, before].includes(change.picture) ? [] : [change];
  }

  function idsAlone(): string[] {
    const known = new Set(drafts.aside().map(({ id }) => keyOf(id)));
    const keys = device.keys().filter((key) => key.startsWith(keyOf("")) && !key.endsWith(NOTE) && !known.has(key));
    return keys.map((key) => key.slice(keyOf("").length));
  }

  return {
    now,
    with: withPicture,
    saved: savedOf,
    replaced,
    lay,
    leave(draft, picture) {
      const copy = drafts.aside().find(({ id }) => id === draft.id) ?? draft;
      return ownOf(copy) !== undefined || savedOf(copy) === picture || lay(draft, picture);
    },
    remove,
    alone: () => idsAlone().flatMap(changeOf),
    tidy() {
      for (const id of idsAlone()) if (changeOf(id).length === 0) remove(id);
    },
  };
}

const notedBy = (...drafts: readonly Fields[]): Fields | undefined =>
  drafts.flatMap(({ sent, began }) => [sent, began]).find(isRecord);

const NOTE = ".began";
