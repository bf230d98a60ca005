/*
 * Draws the personas that match the chosen filter and the search words, and handles presses on
 * their cards. The stored personas, `filter` and the search field decide what is drawn: a handler
 * changes one of them and `show` then draws the list anew. Clicks are caught on the list itself,
 * so redrawn cards need no listeners of their own. The samples stand in until the member does
 * something that stores them.
 */
import { keepListPosition } from "../../chrome/back/list-position";
import { favouriteStar } from "../../chrome/controls/star";
import { icon } from "../../chrome/icons/registry";
import { cardMenuButton, holdable } from "../../chrome/menus/card-menus";
import { whenOwnerChanges } from "../../device/device-changes";
import { type LocalPersona, looksOf, NO_PERSONAS, type PersonaStore, tagsOf } from "../../device/personas";
import { pageAddress } from "../../kit/address";
import { closestTo } from "../../kit/closest-to";
import { closeCross, type Dialog, openDialog } from "../../kit/dialog";
import { draw, html, type Markup } from "../../kit/html";
import { askedView, keepView } from "../../kit/kept-view";
import { markChosen } from "../../kit/mark-chosen";
import { pluralize } from "../../kit/pluralize";
import { oneOf } from "../../kit/read";
import { portraitStyle } from "../../kit/sample-portrait";
import { whenPageRestored } from "../../kit/wait";
import { editAddress } from "../edit-mode";
import { type Change, makeDefault, noteUse, toggleFavorite } from "../store/changes";
import { isExample, SAMPLE_PERSONAS } from "../store/samples";
import { storedPersonas } from "../store/stored-personas";
import { FILTERS, type Filter, personasToShow } from "./filter";
import "../../library/library-page.css";
import "./personas.css";

/** My Personas: who the member can play as, and the button for a new one. */
export function personasPage(): void {
  const list = document.getElementById("persona-list");
  const search = document.getElementById("persona-search");
  if (!list || !(search instanceof HTMLInputElement)) return;

  const kept = storedPersonas(SAMPLE_PERSONAS);
  const asked = askedView();
  // A missing or unknown filter becomes "all".
  let filter: Filter = oneOf(FILTERS, asked.get("filter"), "all");
  search.value = asked.get("q") ?? "";
  let dialog: Dialog | null = null;

  function show(): void {
    const store = kept.now() ?? NO_PERSONAS;
    const shown = personasToShow(store, filter, search instanceof HTMLInputElement ? search.value : "");
    // Read before the redraw, which can replace the button that has the focus. Without this,
    // someone who presses a star with the keyboard would lose their place.
    const focused = document.activeElement?.closest<HTMLElement>("[data-persona]")?.dataset.persona;
    const isStar = document.activeElement?.classList.contains("favorite");
    if (list) draw(list, html`${shown.map((persona) => personaCard(persona, store))}`);
    // Only a star gets its focus back. If the filter no longer shows that persona, nothing matches
    // and the focus isn't moved.
    if (focused && isStar)
      list?.querySelector<HTMLElement>(`[data-persona="${CSS.escape(focused)}"] .favorite`)?.focus();

    const { length } = store.personas;
    // `every` is true for an empty list, so without the length test a store with no personas would
    // be described as examples. One persona that isn't an example is enough for the other text.
    const areExamples = length > 0 && store.personas.every(isExample);
    // Counts the whole store and not the matches: with five personas and two of them shown, it
    // still says five.
    setText("persona-count", `${pluralize(length, "persona")} · ${areExamples ? EXAMPLES : "Saved on this device"}`);
    const empty = document.getElementById("persona-empty");
    if (empty) empty.hidden = shown.length > 0;
    const isRecent = filter === "recent";
    setText("persona-empty", isRecent ? "Personas you edit or set as default will appear here." : "No personas found.");
  }

  function change(wanted: Change): boolean {
    const isKept = kept.change(wanted);
    show();
    if (!isKept) showDialog("Storage unavailable", html`<p>Your changes could not be saved on this device.</p>`);
    return isKept;
  }

  function showDialog(title: string, body: Markup): void {
    // One dialog is open at a time, so the storage message takes the place of the options.
    dialog?.close();
    dialog = openDialog({
      label: title,
      body: html`<div id="persona-dialog">
        <h2 id="persona-dialog-title">${title}</h2><div id="persona-dialog-body">${body}</div>
        <div class="app-dialog-actions"><button type="button" class="button quiet" data-close>Done</button></div>
        ${closeCross()}</div>`,
    });
  }

  function showOptions({ id, name }: LocalPersona): void {
    showDialog(name, OPTIONS);
    const actions: Record<string, () => void> = {
      view() {
        // Viewing isn't noted as a use. Editing and setting the default are, in line with the text
        // of the empty "recent" list.
        change(storeAsShown);
        location.assign(pageAddress("persona-detail", { id }));
      },
      edit() {
        change(noteUse(id));
        location.assign(editAddress(id));
      },
      default() {
        // Both steps make up one change, so they are stored together: the default is set first,
        // and the use is noted on the result. After a failure `dialog` is already the storage
        // message, which closing here would remove.
        if (change((store) => noteUse(id)(makeDefault(id)(store)))) dialog?.close();
      },
    };
    // Must follow `showDialog`, which sets `dialog`. The markup is the same for each persona, so
    // the buttons get their handlers, with this persona's id, at each opening.
    for (const option of dialog?.element.querySelectorAll<HTMLElement>("[data-option]") ?? []) {
      option.addEventListener("click", () => actions[option.dataset.option ?? ""]?.());
    }
  }

  const personaOf = (event: Event): LocalPersona | undefined => {
    const shown = closestTo(event, "[data-persona]")?.dataset.persona;
    // The attribute is text while an id may be a number, so they are compared as text:
    // 1767225600000 matches "1767225600000".
    return kept.now()?.personas.find(({ id }) => String(id) === shown);
  };

  // A link's own action isn't prevented, so the browser follows it after this listener has
  // finished its change.
  list.addEventListener("click", (event) => {
    const persona = personaOf(event);
    if (!persona) return;
    if (closestTo(event, ".favorite")) change(toggleFavorite(persona.id));
    else if (closestTo(event, ".more")) showOptions(persona);
    // A sample must be stored before its page can find it.
    else if (closestTo(event, "a")) change(storeAsShown);
  });
  search.addEventListener("input", () => {
    keepView({ q: search.value });
    show();
  });
  const tabs = document.querySelectorAll<HTMLElement>("[data-filter]");
  const markFilter = () => markChosen(tabs, (tab) => tab.dataset.filter === filter);
  for (const tab of tabs) {
    tab.addEventListener("click", () => {
      // The cast tests nothing, so the page's `data-filter` values must be names from `FILTERS`.
      filter = tab.dataset.filter as Filter;
      keepView({ filter });
      markFilter();
      show();
    });
  }
  // Marks the filter that was restored above, before any tab is pressed.
  markFilter();
  document.getElementById("new-persona")?.addEventListener("click", () => {
    // `storeAsShown` copies the samples but returns any other store as it is, so a member's own
    // list stays the same.
    change(storeAsShown);
    location.assign(pageAddress("persona-create"));
  });

  // The list may have changed in another tab, with another member, or while the page was left.
  window.addEventListener("storage", show);
  whenPageRestored(show);
  whenOwnerChanges((before) => {
    // The search words belong to the earlier member, so they are cleared only if there was one.
    // The filter stays.
    if (!before) return;
    search.value = "";
    // Setting the field's value from code sends no `input` event, so the kept view and the list
    // have to be updated here.
    keepView({ q: "" });
    show();
  });
  show();
  keepListPosition(list);
}

