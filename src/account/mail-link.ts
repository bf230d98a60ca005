import { readReturn, returnedCode } from "../backend/transport/return-code";
import { pageAddress } from "../kit/address";
import { accountService } from "./account-service";

/** Whether a mailed link has opened this page. */
export const arrivedByLink = (): boolean =>
  readReturn(location.href) !== null || new URLSearchParams(location.search).get("auth_callback") === "1";

/** Links in mails all lead to the same address. This sends each member on to the page that their link is for. */
export async function followMailLink(): Promise<void> {
  const backend = await accountService().catch(() => null);
  location.replace(destination(backend?.user() != null, backend?.recovering() === true));
}

const destination = (signedIn: boolean, recovering: boolean): string => {
  if (!signedIn) return pageAddress("auth", { view: "login", link: returnedCode() ? "elsewhere" : "unused" });
  return recovering ? pageAddress("account-sign-in", {}, "/auth/password") : pageAddress("home");
};
