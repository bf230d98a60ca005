import { sameJson } from "../../kit/json";
import { ownValue, withValueAt } from "../../kit/places";
import { type Fields, isRecord, recordOf } from "../../kit/read";

/**
 * What a member has changed in a record: by place (`profile.identity.age`) the new value. Nothing else leaves a form,
 * and a draft takes nothing else.
 */
export type Changes = ReadonlyMap<string, unknown>;

/** The record with these changes. Groups that it didn't have begin with them; a value is replaced whole. */
export const withChanges = (record: Fields, changes: Changes): Fields =>
  [...changes].reduce((changed, [place, value]) => withValueAt(changed, place, value), record);

/** What the newer record says otherwise than the older one. */
export const changesBetween = (older: Fields, newer: Fields, place = ""): Changes =>
  new Map(
    Object.entries(newer).flatMap(([name, value]): [string, unknown][] => {
      const before = ownValue(older, name);
      if (isRecord(value)) return [...changesBetween(recordOf(before), value, `${place}${name}.`)];
      return sameJson(value, before) ? [] : [[place + name, value]];
    }),
  );
