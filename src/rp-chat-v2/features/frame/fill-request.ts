import { recordOf, textOf } from "../../../kit/read";
import { reasonOf } from "../../../kit/reason";
import type { ModuleDialog, ModuleFrame } from "./module-frame";

interface FillRequest {
  /** Asks the host; without one there is nobody to fill anything. */
  send: (() => unknown) | undefined;
  sent: string;
  notSent: string;
  failed: string;
}

/** Has the story fill a list. It is searched for minutes, and meanwhile everything in the module can be used. */
export async function requestFill(
  frame: ModuleFrame,
  dialog: ModuleDialog,
  { send, sent, notSent, failed }: FillRequest,
): Promise<void> {
  frame.close(dialog);
  if (!send) return frame.tell(notSent);
  try {
    const answer = recordOf(await send());
    frame.tell((answer.pending === true && textOf(answer.message)) || sent);
  } catch (failure) {
    frame.tell(reasonOf(failure, failed));
  }
}
