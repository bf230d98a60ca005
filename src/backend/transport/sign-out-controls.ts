import { pageAddress } from "../../kit/address";
import { closestTo } from "../../kit/closest-to";
import { withTimeout } from "../../kit/wait";
import type { MemberSession } from "./session";

/**
 * The site's own ways out carry `data-control="sign-out"`. Pressing one is the member's word, and done at once; the
 * address of the sign-in page, which anybody can write into a link, only asks.
 */
export function answerSignOutControls(session: MemberSession): void {
  document.addEventListener("click", async (event) => {
    if (!closestTo(event, '[data-control="sign-out"]')) return;
    event.preventDefault();
    // Another tab may be busy with the device's data; the next page sees to it then.
    await withTimeout(session.leaveForSignIn(), 1_000, () => {});
    location.assign(pageAddress("auth", { view: "login", signout: 1 }));
  });
}
