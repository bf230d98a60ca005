import "./notifications.css";
import { whileBusy } from "../../kit/busy";
import { announceNow } from "../../kit/events";
import { elementOf, html, type Markup } from "../../kit/html";
import { listNotifications, markNotificationRead, type NotificationRow } from "../../service/notifications";
import { accountService } from "../account-service";
import { askAndShow } from "../ask-and-show";
import { connectedProblem } from "../failure-text";
import { linkedText } from "../linked-text";
import { moment } from "../moment";
import { signInAddress } from "../open-home";

/** What the service has told the member, newest first. */
export async function notifications(root: HTMLElement): Promise<void> {
  const panel = elementOf(html`
    <section class="panel sor-notification-panel">
      <p class="notice sor-notification-status status-line" role="status"></p>
    </section>`);
  root.append(panel);
  const backend = await accountService();
  if (!backend.user()) {
    panel.append(elementOf(signInFirst()));
    return;
  }
  await askAndShow({
    panel,
    ask: listNotifications,
    show(rows) {
      panel.append(...(rows.length > 0 ? rows.map(card) : [elementOf(none)]));
    },
  });
}

const signInFirst = () => html`
  <div class="empty-state"><a class="button" href="${signInAddress()}">Sign in to view notifications</a></div>`;

const none = html`<p class="empty-state">No notifications yet.</p>`;

function card(row: NotificationRow): HTMLElement {
  const element = elementOf(cardMarkup(row));
  const button = element.querySelector("button");
  button?.addEventListener("click", async () => {
    const status = element.parentElement?.querySelector<HTMLElement>(".status-line");
    const marked = await whileBusy({ controls: [button], status, failed: connectedProblem }, async () =>
      markNotificationRead(await accountService(), row.id),
    );
    if (!marked.done) return;
    announceNow("notifications-changed");
    const hadFocus = document.activeElement === button;
    button.remove();
    element.classList.add("sor-notification-read");
    if (hadFocus) element.focus();
  });
  return element;
}

const cardMarkup = ({ title, body, at, isRead }: NotificationRow): Markup => html`
  <article class="${isRead ? "sor-notification-card sor-notification-read" : "sor-notification-card"}" tabindex="-1">
    <h2>${title}</h2>
    <p>${linkedText(body)}</p>
    <footer>${moment(at)}${!isRead && html`<button type="button" class="sor-mark-read">Mark as read</button>`}</footer>
  </article>`;
