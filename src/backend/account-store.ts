import { deviceStore, type Store, tabStore } from "../kit/storage";
import { accountDataOver, stashWaits } from "./transport/account-data";
import { accountPlace } from "./transport/account-keys";
import { storedMemberId } from "./transport/session-storage";

export const accountData = accountDataOver(deviceStore, tabStore);

/** Whether the device's data is that of this tab's member, or a visitor's where nobody is signed in. */
export const isOwnData = (): boolean => accountData.owner() === (storedMemberId() ?? "");

/** A visitor's things go over to whoever signs in, unless that member's own are still on their way back. */
const isOpen = (): boolean => isOwnData() || (!accountData.owner() && !stashWaits(deviceStore, storedMemberId() ?? ""));

/**
 * The device's store for a member's own keys (`transport/account-keys.ts`). While they hold somebody else's data it
 * looks empty and takes nothing; the page hears `storage` once they are this member's.
 */
export const accountStore: Store = {
  keys: () => (isOpen() ? deviceStore.keys() : []),
  read: (key) => (isOpen() ? deviceStore.read(key) : null),
  write(key, text) {
    // It would stay when its member leaves, and be shown to the next one.
    if (!accountPlace(key))
      throw new Error(`"${key}" needs a row in ACCOUNT_KEYS (backend/transport/account-keys.ts).`);
    return isOpen() && deviceStore.write(key, text);
  },
  remove: (key) => isOpen() && deviceStore.remove(key),
};
