import { numberOf, recordOf } from "../../kit/read";
import { readJson, tabStore } from "../../kit/storage";
import { scrollBack } from "./scroll-back";

const KEY = "rerozora.rp.scrolled";

/**
 * Scrolls a tool back to where it was when the member returns from another page or reloads this one. The chat isn't
 * scrolled back: it opens at its latest message.
 */
export function keepScroll(
  { state, model }: { state: { route: string }; model: { activeId: string } },
  scroller: () => HTMLElement | null,
  signal: AbortSignal,
): void {
  const here = () => `${model.activeId}/${state.route}`;
  const left = readJson(tabStore, KEY, recordOf);
  const place = scroller();
  if (place && state.route !== "chat" && left.at === here() && isReturn()) scrollBack(place, numberOf(left.top));
  const leave = () => void tabStore.write(KEY, JSON.stringify({ at: here(), top: scroller()?.scrollTop ?? 0 }));
  window.addEventListener("pagehide", leave, { signal });
}

function isReturn(): boolean {
  const [visit] = performance.getEntriesByType("navigation") as PerformanceNavigationTiming[];
  return visit?.type !== "navigate";
}