const EXAMPLES = "Examples: edit one to make it yours";

/** Stores the samples, too, as soon as the member does something with the list. */
const storeAsShown: Change = (store) => (store === SAMPLE_PERSONAS ? { ...store } : store);

function setText(id: string, text: string): void {
  const element = document.getElementById(id);
  if (element) element.textContent = text;
}

/**
 * Each `data-option` must match a key of `actions` in `showOptions`. A button without a match does
 * nothing.
 */
const OPTIONS = html`<div class="persona-options">
  <button type="button" class="button quiet wide persona-option" data-option="view">View details</button>
  <button type="button" class="button quiet wide persona-option" data-option="edit">
    ${icon("edit")} Edit persona
  </button>
  <button type="button" class="button quiet wide persona-option" data-option="default">
    ${icon("set_as_default")} Set as default
  </button>
</div>`;

/**
 * The list's listener and the focus handling in `show` rely on `data-persona` and the class
 * `favorite`, and the listener also on `more`, so renaming one here breaks them. Conditional parts
 * count on `html` drawing nothing for `false`.
 */
function personaCard(persona: LocalPersona, { defaultId }: PersonaStore): Markup {
  const { id, name, description, favorite } = persona;
  const isDefault = id === defaultId;
  const address = pageAddress("persona-detail", { id });
  const starLabel = favorite ? `Remove ${name} from favorites` : `Add ${name} to favorites`;
  return html`<article class="persona-card${isDefault && " is-default"}" data-persona="${id}" ${holdable()}>
    <a class="persona-portrait" href="${address}" aria-label="View ${name}" style="${portraitStyle(looksOf(persona))}">
      ${persona.image && html`<span class="visually-hidden">${name}</span>`}
    </a>
    <div class="persona-words">
      <h2 class="name">
        <a href="${address}">${name}</a>
        ${isDefault && html` <span class="default-badge">${icon("default_avatar")}Default</span>`}
      </h2>
      <p>${description}</p>
      <div class="persona-tags">
        ${isExample(persona) && html`<span class="chip example">Example</span>`}
        ${tagsOf(persona, isDefault).map((tag) => html`<span class="chip">${tag}</span>`)}
      </div>
    </div>
    <div class="persona-controls">
      ${favouriteStar({ className: "favorite", pressed: favorite, label: starLabel })}
      ${cardMenuButton("more", `Options for ${name}`)}
    </div>
  </article>`;
}
