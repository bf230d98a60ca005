import { listChanged } from "../../kit/choose-option";
import { addPass } from "../../kit/passes";
import { themeSelect } from "./themed-select";

/**
 * Gives all select lists of the page the app's own look, including later ones. Browsers without popovers keep theirs.
 */
export function themedSelects(): void {
  if (!("popover" in HTMLElement.prototype)) return;
  document.addEventListener("rerozora:dropdown-open", (event) => {
    const { detail } = event as CustomEvent<unknown>;
    for (const sheet of document.querySelectorAll<HTMLElement>(".select-sheet:popover-open")) {
      if (sheet.parentElement !== detail) sheet.hidePopover();
    }
  });
  // When the member comes back to a page, the browser restores the selects' values without an event.
  window.addEventListener("pageshow", () => {
    for (const select of document.querySelectorAll<HTMLSelectElement>("select[data-dropdown-ready]"))
      listChanged(select);
  });
  let count = 0;
  addPass("lists", () => {
    for (const select of document.querySelectorAll("select")) {
      if (select.dataset.dropdownReady === "true" || select.closest(".themed-select")) continue;
      count += 1;
      themeSelect(select, count);
    }
  });
}
