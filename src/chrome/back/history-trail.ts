import { pageAddress } from "../../kit/address";
import { closestTo } from "../../kit/closest-to";
import { partner } from "../../kit/publish";
import { recordOf } from "../../kit/read";
import { readJson, tabStore, writeJson } from "../../kit/storage";
import { whenBroughtBack } from "../../kit/wait";
import { type BackDecision, backDecision } from "./back-decision";
import { rememberedAddress } from "./remembered-address";
import { isInsideRp } from "./rp-folder";
import { depthIn, readTrail, visit } from "./trail";

const TRAIL_KEY = "rerozora-navigation-trail-v1";

/**
 * Back means the same on every page: one step back through the app, as long as there is one, and otherwise the way
 * that the control itself names. Stands before everything that changes the RP's screens.
 */
export function historyTrail(): void {
  recordVisit();
  whenBroughtBack(recordVisit);
  if (isInsideRp()) countScreens();
  document.addEventListener("click", goBack, { capture: true });
}

function recordVisit(): void {
  const stored = readJson(tabStore, TRAIL_KEY, readTrail);
  const known = depthIn(history.state, "rerozoraAppDepth");
  const { depth, trail } = visit(stored, rememberedAddress(location.href), known);
  if (known === null) history.replaceState({ ...recordOf(history.state), rerozoraAppDepth: depth }, "");
  if (trail !== stored) writeJson(tabStore, TRAIL_KEY, trail);
}

/** Each screen that the RP opens knows how many lie before it. */
function countScreens(): void {
  if (depthIn(history.state, "rerozoraRpDepth") === null) {
    history.replaceState({ ...recordOf(history.state), rerozoraRpDepth: 0 }, "");
  }
  const push = history.pushState.bind(history);
  history.pushState = (state: unknown, title, address) => {
    const rerozoraRpDepth = (depthIn(history.state, "rerozoraRpDepth") ?? 0) + 1;
    push({ ...recordOf(history.state), ...recordOf(state), rerozoraRpDepth }, title, address);
  };
}

/** Dialogs and the pages of a list have a Back of their own. */
const BACK_CONTROLS =
  ':is([data-control="back"], .shared-back, .back, .creator-back, .hero-back, .rp-back, [data-action="back"], ' +
  '[data-action="leave-chat"]):not(:is(dialog, [aria-modal="true"], [class*="pagination"]) *)';

function goBack(event: MouseEvent): void {
  const control = closestTo(event, BACK_CONTROLS);
  if (!control || event.ctrlKey || event.metaKey || event.shiftKey || event.altKey) return;
  const isInRp = isInsideRp();
  const decision = backDecision({
    leavesRp: control.matches('[data-action="leave-chat"]') && partner("rerozoraExitRP") !== undefined,
    // The hidden Back of a step page is pressed by the one at its foot.
    isStep: !isInRp && document.querySelector('[data-control="step-back"]') !== null,
    isInRp,
    rpDepth: depthIn(history.state, "rerozoraRpDepth") ?? 0,
    appDepth: depthIn(history.state, "rerozoraAppDepth") ?? 0,
    historyLength: history.length,
    hash: location.hash,
  });
  if (decision === "own-way") return;
  event.preventDefault();
  event.stopImmediatePropagation();
  WAYS[decision]();
}

/**
 * Opens a page of the app, by a step back where the member has come from it: going to and fro adds nothing
 * to the history.
 */
export function openOrReturn(address: string): void {
  const { pathname, search } = new URL(address);
  const before = readJson(tabStore, TRAIL_KEY, readTrail).at(-2);
  // After the browser's own Back the trail ends with the page that was left, which lies ahead.
  const depth = depthIn(history.state, "rerozoraAppDepth") ?? 0;
  // Without a query it is the page as it was left, whatever that was opened with.
  const page = search ? before?.page : before?.page.split("?")[0];
  if (before && page === pathname + search && before.depth < depth) WAYS["previous-page"]();
  else location.assign(address);
}

const WAYS: Record<Exclude<BackDecision, "own-way">, () => void> = {
  "leave-rp": () => partner("rerozoraExitRP")?.(),
  "previous-screen": () => history.back(),
  "previous-page"() {
    const trail = readJson(tabStore, TRAIL_KEY, readTrail);
    if (trail.length > 1) writeJson(tabStore, TRAIL_KEY, trail.slice(0, -1));
    history.back();
  },
  chat() {
    location.hash = "/chat";
  },
  "my-rps": () => location.assign(pageAddress("rps")),
};
