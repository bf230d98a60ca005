import { pageAddress } from "../../kit/address";
import { findPublished } from "../../kit/publish";

let hasHostView = false;

/** To be called if a host has its own view of creations, which doesn't need the social layer's `getCreation`. */
export function registerHostCreationView(): void {
  hasHostView = true;
}

/** Whether the hub can show a creation. True until the social layer is connected, because nobody knows before then. */
export function hasCreationView(): boolean {
  const data = findPublished("RerozoraSocialData");
  return hasHostView || !data || data.mode() === "disconnected" || data.supports("getCreation");
}

/** The page with a creation's likes and comments, for when the hub can't show the creation itself. */
export const communityPage = (content: string): string => pageAddress("community", { content });
