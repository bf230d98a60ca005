/*
 * Mounts the knowledge screen in an element and connects it to the host. One state object per
 * mount feeds the drawing; presses and changed filters arrive through the frame, alter that state
 * and draw again. Saving, deleting and autofilling run through dialogs, which turn to the host
 * first and change the entries once its answer has been accepted. The host receives a handle with
 * which it can push new data, read a snapshot or remove the screen.
 */
import "./knowledge.css";
import { assetAddress } from "../../../kit/address";
import { newId } from "../../../kit/ids";
import { publish } from "../../../kit/publish";
import { openAutofillDialog } from "../frame/autofill-dialog";
import { scrollToDetail } from "../frame/columns";
import type { EditorDrafts, FieldValues, SeenValues } from "../frame/field-values";
import { openFormDialog } from "../frame/form-dialog";
import { messageOr, requireAccepted } from "../frame/host-answer";
import { lastKnown } from "../frame/last-known";
import { type ListView, restoreListView } from "../frame/list-view";
import { moduleFrame } from "../frame/module-frame";
import { causeOr, reasonOr } from "../frame/reasons";
import { fillQuestion, knowledgeEditor, removalQuestion } from "./dialogs";
import { editedKnowledge, knowledgeFields, type LinkableRef, type PersonRef } from "./editor";
import { KNOWLEDGE_SCOPE, type KnowledgeItem, normalizeKnowledge } from "./records";
import { type KnowledgeState, knowledgeScreen, PER_PAGE } from "./screen";
import { standalonePage } from "./standalone";

export interface KnowledgeOptions {
  entries?: unknown;
  people?: readonly PersonRef[];
  linkables?: readonly LinkableRef[];
  assetBaseUrl?: string;
  showShell?: boolean;
  /** Keeps the text of editors that were closed without saving. */
  drafts?: EditorDrafts;
  /** Keeps the search and the filters of the list. */
  list?: ListView;
  onSaveEntry?: (
    entry: KnowledgeItem,
    /** `opened` is the entry as the member has seen it. */
    change: { mode: "create" | "edit"; scope: string; previous?: KnowledgeItem; opened: KnowledgeItem | null },
  ) => unknown;
  onDeleteEntry?: (entry: KnowledgeItem, where: { scope: string }) => unknown;
  onAutofill?: (request: { category: string; mode: "missing" | "rebuild"; scope: string }) => unknown;
  onOpenLink?: (link: LinkableRef) => unknown;
  onBack?: () => unknown;
  onShellNavigate?: (area: string) => unknown;
}

export interface KnowledgeHandle {
  updateData(next: Pick<KnowledgeOptions, "entries" | "people" | "linkables">): void;
  getState(): unknown;
  destroy(): void;
}

declare global {
  interface Window {
    RerozoraKnowledge?: { mountKnowledgeTheories: typeof mountKnowledgeTheories };
  }
}

/**
 * Finds the live screen of an element when it is mounted again. Being weak, it does not keep a
 * discarded element in memory.
 */
const mounted = new WeakMap<HTMLElement, KnowledgeHandle>();
const FILTERS = ["kind", "holder", "importance", "evidence", "sort"] as const;

