/**
 * Words on their way stay in the draft until the story holds them; what is typed meanwhile stands after them. So
 * neither is lost when the reply fails or the tab closes.
 */
const SEAM = "\n\n";

export const draftOf = (sent: string, typed: string): string => (typed === "" ? sent : sent + SEAM + typed);

/** The draft without the words that were sent. A draft that has been changed since is left as it is. */
export function typedSince(draft: string, sent: string): string {
  if (draft.trim() === sent.trim()) return "";
  return draft.startsWith(sent + SEAM) ? draft.slice(sent.length + SEAM.length) : draft;
}
