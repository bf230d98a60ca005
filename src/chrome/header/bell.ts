import "./bell.css";
import { onPageEvent } from "../../kit/events";
import { elementOf, html } from "../../kit/html";
import { latest } from "../../kit/latest";
import { findPublished } from "../../kit/publish";
import { whenPageIsSetUp, whenPageVisible } from "../../kit/wait";
import { unreadNotifications } from "../../service/notifications";

/** Shows on the header's bell how many unread notifications the member has. */
export function bell(): void {
  const control = document.querySelector('.official-brand [data-action="notifications"]');
  if (!control) return;
  const show = (unread: number) => {
    control.setAttribute("aria-label", unread > 0 ? `Notifications, ${unread} unread` : "Notifications");
    control.querySelector(".notification-unread-badge")?.remove();
    if (unread > 0) control.append(badge(unread));
  };
  const refreshes = latest();
  const refresh = async () => {
    const current = refreshes.start();
    // A device that wakes up often has no connection at first. The number from before stays then.
    const unread = await unreadCount().catch(() => null);
    if (unread !== null && current()) show(unread);
  };
  whenPageIsSetUp(refresh);
  // They may have been read on another device.
  whenPageVisible(refresh);
  onPageEvent("rerozora:session", () => {
    show(0);
    void refresh();
  });
  onPageEvent("notifications-changed", refresh);
}

async function unreadCount(): Promise<number> {
  const backend = findPublished("RerozoraBackend");
  await backend?.ready;
  return backend?.user() ? unreadNotifications(backend) : 0;
}

/** Screen readers skip the badge, since the bell's label has the number. */
const badge = (unread: number): HTMLElement =>
  elementOf(html`<span class="notification-unread-badge" aria-hidden="true">${unread > 9 ? "9+" : unread}</span>`);
