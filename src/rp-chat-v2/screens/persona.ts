/*
 * Shows who the member plays as, followed by a form that edits the story's own copy of that
 * persona. The card is exported on its own so that the pictures screen can reuse it with other
 * words and a button.
 */
import "./pictures.css";
import { avatar, btn, note } from "../../conversation/ui-components";
import { html, type Markup, type MarkupValue } from "../../kit/html";
import type { RpChatApp } from "../app/app-types";
import { type FormRows, fields, toolForm } from "./form-fields";
import { tools } from "./pieces";

/**
 * Each name is also the key under which the value is looked up in the persona, so renaming one
 * here empties its field.
 */
const PERSONA: FormRows = [
  { name: "name", label: "RP display name", extra: { required: true } },
  { name: "role", label: "Role in this story" },
  { name: "notes", label: "RP notes", as: "area" },
];

/**
 * The caller supplies the words and, if wanted, a control after them; only the avatar is fixed. A
 * persona without a portrait hands avatar undefined beside the name.
 */
export const personaCard = ({ model }: RpChatApp, words: MarkupValue, control: MarkupValue = ""): Markup => {
  const { persona, portraits } = model.data;
  return html`<section class="tile persona-card">${avatar(persona.name, portraits[persona.id])}<div class="person-words">${words}</div>${control}</section>`;
};

export function personaScreen(app: RpChatApp): Markup {
  const { persona } = app.model.data;
  return html`${personaCard(app, html`<span class="eyebrow">PLAYING AS</span><h2>${persona.name}</h2><p>${persona.role}</p>`)}${toolForm(
    "persona",
    fields(PERSONA, persona),
  )}${tools(btn("change-persona", "Change persona"), btn("master-studio", "Edit saved persona", "plain"))}${note(
    "The persona editor outside RP is not part of this prototype. RP edits do not change master profiles.",
  )}`;
}
