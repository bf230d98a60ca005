import { pageAddress } from "../kit/address";
import { whenPageRestored } from "../kit/wait";

export const chatAddress = (rpId: string): string => pageAddress("rp-chat-v2/index", { rp: rpId }, "/chat");

/** Opens another page. Settles only if the member comes back and the browser restores this page from its cache. */
export function leaveFor(address: string): Promise<void> {
  return new Promise((back) => {
    whenPageRestored(back);
    location.assign(address);
  });
}
