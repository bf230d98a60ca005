import { type Fields, isRecord, recordOf, textOf, textsOf } from "../../kit/read";
import { fingerprintOf } from "./content";
import { OLDER_NOTES } from "./words";

/*
 * The same character or scenario may be written on several devices, which are offline at times. A version is what one
 * device has put into My Drafts or saved to the account. Its time (`updated` or `updatedAt`) identifies it, and `over`
 * lists the times of its ancestors: the versions that it is based on.
 *
 * When a device has two versions, the one that is based on the other replaces it. If neither is based on the other, the
 * two have forked, and both are kept. Versions are never merged.
 *
 * For example, a phone and a laptop have version A, and the laptop saves B, which is based on A. If the phone still has
 * A, B replaces it there. If the phone has saved C in the meantime, which is also based on A, B and C have forked: the
 * one that was saved last stays in the account, and the other one goes to My Drafts.
 *
 * If one device deletes a draft that another one has changed, the changed draft stays.
 */

export type Comparison = "same" | "own" | "theirs" | "forked";

/** Compares two versions of a creation, and returns which one replaces the other. `isEqual` compares their content. */
export function compareVersions(
  own: Fields,
  theirs: Fields,
  isEqual: (one: Fields, other: Fields) => boolean,
): Comparison {
  const [isOwnNewer, isTheirsNewer] = [isBasedOn(own, theirs), isBasedOn(theirs, own)];
  if (isOwnNewer !== isTheirsNewer) return isOwnNewer ? "own" : "theirs";
  return isOwnNewer || isEqual(own, theirs) ? "same" : "forked";
}

/** Whether a version is the other one, or based on it. */
export const isBasedOn = (version: unknown, other: unknown): boolean => {
  const at = writtenAt(other);
  return at !== "" && (writtenAt(version) === at || ancestorsOf(version).includes(at));
};

/** Returns the time that identifies a version, given its draft or its row in a list. Empty if it has none. */
export const writtenAt = (version: unknown): string => timeIn(recordOf(version)) || timeIn(draftIn(version));

/** A scenario that was stored without a time may have both: `updated` with a made-up time, and `updatedAt`. */
const timeIn = ({ updated, updatedAt }: Fields): string => textOf(updatedAt) || textOf(updated);
const draftIn = (row: unknown): Fields => recordOf(recordOf(row).creatorDraft);

export const ancestorsOf = (version: unknown): string[] =>
  [recordOf(version), draftIn(version)].flatMap(({ over, ...fields }) => [
    ...textsOf(over),
    ...OLDER_NOTES.flatMap((name) => timesIn(fields[name])),
  ]);

const timesIn = (note: unknown): string[] => {
  const { at = note, over } = recordOf(note);
  return [...textsOf(over), textOf(at)].filter(Boolean);
};

/**
 * Returns the ancestors of a new version that is based on these. It keeps the last 300: members may save a draft often
 * before it reaches the account.
 */
export const historyOf = (...versions: readonly unknown[]): string[] =>
  [...new Set(versions.flatMap((each) => [...ancestorsOf(each), writtenAt(each)]))].filter(Boolean).sort().slice(-300);

/**
 * Returns the time and the ancestors of a draft after a change. A draft has a new time after every change, but only
 * those that other devices may have seen become ancestors.
 */
export const nextVersion = (draft: Fields): Fields => ({
  ...timeField(draft, timeAfter(writtenAt(draft))),
  over: draft.over ?? historyOf(draft),
});

/**
 * Whether nothing was changed since the draft was opened, saved or put into My Drafts. Each of these lists the draft's
 * own time among its ancestors, and the next change gives it a new time.
 */
export const isUnchanged = (draft: Fields): boolean => ancestorsOf(draft).includes(writtenAt(draft));

/** Returns the version with the other one and its ancestors added to its own ancestors. */
export function withHistoryOf(version: Fields, other: Fields): Fields {
  const over = historyOf(version, other);
  const { creatorDraft } = version;
  return isRecord(creatorDraft) ? { ...version, creatorDraft: { ...creatorDraft, over } } : { ...version, over };
}

/**
 * Returns a version under an id of its own, so that both can be in the same list. The id depends only on the version:
 * devices that make this copy independently don't list it twice.
 */
export function separateCopy(version: Fields): Fields {
  const id = `kept-${(writtenAt(version) || madeUpTime(version)).replace(/\D/g, "")}`;
  return { ...version, id: version.id === id ? `${id}-2` : id };
}

export const isSeparateCopy = ({ id }: Fields): boolean => textOf(id).startsWith("kept-");

export const newestFirst = (one: Fields, other: Fields): [Fields, Fields] =>
  writtenAt(one) > writtenAt(other) ? [one, other] : [other, one];

/**
 * Returns the time of a new version. It is later than these times, even if the device's clock is wrong, and random
 * digits make it unique.
 */
export function timeAfter(...times: readonly string[]): string {
  const last = Math.max(...times.map((at) => Date.parse(at) || 0));
  const digits = Math.random().toFixed(6).slice(2);
  return new Date(Math.max(Date.now(), last + 1)).toISOString().replace("Z", `${digits}Z`);
}

/** Returns a time for content that was stored without one. Every device makes up the same time for the same content. */
export function madeUpTime(content: unknown, before = ""): string {
  const [, hash = ""] = fingerprintOf(content).split(":");
  const digits = String(Number.parseInt(hash, 36)).padStart(10, "0");
  return (before || UNKNOWN).replace("Z", `${digits}Z`);
}

/** Returns the time that members see. Empty if it is unknown, and only made up to identify the version. */
export const shownTime = (version: unknown): string => {
  const at = writtenAt(version);
  return at.startsWith(UNKNOWN.slice(0, 10)) ? "" : at;
};

const UNKNOWN = "1970-01-01T00:00:00.000Z";

/** Returns the time as a field. Scenarios store it as `updatedAt`, characters as `updated`. */
export const timeField = (draft: Fields, at: string): Fields =>
  "updatedAt" in draft ? { updatedAt: at } : { updated: at };
