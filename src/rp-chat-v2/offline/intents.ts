import { continueKey, deleteKey, pendingIn, type RecoveryJournal } from "./journal";
import type { PendingContinuation, PendingDeletion } from "./transport";

/** What was asked and has no answer yet: in the journal first, so that the next page knows of it as well. */
export class Intents {
  continuation: PendingContinuation | null = null;
  deletion: PendingDeletion | null = null;

  constructor(readonly journal: RecoveryJournal) {}

  get isWaiting(): boolean {
    return this.continuation !== null || this.deletion !== null;
  }

  /** Those that an earlier page has left. */
  takeUp(rpId: string): void {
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
   * They are done, and the device holds what came of them, or they were turned down. In another order a page that ends
   * in between loses or repeats a step (`storm.test.ts`).
   */
  settle(rpId: string): void {
    this.continuation = null;
    this.deletion = null;
    this.journal.remove(continueKey(rpId));
    this.journal.remove(deleteKey(rpId));
  }
}
