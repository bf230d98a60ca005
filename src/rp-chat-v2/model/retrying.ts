/*
 * Maps the recorded last action to the call that repeats it. Replies go through `run` and
 * deletions to the message editor, while edits and choices run inside `holdMessagesDuring`, so
 * messages sent meanwhile wait for them.
 */
import { StoryContinued } from "./attempts";
import type { Choosing } from "./choosing";
import type { MessageEditor } from "./message-editor";
import type { RequestTracker } from "./request-tracker";
import type { ConnectedRpModel } from "./types";

interface RetryParts extends Pick<ConnectedRpModel, "run" | "freshReplyKind"> {
  tracker: RequestTracker;
  choosing: Choosing;
  messageEditor: MessageEditor;
}

/**
 * Repeats what failed last. An edit, a deletion or a choice is only repeated if the story doesn't have it yet, and
 * hasn't gone on elsewhere.
 */
export function createRetry({ tracker, choosing, messageEditor, run, freshReplyKind }: RetryParts) {
  return async (): Promise<boolean> => {
    const { lastAction } = tracker;
    if (!lastAction) return run(freshReplyKind());
    if (lastAction.does === "reply") {
      const { kind, content } = lastAction;
      // What a failed `regenerate` should become is decided again from the story as it is now.
      return run(kind === "regenerate" ? freshReplyKind() : kind, content);
    }
    try {
      // The `await` keeps a rejection inside this `try`. Without it, the `catch` below would be
      // skipped.
      if (lastAction.does === "delete")
        return await messageEditor.deleteFrom(lastAction.messageId, lastAction.latestSeen);
      return await tracker.holdMessagesDuring(async () => {
        if (!(await messageEditor.isStillNeeded(lastAction))) return true;
        if (lastAction.does === "edit") return messageEditor.edit(lastAction.messageId, lastAction.content);
        await choosing.choose(lastAction.id);
        // Success is read from `tracker.error`, not from what `choose` returns.
        return !tracker.error;
      });
    } catch (failure) {
      // Once the story has gone on, there is nothing left to repeat, so the failure is cleared and
      // the caller gets the exception. Other failures are recorded with the same action, so it can
      // be tried again.
      const isPast = failure instanceof StoryContinued;
      if (isPast) tracker.clearFailure();
      else tracker.fail(failure, lastAction);
      tracker.story.emit();
      if (isPast) throw failure;
      return false;
    }
  };
}
