import "./policy-notice.css";
import { onPageEvent } from "../kit/events";
import { elementOf, html } from "../kit/html";
import { partOf } from "../kit/part-of";
import { policiesAddress } from "./sign-in-addresses";

/** If a call is refused within this time after a press, the press is taken to be the reason for the call. */
const REFUSAL_WITHIN = 5_000;

/**
 * The service refuses every call until a member has accepted the policies in force: after a change of policies, and
 * after a first sign-in with a provider. This notice says so. It doesn't leave the page, since the member may be
 * typing. After "Later" it comes back only if something that the member presses is refused, not for the page's own
 * calls.
 */
export function policyNotice(): void {
  let notice: HTMLElement | null = null;
  /** Refusals after this time don't show the notice. */
  let until = Number.POSITIVE_INFINITY;
  const allowNotice = () => {
    until = Date.now() + REFUSAL_WITHIN;
  };

  function postpone(): void {
    notice?.remove();
    until = 0;
    for (const press of ["click", "submit"]) document.addEventListener(press, allowNotice, { capture: true });
  }

  onPageEvent("rerozora:policy-required", () => {
    if (notice?.isConnected || Date.now() > until) return;
    notice = noticeOf(postpone);
    document.body.append(notice);
  });
}

function noticeOf(postpone: () => void): HTMLElement {
  const notice = elementOf(html`
    <aside class="policy-notice" role="alert">
      <p>To continue your stories, review and accept the current policies.</p>
      <a class="button" href="${policiesAddress()}">Review policies</a>
      <button type="button" class="button quiet" data-later>Later</button>
    </aside>`);
  // The member may have moved on to another screen or list since, and should come back to that one.
  const review = partOf<HTMLAnchorElement>(notice, "a");
  review.addEventListener("click", () => {
    review.href = policiesAddress();
  });
  partOf(notice, "[data-later]").addEventListener("click", postpone);
  return notice;
}
