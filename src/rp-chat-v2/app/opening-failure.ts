import { signInLink } from "../../account/sign-in-link";
import { currentMemberId } from "../../backend/client";
import { pageAddress } from "../../kit/address";
import { onPageEvent } from "../../kit/events";
import { draw, html } from "../../kit/html";
import { isLostConnection, reasonOf } from "../../kit/reason";

/** Shows why an RP can't be opened, and what the member can do about it. */
export function showOpeningFailure(root: Element, failure: unknown): void {
  const reason = reasonOf(failure, "No connection.");
  if (isLostConnection(failure)) window.addEventListener("online", () => location.reload(), { once: true });
  // The member may sign in on another tab. The story can be opened then.
  onPageEvent("rerozora:session", () => void (currentMemberId() && location.reload()));
  draw(
    root,
    html`<main class="opening-failure empty-state">
      <p role="alert">Could not open this saved RP: ${reason}</p>
      ${currentMemberId() ? html`<button type="button" class="button quiet">Try again</button>` : signInLink()}
      <a class="button quiet" href="${pageAddress("rps")}">Return to My RPs</a>
    </main>`,
  );
  root.querySelector("button")?.addEventListener("click", () => location.reload());
}
