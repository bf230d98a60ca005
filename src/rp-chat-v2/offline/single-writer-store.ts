import { accountData, accountStore } from "../../backend/account-store";
import { newId } from "../../kit/ids";
import type { Store } from "../../kit/storage";
import { whenPageRestored } from "../../kit/wait";

/**
 * The device's store for the stories at this place. All of them are written as one text, so only one page may write:
 * the one that was opened last. In an earlier page, `onTaken` is called, and its writes are ignored.
 *
 * There is one exception. If the device had no room for some turns of a page, they exist only there, so that page keeps
 * the stories.
 *
 * When another member signs in, the page reloads at once, since an imported conversation belongs to one member alone.
 */
export function singleWriterStore(place: string, onTaken: () => void): Store {
  const owner = accountData.owner();
  const claim = `${place}open-page`;
  const name = newId();
  let claimed: string | null = null;
  // Both words have the same length, so that on a full device there is room to replace one with the other.
  const take = (how: "open" | "full"): boolean => {
    if (!accountStore.write(claim, `${how}:${name}`)) return false;
    claimed = `${how}:${name}`;
    return true;
  };
  if (!take("open")) claimed = accountStore.read(claim);
  const isSameMember = () => accountData.owner() === owner;
  const hasClaim = () => isSameMember() && accountStore.read(claim) === claimed;
  let isOver = false;
  /** Whether the device has refused something that the page still shows. */
  let isFull = false;
  /**
   * Takes the stories back if the device had no room for this page's turns. If another page has done the same before,
   * it keeps them, since the earlier page has more to lose.
   */
  const reclaim = () =>
    isFull && !isOver && isSameMember() && !accountStore.read(claim)?.startsWith("full") && take("full");

  const checkClaim = () => {
    if (!isSameMember()) location.reload();
    else if (!isOver && !hasClaim() && !reclaim()) {
      isOver = true;
      onTaken();
    }
  };
  window.addEventListener("storage", checkClaim);
  whenPageRestored(checkClaim);
  /** Checks the claim before each write, since a reply may arrive before this page notices another one. */
  const keep = (work: () => boolean): boolean => {
    if (!hasClaim() && !reclaim()) return true;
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
