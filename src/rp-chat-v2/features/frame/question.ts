import type { ModuleDialog } from "./module-dialog";
import type { ModuleFrame } from "./module-frame";
import type { Reason } from "./reasons";
import type { Seen, Typed } from "./typed";

/** What a dialog asks, without what becomes of the answer. */
export interface Question extends Omit<ModuleDialog, "submit"> {
  /** What the answer lacks, and the field that it belongs into. */
  missing?(typed: Typed, values: Typed): { said: string; field: string } | null | undefined;
}

/**
 * Asks, and does this work on the answer: the dialog closes with the sentence that the work comes to. A failure is told
 * there, in the words that `reason` finds.
 */
export function askFor(
  frame: ModuleFrame,
  question: Question,
  work: (typed: Typed, values: Typed, seen: Seen | null) => Promise<string>,
  reason: Reason,
): void {
  const dialog: ModuleDialog = {
    ...question,
    async submit(typed, values, seen) {
      const missing = question.missing?.(typed, values);
      if (missing) frame.fault(dialog, missing.said, missing.field);
      else await frame.settle(dialog, () => work(typed, values, seen), reason);
    },
  };
  frame.open(dialog);
}
