import { addPass } from "../../kit/passes";
import { swap } from "./swap";

/** Puts icons into the elements that ask for one by `data-sor-icon-key`. What the app draws has its own already. */
export const decorate = (): void =>
  addPass("icons", () => {
    for (const slot of document.querySelectorAll<HTMLElement>("[data-sor-icon-key]")) {
      swap(slot, slot.dataset.sorIconKey);
    }
  });
