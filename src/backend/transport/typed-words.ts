import type { Store } from "../../kit/storage";

/**
 * Words that a member has typed into a story or conversation and not yet sent or submitted stay in their tab, also while the member is
 * signed out. They go as soon as somebody else is signed in there.
 */
export const TYPED_MESSAGE = "rerozora.draft.";
export const TYPED_FORMS = "rerozora.form-drafts.";
/** The request that took a message along, as long as it has no answer. */
export const TYPED_REQUEST = "rerozora.request.";
/** To another member: half-written, on their way, or not delivered. */
export const TYPED_TALK = "rerozora.talk.";

/** Whose words the tab holds. */
const TYPED_BY = "rerozora.typed-by";

const wordsIn = (tab: Store): string[] =>
  tab
    .keys()
    .filter((key) => [TYPED_MESSAGE, TYPED_FORMS, TYPED_REQUEST, TYPED_TALK].some((kind) => key.startsWith(kind)));

/** Keeps the words of this member, or forgets them when nothing is left. Answers whether the tab took them. */
export function keepTyped(tab: Store, member: string, key: string, text: string): boolean {
  const isKept = text ? tab.write(key, text) : tab.remove(key);
  if (wordsIn(tab).length > 0) tab.write(TYPED_BY, member);
  else tab.remove(TYPED_BY);
  return isKept;
}

export function forgetTypedByOthers(tab: Store, member: string): void {
  if (tab.read(TYPED_BY) === member) return;
  for (const key of [...wordsIn(tab), TYPED_BY]) tab.remove(key);
}
