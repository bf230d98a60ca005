import { writtenAt } from "../../backend/cloud-sync/words";
import { type Fields, isRecord, recordOf, textOf, textsOf } from "../../kit/read";
import type { DraftDesk } from "./draft-desk";
import { isLeft } from "./own-copy";
import {
  baseOf,
  beganWith,
  commonVersion,
  isChanged,
  joined,
  laterThan,
  madeOf,
  saySame,
  stillNoted,
  timeOf,
  writtenOn,
} from "./versions";

/**
 * What became of the draft: nothing was newer, newer words have joined it, or both sides had changed the same ones.
 * Then the draft's stand, and the saved version lies among the drafts. Without room on the device nothing has changed.
 */
export type Joining = "same" | "joined" | "collided" | "no-room";

/** Joins the draft that is being written with what was saved of it elsewhere. */
export interface SavedVersions {
  /** With a version that is known to be the latest. */
  join(latest: SavedVersion): Joining;
  /** With the one in the device's own list, if that is newer than what the draft began with. */
  catchUp(): Joining;
  /** The draft was saved with these words, and goes on from there. */
  note(sent: Fields, picture: string): void;
  /** The draft is on its way with these words, or (null) has certainly not been taken. */
  noteSent(sent: Fields | null, picture: string): void;
  /** Whether both are of one creation: it was begun under one of its own, and has the account's since it was saved. */
  areOne(draft: Fields, other: Fields): boolean;
}

/** A creation as it was saved, and which versions it has taken in (`over`). */
export interface SavedVersion {
  draft: Fields;
  picture: string;
  over: unknown;
  /** What the account calls it, where My Drafts has renamed it since. */
  title?: unknown;
}

export interface VersionRules {
  now(): Fields;
  write(draft: Fields): boolean;
  /** All that it says, each thing under one name and with what forms begin with, so that two can be compared. */
  wordsOf(draft: Fields): Fields;
  /** The draft with other words. `saved` may have been written in another form. */
  withWords(draft: Fields, words: Fields, saved: Fields): Fields;
  /** What the device's list has of it. */
  listed(draft: Fields): SavedVersion | null;
  freshId(): string;
  /**
   * People are called as they are by now, on whichever device they were saved: else the same words would stand twice.
   */
  withPeople?(draft: Fields): Fields;
}

export function savedVersions(desk: DraftDesk, rules: VersionRules): SavedVersions {
  const { now, wordsOf, withPeople = (draft) => draft } = rules;

  function join({ draft: latest, picture, over, title }: SavedVersion): Joining {
    // The device was ahead of it already: a scenario that is renamed in My Drafts keeps its old name in the account.
    if (textsOf(rules.listed(now())?.over).includes(writtenAt(latest))) return catchUp();
    const [draft, saved] = [withPeople(now()), withPeople(latest)];
    const mine = { words: wordsOf(draft), picture: desk.picture() };
    const version = { words: wordsOf(saved), picture, at: writtenAt(saved) };
    const inAccount = title === undefined ? version : { ...version, words: { ...version.words, title } };
    const common = commonVersion(draft, [version.at, ...textsOf(over)]);
    const result = joined(mine, version, baseOf(common, mine.words));
    if (result.collides && !desk.shelve({ ...saved, id: rules.freshId() }, picture)) return "no-room";
    const isSame = saySame([result.words, result.picture], [mine.words, mine.picture]);
    // A draft that nobody has written on since it was laid aside stays one.
    const isWritten = !isSame && !isLeft(draft);
    const next = {
      ...rules.withWords(draft, result.words, saved),
      ...stillNoted(draft, mine.words, result.words),
      ...(isWritten && timeOf(draft, laterThan(writtenAt(draft), version.at))),
      began: { ...beganWith(inAccount, result.words), over: madeOf(draft) },
      sent: undefined,
    };
    // The older picture goes with the older beginning.
    const hasPicture = result.picture === mine.picture || desk.changePicture(result.picture);
    if (!hasPicture || !rules.write(next)) {
      if (hasPicture) desk.noteAddress(mine.picture);
      rules.write(draft);
      return "no-room";
    }
    if (result.collides) return "collided";
    return isSame ? "same" : "joined";
  }

  const noteOf = (sent: Fields, picture: string) =>
    beganWith({ words: wordsOf(sent), picture, at: writtenAt(sent) }, wordsOf(now()));

  const note = (sent: Fields, picture: string) =>
    void rules.write({ ...now(), began: noteOf(sent, picture), sent: undefined });

  function catchUp(): Joining {
    const draft = now();
    const listed = rules.listed(draft);
    const began = isRecord(draft.began) ? textOf(draft.began.at) : writtenAt(draft);
    if (!listed) return "same";
    if (writtenAt(listed.draft) > began) return join(listed);
    // Older versions didn't note it when a draft was saved from here, or opened from what was saved. What another
    // device has saved over that since is no beginning of the draft.
    const isOfIt = (draft.sent === false || draft.id === listed.draft.id) && textsOf(listed.over).length === 0;
    if (!isRecord(draft.began) && isOfIt) note(listed.draft, listed.picture);
    return "same";
  }

  return {
    join,
    catchUp,
    note,
    noteSent(sent, picture) {
      // Nobody knows whether the account has it: as long as no answer comes, it is no longer safe where it lay aside.
      rules.write({ ...writtenOn(now()), sent: sent ? noteOf(sent, picture) : undefined });
    },
    areOne(draft, other) {
      const saved = rules.listed(draft)?.draft.id;
      return saved !== undefined && saved === rules.listed(other)?.draft.id;
    },
  };
}

/**
 * What lies there as it was saved, for a draft that begins with it. Its title may be another one than in the account.
 */
export const asBegun = (draft: Fields, picture: string, title = draft.title): Fields => ({
  ...draft,
  began: beganWith({ words: { title }, picture, at: writtenAt(draft) }, { title: draft.title }),
});

/**
 * Whether a draft holds more than the creation it began with. Those of older versions don't know that: theirs are newer
 * by the clock.
 */
export const isUnsaved = (draft: Fields, picture: string, saved: Fields): boolean =>
  isChanged(draft, picture) ?? writtenAt(draft) > writtenAt(recordOf(saved));

export const JOINED: Record<Joining, string> = {
  same: "",
  joined: "A newer version was saved elsewhere. Its changes have been added here.",
  collided:
    "A newer version was saved elsewhere, and its changes have been added here. Where both changed the same text, yours is kept here and the other version is in My Drafts.",
  "no-room": "A newer version was saved elsewhere, but this device doesn’t have enough space to add its changes.",
};
