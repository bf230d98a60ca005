import { valueAt } from "../../kit/places";
import { type Fields, isRecord } from "../../kit/read";
import { changesBetween } from "./changes";

export const isFilled = (value: unknown): boolean =>
  isRecord(value) ? Object.values(value).some(isFilled) : String(value ?? "").trim() !== "";

/**
 * Whether another copy says everything that the draft says. `notes` names the draft's fields that aren't the member's
 * words.
 */
export const hasSameWords = (draft: Fields, copy: Fields, notes: readonly string[]): boolean =>
  [...changesBetween(copy, draft)].every(
    ([path, value]) => notes.includes(path.split(".")[0] ?? "") || (!isFilled(value) && !isFilled(valueAt(copy, path))),
  );
