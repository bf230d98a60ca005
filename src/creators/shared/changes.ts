import { ownValue, withValueAt } from "../../kit/field-paths";
import { sameJson } from "../../kit/json";
import { type Fields, isRecord, recordOf } from "../../kit/read";

/**
 * What a member has changed in a record: the new value for each place, such as `profile.identity.age`. Forms report
 * only changes, and drafts take only changes.
 */
export type Changes = ReadonlyMap<string, unknown>;

/** The record with these changes. Missing groups are created. Each value is replaced as a whole. */
export const withChanges = (record: Fields, changes: Changes): Fields =>
  [...changes].reduce((changed, [place, value]) => withValueAt(changed, place, value), record);

/** The values of the newer record that differ from the older one. */
export const changesBetween = (older: Fields, newer: Fields, place = ""): Changes =>
  new Map(
    Object.entries(newer).flatMap(([name, value]): [string, unknown][] => {
      const before = ownValue(older, name);
      if (isRecord(value)) return [...changesBetween(recordOf(before), value, `${place}${name}.`)];
      return sameJson(value, before) ? [] : [[place + name, value]];
    }),
  );
