import { numberOf, recordOf } from "../../kit/read";
import { changeJson, readJson, tabStore } from "../../kit/storage";
import { nextFrame } from "../../kit/wait";
import { isRpPage } from "./rp-folder";
import { withoutSecrets } from "./without-secrets";

const PLACES_KEY = "rerozora.list.places";
const MAX_PLACES = 20;

/** If the rows take longer than this to load, the page isn't scrolled any more: the member wouldn't expect it. */
const LOAD_TIMEOUT = 10_000;

/**
 * Brings members who return to a long list (by Back, from a story or after a reload) to the row that they left. The
 * browser can't do this: it scrolls before the rows have loaded, and by pixels, although rows that were never drawn
 * have only an estimated height.
 */
export function keepListPosition(list: Element): void {
  const kept = recordOf(readJson(tabStore, PLACES_KEY, recordOf)[here()]);
  const row = numberOf(kept.row);
  if (row > 0 && isReturn()) void scrollToRow(list, row, numberOf(kept.top));
  window.addEventListener("pagehide", () => {
    const rows = Array.from(list.children, (each) => each.getBoundingClientRect());
    const at = rows.findIndex(({ bottom }) => bottom > 0);
    const place = { row: at, top: rows[at]?.top };
    changeJson(tabStore, PLACES_KEY, recordOf, ({ [here()]: _, ...others }) =>
      Object.fromEntries([...Object.entries(others), [here(), place]].slice(-MAX_PLACES)),
    );
  });
}

const here = (): string => withoutSecrets(location.href);

/** Leaving an RP opens the page from which it was entered, which the browser doesn't count as a return. */
function isReturn(): boolean {
  const [visit] = performance.getEntriesByType("navigation") as PerformanceNavigationTiming[];
  return visit?.type !== "navigate" || isRpPage(document.referrer);
}

async function scrollToRow(list: Element, row: number, top: number): Promise<void> {
  const moved = new AbortController();
  for (const type of ["wheel", "touchstart", "pointerdown", "keydown"]) {
    window.addEventListener(type, () => moved.abort(), { signal: moved.signal, passive: true });
  }
  const until = performance.now() + LOAD_TIMEOUT;
  // Rows that are drawn on the way get their real height, which moves the target again. So this repeats until it stays.
  for (let steady = 0; steady < 5 && !moved.signal.aborted && performance.now() < until; ) {
    const found = list.children[row]?.getBoundingClientRect();
    if (found) {
      const away = found.top - top;
      steady = Math.abs(away) < 1 ? steady + 1 : 0;
      window.scrollBy({ top: away, behavior: "instant" });
    }
    await nextFrame();
  }
  moved.abort();
}
