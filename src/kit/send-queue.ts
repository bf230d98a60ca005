import { serialQueue } from "./serial-queue";
import { pause, withTimeout } from "./wait";

/** Closing a page makes its requests fail. Without this pause, the next message would still leave and overtake them. */
const A_MOMENT = 100;

/**
 * Sends messages in the order in which they were written, each after the answer to the last one. A message without an
 * answer fails after `patience` milliseconds, and the next one is sent. The failed message may still have arrived: send
 * it again with the same key, by which the service recognises it.
 */
export type SendQueue = <Answer>(send: () => Promise<Answer>) => Promise<Answer>;

export function sendQueue(timeout: number): SendQueue {
  const line = serialQueue();
  const tooLate = (): never => {
    throw new DOMException("The service did not answer in time.", "TimeoutError");
  };
  return (send) =>
    line.add(() =>
      withTimeout(send(), timeout, tooLate).catch(async (failure) => {
        await pause(A_MOMENT);
        throw failure;
      }),
    );
}
