import { accountData, accountStore } from "../../backend/account-store";
import { newId } from "../../kit/ids";
import type { Store } from "../../kit/storage";
import { whenBroughtBack } from "../../kit/wait";

/**
 * The device's store for the stories at this place. They are written whole, so only one page may: the one that was
 * opened last. Only a page with turns that the device has no room for doesn't let them go. When somebody else signs in,
 * the page starts anew at once, since an imported conversation is its member's alone. `taken` hears that another page
 * has them now.
 */
export function ownStore(place: string, taken: () => void): Store {
  const owner = accountData.owner();
  const claim = `${place}open-page`;
  const name = newId();
  let claimed: string | null = null;
  // One word is as long as the other, so that there is room for it on a full device.
  const take = (how: "open" | "full"): boolean => {
    if (!accountStore.write(claim, `${how}:${name}`)) return false;
    claimed = `${how}:${name}`;
    return true;
  };
  if (!take("open")) claimed = accountStore.read(claim);
  const isOwners = () => accountData.owner() === owner;
  const isOwn = () => isOwners() && accountStore.read(claim) === claimed;
  let isOver = false;
  /** Whether the device has refused something that the page still shows. */
  let isFull = false;
  /** Of two pages that the device has no room for, the earlier one has more to lose. */
  const staysHere = () =>
    isFull && !isOver && isOwners() && !accountStore.read(claim)?.startsWith("full") && take("full");

  const look = () => {
    if (!isOwners()) location.reload();
    else if (!isOver && !isOwn() && !staysHere()) {
      isOver = true;
      taken();
    }
  };
  window.addEventListener("storage", look);
  whenBroughtBack(look);
  /** A reply may arrive before the page has heard of the other one. */
  const keep = (work: () => boolean): boolean => {
    if (!isOwn() && !staysHere()) return true;
    const isKept = work();
    isFull = !isKept;
    return isKept;
  };
  return {
    keys: accountStore.keys,
    read: accountStore.read,
    write: (key, text) => keep(() => accountStore.write(key, text)),
    remove: (key) => keep(() => accountStore.remove(key)),
  };
}
