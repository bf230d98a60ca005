/*
 * Draws a list of entries as cards, reduced to those that match the search. The buttons on a card
 * only name an action with the kind and id, and the handlers do the rest.
 */
import "../editors/records.css";
import { btn, empty, icon, pill } from "../../conversation/ui-components";
import { html, type Markup } from "../../kit/html";
import type { RpChatApp } from "../app/app-types";
import { formOfEntry } from "../editors/entry-record";
import type { RecordKind } from "../editors/story-records";
import { isDeletable } from "../hosts/locks";
import type { BibleEntry } from "../model/story-data";
import { isSearchedFor } from "./pieces";

export function entryCards(app: RpChatApp, rows: readonly BibleEntry[], kind: RecordKind): Markup {
  const { data } = app.model;
  // Searches the source and the values of the entry's form, so it finds what a member could read
  // in the editor.
  const found = rows.filter((row) => isSearchedFor(app, [row.source, ...Object.values(formOfEntry(data, kind, row))]));
  // This also appears when there are entries but the search matches none.
  if (found.length === 0) return empty("Nothing here yet. Add an entry or use the canonical rebuild tools.");
  return html`${found.map((row) => entryCard(row, kind))}`;
}

/**
 * The line at the top takes the first that isn't empty: classification, source, “Manual”.
 */
const entryCard = (row: BibleEntry, kind: RecordKind): Markup =>
  html`<article class="tile record-card" data-key="${row.id}"><div class="card-top"><span class="eyebrow">${String(row.classification || row.source || "Manual")}</span>${btn(
    `entry-menu:${kind}:${row.id}`,
    icon("dots"),
    "icon-button",
    { "aria-label": `Actions for ${row.title}` },
  )}</div><h3>${row.title}</h3><p>${row.text}</p>${
    row.sourceVariantId && btn(`source:${row.sourceVariantId}`, "View source", "text-link")
  }${row.archived && pill("Archived")} ${!isDeletable(row) && pill("Protected")}</article>`;
