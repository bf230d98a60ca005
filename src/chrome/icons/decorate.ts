import { dressPage } from "../../kit/passes";
import { swap } from "./swap";

/** Any element may ask for a picture. What the app draws itself carries its own from the start. */
export const decorate = (): void =>
  dressPage("icons", () => {
    for (const slot of document.querySelectorAll<HTMLElement>("[data-sor-icon-key]")) {
      swap(slot, slot.dataset.sorIconKey);
    }
  });
