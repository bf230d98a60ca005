/*
 * Draws the World Bible as a searchable grid of categories, each a button that leads to its own
 * route and shows how many entries it holds. Labels come from BIBLE and entries from the story,
 * matched purely by position, so both must keep the same order.
 */
import "./world-bible.css";
import { btn, icon } from "../../conversation/ui-components";
import { html, type Markup } from "../../kit/html";
import type { RpChatApp } from "../app/app-types";
import { BIBLE } from "../model/categories";
import { hero, isSearchedFor, searchBox, tools, withIcon } from "./pieces";

/**
 * Handed out by position and repeated when they run out: index 8 gets "book" again.
 */
const SYMBOLS = ["book", "clock", "folder", "people", "heart", "spark", "scene", "eye"];

export function worldBibleScreen(app: RpChatApp): Markup {
  const { bible } = app.model.data;
  // The index is attached before the search narrows the list. If only the category at index 9
  // matches, it still shows "10", counts bible[9] and opens "bible/9"; numbering after the filter
  // would open the wrong one.
  const categories = BIBLE.map((label, index) => ({ label, index })).filter((each) => isSearchedFor(app, each));
  return html`${hero("ESTABLISHED WORLD CANON", "A world worth remembering.", "Sixteen spaces. One coherent story.")}${searchBox(
    app,
    "Find a World Bible category",
  )}<div class="bible-grid">${categories.map(({ label, index }) => {
    const count = bible[index]?.length ?? 0;
    return html`<button type="button" class="tile bible-card" data-route="bible/${index}"><span class="group-number">${String(index + 1).padStart(2, "0")}</span>${icon(SYMBOLS[index % SYMBOLS.length])}<strong>${label}</strong><small>${count} ${count === 1 ? "entry" : "entries"}</small></button>`;
  })}</div>${tools(
    btn("rebuild:bible", withIcon("refresh", "Autofill entire canonical RP")),
    btn("detect-dates", "Detect story dates"),
    btn("holidays", "Refresh real-world holidays"),
  )}`;
}
