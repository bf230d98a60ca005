import { pageNameOf } from "../../kit/address";
import type { IconKey } from "./keys";

/** The icon of a place, found from the link that leads there. */
export function hrefKey(link: HTMLAnchorElement): IconKey | null {
  const address = link.getAttribute("href") ?? "";
  const page = pageNameOf(address)?.split("/").pop() ?? "";
  const view = page ? new URL(address, document.baseURI).searchParams.get("view") : null;
  if (page === "support" && !view) return link.classList.contains("settings-link") ? "help_support" : "support";
  return KEYS.get(view ? `${page} ${view}` : page) ?? PAGE_KEYS.get(page) ?? null;
}

/** A page and, after a blank, its `view`. */
const KEYS = new Map<string, IconKey>([
  ["settings", "settings"],
  ["settings account", "account"],
  ["settings preferences", "preferences"],
  ["settings privacy", "privacy_safety"],
  ["settings storage", "storage_data"],
  ["settings about", "about"],
  ["support help", "help_center"],
  ["support tickets", "my_tickets"],
  ["support contact", "contact_us"],
]);

/** Pages that are one place whatever they show. */
const PAGE_KEYS = new Map<string, IconKey>([
  ["home", "home"],
  ["profile", "profile"],
  ["rps", "my_rps"],
  ["library", "library"],
  ["create", "create"],
  ["drafts", "my_drafts"],
  ["notifications", "notifications"],
  ["notification-settings", "notifications"],
]);
