import { numberOf, recordOf } from "../../kit/read";
import { changeJson, readJson, tabStore } from "../../kit/storage";
import { nextFrame } from "../../kit/wait";
import { rememberedAddress } from "./remembered-address";
import { isRpPage } from "./rp-folder";

const PLACES_KEY = "rerozora.list.places";
const AT_MOST = 20;

/** How long rows may take to arrive before nobody expects to be moved any more. */
const PATIENCE = 10_000;

/**
 * Whoever comes back to a long list (by Back, out of a story, after a reload) finds the row that they left. The browser
 * can't do it: it looks while the rows are still on their way, and in pixels, which are a guess for rows never drawn.
 */
export function keepPlace(list: Element): void {
  const kept = recordOf(readJson(tabStore, PLACES_KEY, recordOf)[here()]);
  const row = numberOf(kept.row);
  if (row > 0 && isReturn()) void leadTo(list, row, numberOf(kept.top));
  window.addEventListener("pagehide", () => {
    const rows = Array.from(list.children, (each) => each.getBoundingClientRect());
    const at = rows.findIndex(({ bottom }) => bottom > 0);
    const place = { row: at, top: rows[at]?.top };
    changeJson(tabStore, PLACES_KEY, recordOf, ({ [here()]: _, ...others }) =>
      Object.fromEntries([...Object.entries(others), [here(), place]].slice(-AT_MOST)),
    );
  });
}

const here = (): string => rememberedAddress(location.href);

/** An RP is left by opening the page from which it was entered. */
function isReturn(): boolean {
  const [visit] = performance.getEntriesByType("navigation") as PerformanceNavigationTiming[];
  return visit?.type !== "navigate" || isRpPage(document.referrer);
}

async function leadTo(list: Element, row: number, top: number): Promise<void> {
  const moved = new AbortController();
  for (const own of ["wheel", "touchstart", "pointerdown", "keydown"]) {
    window.addEventListener(own, () => moved.abort(), { signal: moved.signal, passive: true });
  }
  const until = performance.now() + PATIENCE;
  // What is drawn on the way there takes its real height, which moves the row once more.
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
