import { attributes, draw, html } from "../../kit/html";
import { initialOf } from "../../kit/initial";
import { partOf } from "../../kit/part-of";
import { onAction } from "../shared/controls";
import type { People } from "./sheets";

/** A field that holds character sheets: those chosen as chips, and below them the cast to choose from. */
export interface SheetField {
  people: People;
  label: string;
  selected: readonly string[];
  /** Whoever is chosen takes the place of the one before. */
  isSingle?: boolean;
  changed(selected: readonly string[]): void;
}

export function sheetField(root: HTMLElement, { people, label, selected, isSingle, changed }: SheetField): void {
  let chosen = selected;
  const life = new AbortController().signal;
  draw(
    root,
    html`<div class="sheet-field">
      <div class="sheet-field-head"><span class="field-label">${label}</span>
        <button type="button" class="button quiet" data-sheets="open" aria-expanded="false">Choose Character Sheets</button></div>
      <div class="sheet-chips"></div>
      <div class="sheet-picker" role="group" aria-label="${label}" hidden>
        <p class="step-hint">These are references to your scenario’s existing Character Sheets. Relationships are saved only inside this scenario.</p>
        <input type="search" placeholder="Search selected Character Sheets…" aria-label="Search Character Sheets" autocomplete="off">
        <div class="sheet-rows"></div>
      </div></div>`,
  );
  const opener = partOf(root, "[data-sheets=open]");
  const picker = partOf(root, ".sheet-picker");
  const search = partOf<HTMLInputElement>(root, "[type=search]");

  function show(): void {
    const wanted = search.value.trim().toLowerCase();
    const found = people.cast.filter((id) => (people.sheet(id)?.name ?? id).toLowerCase().includes(wanted));
    draw(
      partOf(root, ".sheet-chips"),
      chosen.length > 0
        ? html`${chosen.map(
            (id) =>
              html`<span class="chip"><bdi>${people.label(id)}</bdi><button type="button" data-unlink="${id}" aria-label="Unlink ${people.label(id)}">×</button></span>`,
          )}`
        : html`<p class="step-hint">No characters selected.</p>`,
    );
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
    return html`<button type="button" class="sheet-row${isChosen && " selected"}" data-sheet="${id}" ${attributes({ "aria-pressed": String(isChosen) })}>
      <span class="sheet-initial" aria-hidden="true">${initialOf(sheet?.name ?? "") || "?"}</span>
      <span><strong>${sheet?.name || "Missing Character Sheet"}</strong><small>${sheet?.role || "Linked by Character Sheet ID"}</small></span>
      <span aria-hidden="true">${isChosen ? "✓" : "○"}</span></button>`;
  };

  function choose(next: readonly string[], focus: string): void {
    chosen = next;
    changed(next);
    show();
    (root.querySelector<HTMLElement>(focus) ?? opener).focus();
  }

  onAction(root, life, "data-sheets", () => {
    picker.hidden = !picker.hidden;
    opener.ariaExpanded = String(!picker.hidden);
    opener.textContent = picker.hidden ? "Choose Character Sheets" : "Close Picker";
  });
  onAction(root, life, "data-unlink", (gone) =>
    choose(
      chosen.filter((id) => id !== gone),
      "[data-unlink]",
    ),
  );
  onAction(root, life, "data-sheet", (id) =>
    choose(
      isSingle ? [id] : chosen.includes(id) ? chosen.filter((each) => each !== id) : [...chosen, id],
      `[data-sheet="${CSS.escape(id)}"]`,
    ),
  );
  search.addEventListener("input", (event) => {
    // The form around it has no such field.
    event.stopPropagation();
    show();
  });
  show();
}
