import { continueKey, deleteKey, pendingIn, type RecoveryJournal } from "./journal";
import type { PendingContinuation, PendingDeletion } from "./transport";

/**
 * The steps that have no answer yet. Each is written to the journal before it is sent, so that the next page can repeat
 * it.
 */
export class PendingSteps {
  continuation: PendingContinuation | null = null;
  deletion: PendingDeletion | null = null;

  constructor(readonly journal: RecoveryJournal) {}

  get isWaiting(): boolean {
    return this.continuation !== null || this.deletion !== null;
  }

  /** Takes over the steps that an earlier page has left. */
  takeOver(rpId: string): void {
    const { continuation, deletion } = pendingIn(this.journal, rpId);
    Object.assign(this, { continuation, deletion });
  }

  toContinue(intent: PendingContinuation): PendingContinuation {
    this.journal.put(continueKey(intent.rpId), intent);
    this.continuation = intent;
    return intent;
  }

  toDelete(intent: PendingDeletion): PendingDeletion {
    this.journal.put(deleteKey(intent.rpId), intent);
    this.deletion = intent;
    return intent;
  }

  /**
   * Forgets the steps. Call this only after they were refused, or after their result was saved on the device: otherwise
   * a page that ends in between would lose or repeat a step (`random-runs.test.ts`).
   */
  settle(rpId: string): void {
    this.continuation = null;
    this.deletion = null;
    this.journal.remove(continueKey(rpId));
    this.journal.remove(deleteKey(rpId));
  }
}
