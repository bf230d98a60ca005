import type { RpChatApp } from "../app/app-types";
import { beginSlowAction } from "../app/slow-action";
import { toast } from "../app/toast";

const copying = new WeakSet<RpChatApp>();

/** Copies the story up to a turn, or all of it, and opens the copy. A second press during that makes no second copy. */
export async function copyStory(app: RpChatApp, turn: number | null, doneText: string): Promise<void> {
  if (copying.has(app)) return;
  copying.add(app);
  const started = beginSlowAction(app);
  toast(app, "Creating your copy…");
  try {
    await app.model.clone(turn);
    started.finish(doneText);
  } finally {
    copying.delete(app);
  }
}
