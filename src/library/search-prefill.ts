import { whenRevealed } from "../kit/revealed";
import { whenPageIsSetUp } from "../kit/wait";

/** `?q=` on the Search page is searched for at once, and typing goes on from there. */
export function searchPrefill(): void {
  whenPageIsSetUp(() => {
    const field = document.querySelector<HTMLInputElement>("#library-search");
    if (!field) return;
    const asked = new URLSearchParams(location.search).get("q");
    if (asked) {
      field.value = asked;
      field.dispatchEvent(new Event("input", { bubbles: true }));
    }
    // A page that is still hidden can't take the focus.
    whenRevealed(() => field.focus({ preventScroll: true }));
  });
}
