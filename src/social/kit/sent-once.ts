import { normalizeError } from "../contracts";

/**
 * Without an answer the words may have arrived all the same: whoever finds them there doesn't have to send them again.
 * Where the line is too bad to look, that is done before they are sent a second time.
 *
 * `sameWords` asks the service for the member's own rows that say these words. `shown` are the ids that stood there
 * before: null where none have come yet, since the member may have said the same long ago.
 */
export function sendingOnce(sameWords: (words: string) => Promise<readonly string[]>) {
  let unheard: { words: string; before: ReadonlySet<string> } | null = null;

  return async (words: string, shown: Iterable<string> | null, send: () => Promise<unknown>): Promise<void> => {
    const isAgain = unheard?.words === words;
    const before = unheard && isAgain ? unheard.before : new Set(shown ?? (await sameWords(words)));
    const hasArrived = async () => (await sameWords(words)).some((id) => !before.has(id));
    if (!isAgain || !(await hasArrived())) {
      unheard = { words, before };
      try {
        await send();
      } catch (failure) {
        const isUnanswered = ["NETWORK", "OFFLINE"].includes(normalizeError(failure).code);
        if (!isUnanswered) unheard = null;
        if (!isUnanswered || !(await hasArrived().catch(() => false))) throw failure;
      }
    }
    unheard = null;
  };
}
