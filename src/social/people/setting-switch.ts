import "./settings.css";
import { attributes, html, type Markup } from "../../kit/html";
import { friendly, normalizeError } from "../contracts";
import { toast } from "../kit/toast";

export const settingSwitch = (key: string, label: string, isOn: boolean, note?: string): Markup =>
  html`<label class="social-setting">
    <span>${label}${note && html`<small>${note}</small>`}</span>
    <input type="checkbox" role="switch" name="${key}" ${attributes({ checked: isOn })}>
  </label>`;

/** Saves each switch in a place as soon as it is changed. A switch that can't be saved goes back. */
export function saveSwitches(place: HTMLElement, save: (key: string, isOn: boolean) => Promise<unknown>): void {
  place.addEventListener("change", async ({ target }) => {
    if (!(target instanceof HTMLInputElement) || target.type !== "checkbox") return;
    const isOn = target.checked;
    try {
      await save(target.name, isOn);
    } catch (failure) {
      target.checked = !isOn;
      toast(friendly(normalizeError(failure)), "error");
    }
  });
}
