import "./screen-parts.css";
import { searchBox } from "../../chat-ui/search-box";
import { btn, icon } from "../../chat-ui/ui-components";
import { foldText } from "../../kit/fold";
import { html, type Markup, type MarkupValue } from "../../kit/html";
import { looseTextOf } from "../../kit/read";
import type { RpChatApp } from "../app/app-types";

/** Parts that many tool screens share. */

/** The closing words at the end of a screen, one line each. */
export const closingWords = (...lines: string[]): Markup =>
  html`<p class="closing-words">${lines.map((line) => html`<span>${line}</span> `)}</p>`;

/** The id lets a redraw recognise the field, so that typing goes on in it. */
export const toolSearch = ({ state }: RpChatApp, placeholder: string): Markup =>
  searchBox({ value: state.query, placeholder, label: placeholder, control: { id: "search", name: "search" } });

/** Whether one of a row's texts contains what the member searches for. */
export function isSearchedFor({ state }: RpChatApp, words: readonly unknown[]): boolean {
  const query = foldText(state.query).trim();
  return query === "" || words.some((word) => foldText(looseTextOf(word)).includes(query));
}

/** A row of buttons, one of which is chosen. Each runs `action` with its value after a colon. */
export const segments = (label: string, action: string, values: readonly string[], chosen: string): Markup =>
  html`<div class="segments" data-key="${label}" role="group" aria-label="${label}">
    ${values.map((value) =>
      btn(`${action}:${value}`, value, value === chosen ? "selected" : "plain", {
        "aria-pressed": String(value === chosen),
      }),
    )}
  </div>`;

export const buttonRow = (...buttons: Markup[]): Markup => html`<div class="tools-row">${buttons}</div>`;

export const withIcon = (name: string, label: MarkupValue): Markup => html`${icon(name)}<span>${label}</span>`;
