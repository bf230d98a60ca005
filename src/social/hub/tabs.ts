import "./tabs.css";
import { html, type Markup } from "../../kit/html";
import type { SocialOperations } from "../data";
import { badgeMarkup } from "../kit/controls";
import { badgeCount } from "../kit/format";
import { hubQuery } from "./address";
import { type RootView, SECTIONS } from "./sections";

export type UnreadCounts = Partial<Awaited<ReturnType<SocialOperations["unreadCounts"]>>>;

const UNREAD: Partial<Record<RootView, (counts: UnreadCounts) => number>> = {
  messages: ({ messages = 0, requests = 0 }) => messages + requests,
  notifications: ({ notifications = 0 }) => notifications,
};

export const sectionTabs = (active: RootView, counts: UnreadCounts): Markup =>
  html`${SECTIONS.map(
    ([label, view]) =>
      html`<button type="button" role="tab" data-key="${view}" data-opens="${hubQuery(view)}" data-testid="social-tab-${view}" aria-selected="${String(view === active)}"><span>${label}</span>${badgeMarkup(
        badgeCount(UNREAD[view]?.(counts)),
      )}</button>`,
  )}`;
