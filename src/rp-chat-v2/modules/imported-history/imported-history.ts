/*
 * Shows the records that were imported into the current story, within one element, and lets the
 * member switch tabs, filter, open sources and export a summary. What the host supplies is kept in
 * `given`, what the member chose in `state`. Changes to either end in `render`, which narrows the
 * data to the current story, corrects the chosen import and has the frame draw the screen from
 * `state`. Presses find their action by `data-action`. Opening and exporting are left to the
 * host's callbacks, with a notice or a download where it gave none.
 */
import "./imported-history.css";
import { assetAddress } from "../../../kit/address";
import { downloadFile } from "../../../kit/download";
import { html } from "../../../kit/html";
import { publish } from "../../../kit/publish";
import { type Fields, looseTextOf } from "../../../kit/read";
import { type ListView, restoreListView } from "../frame/list-view";
import { moduleFrame } from "../frame/module-frame";
import {
  type CurrentRp,
  canOpen,
  scopedImportData,
  shouldShowImportedHistory,
  summarizeImport,
  summaryFile,
} from "./records";
import { type HistoryState, historyScreen } from "./screen";
import { STANDALONE_TEXTS, standalonePage } from "./standalone";

/**
 * The values are `unknown` because they come from the host. `render` passes them through
 * `scopedImportData` before the screen gets them.
 */
interface HistoryData {
  currentRp?: CurrentRp;
  imports?: unknown;
  messages?: unknown;
  extractedEntries?: unknown;
  processingSteps?: unknown;
}

export interface HistoryOptions extends HistoryData {
  assetBaseUrl?: string;
  showShell?: boolean;
  /** The tab with which it opens; `overview` by default. */
  tab?: string;
  /** Keeps the search and the filters of the list. */
  list?: ListView;
  /**
   * Without this callback or `onOpenEntry`, a press on such a record shows a notice instead.
   */
  onOpenSourceMessage?: (message: Fields) => unknown;
  onOpenEntry?: (entry: { rpId: string; kind: string; targetId: string }) => unknown;
  onExport?: (file: { summary: Fields; filename: string }) => unknown;
  onShellNavigate?: (destination: string) => unknown;
  onBack?: () => unknown;
}

/**
 * `isVisible` is a plain value that is set at mounting and by `updateData`. A host that copies it
 * has to read it again after an update.
 */
export interface HistoryHandle {
  isVisible: boolean;
  updateData(next: HistoryData): boolean;
  getSelectedTab(): string;
  destroy(): void;
}

declare global {
  interface Window {
    RerozoraImportedHistory?: {
      mountImportedRpHistory: typeof mountImportedRpHistory;
      shouldShowImportedHistory: typeof shouldShowImportedHistory;
    };
  }
}

const EXPORTED = {
  exportedFrom: "REROZORA Imported RP History — Summary Only",
  note: "Does not contain conversation content or private extracted records.",
};

