import { writtenAt } from "../../backend/cloud-sync/words";
import { sameJson } from "../../kit/json";
import { mergeRecords } from "../../kit/merge";
import { type Fields, isRecord, recordOf, textOf, textsOf } from "../../kit/read";
import { rebase } from "../../kit/rebase";

/*
 * A creation is written on by several devices, which seldom know of each other. So whatever another one may begin with
 * is a version: saved to the account (`began`), sent there without an answer (`sent`), or a copy among the saved drafts
 * (`copied`, see `own-copy.ts`). Each is known by the moment at which it was written, which no other has, and names
 * those that it was made of (`over`). A draft notes what its versions say otherwise. When it meets one from elsewhere,
 * the newest that both were made of is what they have in common, and whatever either says otherwise was changed there.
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

/**
 * Whether something was changed in the draft since it was saved; null when that isn't known. One that was only ever
 * laid aside notes no picture, and has everything yet to be saved.
 */
export const isChanged = ({ began }: Fields, picture: string): boolean | null =>
  isRecord(began) ? Object.keys(recordOf(began.otherwise)).length > 0 || began.picture !== picture : null;

/** The versions that a draft was made of. */
export const madeOf = ({ began, copied }: Fields): string[] => versionsBefore(recordOf(began), recordOf(copied));

/**
 * The draft's note of the newest version of which one from elsewhere was made, too. That one names its own (`known`).
 */
export function commonVersion({ began, copied, sent }: Fields, known: readonly string[]): unknown {
  const isKnown = (note: unknown) => known.includes(textOf(recordOf(note).at));
  const saved = isKnown(sent) ? sent : began;
  const [{ at, picture }, copy] = [saved, copied].map(recordOf) as [Fields, Fields];
  // Copies leave their pictures behind.
  return isKnown(copy) && textOf(copy.at) > textOf(at) ? { ...copy, picture } : saved;
}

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
    ? { words: onlySaid(mergeRecords(now, recordOf(began.otherwise))), picture: textOf(began.picture) }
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

/** The versions that a new one takes in: nobody has to keep these beside it. The last few are enough. */
export const versionsBefore = (...known: readonly Fields[]): string[] =>
  [...new Set(known.flatMap(({ over, at }) => [...textsOf(over), textOf(at)]))].filter(Boolean).sort().slice(-30);

/**
 * The moment of a new version: now, and later than those it was made of, whatever the device's clock says. Chance adds
 * some digits, so that no other device ever gives the same.
 */
export function laterThan(...versions: readonly string[]): string {
  const last = Math.max(...versions.map((at) => Date.parse(at) || 0));
  const digits = Math.random().toFixed(6).slice(2);
  return new Date(Math.max(Date.now(), last + 1)).toISOString().replace("Z", `${digits}Z`);
}

/** When the draft was written, under the name that it has for that. */
export const timeOf = (draft: Fields, at: string): Fields =>
  "updatedAt" in draft ? { updatedAt: at } : { updated: at };

/** The draft once somebody has written on it, if only by choosing a picture: it is no longer as it was laid aside. */
export const writtenOn = (draft: Fields): Fields => ({ ...draft, ...timeOf(draft, laterThan(writtenAt(draft))) });
