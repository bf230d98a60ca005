/*
 * Draws the lists of World Bible entries, memories and knowledge. The three screens pick their
 * rows from the model and share entryCards, which applies the search and turns what is left into
 * cards. The kind given to it becomes part of the card's menu action, so that the handler can tell
 * which list an id belongs to.
 */
import "./records.css";
import { btn, empty, icon, link, note, pill } from "../../conversation/ui-components";
import { html, type Markup } from "../../kit/html";
import type { RpChatApp } from "../app/app-types";
import type { BibleEntry } from "../model/story-data";
import { choice, hero, isSearchedFor, noSuchTool, searchBox, tools, withIcon } from "../screens/pieces";
import type { RecordKind } from "./story-records";

export function categoryScreen(app: RpChatApp, place: string): Markup {
  const { bible } = app.model.data;
  // Only the bible's own keys count, so a place such as "constructor" gives no rows. A category
  // that exists but is empty is still an array, and gets its screen with the buttons to fill it.
  const rows = Object.hasOwn(bible, place) && bible[place];
  if (!rows) return noSuchTool();
  const kind = `bible-${place}`;
  return html`${searchBox(app, "Search entries")}${tools(
    btn(`add-entry:${kind}`, withIcon("plus", "Add entry"), "primary"),
    btn(`rebuild:bible:${place}`, withIcon("refresh", "Autofill category")),
  )}${entryCards(app, rows, kind)}${note(
    "Manual changes are authoritative. Generated entries show a link to committed source text. Live cast and relationships remain separate.",
  )}`;
}

export function memoriesScreen(app: RpChatApp): Markup {
  const { filter } = app.state;
  // Archived memories appear under "Archived" alone, whatever their source. "Automatic" shows
  // those that aren't archived and have the source "automatic"; "All" leaves the source open. The
  // comparison is strict, so archived has to be a real boolean.
  const shown = app.model.data.memories.filter(
    ({ archived, source }) =>
      archived === (filter === "Archived") &&
      (!["Automatic", "Manual"].includes(filter) || source === filter.toLowerCase()),
  );
  return html`${hero("THE MOMENTS THAT STAY", "Nothing meaningful gets lost.", "Events and facts, grounded in your story.")}${searchBox(
    app,
    "Search memories",
  )}${choice("Which memories", "filter", ["All", "Automatic", "Manual", "Archived"], filter)}${tools(
    btn("add-entry:memories", withIcon("plus", "Add memory"), "primary"),
    btn("rebuild:memories", withIcon("refresh", "Rebuild from canonical RP")),
  )}${entryCards(app, shown, "memories")}${link(
    "imports",
    "Imported history",
    "folder",
    "Import metadata is separate from individual memories",
  )}`;
}

export const knowledgeScreen = (app: RpChatApp): Markup =>
  html`${searchBox(app, "Search knowledge and theories")}${tools(
    btn("add-entry:knowledge", withIcon("plus", "Add knowledge entry"), "primary"),
  )}${entryCards(app, app.model.data.knowledge, "knowledge")}${note(
    "A theory, suspicion or character belief never silently becomes a factual memory. Reader insight does not change who knows a secret.",
  )}`;

function entryCards(app: RpChatApp, rows: readonly BibleEntry[], kind: RecordKind): Markup {
  const found = rows.filter((row) => isSearchedFor(app, row));
  // Reached both when the list has no entries and when the search matches none of them.
  if (found.length === 0) return empty("Nothing here yet. Add an entry or use the canonical rebuild tools.");
  return html`${found.map((row) => entryCard(row, kind))}`;
}

/**
 * The line above the title falls back from classification to source to "Manual", and an empty
 * string is passed over as well. The menu button shows only an icon, so its label names the entry
 * for screen readers.
 */
const entryCard = (row: BibleEntry, kind: RecordKind): Markup =>
  html`<article class="tile record-card"><div class="card-top"><span class="eyebrow">${String(row.classification || row.source || "Manual")}</span>${btn(
    `entry-menu:${kind}:${row.id}`,
    icon("dots"),
    "icon-button",
    { "aria-label": `Actions for ${row.title}` },
  )}</div><h3>${row.title}</h3><p>${row.text}</p>${
    row.sourceVariantId && btn(`source:${row.sourceVariantId}`, "View source", "text-link")
  }${row.archived && pill("Archived")}</article>`;
