import { mergeRecords } from "../../kit/merge";
import { type Fields, isRecord } from "../../kit/read";

/**
 * Facts that the two methods keep in different places. A change made in one method is carried to the other, or the
 * older value would win later.
 */
const TWINS: readonly { simple: string; advanced: readonly (readonly string[])[] }[] = [
  { simple: "age", advanced: [["age_text"], ["profile", "identity", "age"]] },
  { simple: "backstory", advanced: [["profile", "life_history", "background"]] },
  { simple: "personalityTraits", advanced: [["profile", "personality_profile", "traits"]] },
];

/** What was entered, together with its twins. An advanced field that was never filled in stays away. */
export function carryToTwins(data: Fields, entered: Fields): Fields {
  let all = entered;
  for (const { simple, advanced } of TWINS) {
    if (Object.hasOwn(entered, simple)) {
      const older = advanced.filter(
        (path) => valueAt(data, path) !== undefined && valueAt(entered, path) === undefined,
      );
      for (const path of older) all = mergeRecords(all, placed(path, entered[simple]));
    } else {
      const value = advanced.map((path) => valueAt(entered, path)).find((each) => each !== undefined);
      if (value !== undefined) all = mergeRecords(all, { [simple]: value });
    }
  }
  return all;
}

const valueAt = (fields: Fields, path: readonly string[]): unknown =>
  path.reduce<unknown>((value, name) => (isRecord(value) ? value[name] : undefined), fields);

const placed = (path: readonly string[], value: unknown): Fields =>
  path.reduceRight<unknown>((inner, name) => ({ [name]: inner }), value) as Fields;
