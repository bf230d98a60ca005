import { recordOf, textsOf } from "../../kit/read";
import { entryIn, withParam } from "./address";
import type { HubContext } from "./view";

/* The hub's entries in the browser's history. Each stores how many others come before it, and their addresses. */

export const depthNow = (): number => entryIn(history.state)?.depth ?? 0;
export const addressesBefore = (): string[] => textsOf(recordOf(history.state).socialBefore);

const entry = (depth: number, socialBefore: readonly string[]) => ({
  ...recordOf(history.state),
  social: true,
  depth,
  socialBefore,
});

export function enter(query: string, { replace = false } = {}): void {
  const address = location.pathname + query;
  const before = addressesBefore();
  if (replace) history.replaceState(entry(depthNow(), before), "", address);
  else history.pushState(entry(depthNow() + 1, [...before, location.search]), "", address);
}

/** Marks the entry that the browser made when the page was opened. */
export function enterFirst(): void {
  if (!entryIn(history.state)) history.replaceState(entry(0, []), "");
}

export const keepInAddress: HubContext["setParam"] = (name, value) =>
  history.replaceState(history.state, "", location.pathname + withParam(location.search, name, value));
