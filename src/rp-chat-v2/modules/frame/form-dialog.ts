import type { FieldValues, SeenValues } from "./field-values";
import type { ModuleDialog } from "./module-dialog";
import type { ModuleFrame } from "./module-frame";
import type { Reason } from "./reasons";

/** A dialog that asks for something. What happens with the answer is up to `openFormDialog`. */
export interface FormDialog extends Omit<ModuleDialog, "submit"> {
  /** Says what is missing in the answer, and in which field. */
  missing?(typed: FieldValues, values: FieldValues): { message: string; field: string } | null | undefined;
}

/**
 * Opens a question and runs `work` with the answer. Then the dialog closes, and the sentence that `work` returns is
 * shown as a notice. A failure is shown in the dialog, in the words of `reason`.
 */
export function openFormDialog(
  frame: ModuleFrame,
  question: FormDialog,
  work: (typed: FieldValues, values: FieldValues, seen: SeenValues | null) => Promise<string>,
  reason: Reason,
): void {
  const dialog: ModuleDialog = {
    ...question,
    async submit(typed, values, seen) {
      const missing = question.missing?.(typed, values);
      if (missing) frame.fault(dialog, missing.message, missing.field);
      else await frame.runFromDialog(dialog, () => work(typed, values, seen), reason);
    },
  };
  frame.open(dialog);
}
