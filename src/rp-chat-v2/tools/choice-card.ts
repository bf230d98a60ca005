import "./choice-card.css";
import { attributes, html, type Markup } from "../../kit/html";

interface ChoiceExtras {
  /** The action that runs as soon as this is chosen, for a choice outside any form. */
  action?: string;
  picture?: string;
}

/** One of several choices, with an explanation. */
export const choiceCard = (
  name: string,
  value: string,
  chosen: boolean,
  title: string,
  text: string,
  { action, picture }: ChoiceExtras = {},
): Markup =>
  html`<label class="tile choice-card">
    <input ${attributes({ type: "radio", name, value, checked: chosen, "data-action": action })}>
    <span><strong>${title}</strong><small>${text}</small></span>
    ${picture && html`<img src="${picture}" alt="" loading="lazy" decoding="async">`}
  </label>`;
