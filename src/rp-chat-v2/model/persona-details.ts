import { sameJson } from "../../kit/json";
import { type Fields, recordOf, textOf, wordOf } from "../../kit/read";
import type { RpPersona } from "./story-data";

/**
 * An RP's row names only the id and name of the persona played in it. What else members write about their part in
 * this story is kept in its scene, with the id of the persona that it is about.
 */
const DETAILS = ["role", "shortDescription", "notes", "background"] as const;

export function detailsOf(stored: unknown, personaId: string): Partial<RpPersona> {
  const details = recordOf(stored);
  return wordOf(details.id) === personaId ? written(details) : {};
}

const written = (from: Fields): Partial<RpPersona> =>
  Object.fromEntries(DETAILS.flatMap((name) => (textOf(from[name]) ? [[name, textOf(from[name])]] : [])));

/** What is to be stored after a change of the persona, or null when the stored details may stay. */
export function changedDetails(base: RpPersona, mine: RpPersona): Fields | null {
  const before = base.id === mine.id ? written(base) : {};
  const now = written(mine);
  return sameJson(before, now) ? null : { id: mine.id, ...now };
}
