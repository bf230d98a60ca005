/** Pages without a place of their own in the navigation, each with the place that is marked while it is open. */
const BELOW = new Map([
  ["index", "create"],
  ["scenario", "create"],
  ["character-create", "create"],
  ["creations", "create"],
  ["persona-create", "personas"],
  ["persona-detail", "personas"],
  ["submissions", "drafts"],
  ["favorite-detail", "favorites-page"],
  ["import-rp", "rps"],
  ["rp-detail", "rps"],
  ["rp-history", "rps"],
  ["rp-characters", "rps"],
  ["community", "social"],
  ["notification-detail", "notifications"],
  ["notification-settings", "notifications"],
]);

/** The place in the navigation that is marked while this page is open. */
export function selectedPage(page: string): string {
  if (page.startsWith("creators/")) return "create";
  if (page.startsWith("rp-chat-v2/")) return "rps";
  return BELOW.get(page) ?? page;
}
