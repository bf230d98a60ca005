import { whenRevealed } from "../kit/revealed";
import { whenPageIsSetUp } from "../kit/wait";

/** Who opens the Search page wants to type. */
export const searchFocus = (): void =>
  whenPageIsSetUp(() => {
    // A page that is still hidden can't take the focus.
    whenRevealed(() => document.getElementById("library-search")?.focus({ preventScroll: true }));
  });
