import { pageAddress } from "../../kit/address";
import { partner } from "../../kit/publish";

let isBrought = false;

/** A host has brought its own view of creations, which knows by itself where they come from. */
export function bringCreationView(): void {
  isBrought = true;
}

/** Whether the hub can show a creation. Before anything is connected nobody knows, and nothing is taken away. */
export function hasCreationView(): boolean {
  const data = partner("RerozoraSocialData");
  return isBrought || !data || data.mode() === "disconnected" || data.supports("getCreation");
}

/** Where a creation has its likes and comments without a view of the hub's. */
export const communityPage = (content: string): string => pageAddress("community", { content });
