import { wasRefused } from "../../account/refused";
import { copyUpTo } from "../../service/playing";
import type { RequestTracker } from "./request-tracker";

function throwUnconfirmed(failure: unknown): never {
  if (wasRefused(failure)) throw failure;
  throw new Error("The copy may have been created anyway. Check My RPs before you make another.", {
    cause: failure,
  });
}

/** Copies the RP up to a turn, the latest by default, and opens the copy. */
export function createStoryCopier(tracker: RequestTracker): (turnIndex?: number | null) => Promise<void> {
  const { story, queue, backend } = tracker;
  /** A copy that was made but couldn't be opened. The next try opens it instead of making another one. */
  let unopened: { of: string; id: string } | null = null;

  return async (turnIndex) => {
    const turn = typeof turnIndex === "number" ? story.rp.turns[turnIndex] : story.latest;
    const messageId = turn?.committedVariantId ?? turn?.displayedVariantId ?? turn?.prompt?.id;
    if (!messageId) throw new Error("Choose a saved story message.");
    await queue.waitForWrites();
    const of = `${messageId} ${story.rp.revision}`;
    if (unopened?.of !== of)
      unopened = { of, id: await copyUpTo(backend, story.id, messageId).catch(throwUnconfirmed) };
    await tracker.open(unopened.id);
    unopened = null;
  };
}
