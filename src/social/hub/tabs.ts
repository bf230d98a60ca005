/*
 * Draws the row of section tabs with their unread badges, and moves the focus along a row by arrow
 * key. The tabs hold no state: the hub passes in the active section and the counts. Focusing a tab
 * opens nothing; a click does, through `data-opens`.
 */
import "./tabs.css";
import { closestTo } from "../../kit/closest-to";
import { html, type Markup } from "../../kit/html";
import type { SocialOperations } from "../data";
import { badgeMarkup } from "../kit/controls";
import { badgeCount } from "../kit/format";
import { hubQuery } from "./address";
import { type RootView, SECTIONS } from "./sections";

export type UnreadCounts = Partial<Awaited<ReturnType<SocialOperations["unreadCounts"]>>>;

/**
 * Missing counts are taken as 0, so `{}` works before the first answer. With 2 messages and 1
 * request, Messages gets 3.
 */
const UNREAD: Partial<Record<RootView, (counts: UnreadCounts) => number>> = {
  messages: ({ messages = 0, requests = 0 }) => messages + requests,
  notifications: ({ notifications = 0 }) => notifications,
};

export const sectionTabs = (active: RootView, counts: UnreadCounts): Markup =>
  html`${SECTIONS.map(
    ([label, view]) =>
      html`<button type="button" role="tab" data-key="${view}" data-opens="${hubQuery(view)}"
          data-testid="social-tab-${view}" aria-selected="${String(view === active)}">
        <span>${label}</span>
        ${badgeMarkup(badgeCount(UNREAD[view]?.(counts)))}
      </button>`,
  )}`;

const STEPS = new Map([
  ["ArrowLeft", -1],
  ["ArrowRight", 1],
]);

/** The arrow keys move between tabs, in the row of sections and in every row of chips. */
export function moveBetweenTabs(event: KeyboardEvent): void {
  const step = STEPS.get(event.key);
  const tab = closestTo(event, "[role=tab]");
  if (!step || !tab || event.altKey || event.ctrlKey || event.metaKey) return;
  const tabs = [...(tab.parentElement?.querySelectorAll<HTMLElement>("[role=tab]") ?? [])];
  // Wraps at both ends: of four tabs, right from the last gives 4 % 4 = 0, and left from the first
  // gives -1, which `at` reads as the last.
  tabs.at((tabs.indexOf(tab) + step) % tabs.length)?.focus();
  event.preventDefault();
}
