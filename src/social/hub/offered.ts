import { pageAddress } from "../../kit/address";
import { partner } from "../../kit/publish";
import type { SocialOperation } from "../data";
import { hubQuery } from "./address";
import { SECTIONS, sectionOf, type ViewName } from "./sections";

/** Views that are nothing without this. */
const NEEDS: Partial<Record<ViewName, SocialOperation>> = {
  creation: "getCreation",
};

/** Views that a host has brought along: they know by themselves where theirs comes from. */
const brought = new Set<string>();
export function offerAlways(views: readonly string[]): void {
  for (const view of views) brought.add(view);
}

/** Whether the service has what a view shows. Before anything is connected nobody knows, and nothing is taken away. */
export function isOffered(view: ViewName): boolean {
  if (brought.has(view)) return true;
  const data = partner("RerozoraSocialData");
  const needed = NEEDS[view];
  return !needed || !data || data.mode() === "disconnected" || data.supports(needed);
}

export const offeredSections = () => SECTIONS.filter(([, view]) => isOffered(view));

/** Where an older link to a view that isn't offered leads: as near to it as there is something. */
export function insteadOf(view: ViewName, { id }: Readonly<Record<string, string>>): string {
  if (view === "creation" && id) return communityPage(id);
  const section = sectionOf(view);
  return hubQuery(isOffered(section) ? section : "messages");
}

/** Where a creation has its likes and comments without a view of the hub's. */
export const communityPage = (content: string): string => pageAddress("community", { content });
