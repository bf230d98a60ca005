import { normalizeError } from "../contracts";

/**
 * Returns a function that posts a text only once, for a service that can't recognise a repeated call. If an answer is
 * lost, it checks whether the text has arrived. If the connection is too bad for that, it checks before the next
 * attempt.
 *
 * `findSame` returns the ids of the member's own entries with the same text. `shown` are the ids that were already on
 * the screen, so that an older entry doesn't count as the new one. It is null if none have been loaded.
 */
export function createSendOnce(findSame: (text: string) => Promise<readonly string[]>) {
  let unconfirmed: { text: string; before: ReadonlySet<string> } | null = null;

  return async (text: string, shown: Iterable<string> | null, send: () => Promise<unknown>): Promise<void> => {
    const isAgain = unconfirmed?.text === text;
    const before = unconfirmed && isAgain ? unconfirmed.before : new Set(shown ?? (await findSame(text)));
    const hasArrived = async () => (await findSame(text)).some((id) => !before.has(id));
    if (!isAgain || !(await hasArrived())) {
      unconfirmed = { text, before };
      try {
        await send();
      } catch (failure) {
        const isUnanswered = ["NETWORK", "OFFLINE"].includes(normalizeError(failure).code);
        if (!isUnanswered) unconfirmed = null;
        if (!isUnanswered || !(await hasArrived().catch(() => false))) throw failure;
      }
    }
    unconfirmed = null;
  };
}
