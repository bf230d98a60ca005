import { type ChangeLog, databaseChangeLog } from "./change-log";
import { deviceStore, type Store } from "./storage";
import { withTimeout } from "./wait";

/**
 * The device's storage, for texts that members couldn't write again. Browsers write it to the disk only now and then:
 * when the battery dies, the changes of the last minute are lost. So each change made through here is also logged in a
 * database, and is made again if the storage has lost it.
 */
export interface DurableStore extends Store {
  /**
   * Resolves once all lost changes are made again, or after a second at most. It never rejects. A store that can't lose
   * changes doesn't need this function.
   */
  recovered?(): Promise<void>;
}

/** The key under which the storage keeps the number of its latest change. */
const COUNT = "rerozora.lasting";
const DAY = 86_400_000;
const RECOVERY_TIMEOUT = 1000;

export function durableStore(device: Store, log: ChangeLog, now = Date.now): Required<DurableStore> {
  const known = () => Number(device.read(COUNT)) || 0;
  let recovering: Promise<void> | undefined;

  function note(key: string, text: string | null): void {
    const count = known() + 1;
    device.write(COUNT, String(count));
    log.put({ key, text, count, at: now() }).catch(() => {});
  }

  async function recover(): Promise<void> {
    const [all, before] = [await log.all(), known()];
    for (const { key, text, count, at } of all) {
      if (count > before && device.read(key) !== text) text === null ? device.remove(key) : device.write(key, text);
      // After a day, the deletion has certainly reached the disk, so its entry can go.
      if (text === null && at < now() - DAY) log.forget(key).catch(() => {});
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
      recovering ??= withTimeout(recover(), RECOVERY_TIMEOUT, () => {}).catch(() => {});
      return recovering;
    },
  };
}

export const durableDeviceStore = durableStore(deviceStore, databaseChangeLog("rerozora-lasting"));
