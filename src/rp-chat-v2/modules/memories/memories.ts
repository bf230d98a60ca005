/*
 * Mounts the memories screen into an element and connects it to the host's callbacks. One state
 * object holds the lists, filters and revealed ids; actions change it and the frame draws the
 * screen from it. Presses reach the actions through a table keyed by the button's action name.
 * Dialogs can outlast a change of the list, so editing and deleting look their memory up again
 * when they are carried out. The host gets copies, and its answer decides what the list holds
 * afterwards.
 */
import "./memories.css";
import { assetAddress } from "../../../kit/address";
import { isolateBidi } from "../../../kit/bidi";
import { html } from "../../../kit/html";
import { newId } from "../../../kit/ids";
import { publish } from "../../../kit/publish";
import { isRecord, recordOf, recordsOf } from "../../../kit/read";
import { openAutofillDialog } from "../frame/autofill-dialog";
import type { FieldValues, SeenValues } from "../frame/field-values";
import { type FormDialog, openFormDialog } from "../frame/form-dialog";
import { messageOr, requireAccepted } from "../frame/host-answer";
import { lastKnown } from "../frame/last-known";
import { restoreListView } from "../frame/list-view";
import { moduleFrame } from "../frame/module-frame";
import { causeOr, reasonOr } from "../frame/reasons";
import { linkableOf, memoryDetail } from "./detail";
import { fillQuestion, memoryDetailDialog, memoryEditor, removalQuestion } from "./dialogs";
import { editedMemory, memoryFields } from "./editor";
import type { MemoriesHandle, MemoriesOptions } from "./options";
import {
  filterMemories,
  findAgainAfter,
  MEMORY_CATEGORY,
  MEMORY_TABS,
  MEMORY_TYPES,
  type MemoryPerson,
  memoryStats,
  missingIn,
  normalizeMemories,
  normalizeMemory,
  peopleIn,
  SIGNIFICANCE,
  type StoryMemory,
  validateMemoryDraft,
} from "./records";
import { type MemoriesState, memoriesScreen } from "./screen";
import { STANDALONE_TEXTS, standalonePage } from "./standalone";

/**
 * The type is taken from the published object itself, so the two can't drift apart.
 */
declare global {
  interface Window {
    RerozoraMemories?: typeof PUBLISHED;
  }
}

/**
 * Checked in this order, so the error names the first callback that is missing.
 */
const REQUIRED = ["onSaveMemory", "onDeleteMemory", "onAutofill", "onOpenLink", "onBack"] as const;
/**
 * Each name is both a key of the state and the data-field of its control.
 */
const FILTERS = ["type", "person", "significance", "sort"] as const;

