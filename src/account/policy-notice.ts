import "./policy-notice.css";
import { hear } from "../kit/events";
import { elementOf, html } from "../kit/html";
import { partOf } from "../kit/part-of";
import { policiesAddress } from "./open-home";

/** How soon the service refuses what a member has pressed. */
const ANSWER = 5_000;

/**
 * Until a member has accepted the policies in force (changed ones, or all of them after a provider's first
 * sign-in), the service refuses every call. The page says so and stays as it is: what the member is typing is
 * theirs, and they go when they are ready. Put off, the notice comes back only with something that they press, not
 * with the page's own calls.
 */
export function policyNotice(): void {
  let notice: HTMLElement | null = null;
  /** Refusals are told of until then. */
  let until = Number.POSITIVE_INFINITY;
  const pressed = () => {
    until = Date.now() + ANSWER;
  };

  function putOff(): void {
    notice?.remove();
    until = 0;
    for (const press of ["click", "submit"]) document.addEventListener(press, pressed, { capture: true });
  }

  hear("rerozora:policy-required", () => {
    if (notice?.isConnected || Date.now() > until) return;
    notice = noticeOf(putOff);
    document.body.append(notice);
  });
}

function noticeOf(putOff: () => void): HTMLElement {
  const notice = elementOf(html`
    <aside class="policy-notice" role="alert">
      <p>To go on with your stories, review and accept the current policies.</p>
      <a class="button" href="${policiesAddress()}">Review policies</a>
      <button type="button" class="button quiet" data-later>Later</button>
    </aside>`);
  // They may have gone on to another screen or list since.
  const review = partOf<HTMLAnchorElement>(notice, "a");
  review.addEventListener("click", () => {
    review.href = policiesAddress();
  });
  partOf(notice, "[data-later]").addEventListener("click", putOff);
  return notice;
}
