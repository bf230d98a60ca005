import { type Fields, recordOf, textOf } from "../../../kit/read";
import type { ModuleFrame } from "./module-frame";
import type { Question } from "./question";
import type { Reason } from "./reasons";

interface FillRequest {
  /** Sends the request to the host. Without it, the module shows `notSent`. */
  send: (() => unknown) | undefined;
  /** Shown if the answer has no message of its own. */
  sent: string;
  notSent?: string;
  reason: Reason;
  /** Called with the host's answer. */
  took?: (answer: Fields) => void;
}

const BEGUN = "Autofill has started. You can keep playing in the meantime.";

/** Asks before the story fills a list. That can take minutes, so the dialog closes and the module stays usable. */
export const askToFill = (frame: ModuleFrame, question: Question, request: FillRequest): void =>
  frame.open({
    ...question,
    submit() {
      frame.close();
      void fill(frame, request);
    },
  });

async function fill(frame: ModuleFrame, { send, sent, notSent = "", reason, took }: FillRequest): Promise<void> {
  if (!send) return frame.tell(notSent);
  frame.tell(BEGUN);
  try {
    const answer = recordOf(await send());
    took?.(answer);
    frame.tell(textOf(answer.message) || sent);
  } catch (failure) {
    frame.tell(reason(failure));
  }
}
