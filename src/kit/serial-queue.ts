/**
 * Runs work one piece at a time, in the order in which it was added. A failure goes to its caller and stops no other.
 */
export interface SerialQueue {
  add<Result>(work: () => Promise<Result>): Promise<Result>;
  /** Resolves once the queue is empty, even if some of its work has failed. */
  idle(): Promise<void>;
}

export function serialQueue(): SerialQueue {
  let last: Promise<unknown> = Promise.resolve();
  return {
    add(work) {
      const mine = last.then(work);
      last = mine.catch(() => {});
      return mine;
    },
    async idle() {
      let seen: Promise<unknown>;
      do {
        seen = last;
        await seen;
      } while (seen !== last);
    },
  };
}
