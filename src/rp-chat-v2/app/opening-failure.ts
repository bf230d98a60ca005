import { signInLink } from "../../account/sign-in-link";
import { currentMemberId } from "../../backend/client";
import { pageAddress } from "../../kit/address";
import { hear } from "../../kit/events";
import { draw, html } from "../../kit/html";
import { isLostConnection, reasonOf } from "../../kit/reason";

/** What stands in place of an RP that can't be opened. */
export function showOpeningFailure(root: Element, failure: unknown): void {
  const reason = reasonOf(failure, "There is no connection.");
  if (isLostConnection(failure)) window.addEventListener("online", () => location.reload(), { once: true });
  // Whoever has signed in, perhaps in another tab, is here for the story.
  hear("rerozora:session", () => void (currentMemberId() && location.reload()));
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
