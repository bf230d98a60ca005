/*
 * Draws the notification panel into a given element and keeps its list up to date. A visitor gets
 * only a link to the sign-in; for a member the rows are loaded and handed to `showList`, which
 * holds them from then on. A press on a card's button and a return to the page both change those
 * rows and end in the same redraw.
 */
import "./notifications.css";
import { type Backend, currentMemberId } from "../../backend/client";
import { whileBusy } from "../../kit/busy";
import { closestTo } from "../../kit/closest-to";
import { announceNow } from "../../kit/events";
import { elementOf, html, type Markup } from "../../kit/html";
import { latest } from "../../kit/latest";
import { partOf } from "../../kit/part-of";
import { redraw } from "../../kit/redraw";
import { whenPageVisible } from "../../kit/wait";
import { listNotifications, markNotificationRead, type NotificationRow } from "../../service/notifications";
import { accountService } from "../account-service";
import { accountProblem } from "../failure-text";
import { linkedText } from "../linked-text";
import { loadAndShow } from "../load-and-show";
import { signInAddress } from "../sign-in-addresses";
import { timeElement } from "../time-element";

/** The member's notifications, newest first. */
export async function notifications(root: HTMLElement): Promise<void> {
  const panel = elementOf(html`
    <section class="panel sor-notification-panel">
      <p class="notice sor-notification-status status-line" role="status"></p>
      <div class="sor-notification-list"></div>
    </section>`);
  root.append(panel);
  const backend = await accountService();
  if (!backend.user()) {
    panel.append(elementOf(signInFirst()));
    return;
  }
  await loadAndShow({ panel, load: listNotifications, show: (rows) => showList(panel, backend, rows) });
}

function showList(panel: HTMLElement, backend: Backend, first: NotificationRow[]): void {
  const list = partOf(panel, ".sor-notification-list");
  const status = panel.querySelector<HTMLElement>(".status-line");
  const asks = latest(currentMemberId);
  let rows = first;
  const show = (now: NotificationRow[]) => {
    rows = now;
    redraw(list, rows.length > 0 ? html`${rows.map(card)}` : none);
  };
  show(first);

  // One listener on the list serves the buttons of every card, including cards that a later redraw
  // adds.
  list.addEventListener("click", async (event) => {
    const button = closestTo<HTMLButtonElement>(event, ".sor-mark-read");
    const element = button?.closest("article");
    if (!button || !element) return;
    const id = element.dataset.key ?? "";
    const marked = await whileBusy({ controls: [button], status, failed: accountProblem }, () =>
      markNotificationRead(backend, id),
    );
    if (!marked.done) return;
    announceNow("notifications-changed");
    // A list that was asked for before the mark may still call this row unread. Dropping that
    // request keeps its answer from undoing the change below.
    asks.drop();
    // This has to be read before the redraw, which takes the button off the card. The card itself
    // then gets the focus, so that keyboard users keep their place; its `tabindex` of -1 makes
    // that possible.
    const hadFocus = document.activeElement === button;
    // `rows` is read only now, after the wait, because a refresh may have replaced the list in the
    // meantime. If the id is no longer in it, nothing changes.
    show(rows.map((row) => (row.id === id ? { ...row, isRead: true } : row)));
    if (hadFocus) element.focus();
  });

  // Some may have been read on another device, and new ones may have come. If the request fails, the list stays.
  whenPageVisible(async () => {
    // The page may have cleared this panel for another member while this callback lives on.
    if (!panel.isConnected) return;
    const current = asks.start();
    const now = await listNotifications(backend).catch(() => null);
    if (now && current()) show(now);
  });
}

const signInFirst = () => html`
  <div class="empty-state"><a class="button" href="${signInAddress()}">Sign in to view notifications</a></div>`;

const none = html`<p class="empty-state">No notifications yet.</p>`;

const card = ({ id, title, body, at, isRead }: NotificationRow): Markup => html`
  <article class="${isRead ? "sor-notification-card sor-notification-read" : "sor-notification-card"}" data-key="${id}"
      tabindex="-1">
    <h2>${title}</h2>
    <p>${linkedText(body)}</p>
    <footer>${timeElement(at)}${!isRead && html`<button type="button" class="sor-mark-read">Mark as read</button>`}</footer>
  </article>
`;
