import type { ModuleDialog } from "./module-dialog";
import type { ModuleFrame } from "./module-frame";
import type { Reason } from "./reasons";

/** What a dialog asks, without what becomes of the answer. */
export type Question = Omit<ModuleDialog, "submit">;

/**
 * Asks, and does this work on the answer: the dialog closes with the sentence that the work comes to. A failure is told there,
 * in the words that `reason` finds.
 */
export function askFor(
  frame: ModuleFrame,
  question: Question,
  work: (...written: Parameters<NonNullable<ModuleDialog["submit"]>>) => Promise<string>,
  reason: Reason,
): void {
  const dialog: ModuleDialog = {
    ...question,
    submit: (...written) => frame.settle(dialog, () => work(...written), reason),
  };
  frame.open(dialog);
}
