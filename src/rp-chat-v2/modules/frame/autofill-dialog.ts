import { type Fields, recordOf, textOf } from "../../../kit/read";
import type { FormDialog } from "./form-dialog";
import type { ModuleFrame } from "./module-frame";
import type { Reason } from "./reasons";

interface FillRequest {
  /** Sends the request to the host. Without it, the module shows `notSent`. */
  send: (() => unknown) | undefined;
  /** Shown if the answer has no message of its own. */
  sent: string;
  notSent?: string;
  reason: Reason;
  /** Called with the host's answer. */
  onAnswer?: (answer: Fields) => void;
}

const STARTED = "Autofill has started. You can keep playing in the meantime.";

/** Asks before the story fills a list. That can take minutes, so the dialog closes and the module stays usable. */
export const openAutofillDialog = (frame: ModuleFrame, question: FormDialog, request: FillRequest): void =>
  frame.open({
    ...question,
    submit() {
      frame.close();
      void fill(frame, request);
    },
  });

async function fill(frame: ModuleFrame, { send, sent, notSent = "", reason, onAnswer }: FillRequest): Promise<void> {
  if (!send) return frame.showNotice(notSent);
  frame.showNotice(STARTED);
  try {
    const answer = recordOf(await send());
    onAnswer?.(answer);
    frame.showNotice(textOf(answer.message) || sent);
  } catch (failure) {
    frame.showNotice(reason(failure));
  }
}
