import { writtenAt } from "../../backend/cloud-sync/words";
import { type Fields, isRecord, recordOf } from "../../kit/read";

/*
 * The draft that is being written may have a copy among the saved drafts, where other devices write, too. So it notes
 * under `copied` which copy is its own, and what that says otherwise by now. Two rules follow from it: no other copy is
 * ever replaced by the draft. And while nothing was written since, it needs no further copy: whatever became of that
 * one, its member has seen to it.
 */

/** For a draft that says the same as its copy; without one it knows none. */
export const noteOfCopy = (copy: Fields | undefined): Fields => ({ at: writtenAt(copy), otherwise: {} });

/** Its member has thrown the copy away here. */
export const withoutCopy = (draft: Fields): Fields =>
  isRecord(draft.copied) ? { ...draft, copied: { ...draft.copied, isThrownAway: true } } : draft;

export const hasThrownCopy = ({ copied }: Fields): boolean => recordOf(copied).isThrownAway === true;

/** Older versions noted no more than when the copy was written. */
const copiedAt = ({ copied }: Fields): unknown => (isRecord(copied) ? copied.at : copied);

export const isOwnCopy = (copy: Fields, draft: Fields): boolean =>
  copiedAt(draft) === undefined ? writtenAt(copy) <= writtenAt(draft) : copiedAt(draft) === writtenAt(copy);

/** Whether other devices may know the draft already: it was saved, or sent without an answer, or has lain aside. */
export const isKnownElsewhere = ({ began, copied, sent }: Fields): boolean =>
  began !== undefined || copied !== undefined || Boolean(sent);

/** Whether nothing was written since the draft was laid aside. */
export const isLeft = (draft: Fields): boolean => Boolean(copiedAt(draft)) && copiedAt(draft) === writtenAt(draft);
