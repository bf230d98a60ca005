/*
 * Applies the stored choice to the page as soon as a creator page calls it, then offers a dialog
 * with a switch that changes the choice. The device's store holds the only state, and the class
 * `compact` on `main` follows it.
 */
import { html } from "../../kit/html";
import type { PageDialog } from "../../kit/page-dialog";
import { partOf } from "../../kit/part-of";
import { deviceStore, readJson, writeJson } from "../../kit/storage";

/** The texts of a page's Appearance Options. */
export interface HeaderTexts {
  intro?: string;
  /**
   * This is also the switch's name for assistive technology.
   */
  label?: string;
  note?: string;
  more?: string;
}

/** The castle above a creator's pages, which members can hide. Their choice is stored under `key`. */
export function decorativeHeader(key: string) {
  // Only a stored `false` hides the header.
  const isShown = () => readJson(deviceStore, key, (choice) => choice !== false);
  const apply = () => document.querySelector("main")?.classList.toggle("compact", !isShown());
  apply();
  return {
    openOptions(dialog: PageDialog, { intro, label = "Show decorative header", note, more }: HeaderTexts): void {
      const element = dialog.show(
        "Appearance Options",
        html`${intro && html`<p>${intro}</p>`}
          <label class="creator-setting"><span><strong>${label}</strong>${note && html`<small>${note}</small>`}</span>
            <input type="checkbox" role="switch" aria-label="${label}"></label>
          ${more && html`<p>${more}</p>`}`,
      );
      const box = partOf<HTMLInputElement>(element, "input");
      box.checked = isShown();
      box.addEventListener("change", () => {
        // Storing comes first, because `apply` reads the choice back from the device.
        writeJson(deviceStore, key, box.checked);
        apply();
      });
    },
  };
}
