/*
 * Mounts one World Bible category in an element and connects its screen to the host's callbacks. A
 * single state object holds the entries, the shared records and the list view. Presses go through
 * a map of actions and control changes through `changed`; both update the state, open a dialog or
 * call the host. Saving and deleting ask the host first and touch the local entries only once it
 * has accepted. The host passes in new data through the returned handle.
 */
import { assetAddress } from "../../../kit/address";
import { newId } from "../../../kit/ids";
import { publish } from "../../../kit/publish";
import { looseTextOf } from "../../../kit/read";
import { causeOf } from "../../../kit/reason";
import { openAutofillDialog } from "../frame/autofill-dialog";
import type { EditorDrafts, FieldValues, SeenValues } from "../frame/field-values";
import { openFormDialog } from "../frame/form-dialog";
import { messageOr, requireAccepted } from "../frame/host-answer";
import { lastKnown } from "../frame/last-known";
import { type ListView, restoreListView } from "../frame/list-view";
import { moduleFrame } from "../frame/module-frame";
import { CATEGORY_BY_ID, CATEGORY_SPECS, categoryOf } from "./categories";
import { entryEditor, fillQuestion, removalQuestion } from "./dialogs";
import { editedEntry } from "./editor";
import {
  categoryItems,
  categoryStats,
  cleanEntry,
  filterItems,
  type WorldBibleEntry,
  type WorldBibleShared,
} from "./entries";
import { type BibleState, bibleScreen, isSharedKind } from "./screen";
import { standalonePage } from "./standalone";

export interface WorldBibleOptions {
  category?: string;
  entries?: readonly unknown[];
  shared?: WorldBibleShared;
  /**
   * Joined to file names as it stands, so it has to end with a slash.
   */
  assetBase?: string;
  showShell?: boolean;
  /** Keeps the text of editors that were closed without saving. */
  drafts?: EditorDrafts;
  /** Keeps the search and the filters of the list. */
  list?: ListView;
  /** Returns false to refuse, or `{ entry }` with what was stored. */
  onSaveEntry: (
    entry: WorldBibleEntry,
    /** `opened` is the entry as the member has seen it. */
    change: { previous: WorldBibleEntry | null; mode: "create" | "update"; opened: WorldBibleEntry | null },
  ) => unknown;
  onDeleteEntry: (entry: WorldBibleEntry) => unknown;
  onAutofill: (request: { category: string; mode: "update" | "rebuild" }) => unknown;
  /**
   * The id is null when the other screen is opened as a whole, not at one record.
   */
  onOpenShared: (record: { kind: string; id: string | null }) => unknown;
  onBack: () => unknown;
  onShellNavigate?: (area: string) => unknown;
  /** Opens another category, if each has an address of its own. Without this, the module switches by itself. */
  onOpenCategory?: (id: string) => unknown;
}

export interface WorldBibleHandle {
  setCategory(id: string): void;
  /**
   * Replaces only what is given, but replaces that completely: an empty list removes the entries,
   * and `shared` with just a scene drops the characters.
   */
  updateData(next: { entries?: readonly unknown[]; shared?: WorldBibleShared }): void;
  getCategory(): string;
  destroy(): void;
}

declare global {
  interface Window {
    RerozoraWorldBible?: typeof PUBLISHED;
  }
}

/**
 * Checked in this order when mounting, so a missing callback is named at once and not at the first
 * press.
 */
const REQUIRED = ["onSaveEntry", "onDeleteEntry", "onAutofill", "onOpenShared", "onBack"] as const;

