/*
 * Draws the card of the persona being played, with the portrait that the story holds under that
 * persona's id, the caller's words and an optional control.
 */
import "./people.css";
import "./pictures.css";
import { avatar } from "../../chat-ui/ui-components";
import { html, type Markup, type MarkupValue } from "../../kit/html";
import type { RpChatApp } from "../app/app-types";

export const personaCard = ({ model }: RpChatApp, words: MarkupValue, control: MarkupValue = ""): Markup => {
  const { persona, portraits } = model.data;
  return html`<section class="tile persona-card">
    ${avatar(persona.name, portraits[persona.id])}
    <div class="person-words">${words}</div>
    ${control}
  </section>`;
};
