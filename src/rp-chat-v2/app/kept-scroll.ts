import { numberOf, recordOf } from "../../kit/read";
import { readJson, tabStore } from "../../kit/storage";
import { scrollBack } from "./scroll-back";

const KEY = "rerozora.rp.scrolled";

/**
 * A tool is still where it was scrolled when the member comes back from another page, or when the browser has loaded
 * this one anew. The transcript has a way of its own.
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
