import "./pieces.css";
import { searchBox } from "../../conversation/search-box";
import { btn, icon } from "../../conversation/ui-components";
import { folded } from "../../kit/fold";
import { html, type Markup, type MarkupValue } from "../../kit/html";
import { wordOf } from "../../kit/read";
import type { RpChatApp } from "../app/app-types";

/** What many tool screens are made of. */

/** A few words of the house below everything else, line by line. */
export const closing = (...lines: string[]): Markup =>
  html`<p class="closing-words">${lines.map((line) => html`<span>${line}</span> `)}</p>`;

/** Typing draws the screen anew, so the field is known by its id. */
export const toolSearch = ({ state }: RpChatApp, placeholder: string): Markup =>
  searchBox({ value: state.query, placeholder, label: placeholder, control: { id: "search", name: "search" } });

/** A row is found by the words that members read in it. */
export function isSearchedFor({ state }: RpChatApp, words: readonly unknown[]): boolean {
  const query = folded(state.query).trim();
  return query === "" || words.some((word) => folded(wordOf(word)).includes(query));
}

/** Buttons of which one is chosen: `action` with each value behind a colon. */
export const segments = (label: string, action: string, values: readonly string[], chosen: string): Markup =>
  html`<div class="segments" data-key="${label}" role="group" aria-label="${label}">
    ${values.map((value) =>
      btn(`${action}:${value}`, value, value === chosen ? "selected" : "plain", {
        "aria-pressed": String(value === chosen),
      }),
    )}
  </div>`;

export const tools = (...buttons: Markup[]): Markup => html`<div class="tools-row">${buttons}</div>`;

export const withIcon = (name: string, label: MarkupValue): Markup => html`${icon(name)}<span>${label}</span>`;
