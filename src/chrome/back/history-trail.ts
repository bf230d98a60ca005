import { pageAddress } from "../../kit/address";
import { closestTo } from "../../kit/closest-to";
import { findPublished } from "../../kit/publish";
import { recordOf } from "../../kit/read";
import { readJson, tabStore, writeJson } from "../../kit/storage";
import { whenPageRestored } from "../../kit/wait";
import { type BackDecision, backDecision } from "./back-decision";
import { isInsideRp } from "./rp-folder";
import { depthIn, readTrail, visit } from "./trail";
import { withoutSecrets } from "./without-secrets";

const TRAIL_KEY = "rerozora-navigation-trail-v1";

/**
 * Makes Back controls do the same on every page: they go one step back in the app if there is one, and otherwise where
 * the control itself leads. This has to run before everything that changes the RP's screens.
 */
export function historyTrail(): void {
  recordVisit();
  whenPageRestored(recordVisit);
  if (isInsideRp()) countScreens();
  document.addEventListener("click", goBack, { capture: true });
}

function recordVisit(): void {
  const stored = readJson(tabStore, TRAIL_KEY, readTrail);
  const known = depthIn(history.state, "rerozoraAppDepth");
  const { depth, trail } = visit(stored, withoutSecrets(location.href), known);
  if (known === null) history.replaceState({ ...recordOf(history.state), rerozoraAppDepth: depth }, "");
  if (trail !== stored) writeJson(tabStore, TRAIL_KEY, trail);
}

/** Stores in each of the RP's history entries how many of its screens come before it. */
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

/** Dialogs, and lists with several pages, have a Back of their own. */
const BACK_CONTROLS =
  ':is([data-control="back"], .shared-back, .back, .creator-back, .hero-back, .rp-back, [data-action="back"], ' +
  '[data-action="leave-chat"]):not(:is(dialog, [aria-modal="true"], [class*="pagination"]) *)';

function goBack(event: MouseEvent): void {
  const control = closestTo(event, BACK_CONTROLS);
  if (!control || event.ctrlKey || event.metaKey || event.shiftKey || event.altKey) return;
  const isInRp = isInsideRp();
  const decision = backDecision({
    leavesRp: control.matches('[data-action="leave-chat"]') && findPublished("rerozoraExitRP") !== undefined,
    // On a page with steps, the Back at its foot presses the hidden one at its top.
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
 * Opens a page of the app. If the member has just come from there, this goes a step back instead, so that going back
 * and forth doesn't fill the history.
 */
export function openOrReturn(address: string): void {
  const { pathname, search } = new URL(address);
  const before = readJson(tabStore, TRAIL_KEY, readTrail).at(-2);
  // After the browser's own Back, this is the page that was left. It is ahead in the history, so its depth is greater.
  const depth = depthIn(history.state, "rerozoraAppDepth") ?? 0;
  // An address without a query means the page as the member left it, whatever its query was.
  const page = search ? before?.page : before?.page.split("?")[0];
  if (before && page === pathname + search && before.depth < depth) WAYS["previous-page"]();
  else location.assign(address);
}

const WAYS: Record<Exclude<BackDecision, "own-way">, () => void> = {
  "leave-rp": () => findPublished("rerozoraExitRP")?.(),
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
