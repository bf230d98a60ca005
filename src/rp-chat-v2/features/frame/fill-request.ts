import { type Fields, recordOf, textOf } from "../../../kit/read";
import type { ModuleFrame } from "./module-frame";
import type { Question } from "./question";
import type { Reason } from "./reasons";

interface FillRequest {
  /** Asks the host; without one there is nobody to fill anything. */
  send: (() => unknown) | undefined;
  /** What is said where the answer says nothing. */
  sent: string;
  notSent?: string;
  reason: Reason;
  /** Takes what the answer brings along. */
  took?: (answer: Fields) => void;
}

const BEGUN = "Autofill has begun. You can go on in the meantime.";

/**
 * Asks before the story fills a list. It is searched for minutes, and meanwhile everything in the module can be used.
 */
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
