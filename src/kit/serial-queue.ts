/** One piece of work at a time, in the order asked for. A failure is its caller's and stops nothing else. */
export interface SerialQueue {
  add<Result>(work: () => Promise<Result>): Promise<Result>;
  /** Settles once nothing is left to do, however it ended. */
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
