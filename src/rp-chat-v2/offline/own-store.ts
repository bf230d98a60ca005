import { accountData, accountStore } from "../../backend/account-store";
import type { Store } from "../../kit/storage";

/**
 * The device's store for the stories at this place, as long as they are this page's to write. Once another tab has written
 * there, the page keeps its hands off, and starts anew when the member turns to it; at once when somebody else has signed in,
 * since an imported conversation is its member's alone.
 */
export function ownStore(place: string): Store {
  const owner = accountData.owner();
  let isBehind = false;
  const isOwn = () => !isBehind && accountData.owner() === owner;
  const startAnew = () => {
    if (!isOwn() && document.hasFocus()) location.reload();
  };
  window.addEventListener("storage", ({ key }) => {
    isBehind ||= key?.startsWith(place) === true;
    if (accountData.owner() !== owner) location.reload();
    else startAnew();
  });
  window.addEventListener("focus", startAnew);
  return {
    keys: accountStore.keys,
    read: accountStore.read,
    write: (key, text) => !isOwn() || accountStore.write(key, text),
    remove: (key) => !isOwn() || accountStore.remove(key),
  };
}
