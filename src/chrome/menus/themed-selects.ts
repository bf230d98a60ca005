import { dressPage } from "../../kit/passes";
import { closeListFrom, dressSelect } from "./themed-select";

/** Gives every select list of the page the app's own look, also those that come later. */
export function themedSelects(): void {
  document.addEventListener("rerozora:dropdown-open", (event) => closeListFrom((event as CustomEvent<unknown>).detail));
  document.addEventListener("click", ({ target }) => closeListFrom(target), { capture: true });
  let count = 0;
  dressPage("lists", () => {
    for (const select of document.querySelectorAll("select")) {
      if (select.dataset.dropdownReady === "true" || select.closest(".themed-select")) continue;
      count += 1;
      dressSelect(select, count);
    }
  });
}
