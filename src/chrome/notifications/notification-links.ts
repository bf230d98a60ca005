/*
 * Shows the number of unread notifications on the page's bells and makes them open the
 * notifications page. A refresh runs once the page is set up, and again when the session or the
 * notifications change. It clears the number first, so that one member's count doesn't stay while
 * another's is fetched.
 */
import { pageAddress } from "../../kit/address";
import { hear } from "../../kit/events";
import { latest } from "../../kit/latest";
import { partner } from "../../kit/publish";
import { whenPageIsSetUp } from "../../kit/wait";
import { unreadNotifications } from "../../service/notifications";
import { PAGE_BELLS, unreadBadge } from "./unread-badge";

/** Keeps the member's unread notifications on the page's bells, and leads from them to the notifications page. */
export function notificationLinks(): void {
  if (!document.querySelector(PAGE_BELLS)) return;
  const refreshes = latest();
  const refresh = async () => {
    const current = refreshes.start();
    drawCount(0);
    // No number is better than a wrong one.
    const unread = await unreadCount().catch(() => 0);
    // Refreshes can overlap. An answer that arrives after a newer refresh has started is dropped.
    if (current()) drawCount(unread);
  };
  drawCount(0);
  whenPageIsSetUp(refresh);
  hear("rerozora:session", refresh);
  hear("notifications-changed", refresh);
}

async function unreadCount(): Promise<number> {
  const backend = partner("RerozoraBackend");
  await backend?.ready;
  return backend?.user() ? unreadNotifications(backend) : 0;
}

function drawCount(unread: number): void {
  for (const bell of document.querySelectorAll<HTMLElement>(PAGE_BELLS)) {
    // Assigned as a property, so that drawing again replaces the handler instead of adding
    // another.
    bell.onclick = () => location.assign(pageAddress("notifications"));
    bell.setAttribute("aria-label", unread > 0 ? `Notifications, ${unread} unread` : "Notifications");
    for (const old of bell.querySelectorAll("b, i, .notification-unread-badge")) old.remove();
    if (unread > 0) bell.append(unreadBadge(unread));
  }
}
