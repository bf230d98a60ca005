/**
 * Words on their way stay in the draft until the story holds them; what is typed meanwhile stands after them. So
 * neither is lost when the reply fails or the tab closes.
 */
const SEAM = "\n\n";

export const draftOf = (sent: string, typed: string): string => (typed === "" ? sent : sent + SEAM + typed);

/** Whether the words that were sent still stand in the draft as they were. */
export const holdsSent = (draft: string, sent: string): boolean =>
  draft.trim() === sent.trim() || draft.startsWith(sent + SEAM);

/** The draft without the words that were sent. One in which they were changed since is left as it is. */
export function typedSince(draft: string, sent: string): string {
  if (draft.trim() === sent.trim()) return "";
  if (draft.startsWith(sent + SEAM)) return draft.slice(sent.length + SEAM.length);
  const added = draft.startsWith(sent) ? draft.slice(sent.length) : "";
  // A letter that follows at once makes another word of the last one; a full stop alone adds nothing.
  if (!/^[^\p{L}\p{M}\p{N}]/u.test(added)) return draft;
  return /[^\p{P}\s]/u.test(added) ? added.trimStart() : "";
}

/** What several pages left of a draft, none of it twice. */
export const joinedDrafts = (drafts: readonly string[]): string =>
  drafts.reduce((all, draft) => {
    if (all === "") return draft;
    return (SEAM + all + SEAM).includes(SEAM + draft + SEAM) ? all : draftOf(all, draft);
  }, "");
