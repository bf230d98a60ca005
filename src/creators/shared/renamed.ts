import { type Fields, textOf, textsOf } from "../../kit/read";

/** A new name for somebody of a story. What was told so far calls them as they were called then. */
export const renamed = ({ name: before, aliases }: Fields, name: string): Fields => ({
  name,
  aliases: [...new Set([...textsOf(aliases), textOf(before)])].filter((each) => each !== "" && each !== name),
});
