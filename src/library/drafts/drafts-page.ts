/*
 * Fills the drafts list from the device's storage and keeps the two in step. Unfinished text is
 * filed first, then all drafts are read into `entries`, which the tab and the search text narrow
 * down before the cards are drawn. Typing or changing tabs only filters the entries already read,
 * while a change in storage or in a dialog reads them again. A click on a card goes either to a
 * dialog or to the code that makes the draft the current one, which then returns the page to open.
 */
import { accountStore } from "../../backend/account-store";
import { icon } from "../../chrome/icons/registry";
import { cardMenuButton, holdable } from "../../chrome/menus/card-menus";
import { reloadAfterSignOut, whenDeviceChanges } from "../../device/device-changes";
import { cssPicture } from "../../kit/address";
import { cardList } from "../../kit/card-list";
import { html, type Markup } from "../../kit/html";
import { newId } from "../../kit/ids";
import { askedView, keepView } from "../../kit/kept-view";
import { markChosen } from "../../kit/mark-chosen";
import { pageDialog } from "../../kit/page-dialog";
import { partOf } from "../../kit/part-of";
import { pluralize } from "../../kit/pluralize";
import { portraitStyle } from "../../kit/sample-portrait";
import { listAllDrafts, openCreatorDraft, saveCreatorDrafts } from "./creator-drafts";
import { draftDialogs } from "./draft-dialogs";
import { DRAFT_KEYS, type DraftEntry, draftsToShow, elapsed, isExample, isFromCreator } from "./draft-entries";
import { addCurrentToDrafts, openScenario } from "./open-scenario";
import "../library-page.css";
import "./drafts-page.css";

/** My Drafts: what the member has begun on this device. */
export function draftsPage(): void {
  const list = document.getElementById("draft-list");
  // On a page without the list nothing below runs, so no text is filed and no listeners are added.
  if (!list) return;
  const search = partOf<HTMLInputElement>(document, "#draft-search");
  const empty = partOf(document, "#empty-drafts");
  const tabs = document.querySelectorAll<HTMLElement>("[data-filter]");
  const asked = askedView();
  let filter = asked.get("type") ?? "all";
  search.value = asked.get("q") ?? "";

  /** What the member is still writing is added to the drafts first, so that it is listed too. */
  const entriesNow = () => {
    // The result is ignored here: if the device has no room, the list is still built from what is
    // stored.
    addCurrentToDrafts(accountStore);
    saveCreatorDrafts(accountStore);
    return listAllDrafts(accountStore);
  };
  let entries = entriesNow();
  // Uses `cards`, which is declared further down, so it must not be called before that line has
  // run. The first call is the last statement of this function.
  const show = () => {
    const shown = draftsToShow(entries, filter, search.value);
    markChosen(tabs, (tab) => tab.dataset.filter === filter);
    cards.show(list, shown);
    empty.hidden = shown.length > 0;
  };
  const refresh = () => {
    entries = entriesNow();
    show();
  };

  const dialogs = draftDialogs(pageDialog(), refresh);
  const open = (entry: DraftEntry) => {
    // The creators come first because their character sheets also have the type "character" and
    // would otherwise end up in the short edit dialog.
    if (isFromCreator(entry.source)) dialogs.openDraftPage(openCreatorDraft(accountStore, entry));
    else if (entry.type === "character") dialogs.editCharacter(entry);
    else dialogs.openDraftPage(openScenario(accountStore, entry));
  };
  const cards = cardList(cardMarkup, (card, entry) => {
    partOf(card, ".draft-open").addEventListener("click", () => open(entry));
    partOf(card, ".draft-menu").addEventListener("click", () => dialogs.options(entry));
  });

  const change = () => {
    keepView({ type: filter === "all" ? "" : filter, q: search.value });
    show();
  };
  search.addEventListener("input", change);
  for (const tab of tabs) {
    tab.addEventListener("click", () => {
      filter = tab.dataset.filter ?? "all";
      change();
    });
  }
  partOf(document, "#new-draft").addEventListener("click", dialogs.newDraft);
  // One key occurs twice among these, as `scenarios` and `keptScenarios` are two readings of the
  // same stored list.
  whenDeviceChanges(Object.values(DRAFT_KEYS), refresh);
  reloadAfterSignOut();
  show();
}

/**
 * A draft's picture, or artwork if it has none. Only the examples have faces: a member's own character shows the moon.
 */
function coverOf({ type, cover, picture, source }: DraftEntry): Markup {
  // A picture of the draft's own wins for both types. The artwork and the faces are considered
  // only after "none".
  const own = cssPicture(picture);
  if (own !== "none") return html`<div class="draft-cover" style="--cover: ${own} center / cover"></div>`;
  if (type !== "character")
    return html`<div class="draft-cover ${cover}" role="img" aria-label="Placeholder draft artwork"></div>`;
  // The sample with the cover "character ilvane" gets portrait 1, and the other sample character,
  // whose cover is just "character", gets 0.
  const portrait = source === "samples" ? (cover.endsWith("ilvane") ? 1 : 0) : null;
  return html`<div class="draft-cover"><div class="sample-face" style="${portraitStyle({ portrait })}"></div></div>`;
}

function cardMarkup(entry: DraftEntry): Markup {
  const { type, title, description, updated, selected } = entry;
  const isCharacter = type === "character";
  // Decides only the button's words, icon and class; `open` chooses the destination without it.
  // The untitled sample has no description and says "Edit", while the seaside one says "Continue".
  const isEdit = isCharacter || !description;
  const edited = elapsed(updated);
  // Each card needs an id of its own, because the buttons all read "Edit" or "Continue" and are
  // told apart by the title they refer to.
  const heading = newId();
  return html`<article class="draft-card" ${holdable()}>
    ${coverOf(entry)}
    <div class="draft-words">
      <div class="draft-badges">
        <span class="draft-type">
          ${icon(isCharacter ? "cast_characters" : "my_drafts")}
          ${isCharacter ? "Character Draft" : "Scenario Draft"}
        </span>
        <span>${icon("privacy_safety")}Private draft</span>
        ${cardMenuButton("draft-menu", "Draft options")}
      </div>
      <h2 id="${heading}">${title}</h2>
      <p>${description || "No description yet…"}</p>
      ${
        selected.length > 0 &&
        html`<div class="cast-summary">
          ${icon("cast_characters")}
          ${pluralize(selected.length, "character")} selected
        </div>`
      }
      <div class="draft-foot">
        <span>${isExample(entry) ? "Example" : edited && html`Last edited ${edited}`}</span>
        <button type="button" class="button quiet draft-open${isEdit && " edit-draft"}" aria-describedby="${heading}">
          ${icon(isEdit ? "edit" : "forward")}
          ${isEdit ? "Edit" : "Continue"}
        </button>
      </div>
    </div>
  </article>`;
}
