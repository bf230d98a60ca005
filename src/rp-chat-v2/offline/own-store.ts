import { accountData, accountStore } from "../../backend/account-store";
import { newId } from "../../kit/ids";
import type { Store } from "../../kit/storage";
import { whenBroughtBack } from "../../kit/wait";

export interface OpenPage {
  /** Whether the device holds all that the page shows. */
  isSaved(): boolean;
  /** Another page has the stories now. */
  taken(): void;
}

/**
 * The device's store for the stories at this place. They are written whole, so only one page may: the one that was opened
 * last. Only a page with turns that the device has no room for doesn't let them go. When somebody else signs in, the page
 * starts anew at once, since an imported conversation is its member's alone.
 */
export function ownStore(place: string, page: OpenPage): Store {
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
  const isOwn = () => accountData.owner() === owner && accountStore.read(claim) === claimed;
  /** Of two pages that the device has no room for, the earlier one has more to lose. */
  const staysHere = () => !page.isSaved() && !accountStore.read(claim)?.startsWith("full") && take("full");

  let isOver = false;
  const look = () => {
    if (accountData.owner() !== owner) location.reload();
    else if (!isOver && !isOwn() && !staysHere()) {
      isOver = true;
      page.taken();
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
