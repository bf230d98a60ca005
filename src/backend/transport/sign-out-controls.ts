import { pageAddress } from "../../kit/address";
import { closestTo } from "../../kit/closest-to";
import { withTimeout } from "../../kit/wait";
import type { MemberSession } from "./session";

/**
 * A press on a control with `data-control="sign-out"` signs the member out at once. The sign-in page's address for
 * signing out asks first, because any website could link to it.
 */
export function answerSignOutControls(session: MemberSession): void {
  document.addEventListener("click", async (event) => {
    if (!closestTo(event, '[data-control="sign-out"]')) return;
    event.preventDefault();
    // If another tab is busy with the device's data, this doesn't wait for it: the next page completes the change.
    await withTimeout(session.leaveForSignIn(), 1_000, () => {});
    location.assign(pageAddress("auth", { view: "login", signout: 1 }));
  });
}
