import { recordOf } from "../../kit/read";
import { entryIn, withParam } from "./address";
import type { HubContext } from "./view";

/* The hub's entries in the browser's history. Each stores how many others come before it. */

export const depthNow = (): number => entryIn(history.state)?.depth ?? 0;

const entry = (depth: number) => ({ ...recordOf(history.state), social: true, depth });

export function enter(query: string, { replace = false } = {}): void {
  const address = location.pathname + query;
  if (replace) history.replaceState(entry(depthNow()), "", address);
  else history.pushState(entry(depthNow() + 1), "", address);
}

/** Marks the entry that the browser made when the page was opened. */
export function enterFirst(): void {
  if (!entryIn(history.state)) history.replaceState(entry(0), "");
}

export const keepInAddress: HubContext["setParam"] = (name, value) =>
  history.replaceState(history.state, "", location.pathname + withParam(location.search, name, value));
