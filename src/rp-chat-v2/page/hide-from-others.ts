import "./hide-from-others.css";
import { currentMemberId } from "../../backend/client";
import { pageAddress } from "../../kit/address";
import { onPageEvent } from "../../kit/events";
import { elementOf, html, type Markup } from "../../kit/html";

/**
 * Members can sign out and in on other tabs. While the member who opened the story is signed out, it is hidden here.
 * When they come back, everything is as they left it. If another member signs in, the page is loaded again.
 */
export function showOnlyToItsMember(opener: string): void {
  const notice = elementOf<HTMLDialogElement>(signInAgain());
  let otherTitle = "ZeduzuruRizi";
  const showOrHide = () => {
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
  onPageEvent("rerozora:session", showOrHide);
  notice.addEventListener("cancel", (event) => event.preventDefault());
  // A second Escape, or Back on a phone, closes the dialog without a `cancel` event. It has to open again then.
  notice.addEventListener("close", showOrHide);
  showOrHide();
}

/** Only a dialog can cover an editor that is open. Signing in opens another tab, so that nothing unsaved is lost. */
const signInAgain = (): Markup =>
  html`<dialog class="story-away" aria-label="Sign in to continue"><div class="opening-failure">
  <p role="alert">You’ve been signed out. What you were writing is saved. Sign in to continue.</p>
  <a class="button quiet" href="${pageAddress("auth", { view: "login" })}" target="_blank">Sign in</a></div></dialog>`;
