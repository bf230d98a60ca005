import { html, type Markup } from "../../../kit/html";
import { PRESENCE, type Presence } from "./cast";

export const presenceDot = (presence: Presence): Markup => html`<i class="scc-dot ${presence}"></i>`;

/** Where a character is, as a coloured dot and in words. */
export const presenceBadge = (presence: Presence): Markup =>
  html`<span class="scc-presence">${presenceDot(presence)}${PRESENCE[presence]}</span>`;
