import { pageAddress } from "../../kit/address";
import { closestTo } from "../../kit/closest-to";
import type { MemberSession } from "./session";

/**
 * The site's own ways out carry `data-control="sign-out"`. Pressing one is the member's word, and done at once; the
 * address of the sign-in page, which anybody can write into a link, only asks.
 */
export function answerSignOutControls(session: MemberSession): void {
  document.addEventListener("click", async (event) => {
    if (!closestTo(event, '[data-control="sign-out"]')) return;
    event.preventDefault();
    await session.leaveForSignIn();
    location.assign(pageAddress("auth", { view: "login", signout: 1 }));
  });
}
