import { type Fields, isRecord, recordOf, textOf, textsOf } from "../../kit/read";
import { fingerprint } from "./fingerprint";

/**
 * What a persona's page changes without saving it to the account. The persona notes under `pageTexts` when each was
 * written and which versions it took the place of: no other device brings back what was deleted or written anew.
 */
export const PAGE_TEXTS = ["notes", "preferences"] as const;
type PageText = (typeof PAGE_TEXTS)[number];

const noted = (persona: Fields, name: PageText): Fields => recordOf(recordOf(persona.pageTexts)[name]);

/** With its words, since older versions of the app change these and leave the time. */
const versionOf = (persona: Fields, name: PageText): string =>
  `${textOf(noted(persona, name).at)} ${fingerprint(textOf(persona[name]))}`;

/** What is noted of them once the persona says this. The last few versions are enough. */
export function pageTexts(before: Fields, now: Fields, at: string): Fields {
  const changed = PAGE_TEXTS.filter((name) => textOf(before[name]) !== textOf(now[name]));
  const versions = changed.map((name) => {
    const over = [...textsOf(noted(before, name).over), versionOf(before, name)].slice(-10);
    return [name, { at, over }];
  });
  return { ...recordOf(before.pageTexts), ...Object.fromEntries(versions) };
}

/** Whether this persona's text has taken the place of the other one's. */
export const isOver = (persona: Fields, other: Fields, name: PageText): boolean =>
  textsOf(noted(persona, name).over).includes(versionOf(other, name));

/** The persona with the other one's text. */
export function withTextOf(persona: Fields, other: Fields, name: PageText): Fields {
  const { pageTexts = other.pageTexts && {} } = persona;
  return {
    ...persona,
    [name]: other[name],
    ...(isRecord(pageTexts) && { pageTexts: { ...pageTexts, [name]: noted(other, name) } }),
    ...(name === "notes" && { hasOwnNotes: other.hasOwnNotes }),
  };
}
