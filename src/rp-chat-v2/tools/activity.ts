/*
 * Lists what changed in a story, from the member's saved changes and the engine's own notes, with
 * search and a filter by actor. The list and the detail dialog both build their rows through
 * activityRows, so an id on a card finds the same row again when pressed. Engine rows get their id
 * from their position, which therefore has to stay put between drawing and pressing.
 */
import "../editors/records.css";
import { btn, empty, link } from "../../conversation/ui-components";
import { html, type Markup } from "../../kit/html";
import { type Fields, textOf, wordOf } from "../../kit/read";
import { openAppDialog } from "../app/app-dialog";
import type { RpChatApp } from "../app/app-types";
import type { Action } from "../app/tool";
import { wholeId } from "../app/whole-id";
import { identified } from "../model/rows";
import type { ConnectedRpModel } from "../model/types";
import { choice, isSearchedFor, searchBox } from "./pieces";

/** What members changed, then what the story engine noted. */
const activityRows = ({ data, rp }: Pick<ConnectedRpModel, "data" | "rp">): Fields[] => [
  ...identified(data.activity, "activity"),
  ...rp.activity.map((row, place) => ({ ...row, id: `engine-${place}`, actor: row.actor === "User" ? "User" : "AI" })),
];

export function activityList(app: RpChatApp): Markup {
  const { filter } = app.state;
  // Ids are given before this filter runs, so hiding rows does not renumber the rest. A row must
  // pass both search and actor; engine rows with any actor but "User" count as "AI".
  const rows = activityRows(app.model).filter(
    (row) =>
      isSearchedFor(app, [row.type, row.actor, row.status, changeOf(row.before), changeOf(row.after)]) &&
      (filter === "All" || row.actor === filter),
  );
  // The placeholder also appears when rows exist but none passes the search and the filter.
  return html`${searchBox(app, "Search continuity activity")}${choice("Whose activity", "filter", ["All", "User", "AI"], filter)}${rows.map(activityCard)}${
    rows.length === 0 && empty("Changes appear here when you save or continue the story.")
  }`;
}

/**
 * JSON.stringify returns undefined for undefined, which becomes an empty string here. Text keeps
 * its quotation marks, and the search sees the same form as the card.
 */
const changeOf = (value: unknown): string => JSON.stringify(value) ?? "";

function activityCard(row: Fields): Markup {
  // The first id that is present wins: candidate, then variant, then source variant. With none of
  // them the card has no source button.
  const source = wordOf(row.candidateId) || wordOf(row.variantId) || wordOf(row.sourceVariantId);
  // A missing or null "before" gives way to the turn id. "After" is tested against undefined
  // alone, so a change to null still shows as an arrow and null.
  return html`<article class="tile record-card"><div class="card-top"><span class="eyebrow">${[wordOf(row.actor), wordOf(row.status) || "committed"].filter(Boolean).join(" · ")}</span><small>${timeOf(row.at)}</small></div><h3>${wordOf(row.type)}</h3><p>${changeOf(row.before ?? row.turnId ?? "")}</p>${
    row.after !== undefined && html`<p>→ ${changeOf(row.after)}</p>`
  }${source && btn(`source:${source}`, "View committed source", "text-link")}${btn(`activity-detail:${wordOf(row.id)}`, "Details / Correct", "text-link")}</article>`;
}

function timeOf(at: unknown): string {
  // A value that cannot be read as a date gives an invalid Date with NaN as its time, not an
  // exception, hence the check before formatting. Valid times follow the reader's locale.
  const time = new Date(textOf(at));
  return Number.isNaN(time.getTime())
    ? "Mock event"
    : time.toLocaleTimeString([], { hour: "2-digit", minute: "2-digit" });
}

export const showActivityDetail: Action = (app, args) => {
  // Searches all rows, not the filtered ones, so the dialog does not depend on the current search
  // or filter.
  const row = activityRows(app.model).find((each) => each.id === wholeId(args));
  openAppDialog(
    app,
    "Continuity details",
    html`<pre class="record-text">${JSON.stringify(row, null, 2)}</pre><div class="nav-list">${link("scene", "Correct scene")}${link("date", "Correct story time")}${link("memories", "Correct a memory")}</div>`,
  );
};