export function mountImportedRpHistory(element: HTMLElement, options: HistoryOptions = {}): HistoryHandle {
  // Also refuses null, and an element that belongs to the document of another window, whose
  // `HTMLElement` is a different class.
  if (!(element instanceof HTMLElement)) throw new Error("A DOM container is required");
  // Ends the address with one slash, since picture names are appended directly: both `a/b` and
  // `a/b/` become `a/b/`.
  const base = (options.assetBaseUrl ?? assetAddress("features/imported-history/")).replace(/\/?$/, "/");
  let given: HistoryData = options;
  const state: HistoryState = {
    data: { imports: [], messages: [], entries: [], steps: [] },
    title: "",
    importId: "",
    tab: options.tab ?? "overview",
    query: "",
    role: "all",
    kind: "all",
    page: 0,
    showsMenu: false,
  };
  // Has to come before the first drawing, because `storeListView` runs after each one and would
  // otherwise store the defaults.
  const storeListView = restoreListView(state, ["importId", "tab", "query", "role", "kind", "page"], options.list);
  const frame = moduleFrame(element, {
    prefix: "sih",
    drawn: storeListView,
    wrapped: true,
    screen() {
      // This also keeps the shell and the menu away when the story has no import.
      if (state.data.imports.length === 0) return html``;
      return standalonePage(
        historyScreen(state, (picture) => `${base}${picture}`),
        { showShell: options.showShell === true, isMenuOpen: state.showsMenu },
      );
    },
    pressed: ({ dataset }) => ACTIONS.get(dataset.action ?? "")?.(dataset),
    changed({ dataset, value }) {
      const { field } = dataset;
      // Another import starts at its overview with an empty search. The filters for role and kind
      // stay as they were.
      if (field === "importId") setState({ importId: value, tab: "overview", query: "", page: 0 });
      else if (field === "query" || field === "role" || field === "kind") setState({ [field]: value, page: 0 });
    },
  });

  function setState(change: Partial<HistoryState>): void {
    Object.assign(state, change);
    render();
  }

  /** Draws the module, and returns whether it shows anything. Without an import into this story it is empty. */
  function render(): boolean {
    // `rows` is whatever else was given, including the options of the mounting; only two names are
    // changed for `scopedImportData`.
    const { currentRp, extractedEntries: entries, processingSteps: steps, ...rows } = given;
    state.data = scopedImportData(currentRp, { ...rows, entries, steps });
    state.title = looseTextOf(currentRp?.title);
    const { imports } = state.data;
    // A remembered import may be gone after an update or belong to another story. Then the first
    // one is chosen, so that the screen and the export don't refer to a missing record.
    if (!imports.some(({ id }) => looseTextOf(id) === state.importId)) state.importId = looseTextOf(imports[0]?.id);
    frame.draw();
    return imports.length > 0;
  }

  // The id alone isn't enough: rows of two imports may share one, so the row must also belong to
  // the chosen import.
  const rowOf = (rows: readonly Fields[], id?: string) =>
    rows.find((row) => looseTextOf(row.id) === id && looseTextOf(row.importId) === state.importId);

  function openSource(id?: string): void {
    const message = rowOf(state.data.messages, id);
    // Checked again at the press, since the button names only an id and the row has to be looked
    // up in the current data.
    if (!message || !canOpen(message, "sourceMessageId")) return;
    const { importId, sourceMessageId } = message;
    const source = { rpId: given.currentRp?.id, importId, messageId: message.id, sourceMessageId };
    if (options.onOpenSourceMessage) options.onOpenSourceMessage(source);
    else frame.showNotice(STANDALONE_TEXTS.source);
  }

  function openEntry(id?: string): void {
    const entry = rowOf(state.data.entries, id);
    if (!entry || !canOpen(entry, "targetId")) return;
    const target = {
      rpId: looseTextOf(given.currentRp?.id),
      kind: looseTextOf(entry.kind),
      targetId: looseTextOf(entry.targetId),
    };
    if (options.onOpenEntry) options.onOpenEntry(target);
    else frame.showNotice(STANDALONE_TEXTS.entry);
  }

  function exportSummary(): void {
    const record = state.data.imports.find(({ id }) => looseTextOf(id) === state.importId);
    if (!record) return;
    // `EXPORTED` comes last, so its two sentences replace any fields of the same name in the
    // summary.
    const summary = { ...summarizeImport(record, state.data), ...EXPORTED };
    const filename = summaryFile(record.id);
    // A host that takes the file also tells the member about it: neither the download nor the
    // notice follows.
    if (options.onExport) {
      options.onExport({ summary, filename });
      return;
    }
    downloadFile(filename, JSON.stringify(summary, null, 2));
    frame.showNotice("Summary exported (no message text).");
  }

  const ACTIONS = new Map<string, (dataset: DOMStringMap) => void>([
    ["tab", ({ tab = "overview" }) => setState({ tab, page: 0, query: "", showsMenu: false })],
    ["kind", ({ kind = "all" }) => setState({ tab: "extracted", kind, query: "", page: 0 })],
    ["page", ({ page }) => setState({ page: Number(page) })],
    ["source", ({ id }) => openSource(id)],
    ["entry", ({ id }) => openEntry(id)],
    ["export", exportSummary],
    ["menu", () => setState({ showsMenu: !state.showsMenu })],
    [
      "navigate",
      ({ destination = "" }) => {
        // The host may destroy the module during this call. The drawing that `setState` asks for
        // then does nothing, because the frame has ended.
        options.onShellNavigate?.(destination);
        setState({ showsMenu: false });
      },
    ],
    ["back", () => void options.onBack?.()],
  ]);

  // `render` makes the first drawing here; creating the frame draws nothing by itself.
  const handle: HistoryHandle = {
    isVisible: render(),
    updateData(next) {
      // Merges only the top level: a list that is left out stays, and one that is given replaces
      // the old one whole. A key given as undefined clears its value.
      given = { ...given, ...next };
      handle.isVisible = render();
      return handle.isVisible;
    },
    getSelectedTab: () => state.tab,
    destroy: frame.destroy,
  };
  return handle;
}

export const importedHistoryModule = (): void =>
  void publish("RerozoraImportedHistory", { mountImportedRpHistory, shouldShowImportedHistory });
