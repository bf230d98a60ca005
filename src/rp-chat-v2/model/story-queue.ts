import { serialQueue } from "../../kit/serial-queue";

/**
 * The order of everything that reads or writes the open RP. Writes follow one another. A read waits until none is
 * pending and is done again when one was asked for meanwhile, so what it shows is never older than what was saved.
 */
export interface StoryQueue {
  write<Result>(work: () => Promise<Result>): Promise<Result>;
  /** Settles when no write is pending. */
  written(): Promise<void>;
  /** `accept` runs in the same moment in which the answer is known to be current. */
  read<Loaded>(load: () => Promise<Loaded>, accept: (loaded: Loaded) => void): Promise<void>;
}

export function storyQueue(): StoryQueue {
  const writes = serialQueue();
  const reads = serialQueue();
  let asked = 0;
  return {
    write(work) {
      asked += 1;
      return writes.add(work);
    },
    written: () => writes.idle(),
    read: (load, accept) =>
      reads.add(async () => {
        for (;;) {
          const before = asked;
          await writes.idle();
          const loaded = await load();
          if (asked === before) return accept(loaded);
        }
      }),
  };
}