export function mountWorldBibleCategory(element: HTMLElement, options: WorldBibleOptions): WorldBibleHandle {
  if (!(element instanceof HTMLElement)) throw new TypeError("Mount HTMLElement required");
  for (const name of REQUIRED) {
    if (typeof options?.[name] !== "function") throw new TypeError(`${name} callback required`);
  }
  const first = categoryOf(options.category ?? "background_facts");
  if (!first) throw new Error("Invalid World Bible category");

  const base = options.assetBase ?? assetAddress("features/world-bible/");
  const inFolder = (picture: string) => `${base}${picture}`;
  // Entries are cleaned without a category argument, so each keeps its own.
  const state: BibleState = {
    category: first,
    entries: (options.entries ?? []).map((entry) => cleanEntry(entry)),
    shared: options.shared ?? {},
    search: "",
    source: "all",
    sort: "recent",
    page: 1,
    revealed: new Set(),
  };

  // Runs before the first draw, so that a kept view can show from the start. Revealed secrets are
  // not among these fields and so are not part of it.
  const storeListView = restoreListView(state, ["search", "source", "sort", "page"], options.list);
  const frame = moduleFrame(element, {
    prefix: "swb",
    drawn: storeListView,
    drafts: options.drafts,
    screen() {
      const add = isSharedKind(state.category.kind) ? "Open" : "Add";
      return standalonePage(bibleScreen(state, inFolder), { showShell: options.showShell !== false, add, inFolder });
    },
    pressed: ({ dataset }) => ACTIONS.get(dataset.act ?? "")?.(dataset.id ?? "", dataset),
    changed({ dataset, value }) {
      const { field } = dataset;
      if (field === "category") {
        // The state stays as it is here, because the host does the switching.
        if (options.onOpenCategory) return void options.onOpenCategory(value);
        // Choosing from the menu resets source and sort. `show` leaves them alone, so
        // `setCategory` keeps them.
        Object.assign(state, { source: "all", sort: "recent" });
        return show(value);
      }
      // The name comes from the page and becomes a key of the state below, so only these three may
      // pass.
      if (field !== "search" && field !== "source" && field !== "sort") return;
      // A narrower result may not have the page that was open.
      setState({ [field]: value, page: 1 });
    },
  });
  // Searches the entries as they are at the time of the call. The category is compared too, as ids
  // need not be unique across categories.
  const entryOf = (id: string) =>
    state.entries.find((entry) => entry.category === state.category.id && entry.id === id) ?? null;

  function setState(change: Partial<BibleState>): void {
    Object.assign(state, change);
    frame.draw();
  }

  // An unknown id throws before anything changes. The search and the revealed secrets belong to
  // the category being left, so they go with it.
  function show(id: string): void {
    const category = categoryOf(id);
    if (!category) throw new Error("Invalid category");
    Object.assign(state, { category, search: "", page: 1, revealed: new Set() });
    frame.showNotice("");
  }

  const reasonAfter = (failed: string) => (failure: unknown) => `${failed}: ${causeOf(failure, "Unknown error")}`;

  // Handles both adding and editing. An id without an entry ends it, while an empty id passes,
  // which is how the add button asks for a new one. The entry and the characters are given as
  // functions, since `updateData` may replace them while the editor is open.
  function edit(id: string): void {
    const { category } = state;
    const opened = entryOf(id);
    if (id && !opened) return;
    const current = lastKnown(opened, () => entryOf(id));
    const known = () => state.shared.characters ?? [];
    const editor = entryEditor(category, opened, current, known);
    const work = (typed: FieldValues, values: FieldValues, seen: SeenValues | null) => {
      const previous = current();
      const ids = known().map((character) => looseTextOf(character.id));
      // Both results below get the same id and time, so they can't differ in those.
      const context = { known: ids, id: newId(), now: new Date().toISOString() };
      const withChanges = (form: SeenValues) => editedEntry(category, previous, { ...form, ...context });
      // The changes are applied to the entry as it is now, not as it was when the editor opened.
      // What the member had seen is rebuilt the same way from `seen`, which lets the host compare
      // the two.
      return save(withChanges({ typed, values }), previous, previous && seen ? withChanges(seen) : previous);
    };
    openFormDialog(frame, editor, work, reasonAfter("Save failed"));
  }

  async function save(
    entry: WorldBibleEntry,
    previous: WorldBibleEntry | null,
    opened: WorldBibleEntry | null,
  ): Promise<string> {
    const mode = previous ? "update" : "create";
    // A refusal throws here and leaves the entries untouched. The host gets copies of `previous`
    // and `opened`, so changing those doesn't reach the state.
    const answer = requireAccepted(
      await options.onSaveEntry(entry, structuredClone({ previous, mode, opened })),
      "Save rejected",
    );
    // The host's version wins, under the category that was sent. If it stores a new entry under
    // the id "42", that id is used from here on.
    const saved = answer.entry ? cleanEntry(answer.entry, entry.category) : entry;
    const isSaved = ({ category, id }: WorldBibleEntry) => category === entry.category && id === saved.id;
    // Read after the wait, so data that arrived meanwhile is kept. If `updateData` has already
    // brought the saved entry, it is replaced instead of added twice.
    state.entries = state.entries.some(isSaved)
      ? state.entries.map((each) => (isSaved(each) ? saved : each))
      : [...state.entries, saved];
    return messageOr(answer, "Entry saved. Manual changes are authoritative.");
  }

  function confirmDeletion(id: string): void {
    const entry = entryOf(id);
    if (!entry) return;
    const remove = async () => {
      // Looked up again on confirmation. If the entry has gone by then, the host isn't asked.
      const now = entryOf(id);
      const answer = requireAccepted(now && (await options.onDeleteEntry(structuredClone(now))), "Deletion rejected");
      state.entries = state.entries.filter((each) => each.category !== entry.category || each.id !== id);
      return messageOr(answer, "Entry deleted.");
    };
    openFormDialog(frame, removalQuestion(state.category, entry), remove, reasonAfter("Delete failed"));
  }

  // The category is fixed when the question opens, so the request concerns the one that was asked
  // about.
  function confirmAutofill(mode: "update" | "rebuild"): void {
    const { category } = state;
    openAutofillDialog(frame, fillQuestion(category, mode), {
      send: () => options.onAutofill({ category: category.id, mode }),
      sent: "Category-scoped request accepted.",
      reason: reasonAfter("Request failed"),
    });
  }

  // Keys are the `data-act` values of the buttons. A map has no inherited keys, so an unknown
  // action finds nothing and is ignored.
  const ACTIONS = new Map<string, (id: string, dataset: DOMStringMap) => void>([
    ["back", () => void options.onBack()],
    ["navigate", (_id, { name = "" }) => void options.onShellNavigate?.(name)],
    [
      "add",
      () => {
        const { kind } = state.category;
        if (isSharedKind(kind)) void options.onOpenShared({ kind, id: null });
        else edit("");
      },
    ],
    ["edit", edit],
    ["delete", confirmDeletion],
    ["shared", (id) => void options.onOpenShared({ kind: state.category.kind, id })],
    ["linked", (id) => void options.onOpenShared({ kind: "character", id })],
    ["autofill", () => confirmAutofill("update")],
    ["rebuild", () => confirmAutofill("rebuild")],
    ["reveal", (id) => setState({ revealed: new Set(state.revealed).add(id) })],
    ["page", (id) => setState({ page: Number(id) })],
  ]);

  frame.draw();
  return {
    setCategory: show,
    updateData({ entries, shared }) {
      if (entries) state.entries = entries.map((entry) => cleanEntry(entry));
      if (shared) state.shared = shared;
      frame.draw();
    },
    getCategory: () => state.category.id,
    destroy: frame.destroy,
  };
}

const PUBLISHED = {
  CATEGORY_SPECS,
  CATEGORY_BY_ID,
  cleanEntry,
  categoryItems,
  categoryStats,
  filterItems,
  mountWorldBibleCategory,
};

/**
 * Publishing waits for this call; importing the module alone doesn't do it.
 */
export const worldBibleModule = (): void => void publish("RerozoraWorldBible", PUBLISHED);
