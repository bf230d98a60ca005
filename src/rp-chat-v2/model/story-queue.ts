import { serialQueue } from "../../kit/serial-queue";

/**
 * The order of everything that reads or writes the open RP. Writes follow one another. A read waits until none is
 * pending and is done again when the story was changed meanwhile, so what it shows is never older than what was saved
 * or answered.
 */
export interface StoryQueue {
  write<Result>(work: () => Promise<Result>): Promise<Result>;
  /** Settles when no write is pending. */
  written(): Promise<void>;
  /** The page has learnt of rows that a read which has set out already may not know. */
  learnt(): void;
  /** `accept` runs in the same moment in which the answer is known to be current. */
  read<Loaded>(load: () => Promise<Loaded>, accept: (loaded: Loaded) => void): Promise<void>;
  /** The same, where one read serves everybody who asks before it sets out, be it for the second time. */
  readOnce<Loaded>(load: () => Promise<Loaded>, accept: (loaded: Loaded) => void): Promise<void>;
}

export function storyQueue(): StoryQueue {
  const writes = serialQueue();
  const reads = serialQueue();
  /** How often the story was changed before the read that is under way set out. */
  let seen = 0;
  let changes = 0;
  let shared: { read: Promise<void>; isUnderWay: boolean } | null = null;

  async function current<Loaded>(load: () => Promise<Loaded>, accept: (loaded: Loaded) => void): Promise<void> {
    for (;;) {
      seen = changes;
      await writes.idle();
      const loaded = await load();
      if (changes === seen) return accept(loaded);
    }
  }

  return {
    write(work) {
      changes += 1;
      return writes.add(work);
    },
    written: () => writes.idle(),
    learnt() {
      changes += 1;
    },
    read(load, accept) {
      // Whoever asks from now on wants to see what this read leads to.
      shared = null;
      return reads.add(() => current(load, accept));
    },
    readOnce(load, accept) {
      if (shared && (!shared.isUnderWay || changes !== seen)) return shared.read;
      const mine = { isUnderWay: false, read: Promise.resolve() };
      mine.read = reads.add(async () => {
        mine.isUnderWay = true;
        try {
          await current(load, accept);
        } finally {
          if (shared === mine) shared = null;
        }
      });
      shared = mine;
      return mine.read;
    },
  };
}
