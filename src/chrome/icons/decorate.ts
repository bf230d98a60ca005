import { dressPage } from "../../kit/passes";
import { OPTIONS_TRIGGERS } from "../header/brand-header";
import { hrefKey } from "./href-key";
import type { IconKey } from "./keys";
import { swap } from "./swap";

/**
 * Puts the approved pictures where others drew plain lines. What the app draws carries its own from the start. Each step
 * looks for its places and leaves alone what is done, so a second run changes nothing.
 */
export const decorate = (): void =>
  dressPage("icons", () => {
    for (const step of STEPS) step();
  });

const STEPS: readonly (() => void)[] = [navigationTabs, headerActions, wishes];

/** A tab's picture gets a holder of its own, as the round button in the middle is one. */
function navigationTabs(): void {
  for (const link of document.querySelectorAll<HTMLAnchorElement>(".bottom-nav a:not(:has(.sor-nav-art))")) {
    const orb = link.querySelector(".create-orb");
    swap(orb ?? link, hrefKey(link));
    const picture = link.querySelector(".sor-approved-icon");
    if (!picture) continue;
    const holder = orb ?? document.createElement("span");
    holder.classList.add("sor-nav-art");
    if (orb) continue;
    picture.replaceWith(holder);
    holder.append(picture);
  }
}

function headerActions(): void {
  for (const action of document.querySelectorAll(".brand-tools .app-header-action")) swap(action, actionKey(action));
}

function actionKey(action: Element): IconKey | null {
  const label = action.getAttribute("aria-label") ?? "";
  if (/notification/i.test(label)) return "notifications";
  if (action.matches(".global-header-search, #focus-search") || /^search\b/i.test(label)) return "search";
  return action.matches(OPTIONS_TRIGGERS) || /^open (options|settings)\b/i.test(label) ? "header_app_options" : null;
}

/** Any element may ask for a picture. */
function wishes(): void {
  for (const slot of document.querySelectorAll<HTMLElement>("[data-sor-icon-key]")) swap(slot, slot.dataset.sorIconKey);
}
