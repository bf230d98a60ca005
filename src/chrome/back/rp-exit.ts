import { readAddress } from "../../kit/address";
import { withoutSecrets } from "./without-secrets";

export interface ExitRequest {
  /** The RP page that is being left. */
  page: string;
  /** The folder that holds the app's pages. */
  root: string;
  /** Where the member may have come from, the likeliest first. */
  from: readonly (string | null)[];
  otherwise: string;
}

/** Returns the page from which the RP was entered. Only the app's own pages count, so no link can lead elsewhere. */
export function exitAddress({ page, root, from, otherwise }: ExitRequest): string {
  const entry = from.find((address) => address && isReturnAddress(address, page, root));
  return entry ? withoutSecrets(new URL(entry, page).href) : otherwise;
}

function isReturnAddress(address: string, page: string, root: string): boolean {
  const target = readAddress(address, page);
  if (!target) return false;
  const { protocol, host, pathname } = target;
  const app = new URL(root);
  const isInApp = protocol === app.protocol && host === app.host && pathname.startsWith(app.pathname);
  // The sign-in page would lead straight back into the RP.
  return isInApp && !/^(rp-chat-v2\/|account-sign-in\.html)/.test(pathname.slice(app.pathname.length));
}
