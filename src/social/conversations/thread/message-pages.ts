import type { Message, Page } from "../../records";
import { EMPTY, type Log, withChanged, withNewest, withOlder, withSent, wouldTake } from "./log";

/** The messages of a conversation, of which the service tells a page at a time. */
export interface MessagePages {
  now(): Log;
  /** Returns what the newest page holds, or null where it isn't shown: it came too late, or is put off. */
  newest(onItsWay?: Promise<Page<Message>>): Promise<readonly Message[] | null>;
  /** Whoever reads further up keeps their lines: what may be new waits until they are back at the end. */
  isPutOff(): boolean;
  /** All that the service has by now is shown. */
  isUpToDate(): boolean;
  earlier(): Promise<readonly Message[]>;
  /** Sent from here, and confirmed. */
  add(message: Message): void;
  /** Edited or deleted from here. */
  change(message: Message): void;
}

const A_MOMENT = 1000;

export function messagePages(ask: (before?: string) => Promise<Page<Message>>, isAtEnd: () => boolean): MessagePages {
  let log = EMPTY;
  let asked = 0;
  let answeredAt = 0;
  let isPutOff = false;

  return {
    now: () => log,
    async newest(onItsWay) {
      isPutOff = (log.hasOlder || log.cursor !== null) && !isAtEnd();
      if (isPutOff) return null;
      asked += 1;
      const mine = asked;
      const page = await (onItsWay ?? ask());
      if (!isAtEnd() && wouldTake(log, page)) {
        isPutOff = true;
        return null;
      }
      log = withNewest(log, mine, page);
      if (log.page !== mine) return null;
      answeredAt = performance.now();
      return page.items;
    },
    isPutOff: () => isPutOff,
    isUpToDate: () => !isPutOff && performance.now() - answeredAt <= A_MOMENT,
    async earlier() {
      const { cursor } = log;
      if (!cursor) return [];
      const page = await ask(cursor);
      // A newest page that is still on its way comes too late.
      asked += 1;
      log = withOlder(log, cursor, asked, page);
      return page.items;
    },
    add(message) {
      log = withSent(log, message, asked);
    },
    change(message) {
      log = withChanged(log, message);
    },
  };
}