export function mountMemories(element: HTMLElement, options: MemoriesOptions): MemoriesHandle {
  // Where there is no DOM, instanceof would throw a ReferenceError. The typeof check turns that
  // into the same TypeError as a wrong element.
  if (typeof HTMLElement === "undefined" || !(element instanceof HTMLElement)) {
    throw new TypeError("Mount target must be an HTMLElement");
  }
  for (const name of REQUIRED) {
    if (typeof options?.[name] !== "function") throw new TypeError(`Required callback: ${name}`);
  }

  // The picture's name is appended as it is, so a base given by the host must end with a slash.
  const base = options.assetBase ?? assetAddress("features/memories/");
  const inFolder = (picture: string) => `${base}${picture}`;
  const look = { isPreview: options.previewMode !== false, inFolder };
  const state: MemoriesState = {
    view: "stories",
    tab: "All Memories",
    query: "",
    type: "All",
    person: "All",
    significance: "All",
    sort: "recent",
    revealed: new Set(),
    page: 1,
    showsFilters: false,
    memories: normalizeMemories(options.memories),
    people: peopleIn(options.people),
    linkables: recordsOf(options.linkables),
    engine: recordOf(options.engine),
  };

  // Runs before the first drawing, so the listed parts of the view can be restored in time.
  // Revealed ids aren't among them.
  const storeListView = restoreListView(
    state,
    ["view", "tab", "query", "type", "person", "significance", "sort", "page"],
    options.list,
  );
  const frame = moduleFrame(element, {
    prefix: "smm",
    drawn: storeListView,
    drafts: options.drafts,
    noticeTime: 4800,
    screen: () => standalonePage(memoriesScreen(state, look), options.showShell !== false),
    // The value of an action is the button's id, else its data-value, else an empty text. Unknown
    // actions are ignored.
    pressed: ({ dataset }) => ACTIONS.get(dataset.action ?? "")?.(dataset.id ?? dataset.value ?? "", dataset),
    changed({ id, dataset, value }) {
      const filter = FILTERS.find((name) => name === dataset.field);
      if (filter) filterBy({ [filter]: value });
      else if (id === "smm-search") filterBy({ query: value });
    },
  });

  function setState(change: Partial<MemoriesState>): void {
    Object.assign(state, change);
    frame.draw();
  }
  // Goes back to the first page, because a narrower list may not reach the current one.
  const filterBy = (change: Partial<MemoriesState>) => setState({ ...change, page: 1 });

  const memoryOf = (id: string) => state.memories.find((memory) => memory.id === id) ?? null;
  // Being revealed is a matter of this screen: the memory itself stays private.
  const isHidden = ({ id, isPrivate }: StoryMemory) => isPrivate && !state.revealed.has(id);
  const nameOf = (id: string) => state.people.find((person) => person.id === id)?.name ?? "Unknown character";

  function inspect(id: string): void {
    const memory = memoryOf(id);
    if (!memory) return;
    if (isHidden(memory)) {
      frame.showNotice("Reveal this memory first.");
      return;
    }
    // Looks the memory up at each call, so an open dialog follows updates. If the memory has gone,
    // the one that was opened is still shown.
    const reading = () => memoryDetail(memoryOf(id) ?? memory, { nameOf, linkables: state.linkables, inFolder });
    frame.open(memoryDetailDialog(memory, reading));
  }

  /** The people in the editor. Those who have left the story are only there if the memory names them. */
  const peopleFor = (memory: StoryMemory | null): MemoryPerson[] =>
    state.people.filter(
      ({ id, hasLeft }) =>
        hasLeft !== true || (memory && [...memory.whoRemembers, ...memory.participants].includes(id)) === true,
    );

  // An empty id opens the editor for a new memory. An id that isn't in the list does nothing, so
  // it can't turn into a new memory by mistake.
  function edit(id: string): void {
    const opened = id ? memoryOf(id) : null;
    if (id && !opened) return;
    if (opened && isHidden(opened)) {
      frame.showNotice("Reveal the private memory before editing.");
      return;
    }
    // Must be made from the list as it is now, since it later tells entries that were already
    // there from a memory that came back under another id.
    const findAgain = findAgainAfter(state.memories);
    // Follows the memory through updates of the list. If it is deleted meanwhile, its last known
    // form still serves as the base for saving.
    const current = lastKnown(opened, (last) => last && findAgain(last, state.memories));
    // Builds on the memory as it is now, not as it was opened, so fields that were filled in
    // meanwhile aren't overwritten with old values.
    const withChanges = (form: SeenValues): StoryMemory => {
      const before = current();
      const context = { people: peopleFor(before), id: newId(), now: new Date().toISOString() };
      return editedMemory(before, { ...form, ...context });
    };
    const editor: FormDialog = {
      ...memoryEditor(id, () => memoryFields(current(), peopleFor(current()))),
      missing(typed, values) {
        const [before, missing] = [current(), missingIn(withChanges({ typed, values }))];
        // If a stored memory lacks a required field, for example who remembers it, it can be edited without that.
        return missing === (before && missingIn(before)) ? null : missing;
      },
    };
    // For a stored memory, the second argument is the state with the seen values applied, if there
    // are any. For a new one it is null, which makes the save a creation.
    const work = (typed: FieldValues, values: FieldValues, seen: SeenValues | null) =>
      save(withChanges({ typed, values }), current() && seen ? withChanges(seen) : current());
    openFormDialog(frame, editor, work, causeOr("Unable to save."));
  }

  // Hands the memory to the host and puts the result into the list. Without a memory in the
  // answer, the one that was sent is listed.
  async function save(memory: StoryMemory, opened: StoryMemory | null): Promise<string> {
    const mode = opened ? "edit" : "create";
    // Host and screen share no objects: changes that the host makes to its copies don't reach the
    // state.
    const saving = options.onSaveMemory(structuredClone(memory), structuredClone({ mode, opened }));
    const answer = requireAccepted(await saving, "Save was declined");
    const stored = answer.memory;
    const saved = isRecord(stored) ? normalizeMemory(stored) : memory;
    // The host may have given the memory another id, and may have updated the list before this answer.
    const isSaved = ({ id }: StoryMemory) => id === memory.id || id === saved.id;
    // Looked up after the answer, since the list may have changed while waiting. With x, draft and
    // y listed and the draft saved as "stored", the place is 1 and the result is x, stored, y. An
    // entry under each id would shrink to one.
    const place = state.memories.findIndex(isSaved);
    const others = state.memories.filter((each) => !isSaved(each));
    const isListed = recordOf(stored).active !== false;
    // A memory that wasn't listed has the place -1, which becomes 0, so a new one goes to the
    // front. One that the host returned as not active is taken out.
    state.memories = isListed ? others.toSpliced(Math.max(0, place), 0, saved) : others;
    if (saved.isPrivate) state.revealed.delete(saved.id);
    return messageOr(answer, STANDALONE_TEXTS.saved);
  }

  function confirmDeletion(id: string): void {
    const memory = memoryOf(id);
    if (!memory) return;
    // Remembers the list as it is when the question opens, so that a double with the same title
    // isn't taken for the memory.
    const findAgain = findAgainAfter(state.memories);
    const remove = async () => {
      const now = findAgain(memory, state.memories);
      // If the memory can't be found any more, the host isn't called and the empty result goes to
      // the check instead.
      const answer = requireAccepted(now && (await options.onDeleteMemory(structuredClone(now))), "Delete declined");
      state.memories = state.memories.filter((each) => each.id !== now?.id);
      state.revealed.delete(id);
      return messageOr(answer, "Memory deleted from this view.");
    };
    // The question must not give away a hidden title. The isolation keeps a title in a
    // right-to-left script from reordering the sentence around it.
    const name = isHidden(memory) ? "A private memory" : `“${isolateBidi(memory.title)}”`;
    openFormDialog(frame, removalQuestion(id, name), remove, causeOr("Could not delete memory."));
  }

  const confirmAutofill = (mode: "update" | "rebuild"): void =>
    openAutofillDialog(frame, fillQuestion(mode, options.isSimulated !== false), {
      send: () => options.onAutofill({ category: MEMORY_CATEGORY, mode }),
      sent: "Memories job requested (host callback).",
      reason: reasonOr("Memory job could not be requested."),
      // Memories in the answer replace the whole list, so they must be complete. Without them the
      // list stays as it is.
      onAnswer({ memories }) {
        if (memories) state.memories = normalizeMemories(memories);
      },
    });

  const showView = (view: string) => setState({ view });

  // Actions that take a single text are listed directly; the others read what they need from the
  // button's dataset.
  const ACTIONS = new Map<string, (value: string, dataset: DOMStringMap) => void>([
    ["back", () => void options.onBack()],
    ["navigate", (_value, { name = "" }) => void options.onNavigate?.(name)],
    ["view", showView],
    ["tab", (tab) => filterBy({ tab })],
    ["add", () => edit("")],
    ["edit", edit],
    ["inspect", inspect],
    [
      "reveal",
      (id) => {
        state.revealed.add(id);
        frame.showNotice("Revealed to you only. Persona knowledge is unchanged.");
      },
    ],
    ["delete", confirmDeletion],
    ["autofill", (_value, { mode }) => confirmAutofill(mode === "rebuild" ? "rebuild" : "update")],
    ["filters", () => setState({ showsFilters: !state.showsFilters })],
    ["filterfocus", () => element.querySelector<HTMLElement>("#smm-search")?.focus()],
    [
      "link",
      (id) => {
        const record = linkableOf(id, state.linkables);
        // A link to a record that the host hasn't supplied does nothing.
        if (record) void options.onOpenLink(record);
      },
    ],
    ["page", (page) => setState({ page: Number(page) })],
  ]);

  frame.draw();
  return {
    // Only the keys that are present count. A key with null replaces the old value, as with an
    // engine of null, while an absent key leaves it alone. All changes are drawn together at the
    // end.
    updateData(next) {
      if ("memories" in next) state.memories = normalizeMemories(next.memories);
      if ("engine" in next) state.engine = recordOf(next.engine);
      if ("people" in next) state.people = peopleIn(next.people);
      if ("linkables" in next) state.linkables = recordsOf(next.linkables);
      frame.draw();
    },
    // A copy, so whoever gets the list can't change the state through it.
    getMemories: () => normalizeMemories(structuredClone(state.memories)),
    showView,
    destroy: frame.destroy,
  };
}

const PUBLISHED = {
  MEMORY_CATEGORY,
  MEMORY_TYPES,
  SIGNIFICANCE,
  MEMORY_TABS,
  // Relies on the template to escape plain text. Null and undefined give an empty text, while 0
  // stays "0".
  escapeHTML: (value: unknown): string => String(html`${String(value ?? "")}`),
  normalizeMemories,
  filterMemories,
  memoryStats,
  validateMemoryDraft,
  mountMemories,
};

/**
 * Importing the module doesn't set the global; this call does.
 */
export const memoriesModule = (): void => void publish("RerozoraMemories", PUBLISHED);
