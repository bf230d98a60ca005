import { type Fields, textOf, textsOf, wordOf } from "../../kit/read";

/** A new name for somebody of a story. What was told so far calls them as they were called then. */
export const renamed = ({ name: before, aliases }: Fields, name: string): Fields => ({
  name,
  aliases: [...new Set([...textsOf(aliases), textOf(before)])].filter((each) => each !== "" && each !== name),
});

export const NAME_TAKEN = "That character already exists; edit the existing identity instead.";

const spoken = (name: unknown): string => wordOf(name).trim().toLowerCase();

/** Two people of one name would be one and the same to the story. */
export const isNameTaken = (cast: readonly Fields[], id: unknown, name: string): boolean =>
  cast.some((member) => member.id !== id && spoken(member.name) === spoken(name));

/**
 * What a saved creation is called: My Drafts, or another app, may have renamed it beside its draft. The account may
 * take off the space that a phone's keyboard puts behind a name.
 */
export function titleNow(drafted: unknown, { title, name }: Fields): string {
  const [before, now] = [textOf(drafted), textOf(title) || textOf(name)];
  return now.trim() === before.trim() ? before : now || before;
}
