import { html, type Markup } from "../../../kit/html";
import { PRESENCE, type Presence } from "./cast";

export const presenceDot = (presence: Presence): Markup => html`<i class="scc-dot ${presence}"></i>`;

/** Where somebody is, in colour and in words. */
export const presenceBadge = (presence: Presence): Markup =>
  html`<span class="scc-presence">${presenceDot(presence)}${PRESENCE[presence]}</span>`;
