import { sameJson } from "../../kit/json";
import { type Fields, isRecord, recordOf, textOf } from "../../kit/read";
import { rebase } from "../../kit/rebase";

/** What a character says, and their picture. */
export interface Said {
  words: Fields;
  picture: string;
}

export interface Joined extends Said {
  /** Both have changed the same words: the draft's stand here. */
  collides: boolean;
}

/**
 * The draft's words with those that a story has written since the `base` of both. A story writes on with every turn and
 * keeps no versions: without this, each save would take its newer words away, or leave another copy in My Drafts.
 */
export function joined(mine: Said, theirs: Said, base: Partial<Said>): Joined {
  const result = rebase<Fields>(base, { ...mine }, { ...theirs });
  return {
    words: recordOf(result.words),
    picture: textOf(result.picture),
    collides: !sameJson(inOrder(result), inOrder(rebase<Fields>(base, { ...theirs }, { ...mine }))),
  };
}

/** A field that was emptied says as little as one that was never filled in. */
const isNothing = (value: unknown): boolean =>
  typeof value === "object" && value ? Object.values(value).every(isNothing) : (value ?? "") === "";

/** Both sides add to lists, in an order of their own. */
function inOrder(value: unknown): unknown {
  if (Array.isArray(value)) return value.map((each) => JSON.stringify(inOrder(each))).sort();
  if (!isRecord(value)) return value ?? "";
  const names = Object.keys(value).filter((name) => !isNothing(value[name]));
  return Object.fromEntries(names.sort().map((name) => [name, inOrder(value[name])]));
}
