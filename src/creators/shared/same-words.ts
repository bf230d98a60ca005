import { valueAt } from "../../kit/field-paths";
import { type Fields, isRecord } from "../../kit/read";
import { changesBetween } from "./changes";

export const isFilled = (value: unknown): boolean =>
  isRecord(value) ? Object.values(value).some(isFilled) : String(value ?? "").trim() !== "";

/** Whether two drafts differ only in empty fields and in these `notes`, which the member hasn't written. */
export const hasSameWords = (one: Fields, other: Fields, notes: readonly string[]): boolean =>
  hasAllWords(one, other, notes) && hasAllWords(other, one, notes);

const hasAllWords = (whole: Fields, part: Fields, notes: readonly string[]): boolean =>
  [...changesBetween(whole, part)].every(
    ([path, value]) =>
      notes.includes(path.split(".")[0] ?? "") || (!isFilled(value) && !isFilled(valueAt(whole, path))),
  );
