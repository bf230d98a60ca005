/*
 * Mounts a browsable list of knowledge entries in an element the host supplies, with dialogs to
 * add, edit, delete and autofill. One state object per mount feeds `knowledgeScreen`; list
 * controls change it through `go`, which also redraws. Presses are looked up in `ACTIONS` by data
 * attribute, and those that need a dialog go on through `ask`. Saving and deleting hand the entry
 * to the host's callback first and touch the state only once its answer is accepted. The host
 * sends later data in through `updateData` and reads a copy of the state with `getState`.
 */
import "./knowledge.css";
import { assetAddress } from "../../../kit/address";
import { newId } from "../../../kit/ids";
import { publish } from "../../../kit/publish";
import { asLeft, type ListView } from "../frame/as-left";
import { leadToReading } from "../frame/beside";
import { askToFill } from "../frame/fill-request";
import { accepted, saidOf } from "../frame/host-answer";
import { lastKnown } from "../frame/last-known";
import { moduleFrame } from "../frame/module-frame";
import { askFor } from "../frame/question";
import { causeOr, reasonOr } from "../frame/reasons";
import type { Seen, Typed, TypedWords } from "../frame/typed";
import { standingAlone } from "./alone";
import { knowledgeFields, type LinkableRef, type PersonRef, writtenKnowledge } from "./editor";
import { fillQuestion, knowledgeEditor, removalQuestion } from "./questions";
import { KNOWLEDGE_SCOPE, type KnowledgeItem, normalizeKnowledge } from "./records";
import { type KnowledgeState, knowledgeScreen, PER_PAGE } from "./screen";

