import "./phone.css";
import { closestTo } from "../../kit/closest-to";
import { guardRowRemoval } from "../../kit/double-taps";
import { keepKeyboard } from "../../kit/keyboard-room";

interface PhoneHandlers {
  /** A control of the phone was pressed. `id` is that of its thread, contact or message, if it has one. */
  pressed(control: string, id: string): void;
  typed(field: HTMLInputElement | HTMLTextAreaElement): void;
  submitted(form: HTMLFormElement): void;
  /** The member has closed the phone: by Escape, by Back or by a tap beside it. */
  dismissed(): void;
}

/** The dialog over the story that holds the phone. It reports everything that members do there. */
export function phoneLayer({ pressed, typed, submitted, dismissed }: PhoneHandlers): HTMLDialogElement {
  const layer = document.createElement("dialog");
  layer.className = "rp-phone";
  layer.setAttribute("aria-label", "RP phone");
  const press = guardRowRemoval(layer, '[data-phone="discard"]');
  layer.addEventListener("click", (event) => {
    if (event.target === layer) return dismissed();
    const control = closestTo(event, "[data-phone]");
    if (!control) return;
    const { phone = "", id = "" } = control.dataset;
    void press(event, control, () => pressed(phone, id));
  });
  layer.addEventListener("input", ({ target }) => {
    if (target instanceof HTMLTextAreaElement || target instanceof HTMLInputElement) typed(target);
  });
  keepKeyboard(layer, ".rp-phone-composer > button");
  layer.addEventListener("submit", (event) => {
    event.preventDefault();
    submitted(event.target as HTMLFormElement);
  });
  layer.addEventListener("cancel", (event) => {
    event.preventDefault();
    dismissed();
  });
  return layer;
}
