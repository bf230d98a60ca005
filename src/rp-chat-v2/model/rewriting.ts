import { deleteFromMessage, editMessage } from "../../service/playing";
import type { TurnDesk } from "./reply-state";
import { holdsMessage } from "./turns";

/** Edits and deletions of messages. Each fails with the sentence to show, and only when the story doesn't hold it. */
export interface Rewriting {
  edit(messageId: string, content: string): Promise<void>;
  deleteFrom(messageId: string): Promise<void>;
}

export function rewritingOver(desk: TurnDesk): Rewriting {
  const { story, queue, backend } = desk;

  async function change(work: () => Promise<void>, isDone: () => boolean): Promise<void> {
    const failed = await queue.write(work).then(
      () => null,
      (failure: unknown) => ({ failure }),
    );
    try {
      await desk.refresh();
    } catch (unread) {
      desk.behind = true;
      throw failed ? failed.failure : unread;
    }
    if (failed && !isDone()) throw failed.failure;
    desk.succeed();
    story.emit();
  }

  const messageOf = (messageId: string): string | undefined =>
    story.latest?.prompt?.id === messageId
      ? story.latest.prompt.content
      : story.latest?.variants.find(({ id }) => id === messageId)?.content;

  return {
    async edit(messageId, content) {
      const rpId = story.id;
      await change(
        () => editMessage(backend, rpId, messageId, content),
        () => messageOf(messageId) === content,
      );
    },
    async deleteFrom(messageId) {
      const rpId = story.id;
      await change(
        () => deleteFromMessage(backend, rpId, messageId),
        () => !holdsMessage(story.rp.turns, messageId),
      );
    },
  };
}
