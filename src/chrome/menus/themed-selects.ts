import { listChanged } from "../../kit/choose-option";
import { dressPage } from "../../kit/passes";
import { dressSelect } from "./themed-select";

/**
 * Gives every select list of the page the app's own look, also those that come later. Where a browser has no popovers,
 * its own lists stay.
 */
export function themedSelects(): void {
  if (!("popover" in HTMLElement.prototype)) return;
  document.addEventListener("rerozora:dropdown-open", (event) => {
    const { detail } = event as CustomEvent<unknown>;
    for (const sheet of document.querySelectorAll<HTMLElement>(".select-sheet:popover-open")) {
      if (sheet.parentElement !== detail) sheet.hidePopover();
    }
  });
  // Coming back to a page, the browser puts chosen values into the selects without telling anybody.
  window.addEventListener("pageshow", () => {
    for (const select of document.querySelectorAll<HTMLSelectElement>("select[data-dropdown-ready]"))
      listChanged(select);
  });
  let count = 0;
  dressPage("lists", () => {
    for (const select of document.querySelectorAll("select")) {
      if (select.dataset.dropdownReady === "true" || select.closest(".themed-select")) continue;
      count += 1;
      dressSelect(select, count);
    }
  });
}
