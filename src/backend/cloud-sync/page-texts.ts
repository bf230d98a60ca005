import { type Fields, isRecord, recordOf, textOf, textsOf } from "../../kit/read";
import { fingerprint } from "./fingerprint";

/**
 * Texts that members change on a persona's page, without saving the persona. `pageTexts` has the time of each text and
 * the versions that it has replaced, so that other devices don't bring these back.
 */
export const PAGE_TEXTS = ["notes", "preferences"] as const;
type PageText = (typeof PAGE_TEXTS)[number];

const storedVersion = (persona: Fields, name: PageText): Fields => recordOf(recordOf(persona.pageTexts)[name]);

/** Identifies a version by its time and content, since older versions of the app change the content but not the time. */
const idOf = (persona: Fields, name: PageText): string =>
  `${textOf(storedVersion(persona, name).at)} ${fingerprint(textOf(persona[name]))}`;

/** Returns `pageTexts` after a change. Only the last 10 versions are listed. */
export function updatePageTexts(before: Fields, now: Fields, at: string): Fields {
  const changed = PAGE_TEXTS.filter((name) => textOf(before[name]) !== textOf(now[name]));
  const versions = changed.map((name) => {
    const over = [...textsOf(storedVersion(before, name).over), idOf(before, name)].slice(-10);
    return [name, { at, over }];
  });
  return { ...recordOf(before.pageTexts), ...Object.fromEntries(versions) };
}

/** Whether this persona's text has replaced the other one's. */
export const hasReplaced = (persona: Fields, other: Fields, name: PageText): boolean =>
  textsOf(storedVersion(persona, name).over).includes(idOf(other, name));

/** Returns the persona with the other one's text. */
export function withTextOf(persona: Fields, other: Fields, name: PageText): Fields {
  const { pageTexts = other.pageTexts && {} } = persona;
  return {
    ...persona,
    [name]: other[name],
    ...(isRecord(pageTexts) && { pageTexts: { ...pageTexts, [name]: storedVersion(other, name) } }),
    ...(name === "notes" && { hasOwnNotes: other.hasOwnNotes }),
  };
}
