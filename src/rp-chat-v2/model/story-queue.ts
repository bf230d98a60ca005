import { serialQueue } from "../../kit/serial-queue";

/**
 * Puts the reads and writes of the open RP in order. Writes run one after another. A read waits for them, and is
 * repeated if the story was changed while it was under way. So a read never undoes on the screen what was just saved.
 */
export interface StoryQueue {
  write<Result>(work: () => Promise<Result>): Promise<Result>;
  /** Settles when no write is pending. */
  waitForWrites(): Promise<void>;
  /** Call this when an answer has brought new rows. A read that is under way may lack them, and is repeated. */
  invalidateReads(): void;
  /** Passes the answer to `accept` as soon as it is known to be current, before anything else can change the story. */
  read<Loaded>(load: () => Promise<Loaded>, accept: (loaded: Loaded) => void): Promise<void>;
  /** The same, but callers share one read as long as it hasn't been sent yet, or has to be repeated. */
  readOnce<Loaded>(load: () => Promise<Loaded>, accept: (loaded: Loaded) => void): Promise<void>;
}

export function storyQueue(): StoryQueue {
  const writes = serialQueue();
  const reads = serialQueue();
  /** How often the story had changed when the current read was sent, and how often it has changed by now. */
  let seen = 0;
  let changes = 0;
  let shared: { read: Promise<void>; isUnderWay: boolean } | null = null;

  async function readCurrent<Loaded>(load: () => Promise<Loaded>, accept: (loaded: Loaded) => void): Promise<void> {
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
    waitForWrites: () => writes.idle(),
    invalidateReads() {
      changes += 1;
    },
    read(load, accept) {
      // This read may open another RP. Later callers of `readOnce` need a read that comes after it.
      shared = null;
      return reads.add(() => readCurrent(load, accept));
    },
    readOnce(load, accept) {
      if (shared && (!shared.isUnderWay || changes !== seen)) return shared.read;
      const mine = { isUnderWay: false, read: Promise.resolve() };
      mine.read = reads.add(async () => {
        mine.isUnderWay = true;
        try {
          await readCurrent(load, accept);
        } finally {
          if (shared === mine) shared = null;
        }
      });
      shared = mine;
      return mine.read;
    },
  };
}
