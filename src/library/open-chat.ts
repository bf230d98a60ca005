import { pageAddress } from "../kit/address";

export const chatAddress = (rpId: string): string => pageAddress("rp-chat-v2/index", { rp: rpId }, "/chat");

/** Settles only if the browser brings this very page back from its cache. */
export function leaveFor(address: string): Promise<void> {
  return new Promise((back) => {
    window.addEventListener("pageshow", ({ persisted }) => persisted && back());
    location.assign(address);
  });
}
