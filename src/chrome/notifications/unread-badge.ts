import "./unread-badge.css";
import { elementOf, html } from "../../kit/html";

/** Bells in a page's own markup, which show what the backend says. */
export const PAGE_BELLS = '[data-action="notifications"], #rp-notifications, #notification-bell';

/** The bell's name says the number aloud. */
export const unreadBadge = (count: number): HTMLElement =>
  elementOf(html`<span class="notification-unread-badge" aria-hidden="true">${count > 9 ? "9+" : count}</span>`);
