import { serialQueue } from "./serial-queue";
import { pause, withTimeout } from "./wait";

/**
 * A page that is left breaks off what is on its way. After a moment it is gone, and what comes next hasn't overtaken.
 */
const A_MOMENT = 100;

/**
 * Messages leave in the order in which they were written, each after the last one's answer. One that hangs holds up the
 * others for so long, and then fails. It may still arrive: whoever tries again sends the same key, by which the service
 * knows it.
 */
export type SendingLine = <Answer>(send: () => Promise<Answer>) => Promise<Answer>;

export function sendingLine(patience: number): SendingLine {
  const line = serialQueue();
  const tooLate = (): never => {
    throw new DOMException("The service did not answer in time.", "TimeoutError");
  };
  return (send) =>
    line.add(() =>
      withTimeout(send(), patience, tooLate).catch(async (failure) => {
        await pause(A_MOMENT);
        throw failure;
      }),
    );
}
