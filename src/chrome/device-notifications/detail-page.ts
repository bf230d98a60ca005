/*
 * Draws the page of a single notification, chosen by the `id` in the address, from the rows in the
 * account store. Opening it marks it as read, and its buttons lead to the RP, mark it as unread or
 * delete it. Every edit of the rows goes through `change`, which saves them, announces the change
 * and reports a failed save in a status line.
 */
import "./notification-pages.css";
import { accountStore } from "../../backend/account-store";
import { pageAddress } from "../../kit/address";
import { closestTo } from "../../kit/closest-to";
import { announceNow } from "../../kit/events";
import { draw, elementOf, html, type Markup } from "../../kit/html";
import type { Fields } from "../../kit/read";
import { say } from "../../kit/status";
import { changeJson, readJson } from "../../kit/storage";
import { notificationArt } from "./art";
import { type DeviceNotification, NOTIFICATIONS_KEY, notificationRows, readNotification } from "./device-notifications";
import { NOT_KEPT } from "./not-kept";

/** Shows one of the device's notifications, and marks it as read. */
export function notificationDetail(): void {
  const root = document.querySelector("#notification-content");
  if (!root) return;
  // A missing or empty `id` becomes NaN, which equals no number, so the page says that nothing was
  // found. Without the fallback, both would turn into 0.
  const id = Number(new URLSearchParams(location.search).get("id") || Number.NaN);
  const shown = readJson(accountStore, NOTIFICATIONS_KEY, notificationRows)
    .map(readNotification)
    .find((notification) => notification.id === id);
  if (!shown) {
    draw(
      root,
      html`<div class="empty-state">
        <p>Notification not found.</p>
        <a class="button quiet" href="${pageAddress("notifications")}">All notifications</a>
      </div>`,
    );
    return;
  }
  draw(root, detail(shown));
  change(root, (all) => markRead(all, id, true));

  root.addEventListener("click", (event) => {
    const action = closestTo(event, "[data-do]")?.dataset.do;
    if (action === "rp") location.assign(pageAddress("rp-detail", { id: shown.rpId }));
    // At most one of the two changes runs. `kept` is true only after a successful save, so after a
    // failed one the member stays here and can read the message.
    const kept =
      (action === "unread" && change(root, (all) => markRead(all, id, false))) ||
      (action === "delete" && change(root, (all) => all.filter((row) => row.id !== id)));
    if (kept) location.assign(pageAddress("notifications"));
  });
}

/**
 * Returns new rows and spreads the old fields, so that whatever else a row holds is saved again
 * with it.
 */
const markRead = (all: Fields[], id: number, read: boolean): Fields[] =>
  all.map((row) => (row.id === id ? { ...row, read } : row));

function change(root: Element, by: (all: Fields[]) => Fields[]): boolean {
  // `changeJson` returns null if the rows could not be saved.
  const kept = changeJson(accountStore, NOTIFICATIONS_KEY, notificationRows, by) !== null;
  announceNow("notifications-changed");
  if (!kept) say(statusLine(root), NOT_KEPT, "failed");
  return kept;
}

/**
 * The line is created at the first failure and found by its id after that, so repeated failures
 * don't add more lines.
 */
function statusLine(root: Element): HTMLElement {
  const known = document.getElementById("notification-status");
  if (known) return known;
  const line = elementOf(html`<p id="notification-status" class="status-line" role="status"></p>`);
  root.append(line);
  return line;
}

/**
 * The click listener in `notificationDetail` compares the `data-do` values, so a new button needs
 * a case there.
 */
const detail = (notification: DeviceNotification): Markup => html`
  <section class="card notification-panel">
    ${notificationArt(notification)}
    <div><h2>${notification.title}</h2><p>${notification.text}</p></div>
  </section>
  ${
    notification.type === "message" &&
    html`<section class="card notification-panel notification-message">
      ${notificationArt(notification)}
      <div><h3>Elowen</h3><p class="story-text">I’ve been thinking about what happened earlier…</p></div>
    </section>`
  }
  <button type="button" class="button wide" data-do="rp">
    ${notification.type === "message" ? "View in Chat" : "View related RP"}
  </button>
  <section class="card notification-actions">
    <button type="button" data-do="rp">Go to RP</button>
    <button type="button" data-do="unread">Mark as unread</button>
    <button type="button" class="danger" data-do="delete">Delete notification</button>
  </section>
  <p class="notification-note">Demo notifications. Read status and preferences are saved on this device.</p>
`;
