import { isRecord } from "../../kit/read";
import type { StoredRp } from "../../service/playing";

/**
 * The documents that are missing in an answer, although the story had them `before`. If they were taken for empty, the
 * next save would delete their content.
 */
const missingIn = ({ state }: StoredRp, before: StoredRp) =>
  Object.entries(before.state).filter(([type, document]) => isRecord(document) && !isRecord(state[type]));

export const isWhole = (read: StoredRp, before: StoredRp): boolean =>
  missingIn(read, before).length === 0 && (read.memories !== undefined || before.memories === undefined);

/** Fills in what the answer lacks with what was there before. */
export const wholeAnswer = (read: StoredRp, before: StoredRp): StoredRp => ({
  ...read,
  memories: read.memories ?? before.memories,
  state: { ...read.state, ...Object.fromEntries(missingIn(read, before)) },
});
