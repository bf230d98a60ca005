import { pageAddress } from "../kit/address";
import { whenBroughtBack } from "../kit/wait";

export const chatAddress = (rpId: string): string => pageAddress("rp-chat-v2/index", { rp: rpId }, "/chat");

/** Settles only if the browser brings this very page back from its cache. */
export function leaveFor(address: string): Promise<void> {
  return new Promise((back) => {
    whenBroughtBack(back);
    location.assign(address);
  });
}
