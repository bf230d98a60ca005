import { hasOwnWords, writtenAt } from "../../backend/cloud-sync/words";
import { type Fields, isRecord, recordOf, textOf, textsOf } from "../../kit/read";
import type { DraftDesk } from "./draft-desk";
import { baseOf, beganWith, isChanged, joined, saySame } from "./versions";

/**
 * What became of the draft: nothing was newer, newer words have joined it, or both sides had changed the same ones. Then
 * the draft's stand, and the saved version lies among the drafts. A draft that was left as it was filed gives way, and
 * lies there itself. Without room on the device nothing has changed.
 */
export type Joining = "same" | "joined" | "collided" | "replaced" | "no-room";

/** Joins the draft that is being written with what was saved of it elsewhere. */
export interface SavedVersions {
  /** With a version that is known to be the latest. */
  join(saved: Fields, picture: string): Joining;
  /** With the one in the device's own list, if that is newer than what the draft began with. */
  catchUp(): Joining;
  /** The draft was saved with these words, and goes on from there. */
  note(sent: Fields, picture: string): void;
  /** Whether both are of one creation: it was begun under one of its own, and has the account's since it was saved. */
  areOne(draft: Fields, other: Fields): boolean;
}

export interface VersionRules {
  now(): Fields;
  write(draft: Fields): boolean;
  /** All that it says, each thing under one name and with what forms begin with, so that two can be compared. */
  wordsOf(draft: Fields): Fields;
  /** The draft with other words. `saved` may have been written in another form. */
  withWords(draft: Fields, words: Fields, saved: Fields): Fields;
  /** What the device's list has of it, and which versions that has taken in (`over`). */
  listed(draft: Fields): { draft: Fields; picture: string; over: unknown } | null;
  freshId(): string;
  /** People are called as they are by now, on whichever device they were saved: else the same words would stand twice. */
  withPeople?(draft: Fields): Fields;
}

export function savedVersions(desk: DraftDesk, rules: VersionRules): SavedVersions {
  const { now, wordsOf, withPeople = (draft) => draft } = rules;

  function join(given: Fields, picture: string): Joining {
    const [draft, saved] = [withPeople(now()), withPeople(given)];
    const mine = { words: wordsOf(draft), picture: desk.picture() };
    const version = { words: wordsOf(saved), picture, at: writtenAt(saved) };
    // It was sent from here, and the answer got lost: the draft has every word of it.
    const isOwn = draft.sent === version.at && recordOf(draft.began).at !== version.at;
    // Its copy went when the other device saved what was made of that, or of an older one.
    const isLeft = !isRecord(draft.began) && desk.isCopyGone();
    const base = isLeft ? { ...mine, picture: picture && mine.picture } : baseOf(draft.began, mine.words);
    const result = isOwn ? { ...mine, collides: false } : joined(mine, version, base);
    const isReplaced =
      isLeft && (hasOwnWords(mine.words, result.words) || !["", result.picture].includes(mine.picture));
    const other = isReplaced ? { draft, picture: mine.picture } : result.collides && { draft: saved, picture };
    if (other && !desk.shelve({ ...other.draft, id: rules.freshId() }, other.picture)) return "no-room";
    const next = rules.withWords(draft, result.words, saved);
    const isKept =
      rules.write({ ...next, began: beganWith(version, result.words) }) &&
      (result.picture === mine.picture || desk.changePicture(result.picture));
    if (!isKept) {
      rules.write(draft);
      return "no-room";
    }
    if (isReplaced) return "replaced";
    if (result.collides) return "collided";
    return saySame([result.words, result.picture], [mine.words, mine.picture]) ? "same" : "joined";
  }

  function note(sent: Fields, picture: string): void {
    const draft = now();
    const began = beganWith({ words: wordsOf(sent), picture, at: writtenAt(sent) }, wordsOf(draft));
    rules.write({ ...draft, began });
  }

  return {
    join,
    note,
    catchUp() {
      const draft = now();
      const listed = rules.listed(draft);
      const began = isRecord(draft.began) ? textOf(draft.began.at) : writtenAt(draft);
      if (!listed) return "same";
      if (writtenAt(listed.draft) <= began) {
        // Older versions didn't note it when a draft was saved from here, or opened from what was saved. What another device
        // has saved over that since is no beginning of the draft.
        const isOfIt = (draft.sent === false || draft.id === listed.draft.id) && textsOf(listed.over).length === 0;
        if (!isRecord(draft.began) && isOfIt) note(listed.draft, listed.picture);
        return "same";
      }
      return join(listed.draft, listed.picture);
    },
    areOne(draft, other) {
      const saved = rules.listed(draft)?.draft.id;
      return saved !== undefined && saved === rules.listed(other)?.draft.id;
    },
  };
}

/** What lies there as it was saved, for a draft that begins with it. Its title may be another one than in the account. */
export const asBegun = (draft: Fields, picture: string, title = draft.title): Fields => ({
  ...draft,
  began: beganWith({ words: { title }, picture, at: writtenAt(draft) }, { title: draft.title }),
});

/**
 * Whether a draft holds more than the creation it began with. Those of older versions don't know that: theirs are newer by
 * the clock.
 */
export const isUnsaved = (draft: Fields, picture: string, saved: Fields): boolean =>
  isChanged(draft, picture) ?? writtenAt(draft) > writtenAt(recordOf(saved));

export const JOINED: Record<Joining, string> = {
  same: "",
  joined: "A newer version was saved since. What is newer there has been added here.",
  collided:
    "A newer version was saved since. What is newer there has been added; where the two differ, yours stand here and the other version is in My Drafts.",
  replaced: "A newer version was saved since, and is shown as it was saved. What you had here is in My Drafts.",
  "no-room": "A newer version was saved since, and this device has no room to add what is newer there.",
};
