import "./policy-notice.css";
import { hear } from "../kit/events";
import { elementOf, html } from "../kit/html";
import { partOf } from "../kit/part-of";
import { policiesAddress } from "./open-home";

/**
 * Until a member has accepted the policies in force (changed ones, or all of them after a provider's first sign-in),
 * the service refuses every call. The page says so once and stays as it is: what the member is typing is theirs, and
 * they go when they are ready.
 */
export function policyNotice(): void {
  const stop = hear("rerozora:policy-required", () => {
    stop();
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
    notice.querySelector("[data-later]")?.addEventListener("click", () => notice.remove());
    document.body.append(notice);
  });
}
