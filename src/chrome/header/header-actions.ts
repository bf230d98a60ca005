/*
 * Gives every bell and options trigger on the page the same look, then makes sure that the header
 * has one of each. Controls are dressed first, so a trigger that is moved into the header arrives
 * with its look, and buttons made here by `headerButton` are created with it. Pages without the
 * header get only the first step.
 */
import { accountStore } from "../../backend/account-store";
import { pageAddress } from "../../kit/address";
import { draw, elementOf, html } from "../../kit/html";
import { readJson } from "../../kit/storage";
import { NOTIFICATIONS_KEY, storedNotifications } from "../device-notifications/device-notifications";
import { type Drawing, drawing } from "../drawings";
import { PAGE_BELLS, unreadBadge } from "../notifications/unread-badge";
import { brandTools, OPTIONS_TRIGGERS } from "./brand-header";

/** Gives the page's bells and options triggers the header's look, and the header a bell and a trigger of its own. */
export function headerActions(): void {
  for (const bell of document.querySelectorAll(PAGE_BELLS)) dress(bell, "bell");
  for (const trigger of document.querySelectorAll(OPTIONS_TRIGGERS)) dress(trigger, "dots");
  const header = document.querySelector(".official-brand");
  if (!header) return;
  const tools = brandTools(header);
  if (!tools.querySelector(`[aria-label*="Notifications"], ${PAGE_BELLS}`)) tools.prepend(headerBell());
  // `append` moves an existing trigger out of the page rather than copying it, so its listeners
  // stay. Only a page without one gets the settings button.
  if (!tools.querySelector(HEADER_TRIGGERS)) tools.append(document.querySelector(HEADER_TRIGGERS) ?? settingsButton());
}

/** The options buttons inside a detail page's own head stay there. */
const HEADER_TRIGGERS = '.app-options-trigger, [data-action="menu"], #rp-options, #fav-options';

/**
 * The badge is taken out before drawing and put back after it, because `draw` replaces the
 * control's content.
 */
function dress(control: Element, name: Drawing): void {
  const badge = control.querySelector(".notification-unread-badge");
  control.classList.add("app-header-action");
  draw(control, drawing(name, "header-action-svg"));
  if (badge) control.append(badge);
}

/** A round button of the header that opens a page. */
export function headerButton(label: string, name: Drawing, address: string): HTMLButtonElement {
  const button = elementOf<HTMLButtonElement>(
    html`<button type="button" class="app-header-action" aria-label="${label}">${drawing(name, "header-action-svg")}</button>`,
  );
  button.onclick = () => location.assign(address);
  return button;
}

/**
 * The number comes from stored notifications at the moment the button is made, and isn't updated
 * here. With none unread, there is no badge at all.
 */
function headerBell(): HTMLButtonElement {
  const bell = headerButton("Notifications", "bell", pageAddress("notifications"));
  const stored = readJson(accountStore, NOTIFICATIONS_KEY, storedNotifications) ?? [];
  const unread = stored.filter((notification) => !notification.read).length;
  if (unread > 0) bell.append(unreadBadge(unread));
  return bell;
}

const settingsButton = (): HTMLButtonElement => headerButton("Open settings", "dots", pageAddress("settings"));
