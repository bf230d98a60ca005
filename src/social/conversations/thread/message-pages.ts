import type { Message, Page } from "../../records";
import { EMPTY, leavesGap, type MessageLog, withChanged, withNewest, withOlder, withSent } from "./message-log";

/** The messages of a conversation, loaded page by page. */
export interface MessagePages {
  now(): MessageLog;
  /** Loads the newest page. Returns its messages, or null if it isn't shown because it came too late or was put off. */
  newest(onItsWay?: Promise<Page<Message>>): Promise<readonly Message[] | null>;
  /**
   * Whether new messages wait until the member is back at the end. The lines of somebody who reads further up must not
   * move.
   */
  isPutOff(): boolean;
  /** Whether the newest page was loaded within the last second. */
  isUpToDate(): boolean;
  earlier(): Promise<readonly Message[]>;
  /** Adds a message that was sent from here and confirmed. */
  add(message: Message): void;
  /** Updates a message that was edited or deleted here. */
  change(message: Message): void;
}

const UP_TO_DATE_FOR = 1000;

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
      if (!isAtEnd() && leavesGap(log, page)) {
        isPutOff = true;
        return null;
      }
      log = withNewest(log, mine, page);
      if (log.request !== mine) return null;
      answeredAt = performance.now();
      return page.items;
    },
    isPutOff: () => isPutOff,
    isUpToDate: () => !isPutOff && performance.now() - answeredAt <= UP_TO_DATE_FOR,
    async earlier() {
      const { cursor } = log;
      if (!cursor) return [];
      const page = await ask(cursor);
      // Makes a newest page that is still on its way count as outdated.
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