export function mountKnowledgeTheories(root: HTMLElement, options: KnowledgeOptions = {}): KnowledgeHandle {
  if (!(root instanceof HTMLElement)) throw new TypeError("mountKnowledgeTheories needs a DOM element");
  // Must come before the new frame is made, so that two screens do not share one element.
  mounted.get(root)?.destroy();

  // Picture names are appended without a separator, so a base from the host has to end in a slash:
  // "/art/" gives "/art/map.webp", but "/art" gives "/artmap.webp".
  const base = options.assetBaseUrl || assetAddress("features/knowledge/");
  const state: KnowledgeState = {
    entries: normalizeKnowledge(options.entries),
    people: toList(options.people),
    linkables: toList(options.linkables),
    tab: "all",
    kind: "all",
    holder: "all",
    importance: "all",
    evidence: "all",
    search: "",
    sort: "newest",
    page: 1,
    selected: "",
    revealed: new Set(),
    showsFilters: false,
  };
  // The revealed entries are not among the restored names, so each mount starts with restricted
  // entries concealed, even when the list view is kept.
  const storeListView = restoreListView(
    state,
    ["tab", "kind", "holder", "importance", "evidence", "search", "sort", "page", "selected"],
    options.list,
  );
  const frame = moduleFrame(root, {
    prefix: "skt",
    drawn: storeListView,
    drafts: options.drafts,
    screen: () =>
      standalonePage(
        knowledgeScreen(state, (picture) => `${base}${picture}`),
        options.showShell !== false,
      ),
    // Compares with undefined because an attribute without a value, such as data-add, reads as an
    // empty string.
    pressed: ({ dataset }) => ACTIONS.find(([name]) => dataset[name] !== undefined)?.[1](dataset),
    changed({ id, dataset, value }) {
      const field = id === "skt-search" ? "search" : FILTERS.find((each) => each === dataset.field);
      // Back to the first page, since the new filter can leave fewer pages than the current
      // number.
      if (field) setState({ [field]: value, page: 1 });
    },
  });

  function setState(change: Partial<KnowledgeState>): void {
    Object.assign(state, change);
    frame.draw();
  }
  const itemOf = (id: string) => state.entries.find((each) => each.id === id) ?? null;

  function edit(id: string): void {
    const opened = itemOf(id);
    // An empty id asks for a new entry. An id that is no longer in the list opens nothing.
    if (id && !opened) return;
    const current = lastKnown(opened, () => itemOf(id));
    const work = (typed: FieldValues, values: FieldValues, seen: SeenValues | null) => {
      // Asked for again when the work runs, because updateData may have replaced the entries while
      // the editor was open.
      const previous = current();
      const context = { known: state, id: newId(), now: new Date().toISOString() };
      // Serves both for the submitted values and for those that the member had seen. Both results
      // start from the same stored entry and share one id and one time, so they differ only where
      // the form values do.
      const withChanges = (form: SeenValues) => editedKnowledge(previous, { ...form, ...context });
      return save(withChanges({ typed, values }), previous, previous && seen ? withChanges(seen) : previous);
    };
    openFormDialog(
      frame,
      knowledgeEditor(opened, () => knowledgeFields(current(), state)),
      work,
      causeOr("Unable to save"),
    );
  }

  async function save(
    entry: KnowledgeItem,
    previous: KnowledgeItem | null,
    opened: KnowledgeItem | null,
  ): Promise<string> {
    // The two earlier versions are copied, so a host that alters them does not alter the state.
    // For a new entry, opened is null and previous is left out altogether.
    const saving = options.onSaveEntry?.(entry, {
      mode: previous ? "edit" : "create",
      scope: KNOWLEDGE_SCOPE,
      opened: structuredClone(opened),
      ...(previous && { previous: structuredClone(previous) }),
    });
    const answer = requireAccepted(await saving, "Host did not save entry");
    // The host may answer with its own version of the entry, which then takes the place of the
    // submitted one. It is normalized like other input, and one without an id ends in the error
    // below before the state is touched.
    const [saved] = normalizeKnowledge([answer.entry || entry]);
    if (!saved) throw new Error("Host supplied an invalid record");
    const isKnown = state.entries.some((each) => each.id === saved.id);
    // A known entry keeps its place in the array and a new one goes to the front. The order on
    // screen comes from queryKnowledge instead.
    state.entries = isKnown
      ? state.entries.map((each) => (each.id === saved.id ? saved : each))
      : [saved, ...state.entries];
    Object.assign(state, { selected: saved.id, page: 1 });
    return messageOr(answer, "Entry saved locally in preview.");
  }

  function confirmDeletion(id: string): void {
    const item = itemOf(id);
    if (!item) return;
    const remove = async () => {
      // Looked up at the moment of confirmation, so the host receives the current version. If the
      // entry has gone by then, the host is not called.
      const now = itemOf(id);
      const removing = now && options.onDeleteEntry?.(structuredClone(now), { scope: KNOWLEDGE_SCOPE });
      const answer = requireAccepted(await removing, "The host did not confirm deletion.");
      // Reached only when requireAccepted has not thrown, so a refused deletion leaves the list as
      // it was.
      state.entries = state.entries.filter((each) => each.id !== id);
      state.page = 1;
      if (state.selected === id) state.selected = "";
      return messageOr(answer, "Entry deleted from offline preview.");
    };
    openFormDialog(frame, removalQuestion(item), remove, causeOr("Operation failed"));
  }

  function confirmAutofill(mode: "missing" | "rebuild"): void {
    // Held in a constant so that the check for its presence still applies inside the callback
    // below.
    const { onAutofill } = options;
    openAutofillDialog(frame, fillQuestion(mode), {
      send: onAutofill && (() => onAutofill({ category: KNOWLEDGE_SCOPE, mode, scope: KNOWLEDGE_SCOPE })),
      sent: "Category-only request completed.",
      notSent: "No category-only autofill callback is connected.",
      reason: reasonOr("Operation failed"),
      // The answer replaces the whole list, so a host that sends entries has to send all of them
      // and not just the filled ones. Without entries the list stays.
      onAnswer({ entries }) {
        if (entries) state.entries = normalizeKnowledge(entries);
      },
    });
  }

  const DIALOGS = {
    add: () => edit(""),
    edit,
    delete: confirmDeletion,
    missing: () => confirmAutofill("missing"),
    rebuild: () => confirmAutofill("rebuild"),
  };
  /** The dialog that was opened last. Hosts can ask for it while it is open (`getState`). */
  let lastDialog: { kind: keyof typeof DIALOGS; id: string } | null = null;
  function openDialog(kind: keyof typeof DIALOGS, id = ""): void {
    // Stays set after the dialog has closed, which is why getState also looks at frame.dialog.
    lastDialog = { kind, id };
    DIALOGS[kind](id);
  }

  /** By the data attribute of the control. If a control has several, the first in this list counts. */
  const ACTIONS: readonly (readonly [attribute: string, act: (dataset: DOMStringMap) => void])[] = [
    ["back", () => void options.onBack?.()],
    ["shell", ({ shell = "" }) => void options.onShellNavigate?.(shell)],
    ["filters", () => setState({ showsFilters: !state.showsFilters })],
    ["tab", ({ tab = "all" }) => setState({ tab, page: 1 })],
    ["page", ({ page }) => setState({ page: Number(page) })],
    ["add", () => openDialog("add")],
    ["edit", ({ edit: id }) => openDialog("edit", id)],
    ["delete", ({ delete: id }) => openDialog("delete", id)],
    ["autofill", ({ autofill }) => openDialog(autofill === "rebuild" ? "rebuild" : "missing")],
    ["reveal", ({ reveal: id = "" }) => setState({ revealed: new Set(state.revealed).add(id), selected: id })],
    [
      "hide",
      ({ hide: id = "" }) =>
        setState({ revealed: new Set([...state.revealed].filter((each) => each !== id)), selected: id }),
    ],
    [
      "open",
      ({ open: id = "" }) => {
        // Draws first, so that the scrolling finds the detail of the newly selected entry.
        setState({ selected: id });
        scrollToDetail(root);
      },
    ],
    [
      "link",
      ({ link: id }) => {
        // The attribute is always a string, while linkables come from the host unconverted and may
        // carry numeric ids.
        const link = state.linkables.find((each) => String(each.id) === id);
        if (link) void options.onOpenLink?.(link);
      },
    ],
  ];

  frame.draw();
  const handle: KnowledgeHandle = {
    // A part that is left undefined keeps its current value. Filters, page, selection and revealed
    // entries are untouched.
    updateData({ entries, people, linkables }) {
      if (entries !== undefined) state.entries = normalizeKnowledge(entries);
      if (people !== undefined) state.people = toList(people);
      if (linkables !== undefined) state.linkables = toList(linkables);
      frame.draw();
    },
    // A copy, so the host cannot change the screen through it. The set of revealed ids becomes an
    // array.
    getState: () =>
      structuredClone({
        ...state,
        revealed: [...state.revealed],
        perPage: PER_PAGE,
        modal: frame.dialog && lastDialog,
        busy: frame.isBusy,
        notice: frame.notice,
      }),
    destroy() {
      frame.destroy();
      mounted.delete(root);
    },
  };
  mounted.set(root, handle);
  return handle;
}

/**
 * Guards against hosts without type checks: null or an object gives an empty list.
 */
const toList = <Each>(value: readonly Each[] | undefined): readonly Each[] => (Array.isArray(value) ? value : []);

export const knowledgeModule = (): void => void publish("RerozoraKnowledge", { mountKnowledgeTheories });
