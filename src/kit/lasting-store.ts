import { type Notes, notesInDatabase } from "./notes-database";
import { deviceStore, type Store } from "./storage";
import { withTimeout } from "./wait";

/**
 * The device's store, for words that nobody could write again. A browser puts it on the disk only now and then: when
 * the battery dies, the last minute is gone, and what was deleted in it is back. So each change through here is noted
 * in a database besides, and made once more where the store has fallen behind.
 */
export interface LastingStore extends Store {
  /**
   * Settles once the store has every change again. It never fails, and takes a second at most. A store without it lacks
   * none.
   */
  recovered?(): Promise<void>;
}

/** How many changes the store knows of. */
const COUNT = "rerozora.lasting";
const DAY = 86_400_000;
const PATIENCE = 1000;

export function lastingStore(device: Store, notes: Notes, now = Date.now): Required<LastingStore> {
  const known = () => Number(device.read(COUNT)) || 0;
  let recovering: Promise<void> | undefined;

  function note(key: string, text: string | null): void {
    const count = known() + 1;
    device.write(COUNT, String(count));
    notes.put({ key, text, count, at: now() }).catch(() => {});
  }

  async function recover(): Promise<void> {
    const [all, before] = [await notes.all(), known()];
    for (const { key, text, count, at } of all) {
      if (count > before && device.read(key) !== text) text === null ? device.remove(key) : device.write(key, text);
      // By now the disk has it too.
      if (text === null && at < now() - DAY) notes.forget(key).catch(() => {});
    }
    const newest = Math.max(...all.map(({ count }) => count));
    if (newest > before) device.write(COUNT, String(newest));
  }

  return {
    keys: device.keys,
    read: device.read,
    write(key, text) {
      const isKept = device.write(key, text);
      if (isKept) note(key, text);
      return isKept;
    },
    remove(key) {
      const isThere = device.read(key) !== null;
      const isGone = device.remove(key);
      if (isThere && isGone) note(key, null);
      return isGone;
    },
    recovered() {
      recovering ??= withTimeout(recover(), PATIENCE, () => {}).catch(() => {});
      return recovering;
    },
  };
}

export const lastingDevice = lastingStore(deviceStore, notesInDatabase("rerozora-lasting"));
