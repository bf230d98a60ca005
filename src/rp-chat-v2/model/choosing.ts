import { reasonOf } from "../../kit/reason";
import { chooseReply } from "../../service/playing";
import type { RequestTracker } from "./request-tracker";

/**
 * Chooses between the saved replies of the latest turn. The chosen reply shows at once, before the service has
 * confirmed the choice. Of several quick choices only the newest counts. If it fails, the service's selected reply
 * shows again.
 */
export class Choosing {
  readonly #tracker: RequestTracker;
  #newest = 0;
  #pending: Promise<string | null> | null = null;

  constructor(tracker: RequestTracker) {
    this.#tracker = tracker;
  }

  /** Waits for a choice that is being sent. Returns why it failed, or null if the shown reply is the selected one. */
  async refusal(): Promise<string | null> {
    return this.#pending;
  }

  async choose(id: string): Promise<void> {
    const { story, active } = this.#tracker;
    if (active) return;
    if (!story.latest?.variants.some((variant) => variant.id === id)) {
      throw new Error("The saved response is unavailable.");
    }
    story.display(id);
    const sent = this.#send(id);
    this.#pending = sent;
    story.emit();
    await sent;
    if (this.#pending === sent) this.#pending = null;
  }

  async #send(id: string): Promise<string | null> {
    const tracker = this.#tracker;
    const { story, queue, backend } = tracker;
    const rpId = story.id;
    this.#newest += 1;
    const mine = this.#newest;
    const isNewest = () => mine === this.#newest && rpId === story.id;
    try {
      await queue.write(async () => {
        if (!isNewest()) return;
        await chooseReply(backend, rpId, id);
        tracker.selectedReplyId = id;
      });
      if (isNewest()) this.#confirmChoice();
      return null;
    } catch (failure) {
      if (!isNewest()) return null;
      await tracker.tryRefresh();
      if (!isNewest()) return null;
      if (tracker.selectedReplyId === id) {
        this.#confirmChoice();
        return null;
      }
      story.display(tracker.selectedReplyId);
      tracker.fail(failure, { does: "choose", id });
      story.emit();
      return reasonOf(failure, "The saved response could not be chosen.");
    }
  }

  #confirmChoice(): void {
    const tracker = this.#tracker;
    tracker.findReply();
    if (!tracker.error) return;
    tracker.clearFailure();
    tracker.story.emit();
  }
}
