import { type Fields, looseTextOf, textOf, textsOf } from "../../kit/read";

/** Gives a character of a story a new name. The old one stays as an alias, since the story so far uses it. */
export const withNewName = ({ name: before, aliases }: Fields, name: string): Fields => ({
  name,
  aliases: [...new Set([...textsOf(aliases), textOf(before)])].filter((each) => each !== "" && each !== name),
});

export const NAME_TAKEN = "That character already exists; edit the existing identity instead.";

const withoutCase = (name: unknown): string => looseTextOf(name).trim().toLowerCase();

/** A story can't tell two people of the same name apart. */
export const isNameTaken = (cast: readonly Fields[], id: unknown, name: string): boolean =>
  cast.some((member) => member.id !== id && withoutCase(member.name) === withoutCase(name));

/**
 * The present title of a saved creation. My Drafts or another app may have renamed it without changing its draft. The
 * account trims titles, so a space at the end is no difference.
 */
export function currentTitle(drafted: unknown, { title, name }: Fields): string {
  const [before, now] = [textOf(drafted), textOf(title) || textOf(name)];
  return now.trim() === before.trim() ? before : now || before;
}
