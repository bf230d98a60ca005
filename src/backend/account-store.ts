import { deviceStore, type Store, tabStore } from "../kit/storage";
import { createAccountData, hasStash } from "./transport/account-data";
import { accountPlace } from "./transport/account-keys";
import { storedMemberId } from "./transport/session-storage";

export const accountData = createAccountData(deviceStore, tabStore);

/** Whether the device holds the data of this tab's member, or a visitor's data if nobody is signed in. */
export const isOwnData = (): boolean => accountData.owner() === (storedMemberId() ?? "");

/**
 * Whether this tab may use the stored data. A member who has just signed in takes over what a visitor left, unless
 * their own data is still in its stash.
 */
const isOpen = (): boolean => isOwnData() || (!accountData.owner() && !hasStash(deviceStore, storedMemberId() ?? ""));

/**
 * Storage for a member's own keys (`transport/account-keys.ts`). While the device holds another member's data, this
 * store looks empty and refuses writes. A `storage` event tells the page when its member's data is back.
 */
export const accountStore: Store = {
  keys: () => (isOpen() ? deviceStore.keys() : []),
  read: (key) => (isOpen() ? deviceStore.read(key) : null),
  write(key, text) {
    // A key that isn't listed would stay on the device at sign-out, and the next member would see it.
    if (!accountPlace(key))
      throw new Error(`"${key}" needs a row in ACCOUNT_KEYS (backend/transport/account-keys.ts).`);
    return isOpen() && deviceStore.write(key, text);
  },
  remove: (key) => isOpen() && deviceStore.remove(key),
};
