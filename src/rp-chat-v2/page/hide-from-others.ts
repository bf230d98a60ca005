import "./hide-from-others.css";
import { currentMemberId } from "../../backend/client";
import { pageAddress } from "../../kit/address";
import { hear } from "../../kit/events";
import { elementOf, html, type Markup } from "../../kit/html";

/**
 * Members come and go in other tabs of the device. While the one who opened the story is away, nobody reads it here;
 * when they are back, everything stands as they left it. For another member the page starts anew.
 */
export function showOnlyToItsMember(opener: string): void {
  const notice = elementOf<HTMLDialogElement>(signInAgain());
  let otherTitle = "ZeduzuruRizi";
  const showOrPutAway = () => {
    const member = currentMemberId();
    const isAway = member !== opener;
    if (isAway !== notice.isConnected) {
      document.documentElement.classList.toggle("story-put-away", isAway);
      [document.title, otherTitle] = [otherTitle, document.title];
      if (isAway) document.body.append(notice);
      else {
        notice.close();
        notice.remove();
      }
    }
    if (isAway && !notice.open) notice.showModal();
    if (isAway && member !== null) location.reload();
  };
  hear("rerozora:session", showOrPutAway);
  notice.addEventListener("cancel", (event) => event.preventDefault());
  // A second Escape, or Back on a phone, closes it without asking.
  notice.addEventListener("close", showOrPutAway);
  showOrPutAway();
}

/**
 * A dialog, since an editor that was open still holds the page beneath it. Signing in has a tab of its own, so that
 * nothing unsaved is lost on the way.
 */
const signInAgain = (): Markup =>
  html`<dialog class="story-away" aria-label="Sign in to continue"><div class="opening-failure">
  <p role="alert">You have been signed out. What you were writing is kept. Sign in to continue.</p>
  <a class="button quiet" href="${pageAddress("auth", { view: "login" })}" target="_blank">Sign in</a></div></dialog>`;
