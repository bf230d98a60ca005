import "./phone.css";
import { closestTo } from "../../kit/closest-to";
import { keepKeyboard } from "../../kit/keyboard-room";
import { pressesIn } from "../../kit/single-presses";

interface Use {
  /** One of the phone's controls, which may belong to something with this id. */
  pressed(control: string, id: string): void;
  written(field: HTMLInputElement | HTMLTextAreaElement): void;
  submitted(form: HTMLFormElement): void;
  /** The way out, also beside the phone. */
  left(): void;
}

/** The phone's place over the story, with all that can be done there. */
export function phoneLayer({ pressed, written, submitted, left }: Use): HTMLDialogElement {
  const layer = document.createElement("dialog");
  layer.className = "rp-phone";
  layer.setAttribute("aria-label", "RP phone");
  const press = pressesIn(layer, '[data-phone="discard"]');
  layer.addEventListener("click", (event) => {
    if (event.target === layer) return left();
    const control = closestTo(event, "[data-phone]");
    if (!control) return;
    const { phone = "", id = "" } = control.dataset;
    void press(event, control, () => pressed(phone, id));
  });
  layer.addEventListener("input", ({ target }) => {
    if (target instanceof HTMLTextAreaElement || target instanceof HTMLInputElement) written(target);
  });
  keepKeyboard(layer, ".rp-phone-composer > button");
  layer.addEventListener("submit", (event) => {
    event.preventDefault();
    submitted(event.target as HTMLFormElement);
  });
  layer.addEventListener("cancel", (event) => {
    event.preventDefault();
    left();
  });
  return layer;
}
