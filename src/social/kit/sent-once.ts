import { normalizeError } from "../contracts";

/** Without an answer the words may have arrived all the same: whoever finds them there doesn't have to send them again. */
export async function sentOnce(send: () => Promise<unknown>, hasArrived: () => Promise<boolean>): Promise<void> {
  try {
    await send();
  } catch (failure) {
    const isUnanswered = normalizeError(failure).code === "NETWORK";
    if (!isUnanswered || !(await hasArrived().catch(() => false))) throw failure;
  }
}