export interface KnowledgeOptions {
  /**
   * Typed `unknown` because the host's data is not relied on: it passes through
   * `normalizeKnowledge` at mounting, in `updateData` and after an autofill.
   */
  entries?: unknown;
  people?: readonly PersonRef[];
  linkables?: readonly LinkableRef[];
  assetBaseUrl?: string;
  showShell?: boolean;
  /** Keeps the text of editors that were closed without saving. */
  words?: TypedWords;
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
 * One handle per element, so that a second mount on the same root can end the first before it
 * draws. The map is weak and does not keep a discarded element in memory.
 */
const mounted = new WeakMap<HTMLElement, KnowledgeHandle>();
/**
 * Each name is both a `data-field` value in the markup and a key of the state, which lets
 * `changed` write the value without a table in between. Renaming one side alone breaks that
 * filter.
 */
const FILTERS = ["kind", "holder", "importance", "evidence", "sort"] as const;

export function mountKnowledgeTheories(root: HTMLElement, options: KnowledgeOptions = {}): KnowledgeHandle {
  if (!(root instanceof HTMLElement)) throw new TypeError("mountKnowledgeTheories needs a DOM element");
  mounted.get(root)?.destroy();

  const base = options.assetBaseUrl || assetAddress("features/knowledge/");
  const state: KnowledgeState = {
    entries: normalizeKnowledge(options.entries),
    people: listed(options.people),
    linkables: listed(options.linkables),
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
  // `revealed` and `showsFilters` are not among the keys named here, so what a member has revealed
  // belongs to one mount only.
  const noteList = asLeft(
    state,
    ["tab", "kind", "holder", "importance", "evidence", "search", "sort", "page", "selected"],
    options.list,
  );
  const frame = moduleFrame(root, {
    prefix: "skt",
    drawn: noteList,
    words: options.words,
    screen: () =>
      standingAlone(
        knowledgeScreen(state, (picture) => `${base}${picture}`),
        options.showShell !== false,
      ),
    // An attribute without a value still counts, since only `undefined` means absent. `ACTIONS` is
    // a `const` declared further down, which works because it is read at a press and not while the
    // frame is being built.
    pressed: ({ dataset }) => ACTIONS.find(([name]) => dataset[name] !== undefined)?.[1](dataset),
    changed({ id, dataset, value }) {
      const field = id === "skt-search" ? "search" : FILTERS.find((each) => each === dataset.field);
      // Back to page 1, because the page that was open may not exist in the newly filtered list.
      if (field) go({ [field]: value, page: 1 });
    },
  });

  // For changes to the list that must show at once. `save` and `remove` write to the state
  // directly and do not draw.
  function go(change: Partial<KnowledgeState>): void {
    Object.assign(state, change);
    frame.draw();
  }
  const itemOf = (id: string) => state.entries.find((each) => each.id === id) ?? null;

  // An empty id asks for a new entry. An id that is no longer in the list opens nothing.
  function edit(id: string): void {
    const opened = itemOf(id);
    if (id && !opened) return;
    // The fields and the save both ask `current()` instead of using `opened`, because `updateData`
    // can replace the entries while the dialog is open.
    const current = lastKnown(opened, () => itemOf(id));
    const work = (typed: Typed, values: Typed, seen: Seen | null) => {
      const previous = current();
      // Made once per submission and shared by both calls of `written`. The entry to save and the
      // entry as seen then get the same id and time and differ only by the words put in.
      const around = { known: state, id: newId(), now: new Date().toISOString() };
      const written = (words: Seen) => writtenKnowledge(previous, { ...words, ...around });
      return save(written({ typed, values }), previous, previous && seen ? written(seen) : previous);
    };
    askFor(
      frame,
      knowledgeEditor(opened, () => knowledgeFields(current(), state)),
      work,
      causeOr("Unable to save"),
    );
  }

  // The order matters: a callback that throws or rejects, or a record that cannot be normalized,
  // ends the method before the state is changed, so the list stays as it was.
  async function save(
    entry: KnowledgeItem,
    previous: KnowledgeItem | null,
    opened: KnowledgeItem | null,
  ): Promise<string> {
    // The earlier versions go out as clones, so a host that alters them does not alter the list.
    // For a new entry `previous` is null and the key is left out altogether.
    const saving = options.onSaveEntry?.(entry, {
      mode: previous ? "edit" : "create",
      scope: KNOWLEDGE_SCOPE,
      opened: structuredClone(opened),
      ...(previous && { previous: structuredClone(previous) }),
    });
    const answer = accepted(await saving, "Host did not save entry");
    // The host's version wins if it sent one; otherwise the entry is kept as it was sent. Either
    // way it is normalized, and an empty result is an error.
    const [saved] = normalizeKnowledge([answer.entry || entry]);
    if (!saved) throw new Error("Host supplied an invalid record");
    const isKnown = state.entries.some((each) => each.id === saved.id);
    state.entries = isKnown
      ? state.entries.map((each) => (each.id === saved.id ? saved : each))
      : [saved, ...state.entries];
    Object.assign(state, { selected: saved.id, page: 1 });
    return saidOf(answer, "Entry saved locally in preview.");
  }

  function confirmDeletion(id: string): void {
    const item = itemOf(id);
    if (!item) return;
    // The entry is looked up again at confirmation: the host gets it as it is now, and is not
    // called at all for one that has gone in the meantime.
    const remove = async () => {
      const now = itemOf(id);
      const removing = now && options.onDeleteEntry?.(structuredClone(now), { scope: KNOWLEDGE_SCOPE });
      const answer = accepted(await removing, "The host did not confirm deletion.");
      state.entries = state.entries.filter((each) => each.id !== id);
      state.page = 1;
      if (state.selected === id) state.selected = "";
      return saidOf(answer, "Entry deleted from offline preview.");
    };
    askFor(frame, removalQuestion(item), remove, causeOr("Operation failed"));
  }

  function confirmAutofill(mode: "missing" | "rebuild"): void {
    const { onAutofill } = options;
    // Without a callback `send` is undefined, and `notSent` has the words for that case.
    askToFill(frame, fillQuestion(mode), {
      send: onAutofill && (() => onAutofill({ category: KNOWLEDGE_SCOPE, mode, scope: KNOWLEDGE_SCOPE })),
      sent: "Category-only request completed.",
      notSent: "No category-only autofill callback is connected.",
      reason: reasonOr("Operation failed"),
      took({ entries }) {
        // Replaces the whole list and does not merge. An answer without `entries` leaves the list
        // alone, while an empty array counts as an answer.
        if (entries) state.entries = normalizeKnowledge(entries);
      },
    });
  }

  const ASKS = {
    add: () => edit(""),
    edit,
    delete: confirmDeletion,
    missing: () => confirmAutofill("missing"),
    rebuild: () => confirmAutofill("rebuild"),
  };
  /** The dialog that was opened last. Hosts can ask for it while it is open (`getState`). */
  let asked: { kind: keyof typeof ASKS; id: string } | null = null;
  function ask(kind: keyof typeof ASKS, id = ""): void {
    asked = { kind, id };
    ASKS[kind](id);
  }

  /** By the data attribute of the control. If a control has several, the first in this list counts. */
  const ACTIONS: readonly (readonly [attribute: string, act: (dataset: DOMStringMap) => void])[] = [
    ["back", () => void options.onBack?.()],
    ["shell", ({ shell = "" }) => void options.onShellNavigate?.(shell)],
    ["filters", () => go({ showsFilters: !state.showsFilters })],
    ["tab", ({ tab = "all" }) => go({ tab, page: 1 })],
    ["page", ({ page }) => go({ page: Number(page) })],
    ["add", () => ask("add")],
    ["edit", ({ edit: id }) => ask("edit", id)],
    ["delete", ({ delete: id }) => ask("delete", id)],
    ["autofill", ({ autofill }) => ask(autofill === "rebuild" ? "rebuild" : "missing")],
    ["reveal", ({ reveal: id = "" }) => go({ revealed: new Set(state.revealed).add(id), selected: id })],
    [
      "hide",
      ({ hide: id = "" }) => go({ revealed: new Set([...state.revealed].filter((each) => each !== id)), selected: id }),
    ],
    [
      "open",
      ({ open: id = "" }) => {
        // `go` has to come first: it draws the chosen entry, and only then is there something in
        // the root to lead to.
        go({ selected: id });
        leadToReading(root);
      },
    ],
    [
      "link",
      ({ link: id }) => {
        // A data attribute is text, so the id is compared as text: a linkable with the number 7 as
        // its id matches "7".
        const link = state.linkables.find((each) => String(each.id) === id);
        if (link) void options.onOpenLink?.(link);
      },
    ],
  ];

  frame.draw();
  const handle: KnowledgeHandle = {
    // A part that is undefined keeps its present value; one that is given replaces the old one
    // completely. Search, filters and page stay as they are.
    updateData({ entries, people, linkables }) {
      if (entries !== undefined) state.entries = normalizeKnowledge(entries);
      if (people !== undefined) state.people = listed(people);
      if (linkables !== undefined) state.linkables = listed(linkables);
      frame.draw();
    },
    // `asked` is not cleared when a dialog closes, so `frame.dialog` decides whether `modal` names
    // it. The set of revealed ids goes out as an array, and the clone keeps the host from changing
    // the state through the result.
    getState: () =>
      structuredClone({
        ...state,
        revealed: [...state.revealed],
        perPage: PER_PAGE,
        modal: frame.dialog && asked,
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
 * Whatever is not an array becomes an empty list, so the rest of the code can call `find` and the
 * like without a check.
 */
const listed = <Each>(value: readonly Each[] | undefined): readonly Each[] => (Array.isArray(value) ? value : []);

export const knowledgeModule = (): void => void publish("RerozoraKnowledge", { mountKnowledgeTheories });
