/*
 * Draws a field for choosing character sheets from a scenario's cast: chips for the chosen ones,
 * and a picker that a button opens and closes. The picker holds the current choice. A press on one
 * of its rows and a press on a chip's unlink button both end in `choose`, which stores the new
 * list, reports it through `changed` and draws the rows again. The field wraps that callback, so
 * that it can pass the list on to its owner and then draw its chips from the same list.
 */
import { foldText } from "../../kit/fold";
import { attributes, draw, html } from "../../kit/html";
import { initialOf } from "../../kit/initial";
import { partOf } from "../../kit/part-of";
import { onAction } from "../shared/controls";
import type { People } from "./sheets";

/** Character sheets that are chosen from a scenario's cast. */
export interface SheetChoice {
  people: People;
  selected: readonly string[];
  /** Only one sheet can be chosen: choosing another replaces it. */
  isSingle?: boolean;
  /**
   * Gets the whole new list of ids, not what was added or removed.
   */
  changed(selected: readonly string[]): void;
}

/** A field that holds character sheets: those chosen as chips, and below them the cast to choose from. */
export interface SheetField extends SheetChoice {
  label: string;
}

export function sheetField(root: HTMLElement, { people, label, selected, isSingle, changed }: SheetField): void {
  draw(
    root,
    html`<div class="sheet-field">
      <div class="sheet-field-head">
        <span class="field-label">${label}</span>
        <button type="button" class="button quiet" data-sheets="open" aria-expanded="false">
          Choose Character Sheets
        </button>
      </div>
      <div class="sheet-chips"></div>
      <div class="sheet-picker" role="group" aria-label="${label}" hidden></div>
    </div>`,
  );
  const opener = partOf(root, "[data-sheets=open]");
  const place = partOf(root, ".sheet-picker");
  const picker = sheetPicker(place, {
    people,
    selected,
    isSingle,
    // The picker calls this only from `choose`, not while it is set up. That is why the chips need
    // a first `show(selected)` of their own at the end.
    changed(next) {
      changed(next);
      show(next);
    },
  });

  function show(chosen: readonly string[]): void {
    draw(
      partOf(root, ".sheet-chips"),
      chosen.length > 0
        ? html`${chosen.map(
            (id) =>
              html`<span class="chip">
                <bdi>${people.label(id)}</bdi>
                <button type="button" data-unlink="${id}" aria-label="Unlink ${people.label(id)}">×</button>
              </span>`,
          )}`
        : html`<p class="step-hint">No characters selected.</p>`,
    );
  }

  const signal = new AbortController().signal;
  onAction(root, signal, "data-sheets", () => {
    place.hidden = !place.hidden;
    opener.ariaExpanded = String(!place.hidden);
    opener.textContent = place.hidden ? "Choose Character Sheets" : "Close Picker";
  });
  onAction(root, signal, "data-unlink", (gone) => {
    // Unlinking goes through the picker, so that its row loses the mark too. With `["a", "b"]`
    // chosen and "a" gone, `choose(["b"])` leads back through `changed` to the chips.
    picker.choose(picker.chosen().filter((id) => id !== gone));
    // The chips were just drawn anew, without the button that had the focus. The first chip that
    // is left gets it, or the opener after the last one is gone.
    (root.querySelector<HTMLElement>("[data-unlink]") ?? opener).focus();
  });
  show(selected);
}

export interface SheetPicker {
  chosen(): readonly string[];
  choose(next: readonly string[]): void;
}

/** The cast to choose from, with a search. */
export function sheetPicker(root: HTMLElement, { people, selected, isSingle, changed }: SheetChoice): SheetPicker {
  // A new choice replaces this list. It is never changed in place, since it starts as the caller's
  // own list.
  let chosen = selected;
  draw(
    root,
    html`
      <p class="step-hint">
        These are references to your scenario’s existing Character Sheets. Relationships are saved only inside this
        scenario.
      </p>
      <input type="search" placeholder="Search selected Character Sheets…" aria-label="Search Character Sheets"
        autocomplete="off">
      <div class="sheet-rows"></div>
    `,
  );
  const search = partOf<HTMLInputElement>(root, "[type=search]");

  function show(): void {
    const wanted = foldText(search.value.trim());
    // Both sides are folded alike before they are compared. Someone whose sheet is gone stays in
    // the list and is found by the id.
    const found = people.cast.filter((id) => foldText(people.sheet(id)?.name ?? id).includes(wanted));
    draw(
      partOf(root, ".sheet-rows"),
      found.length > 0 ? html`${found.map(row)}` : html`<p class="step-hint">${none()}</p>`,
    );
  }

  const none = () =>
    people.cast.length === 0
      ? "No Character Sheets in this scenario. Add characters in Step 2 first."
      : "No matching Character Sheets in this cast.";

  const row = (id: string) => {
    const sheet = people.sheet(id);
    const isChosen = chosen.includes(id);
    return html`<button type="button" class="sheet-row${isChosen && " selected"}" data-sheet="${id}"
        ${attributes({ "aria-pressed": String(isChosen) })}>
      <span class="sheet-initial" aria-hidden="true">${initialOf(sheet?.name ?? "") || "?"}</span>
      <span>
        <strong>${sheet?.name || "Missing Character Sheet"}</strong>
        <small>${sheet?.role || "Linked by Character Sheet ID"}</small>
      </span>
      <span aria-hidden="true">${isChosen ? "✓" : "○"}</span>
    </button>`;
  };

  function choose(next: readonly string[]): void {
    chosen = next;
    changed(next);
    show();
  }

  onAction(root, new AbortController().signal, "data-sheet", (id) => {
    // With `isSingle`, pressing the chosen row again keeps it. Otherwise a press toggles: from
    // `["a", "b"]`, pressing "b" gives `["a"]` and pressing "c" gives `["a", "b", "c"]`, in the
    // order of choosing.
    choose(isSingle ? [id] : chosen.includes(id) ? chosen.filter((each) => each !== id) : [...chosen, id]);
    // `choose` has drawn the rows anew, so the focus has to move to the new button for the same
    // id. The id is escaped because it may contain quotes or backslashes.
    root.querySelector<HTMLElement>(`[data-sheet="${CSS.escape(id)}"]`)?.focus();
  });
  search.addEventListener("input", (event) => {
    // Otherwise the form around the search would take it for one of its fields.
    event.stopPropagation();
    show();
  });
  show();
  return { chosen: () => chosen, choose };
}
