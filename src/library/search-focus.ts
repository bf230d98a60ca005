import { whenRevealed } from "../kit/revealed";
import { whenPageIsSetUp } from "../kit/wait";

/** Puts the focus into the search field, so that members can type at once. */
export const searchFocus = (): void =>
  whenPageIsSetUp(() => {
    // A page that is still hidden can't take the focus.
    whenRevealed(() => document.getElementById("library-search")?.focus({ preventScroll: true }));
  });
