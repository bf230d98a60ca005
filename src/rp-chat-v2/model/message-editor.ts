/*
 * Sends edits and deletions through the request queue, then reads the story to decide whether they
 * worked. Both go through `change`, which throws if the outcome is bad or can't be read. `edit`
 * notes that failure and returns false, while `deleteFrom` notes it and throws it on.
 */
import { deleteFromMessage, editMessage } from "../../service/playing";
import { latestTurnIds, StoryContinued } from "./attempts";
import { type LastAction, type MessageChange, retryStatus } from "./last-action";
import type { RequestTracker } from "./request-tracker";
import { holdsMessage } from "./turns";
import type { ConnectedRpModel } from "./types";

/**
 * Edits and deletes messages. After each request the story is read, since an answer can get lost: a change has only
 * failed if the story doesn't have it.
 */
export interface MessageEditor extends Pick<ConnectedRpModel, "editLatest" | "deleteFrom"> {
  /** Returns whether the message was changed, and never fails. */
  edit(messageId: string, content: string): Promise<boolean>;
  /** Reads the story, and returns false if it has the change already. Fails if the story has gone on elsewhere. */
  isStillNeeded(change: MessageChange): Promise<boolean>;
}

export function createMessageEditor(tracker: RequestTracker): MessageEditor {
  const { story, queue, backend } = tracker;

  async function change(work: () => Promise<void>, isDone: () => boolean): Promise<void> {
    // The failure is caught and wrapped in an object, so that the story is read in either case and
    // even a rejection with `undefined` counts as failed.
    const failed = await queue.write(work).then(
      () => null,
      (failure: unknown) => ({ failure }),
    );
    try {
      await tracker.refresh();
    } catch (unread) {
      // Without a read nobody knows whether the change arrived, so even an answered request ends
      // as a failure here. The request's own failure goes first.
      tracker.isStale = true;
      throw failed ? failed.failure : unread;
    }
    if (failed && !isDone()) throw failed.failure;
    tracker.clearFailure();
    story.emit();
  }

  function fail(failure: unknown, action: LastAction): void {
    tracker.fail(failure, action);
    story.emit();
  }

  // Looks only in the latest turn. For any other id this is undefined, so a failed edit of an
  // older message stays failed.
  const messageOf = (messageId: string): string | undefined =>
    story.latest?.prompt?.id === messageId
      ? story.latest.prompt.content
      : story.latest?.variants.find(({ id }) => id === messageId)?.content;

  async function edit(messageId: string, content: string): Promise<boolean> {
    // Taken before waiting, since another RP may be open by the time the queue runs the request.
    const rpId = story.id;
    try {
      await change(
        () => editMessage(backend, rpId, messageId, content),
        () => messageOf(messageId) === content,
      );
      return true;
    } catch (failure) {
      fail(failure, { does: "edit", messageId, content });
      return false;
    }
  }

  async function isStillNeeded(change: MessageChange): Promise<boolean> {
    await tracker.forceRefresh();
    const status = retryStatus(change, story.rp.turns);
    if (status === "past") throw new StoryContinued();
    if (status === "open") return true;
    // The story has the change already, so an earlier failure no longer holds.
    tracker.clearFailure();
    story.emit();
    return false;
  }

  return {
    edit,
    isStillNeeded,
    async editLatest(actor, content) {
      const turn = story.latest;
      const messageId = actor === "user" ? turn?.prompt?.id : turn?.displayedVariantId;
      if (messageId) return edit(messageId, content);
      tracker.error = "The latest message is unavailable.";
      story.emit();
      return false;
    },
    // The default for `latestSeen` is computed at the call, before the story is read again, so it
    // describes the turns that were there when the deletion was asked for.
    deleteFrom: (messageId, latestSeen = latestTurnIds(story.rp.turns)) =>
      tracker.holdMessagesDuring(async () => {
        const deletion: MessageChange = { does: "delete", messageId, latestSeen };
        // Outside the `try`: if this read fails or the story has gone on, the error reaches the
        // caller without being noted here as a failed deletion.
        const isNeeded = await isStillNeeded(deletion);
        const rpId = story.id;
        try {
          if (isNeeded) {
            await change(
              () => deleteFromMessage(backend, rpId, messageId),
              () => !holdsMessage(story.rp.turns, messageId),
            );
          }
          return true as const;
        } catch (failure) {
          fail(failure, deletion);
          throw failure;
        }
      }),
  };
}
