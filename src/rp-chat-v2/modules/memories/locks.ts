/** The fields that a member can protect one by one, with their names for use in a sentence. */
export const MEMORY_LOCKS: Readonly<Record<string, string>> = {
  title: "title",
  summary: "event / experience",
  whoRemembers: "who remembers this",
  perspectives: "individual perspectives",
  date: "date",
};
