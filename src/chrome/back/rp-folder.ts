import { pageNameOf } from "../../kit/address";

/** An RP is played on a page of its own folder, with many screens inside. */
export const isRpPage = (address: string): boolean => pageNameOf(address)?.startsWith("rp-chat-v2/") ?? false;

export const isInsideRp = (): boolean => isRpPage(location.href);
