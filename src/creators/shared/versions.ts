import { sameJson } from "../../kit/json";
import { mergeRecords } from "../../kit/merge";
import { type Fields, isRecord, recordOf, textOf, textsOf } from "../../kit/read";
import { rebase } from "../../kit/rebase";

/*
 * A creation that was saved is written on by several devices. So its draft notes which versions others may have begun with, and
 * what each says otherwise: the one that was saved last (`began`), what was sent without an answer (`sent`), and its copy among
 * the saved drafts (`copied`, see `own-copy.ts`). Then whatever was saved elsewhere since can join it, and no newer words are
 * undone.
 */

/** A creation as it was saved: what it says, its picture, and when it was written. */
export interface Version {
  words: Fields;
  picture: string;
  at: string;
}

type Said = Omit<Version, "at">;

/** What a draft notes under `began`. */
export const beganWith = ({ words, picture, at }: Version, now: Fields = words): Fields => ({
  at,
  picture,
  otherwise: otherwise(now, words),
});

/** What the draft notes of versions, once it says this: those stay the same. */
export const stillNoted = ({ began, copied, sent }: Fields, before: Fields, now: Fields): Fields => {
  const still = (note: unknown) =>
    isRecord(note) ? { ...note, otherwise: otherwise(now, mergeRecords(before, recordOf(note.otherwise))) } : note;
  return { began: still(began), copied: still(copied), sent: still(sent) };
};

/** The one that the draft's own took the place of. Another device may have saved a newer one by then (`picture`). */
export const pictureReplaced = ({ picture, replaced = picture }: Fields): string => textOf(replaced);

/**
 * Whether something was changed in the draft since it was saved; null when that isn't known. One that was only ever laid aside
 * notes no picture, and has everything yet to be saved.
 */
export const isChanged = ({ began }: Fields, picture: string): boolean | null =>
  isRecord(began) ? Object.keys(recordOf(began.otherwise)).length > 0 || began.picture !== picture : null;

/** What the older words say otherwise, each in its place; null where they say nothing. */
function otherwise(now: Fields, older: Fields): Fields {
  const names = new Set([now, older].flatMap(Object.keys));
  return Object.fromEntries(
    [...names].flatMap((name) => {
      const [is, was] = [now[name], older[name]];
      if (sameJson(is, was) || (isNothing(is) && isNothing(was))) return [];
      if (!isRecord(is) || !isRecord(was)) return [[name, was ?? null]];
      const within = otherwise(is, was);
      return Object.keys(within).length > 0 ? [[name, within]] : [];
    }),
  );
}

/** A field that was emptied says as little as one that was never filled in. */
const isNothing = (value: unknown): boolean =>
  typeof value === "object" && value ? Object.values(value).every(isNothing) : (value ?? "") === "";

export interface Joined {
  words: Fields;
  picture: string;
  /** Both have changed the same words: the draft's stand here. */
  collides: boolean;
}

/** What the draft began with, by its note; nothing where it has none. */
export const baseOf = (began: unknown, now: Fields): Partial<Said> =>
  isRecord(began)
    ? { words: onlySaid(mergeRecords(now, recordOf(began.otherwise))), picture: pictureReplaced(began) }
    : {};

/** The draft's words with those that were saved elsewhere since the `base` of both. */
export function joined(mine: Said, theirs: Said, base: Partial<Said>): Joined {
  const [here, there] = [mine, theirs].map(({ words, picture }) => ({ words, picture }));
  const result = rebase<Fields>(base, here ?? {}, there ?? {});
  return {
    words: recordOf(result.words),
    picture: textOf(result.picture),
    collides: !saySame(result, rebase<Fields>(base, there ?? {}, here ?? {})),
  };
}

export const saySame = (one: unknown, other: unknown): boolean => sameJson(inOrder(one), inOrder(other));

/** A field that one side has emptied, and the other never had, was changed by neither. */
const onlySaid = (words: Fields): Fields =>
  Object.fromEntries(
    Object.entries(words).flatMap(([name, value]) =>
      isNothing(value) ? [] : [[name, isRecord(value) ? onlySaid(value) : value]],
    ),
  );

/** Both sides add to lists, in an order of their own. */
function inOrder(value: unknown): unknown {
  if (Array.isArray(value)) return value.map((each) => JSON.stringify(inOrder(each))).sort();
  if (!isRecord(value)) return value ?? "";
  const names = Object.keys(value).filter((name) => !isNothing(value[name]));
  return Object.fromEntries(names.sort().map((name) => [name, inOrder(value[name])]));
}

/** The versions that a new one takes in, by their times: nobody has to keep these beside it. The last few are enough. */
export const versionsBefore = (...known: readonly { over?: unknown; at: string }[]): string[] =>
  [...new Set(known.flatMap(({ over, at }) => [...textsOf(over), at]))].filter(Boolean).slice(-10);

/** A new version is later than the one it was made of, whatever the device's clock says. */
export function laterThan(before: string, now: string): string {
  const time = Date.parse(before);
  return now > before || Number.isNaN(time) ? now : new Date(time + 1).toISOString();
}

/** When the draft was written, under the name that it has for that. */
export const timeOf = (draft: Fields, at: string): Fields =>
  "updatedAt" in draft ? { updatedAt: at } : { updated: at };
