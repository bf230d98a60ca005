import { sameJson } from "../../kit/json";
import { isRecord, recordOf } from "../../kit/read";
import { isLeftEmpty, rebase } from "../../kit/rebase";

/**
 * Merges what the member has changed in an editor into the record as it is `now`. Another device may have changed the
 * record since the editor was opened. If both have changed the same field, each to something else, this fails, and the
 * member's words stay in the editor.
 */
export function mergeEdit<Value>(opened: Value, mine: Value, now: Value, refusal: string): Value {
  refuseConflict(opened, mine, now, refusal);
  return rebase(opened, mine, now);
}

/**
 * Only checks for a conflict, for a record that is stored in another form than it is shown. `now` is what its editor
 * would show.
 */
export function refuseConflict(opened: unknown, mine: unknown, now: unknown, refusal: string): void {
  if (haveConflict(opened, mine, now)) throw new Error(`${refusal} What you wrote won’t be lost.`);
}

/**
 * Like `mergeEdit`, for an entry of a module. If it is new, or was deleted elsewhere, there is nothing to merge it
 * with.
 */
export function mergeEntryEdit<Entry extends { updatedAt: string }>(
  opened: Entry | null | undefined,
  mine: Entry,
  now: Entry | undefined,
): Entry {
  if (!opened || !now) return mine;
  const { updatedAt } = mine;
  const changed = "This record changed. Reopen it before saving.";
  return mergeEdit({ ...opened, updatedAt }, mine, { ...now, updatedAt }, changed);
}

function haveConflict(opened: unknown, mine: unknown, now: unknown): boolean {
  if (sameJson(opened, mine) || sameJson(opened, now) || sameJson(mine, now) || isLeftEmpty(opened, mine)) return false;
  if (isRecord(mine) && isRecord(now)) {
    return Object.keys(mine).some((name) => haveConflict(recordOf(opened)[name], mine[name], now[name]));
  }
  return !(Array.isArray(mine) && Array.isArray(now));
}
