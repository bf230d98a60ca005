import { currentPage } from "../../kit/address";
import { saysBack } from "./back-label";

/**
 * What becomes of a control that leads back. The page's own top Back is hidden, since the browser, the phone and the
 * edge swipe do the same; a step's Back and the one of a chat are kept, in one look. Null: it is no Back control.
 */
export function backKind(control: Element): "hidden" | "kept" | null {
  if (isNeverBack(control)) return null;
  const isKnown = control.matches(KNOWN);
  if (!isKnown && !saysBack(control.getAttribute("aria-label") || (control.textContent ?? ""))) return null;
  if (isStepControl(control) || currentPage() === "messages" || control.closest(".chat-shell > .app-header")) {
    return "kept";
  }
  // A button in the midst of a page leads back within its own screen, where the browser can't.
  const isPageBack = isKnown || control.matches("a") || control.closest('header, [class*="head"]') !== null;
  return isPageBack ? "hidden" : null;
}

/** What only looks like Back: candidates of a reply, tabs, pages of a list, and whatever a dialog holds. */
export const isNeverBack = (control: Element): boolean => control.matches(NEVER);
const NEVER =
  '.variant-arrow, [data-page], [aria-label="Previous saved response"], [aria-label="Previous page"], ' +
  '[class*="pagination"] *, dialog *, [aria-modal="true"] *';

/** A Back control at the foot of a creator's step. It belongs to the step, which keeps what was typed first. */
export const isStepControl = (control: Element): boolean => control.matches(STEP_CONTROLS);

export const pageHasSteps = (): boolean => document.querySelector(DRESSED_STEP_CONTROLS) !== null;

const STEP_FOOTERS = ".footer, .advanced-footer, .creator-stage-actions, .spbi-footer, .spa-footer, .spp-footer";
const STEP_CONTROLS = `:is(${STEP_FOOTERS}) *, .sor-step-previous, .creation-previous-proxy, #back-step`;
const DRESSED_STEP_CONTROLS = `.shared-back:is(${STEP_CONTROLS})`;

const KNOWN =
  ".shared-back, .spcs-back, .spbi-back, .spa-back, .spp-back, .back, .creator-back, .hero-back, .rp-back, #edit-back, " +
  "#settings-back, .notification-header > a:first-child, .settings-top > a:first-child, #fav-detail-hero > a:first-child, " +
  '[data-action="back"], [data-action="leave-chat"], button.circle-back, .sor-step-previous, #back-step, #back-btn, ' +
  '[data-action="previous"], [data-action="prev"]';
