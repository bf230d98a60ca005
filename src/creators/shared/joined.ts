import { sameJson } from "../../kit/json";
import { type Fields, isRecord, recordOf, textOf } from "../../kit/read";
import { rebase } from "../../kit/rebase";

/** A character's text and picture. */
export interface CharacterVersion {
  content: Fields;
  picture: string;
}

export interface MergedVersion extends CharacterVersion {
  /** Whether both have changed the same text. The draft's is used then. */
  hasConflict: boolean;
}

/**
 * Merges a draft with the changes that a story has made to the character since `base`. A story changes its characters
 * with every turn and has no versions. Without merging, each save would undo these changes or add a copy to My Drafts.
 */
export function mergeVersions(
  mine: CharacterVersion,
  theirs: CharacterVersion,
  base: Partial<CharacterVersion>,
): MergedVersion {
  const result = rebase<Fields>(base, { ...mine }, { ...theirs });
  return {
    content: recordOf(result.content),
    picture: textOf(result.picture),
    hasConflict: !sameJson(inOrder(result), inOrder(rebase<Fields>(base, { ...theirs }, { ...mine }))),
  };
}

/** An emptied field counts as one that was never filled in. */
const isNothing = (value: unknown): boolean =>
  typeof value === "object" && value ? Object.values(value).every(isNothing) : (value ?? "") === "";

/** Sorts lists and fields, since the two sides may add the same entries in a different order. */
function inOrder(value: unknown): unknown {
  if (Array.isArray(value)) return value.map((each) => JSON.stringify(inOrder(each))).sort();
  if (!isRecord(value)) return value ?? "";
  const names = Object.keys(value).filter((name) => !isNothing(value[name]));
  return Object.fromEntries(names.sort().map((name) => [name, inOrder(value[name])]));
}
