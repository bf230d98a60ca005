import { accountStore } from "../../backend/account-store";
import { icon } from "../../chrome/icons/registry";
import { attributes, html, type Markup } from "../../kit/html";
import { partOf } from "../../kit/part-of";
import { redraw } from "../../kit/redraw";
import { onAction } from "../shared/controls";
import { currentScenarioId } from "./draft";
import type { ScenarioEntry } from "./entries";
import "./entry-list.css";

/** One of the scenario's lists, with the buttons that change it. */
export interface EntryList<Entry extends ScenarioEntry> {
  /** The name of the element that shows it, such as `events`. */
  name: string;
  entries(): readonly Entry[];
  /** Stores the changed list. */
  change(entries: readonly Entry[]): void;
  /** The element that shows the number of entries, and its text. */
  count: { place: string; text(entries: readonly Entry[]): string };
  none: Markup;
  row(entry: Entry, at: number): Markup;
  /** The entry's name, for the labels of its buttons. */
  nameOf(entry: Entry): string;
  /** Labels that say more than “Edit” or “Remove” and the name. */
  labels?: { edit(name: string): string; remove(name: string): string };
  edit(entry: Entry): void;
  /** The member decides the order. */
  hasOrder?: true;
}

/** Returns a function that draws the list again. */
export function entryList<Entry extends ScenarioEntry>(root: HTMLElement, list: EntryList<Entry>): () => void {
  const place = partOf(root, `[data-list="${list.name}"]`);
  const { labels = { edit: (name) => `Edit ${name}`, remove: (name) => `Remove ${name}` } } = list;
  /** The entry that was removed last. Undo brings it back, as long as the same scenario is open. */
  let removed: { entry: Entry; at: number; scenario: string } | null = null;

  function show(): void {
    if (removed?.scenario !== currentScenarioId(accountStore)) removed = null;
    const entries = list.entries();
    const rows = entries.map(
      (entry, at) => html`<article class="entry-card" data-key="${entry.id}">
        <div class="entry-words">${list.row(entry, at)}</div>
        <div class="entry-actions">
          ${list.hasOrder && moveButtons(list.nameOf(entry), at, entries.length)}
          <button type="button" class="icon-button" data-entry-action="edit"
            aria-label="${labels.edit(list.nameOf(entry))}" title="Edit">${icon("edit")}</button>
          <button type="button" class="icon-button" data-entry-action="remove"
            aria-label="${labels.remove(list.nameOf(entry))}" title="Remove">×</button>
        </div>
      </article>`,
    );
    const back =
      removed &&
      html`<p class="entry-removed" role="status"><span><bdi>${list.nameOf(removed.entry)}</bdi> was removed.</span>
        <button type="button" class="button quiet" data-entry-action="restore">Undo</button></p>`;
    const at = removed?.at ?? 0;
    const all = back ? [...rows.slice(0, at), back, ...rows.slice(at)] : rows;
    redraw(place, rows.length > 0 ? html`${all}` : html`${back}${list.none}`);
    partOf(root, list.count.place).textContent = list.count.text(entries);
  }

  const withEntryMoved = (entry: Entry, by: number): Entry[] => {
    const others = list.entries().filter(({ id }) => id !== entry.id);
    const at = list.entries().findIndex(({ id }) => id === entry.id) + by;
    return [...others.slice(0, at), entry, ...others.slice(at)];
  };

  const actions: Record<string, (entry: Entry, at: number) => void> = {
    edit: list.edit,
    remove(entry, at) {
      list.change(list.entries().filter(({ id }) => id !== entry.id));
      removed = { entry, at, scenario: currentScenarioId(accountStore) };
    },
    earlier: (entry) => list.change(withEntryMoved(entry, -1)),
    later: (entry) => list.change(withEntryMoved(entry, 1)),
  };

  onAction(place, new AbortController().signal, "data-entry-action", (action, control) => {
    const entries = list.entries();
    const id = control.closest<HTMLElement>("[data-key]")?.dataset.key;
    const at = entries.findIndex((entry) => entry.id === id);
    const entry = entries[at];
    if (action === "restore" && removed) {
      list.change([...entries.slice(0, removed.at), removed.entry, ...entries.slice(removed.at)]);
      removed = null;
    } else if (entry) actions[action]?.(entry, at);
    if (action === "edit") return;
    show();
    const next =
      action === "remove"
        ? "[data-entry-action=restore]"
        : `[data-key="${CSS.escape(id ?? "")}"] [data-entry-action=${action}]:enabled`;
    place.querySelector<HTMLElement>(next)?.focus();
  });
  show();
  return show;
}

const moveButtons = (name: string, at: number, length: number): Markup => html`
  <button type="button" class="icon-button" data-entry-action="earlier" aria-label="Move ${name} earlier"
    title="Earlier" ${attributes({ disabled: at === 0 })}>↑</button>
  <button type="button" class="icon-button" data-entry-action="later" aria-label="Move ${name} later" title="Later"
    ${attributes({ disabled: at === length - 1 })}>↓</button>
`;

/** The entry as it is in the list now. */
export const latestOf = <Entry extends ScenarioEntry>(
  entries: readonly Entry[],
  entry: Entry | null,
): Entry | undefined => entries.find(({ id }) => id === entry?.id);

/** The list with this entry in place of the one with the same id, or at the end. */
export const withEntry = <Entry extends ScenarioEntry>(entries: readonly Entry[], entry: Entry): Entry[] =>
  entries.some(({ id }) => id === entry.id)
    ? entries.map((each) => (each.id === entry.id ? { ...each, ...entry } : each))
    : [...entries, entry];
