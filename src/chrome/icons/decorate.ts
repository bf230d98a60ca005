import { pageNameOf } from "../../kit/address";
import { dressPage } from "../../kit/passes";
import { OPTIONS_TRIGGERS } from "../header/brand-header";
import { hrefKey } from "./href-key";
import type { IconKey } from "./keys";
import { swap } from "./swap";

/**
 * Puts the approved pictures where the page drew plain lines. Each step looks for its places and leaves alone what is
 * done, so a second run changes nothing.
 */
export const decorate = (): void => dressPage({ place: 60, run });

function run(): void {
  for (const step of STEPS) step();
}

const STEPS: readonly (() => void)[] = [navigationTabs, optionsEntries, headerActions, createChoices, wishes];

/** A tab's picture gets a holder of its own, as the round button in the middle is one. */
function navigationTabs(): void {
  for (const link of linksOf(".bottom-nav a")) swap(link.querySelector(".create-orb") ?? link, hrefKey(link));
  for (const picture of document.querySelectorAll(".bottom-nav .sor-approved-icon")) {
    const parent = picture.parentElement;
    if (parent?.matches(".sor-nav-art")) continue;
    const holder = parent?.matches(".create-orb") ? parent : document.createElement("span");
    holder.classList.add("sor-nav-art");
    if (holder === parent) continue;
    picture.replaceWith(holder);
    holder.append(picture);
  }
}

/** Places of the options dropdown that have no key by their address. */
const ENTRY_KEYS = new Map<string, IconKey>([
  ["messages", "notification_comments"],
  ["import-rp", "imported_rp_history"],
  ["creations", "my_creations"],
  ["submissions", "my_submissions"],
  ["favorites-page", "favourites"],
  ["personas", "my_persona_playing_as"],
]);

function optionsEntries(): void {
  for (const link of linksOf(".options-entry")) {
    swap(link.querySelector(".options-entry-icon"), ENTRY_KEYS.get(pageNameOf(link.href) ?? "") ?? hrefKey(link));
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

function createChoices(): void {
  for (const [selector, key] of CREATE_CHOICES) swap(document.querySelector(selector), key, true);
  for (const arrow of document.querySelectorAll(".create-choice-arrow")) swap(arrow, "forward");
}
const CREATE_CHOICES = [
  [".create-choice--persona .create-choice-icon", "my_persona_playing_as"],
  [".create-choice--character .create-choice-icon", "create_character"],
  [".create-choice--scenario .create-choice-icon", "create_scenario"],
] as const;

/** Any element may ask for a picture. */
function wishes(): void {
  for (const slot of document.querySelectorAll<HTMLElement>("[data-sor-icon-key]")) swap(slot, slot.dataset.sorIconKey);
}

const linksOf = (selector: string) => document.querySelectorAll<HTMLAnchorElement>(selector);
