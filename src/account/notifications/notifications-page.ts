/*
 * Gives the element `notification-content` to a published `notifications` function to draw in,
 * anew for another member, and shows a message in it if that drawing fails.
 */
import { findPublished } from "../../kit/publish";
import { messageOf } from "../../kit/read";
import { perMember } from "../per-member";
import { signInAddress } from "../sign-in-addresses";

export function notificationsPage(): void {
  const content = document.getElementById("notification-content");
  if (!content) return;
  window.addEventListener("hashchange", () => {
    if (location.hash.startsWith("#/auth")) location.replace(signInAddress());
  });
  perMember(async () => {
    // This also runs after a change of member, so the previous member's list must go before the
    // next one loads.
    content.replaceChildren();
    try {
      await findPublished("RerozoraConnectedUI")?.notifications?.(content);
    } catch (failure) {
      content.textContent = messageOf(failure, "This request could not be confirmed. Please try again.");
    }
  });
}
