import { HasGoneOn } from "./attempts";
import type { Choosing } from "./choosing";
import type { Rewriting } from "./rewriting";
import type { TurnDesk } from "./turn-desk";
import type { ConnectedRpModel } from "./types";

interface RetryPartners extends Pick<ConnectedRpModel, "run" | "freshReplyKind"> {
  desk: TurnDesk;
  choosing: Choosing;
  rewriting: Rewriting;
}

/**
 * Repeats what failed last. An edit, a deletion or a choice is only repeated if the story doesn't have it yet, and
 * hasn't gone on elsewhere.
 */
export function retryingOver({ desk, choosing, rewriting, run, freshReplyKind }: RetryPartners) {
  return async (): Promise<boolean> => {
    const { lastAction } = desk;
    if (!lastAction) return run(freshReplyKind());
    if (lastAction.does === "reply") {
      const { kind, content } = lastAction;
      return run(kind === "regenerate" ? freshReplyKind() : kind, content);
    }
    try {
      if (lastAction.does === "delete") return await rewriting.deleteFrom(lastAction.messageId, lastAction.counted);
      return await desk.cut(async () => {
        if (!(await rewriting.isLeftToDo(lastAction))) return true;
        if (lastAction.does === "edit") return rewriting.edit(lastAction.messageId, lastAction.content);
        await choosing.choose(lastAction.id);
        return !desk.error;
      });
    } catch (failure) {
      const isPast = failure instanceof HasGoneOn;
      if (isPast) desk.succeed();
      else desk.fail(failure, lastAction);
      desk.story.emit();
      if (isPast) throw failure;
      return false;
    }
  };
}
