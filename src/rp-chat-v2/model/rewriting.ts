/*
 * Sends edits and deletions through the queue, then lets the story as read afterwards decide
 * whether they worked. Both share `change`, which throws if the change isn't confirmed. `edit`
 * turns that into false, while a deletion records the failure and throws it on to its caller.
 */
import { deleteFromMessage, editMessage } from "../../service/playing";
import { HasGoneOn, seenIn } from "./attempts";
import { type LastAction, type StoryChange, standingOf } from "./last-action";
import type { TurnDesk } from "./turn-desk";
import { holdsMessage } from "./turns";
import type { ConnectedRpModel } from "./types";

/**
 * Edits and deletes messages. After each request the story is read, since an answer can get lost: a change has only
 * failed if the story doesn't have it.
 */
export interface Rewriting extends Pick<ConnectedRpModel, "editLatest" | "deleteFrom"> {
  /** Returns whether the message was changed, and never fails. */
  edit(messageId: string, content: string): Promise<boolean>;
  /** Reads the story, and returns false if it has the change already. Fails if the story has gone on elsewhere. */
  isLeftToDo(change: StoryChange): Promise<boolean>;
}

export function rewritingOver(desk: TurnDesk): Rewriting {
  const { story, queue, backend } = desk;

  async function change(work: () => Promise<void>, isDone: () => boolean): Promise<void> {
    // A rejection becomes a value here, so the story is read either way. The wrapping object keeps
    // even an empty rejection reason distinct from success.
    const failed = await queue.write(work).then(
      () => null,
      (failure: unknown) => ({ failure }),
    );
    try {
      await desk.refresh();
    } catch (unread) {
      // Without a reading the outcome stays unknown. If both requests failed, the write's failure
      // is the one reported.
      desk.behind = true;
      throw failed ? failed.failure : unread;
    }
    // For example, if the answer to an edit got lost but the story has the new text, `isDone`
    // returns true and the edit counts as successful.
    if (failed && !isDone()) throw failed.failure;
    desk.succeed();
    story.emit();
  }

  function fail(failure: unknown, action: LastAction): void {
    desk.fail(failure, action);
    story.emit();
  }

  // Looks only in the latest turn. For an older message it returns undefined, so a failed edit of
  // that one stays failed.
  const messageOf = (messageId: string): string | undefined =>
    story.latest?.prompt?.id === messageId
      ? story.latest.prompt.content
      : story.latest?.variants.find(({ id }) => id === messageId)?.content;

  async function edit(messageId: string, content: string): Promise<boolean> {
    // Fixed before the write is queued, so opening another RP in the meantime can't redirect the
    // edit.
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

  async function isLeftToDo(change: StoryChange): Promise<boolean> {
    await desk.catchUp();
    // Has to follow `catchUp`, since the standing is judged by the turns held here.
    const standing = standingOf(change, story.rp.turns);
    if (standing === "past") throw new HasGoneOn();
    if (standing === "open") return true;
    desk.succeed();
    story.emit();
    return false;
  }

  return {
    edit,
    isLeftToDo,
    async editLatest(actor, content) {
      const turn = story.latest;
      const messageId = actor === "user" ? turn?.prompt?.id : turn?.displayedVariantId;
      if (messageId) return edit(messageId, content);
      desk.error = "The latest message is unavailable.";
      story.emit();
      return false;
    },
    // The default for `counted` is taken at the call, before any waiting, so it describes the
    // turns as they were when the deletion was requested.
    deleteFrom: (messageId, counted = seenIn(story.rp.turns)) =>
      desk.cut(async () => {
        const deletion: StoryChange = { does: "delete", messageId, counted };
        // Outside the `try`, so a story that has gone on is thrown to the caller without being
        // recorded as a failed deletion.
        const isLeft = await isLeftToDo(deletion);
        const rpId = story.id;
        try {
          if (isLeft) {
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
