import { pageNameOf } from "../../kit/address";

/** Whether an address is that of an RP. All its screens are on one page, in a folder of its own. */
export const isRpPage = (address: string): boolean => pageNameOf(address)?.startsWith("rp-chat-v2/") ?? false;

export const isInsideRp = (): boolean => isRpPage(location.href);
