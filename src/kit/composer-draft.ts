/**
 * A sent message stays in the draft until the story has saved it, and words typed in the meantime follow it. So neither
 * is lost if the reply fails or the tab closes.
 */
const SEAM = "\n\n";

export const joinTexts = (sent: string, typed: string): string => (typed === "" ? sent : sent + SEAM + typed);

/** Whether the draft still holds the sent words, unchanged. */
export const holdsSent = (draft: string, sent: string): boolean =>
  draft.trim() === sent.trim() || draft.startsWith(sent + SEAM);

/** The draft without the text that was sent. If the member has changed that since, the whole draft stays. */
export function typedSince(draft: string, sent: string): string {
  if (draft.trim() === sent.trim()) return "";
  if (draft.startsWith(sent + SEAM)) return draft.slice(sent.length + SEAM.length);
  const added = draft.startsWith(sent) ? draft.slice(sent.length) : "";
  // A letter right after the sent words changes the last of them. A full stop by itself isn't worth keeping.
  if (!/^[^\p{L}\p{M}\p{N}]/u.test(added)) return draft;
  return /[^\p{P}\s]/u.test(added) ? added.trimStart() : "";
}

/** Joins the drafts that several pages have left, without repeating any. */
export const joinDrafts = (drafts: readonly string[]): string =>
  drafts.reduce((all, draft) => {
    if (all === "") return draft;
    return (SEAM + all + SEAM).includes(SEAM + draft + SEAM) ? all : joinTexts(all, draft);
  }, "");
