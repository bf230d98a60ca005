import { accountData, accountStore } from "../../backend/account-store";
import { newId } from "../../kit/ids";
import type { Store } from "../../kit/storage";
import { whenBroughtBack } from "../../kit/wait";

/**
 * The device's store for the stories at this place. They are written whole, so only one page may: the one that was opened
 * last. `taken` tells an earlier page that its time is over. When somebody else signs in, the page starts anew at once, since
 * an imported conversation is its member's alone.
 */
export function ownStore(place: string, taken: () => void): Store {
  const owner = accountData.owner();
  const claim = `${place}open-page`;
  accountStore.write(claim, newId());
  // On a full device the claim stays as it was, for every page.
  const claimed = accountStore.read(claim);
  const isOwn = () => accountData.owner() === owner && accountStore.read(claim) === claimed;

  let isOver = false;
  const look = () => {
    if (accountData.owner() !== owner) location.reload();
    else if (!isOver && !isOwn()) {
      isOver = true;
      taken();
    }
  };
  window.addEventListener("storage", look);
  whenBroughtBack(look);
  return {
    keys: accountStore.keys,
    read: accountStore.read,
    write: (key, text) => !isOwn() || accountStore.write(key, text),
    remove: (key) => !isOwn() || accountStore.remove(key),
  };
}
