/*
 * Turns a choice in a panel into a page load: users, content and comments become a parameter of
 * the community page, and paths go through `appDestination`.
 */
import { appDestination, pageAddress } from "../../kit/address";
import type { SocialMountOptions } from "./panel";

const community = (parameter: string) => (value: string) =>
  location.assign(pageAddress("community", { [parameter]: value }));

/** Where the panels on the app's own pages lead. */
export const PANEL_NAVIGATION = {
  onUser: community("user"),
  onContent: community("content"),
  onComment: community("comment"),
  onNavigate: (path) => location.assign(appDestination(path)),
} satisfies Partial<SocialMountOptions>;
