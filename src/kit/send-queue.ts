import { serialQueue } from "./serial-queue";
import { pause, withTimeout } from "./wait";

/** Closing a page makes its requests fail. Without this pause, the next message would still leave and overtake them. */
const PAUSE_AFTER_FAILURE = 100;

/**
 * Sends messages in the order in which they were written, each after the answer to the last one. A message without an
 * answer fails after `timeout` milliseconds, and the next one is sent. The failed message may still have arrived: send
 * it again with the same key, by which the service recognises it.
 */
export type SendQueue = <Answer>(send: () => Promise<Answer>) => Promise<Answer>;

export function sendQueue(timeout: number): SendQueue {
  const queue = serialQueue();
  const tooLate = (): never => {
    throw new DOMException("The service did not answer in time.", "TimeoutError");
  };
  return (send) =>
    queue.add(() =>
      withTimeout(send(), timeout, tooLate).catch(async (failure) => {
        await pause(PAUSE_AFTER_FAILURE);
        throw failure;
      }),
    );
}
