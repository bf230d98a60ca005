import { isRecord } from "../../kit/read";
import type { StoredRp } from "../../service/playing";

/** An answer may lack a part of the story that was there `before`. A save over it would empty the rest. */
const missingIn = ({ state }: StoredRp, before: StoredRp) =>
  Object.entries(before.state).filter(([type, document]) => isRecord(document) && !isRecord(state[type]));

export const isWhole = (read: StoredRp, before: StoredRp): boolean =>
  missingIn(read, before).length === 0 && (read.memories !== undefined || before.memories === undefined);

/** What the answer lacks is as it was. */
export const wholeAnswer = (read: StoredRp, before: StoredRp): StoredRp => ({
  ...read,
  memories: read.memories ?? before.memories,
  state: { ...read.state, ...Object.fromEntries(missingIn(read, before)) },
});
