import { type Fields, isRecord, recordOf, textOf, textsOf } from "../../kit/read";
import { markOf } from "./content";

/*
 * Members write a character, a scenario or a persona on several devices, which seldom know of each other. Whatever
 * another device may begin with is a version: a copy among the saved drafts, or what was saved to the account. Each is
 * known by the moment at which it was written, which no other has, and names the versions that it was made of (`over`).
 *
 * Where two versions meet, the one that was made of the other stands, and two that don't know of each other both stay.
 * Nothing is ever merged.
 */

export type Meeting = "same" | "mine" | "theirs" | "both";

/** Whether the second version has every word of the first, and its picture. */
export type IsSaidBy = (one: Fields, other: Fields) => boolean;

/** Which of two versions of one creation stands. */
export function meet(mine: Fields, theirs: Fields, isSaidBy: IsSaidBy): Meeting {
  const [isMine, isTheirs] = [isMadeOf(mine, theirs), isMadeOf(theirs, mine)];
  if (isMine !== isTheirs) return isMine ? "mine" : "theirs";
  return isMine || (isSaidBy(mine, theirs) && isSaidBy(theirs, mine)) ? "same" : "both";
}

/** Whether this version has taken in the other one, or is the same. */
export const isMadeOf = (version: unknown, other: unknown): boolean => {
  const at = writtenAt(other);
  return at !== "" && (writtenAt(version) === at || madeOf(version).includes(at));
};

/** The moment by which a version is known. It may be a row that holds its draft. Empty where nobody noted it. */
export const writtenAt = (version: unknown): string => momentIn(recordOf(version)) || momentIn(draftIn(version));

const momentIn = ({ updated, updatedAt }: Fields): string => textOf(updated) || textOf(updatedAt);
const draftIn = (row: unknown): Fields => recordOf(recordOf(row).creatorDraft);

/** The versions that it was made of. */
export const madeOf = (version: unknown): string[] => textsOf(recordOf(version).over ?? draftIn(version).over);

/** What a new version notes that is made of these. The last few are enough. */
export const lineOf = (...versions: readonly unknown[]): string[] =>
  [...new Set(versions.flatMap((each) => [...madeOf(each), writtenAt(each)]))].filter(Boolean).sort().slice(-30);

/**
 * The notes of a new version that is made of this one. It keeps the list of those that others may know: a draft gets new
 * versions with every word.
 */
export const nextVersion = (draft: Fields): Fields => ({
  ...timeOf(draft, laterThan(writtenAt(draft))),
  over: draft.over ?? lineOf(draft),
});

/** Whether nothing was written since the draft was opened, laid aside or saved. It needs no further copy. */
export const isLeft = (draft: Fields): boolean => madeOf(draft).includes(writtenAt(draft));

/** The version that stands, which knows the other one from now on. */
export function standingFor(version: Fields, other: Fields): Fields {
  const over = lineOf(version, other);
  const { creatorDraft } = version;
  return isRecord(creatorDraft) ? { ...version, creatorDraft: { ...creatorDraft, over } } : { ...version, over };
}

/**
 * A version for a life of its own, beside the one that keeps the place. It always gets the same id, so that it is kept
 * once, on however many devices the two meet.
 */
export function onItsOwn(version: Fields): Fields {
  const id = `kept-${(writtenAt(version) || momentOf(version)).replace(/\D/g, "")}`;
  return { ...version, id: version.id === id ? `${id}-2` : id };
}

/** Of two that say the same, or don't know each other, each device gives the place to the same one. */
export const laterFirst = (one: Fields, other: Fields): [Fields, Fields] =>
  writtenAt(one) > writtenAt(other) ? [one, other] : [other, one];

/**
 * The moment of a new version: now, and later than those it was made of, whatever the device's clock says. Chance adds
 * some digits, so that no other device ever gives the same.
 */
export function laterThan(...versions: readonly string[]): string {
  const last = Math.max(...versions.map((at) => Date.parse(at) || 0));
  const digits = Math.random().toFixed(6).slice(2);
  return new Date(Math.max(Date.now(), last + 1)).toISOString().replace("Z", `${digits}Z`);
}

/** For words of which nobody noted when they were written: each device gives the same moment to the same ones. */
export function momentOf(words: unknown, before = ""): string {
  const [, hash = ""] = markOf(words).split(":");
  const digits = String(Number.parseInt(hash, 36)).padStart(10, "0");
  return (before || "1970-01-01T00:00:00.000Z").replace("Z", `${digits}Z`);
}

/** The moment under the name that the draft has for it. */
export const timeOf = (draft: Fields, at: string): Fields =>
  "updatedAt" in draft ? { updatedAt: at } : { updated: at };
