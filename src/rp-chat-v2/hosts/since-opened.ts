import { sameJson } from "../../kit/json";
import { isRecord, recordOf } from "../../kit/read";
import { isLeftEmpty, rebase } from "../../kit/rebase";

/**
 * What the member has changed in an editor, laid over the record as it is by now. Another device may have it open too:
 * what both have changed, each to something else, is refused, and so stays typed.
 */
export function changedSinceOpened<Value>(opened: Value, mine: Value, now: Value, refusal: string): Value {
  refuseAtOdds(opened, mine, now, refusal);
  return rebase(opened, mine, now);
}

/** The same for a record that is shown otherwise than it is stored: `now` is what its editor would show. */
export function refuseAtOdds(opened: unknown, mine: unknown, now: unknown, refusal: string): void {
  if (areAtOdds(opened, mine, now)) throw new Error(`${refusal} What you have written is kept.`);
}

/** The same for an entry of a module, which may be new, or have gone meanwhile: then all of it is the member's. */
export function entrySinceOpened<Entry extends { updatedAt: string }>(
  opened: Entry | null | undefined,
  mine: Entry,
  now: Entry | undefined,
): Entry {
  if (!opened || !now) return mine;
  const { updatedAt } = mine;
  const changed = "This record changed. Reopen it before saving.";
  return changedSinceOpened({ ...opened, updatedAt }, mine, { ...now, updatedAt }, changed);
}

function areAtOdds(opened: unknown, mine: unknown, now: unknown): boolean {
  if (sameJson(opened, mine) || sameJson(opened, now) || sameJson(mine, now) || isLeftEmpty(opened, mine)) return false;
  if (isRecord(mine) && isRecord(now)) {
    return Object.keys(mine).some((name) => areAtOdds(recordOf(opened)[name], mine[name], now[name]));
  }
  return !(Array.isArray(mine) && Array.isArray(now));
}
