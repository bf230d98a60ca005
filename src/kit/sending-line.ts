import { serialQueue } from "./serial-queue";
import { pause, withTimeout } from "./wait";

/** A page that is left breaks off what is on its way, which may still arrive. After a moment such a page is gone. */
const A_MOMENT = 100;

/**
 * Messages leave in the order in which they were written, each after the last one's answer. One that hangs holds up the
 * others for so long, and then fails; it may still arrive, so whoever tries it again waits for that first. Who has
 * waited in vain is told so, and nothing is sent for them afterwards.
 */
export type SendingLine = <Answer>(name: string, send: () => Promise<Answer>) => Promise<Answer>;

export function sendingLine(patience: number): SendingLine {
  const line = serialQueue();
  const underWay = new Map<string, Promise<unknown>>();

  function begun<Answer>(name: string, send: () => Promise<Answer>): Promise<Answer> {
    const sending = send();
    underWay.set(name, sending);
    const ended = () => void underWay.delete(name);
    sending.then(ended, ended);
    return sending;
  }

  return <Answer>(name: string, send: () => Promise<Answer>) => {
    const before = underWay.get(name) as Promise<Answer> | undefined;
    return line.add(() => {
      let isGivenUp = false;
      const again = (failure: unknown) => {
        if (isGivenUp) throw failure;
        return begun(name, send);
      };
      return withTimeout(before ? before.catch(again) : begun(name, send), patience, (): never => {
        isGivenUp = true;
        throw new DOMException("The service did not answer in time.", "TimeoutError");
      }).catch(async (failure) => {
        await pause(A_MOMENT);
        throw failure;
      });
    });
  };
}
