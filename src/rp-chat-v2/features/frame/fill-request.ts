import { type Fields, recordOf, textOf } from "../../../kit/read";
import { reasonOf } from "../../../kit/reason";
import type { ModuleDialog } from "./module-dialog";
import type { ModuleFrame } from "./module-frame";

interface FillRequest {
  /** Asks the host; without one there is nobody to fill anything. */
  send: (() => unknown) | undefined;
  /** What is said where the answer says nothing. */
  sent: string;
  notSent?: string;
  /** Stands in for a missing reason, or finds the words for any. */
  failed: string | ((failure: unknown) => string);
  /** Takes what the answer brings along. */
  took?: (answer: Fields) => void;
}

const BEGUN = "Autofill has begun. You can go on in the meantime.";

/** Has the story fill a list. It is searched for minutes, and meanwhile everything in the module can be used. */
export async function requestFill(
  frame: ModuleFrame,
  dialog: ModuleDialog,
  { send, sent, notSent = "", failed, took }: FillRequest,
): Promise<void> {
  frame.close(dialog);
  if (!send) return frame.tell(notSent);
  frame.tell(BEGUN);
  try {
    const answer = recordOf(await send());
    took?.(answer);
    frame.tell(textOf(answer.message) || sent);
  } catch (failure) {
    frame.tell(typeof failed === "string" ? reasonOf(failure, failed) : failed(failure));
  }
}
