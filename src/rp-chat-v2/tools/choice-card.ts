import "./choice-card.css";
import { attributes, html, type Markup } from "../../kit/html";

/** One of several answers, with what it means. */
export const choiceCard = (name: string, value: string, chosen: boolean, title: string, text: string): Markup =>
  html`<label class="tile choice-card"><input ${attributes({ type: "radio", name, value, checked: chosen })}><span><strong>${title}</strong><small>${text}</small></span></label>`;
