/*
 * Mounts the story memories in an element and runs its list, its reading view and the dialogs to
 * edit, delete and autofill. One state object feeds `memoriesScreen`; presses reach `ACTIONS` by
 * `data-action`, and filters and search go through `narrow`. Dialog bodies are functions that read
 * the state anew, because `updateData` can replace the memories while a dialog is open, even under
 * other ids. A save or deletion asks the host first and changes the list only after the answer, so
 * a refusal leaves it untouched.
 */
import "./memories.css";
import { assetAddress } from "../../../kit/address";
import { html } from "../../../kit/html";
import { newId } from "../../../kit/ids";
import { publish } from "../../../kit/publish";
import { isRecord, recordOf, recordsOf, textOf } from "../../../kit/read";
import { causeOf } from "../../../kit/reason";
import { asLeft } from "../frame/as-left";
import { requestFill } from "../frame/fill-request";
import { lastKnown } from "../frame/last-known";
import type { ModuleDialog } from "../frame/module-dialog";
import { moduleFrame } from "../frame/module-frame";
import { saidHere } from "../frame/said-here";
import { ALONE, standingAlone } from "./alone";
import { linkableOf, memoryReading } from "./detail";
import { memoryFields, writtenMemory } from "./editor";
import type { MemoriesHandle, MemoriesOptions } from "./options";
import {
  dateInWords,
  filterMemories,
  MEMORY_CATEGORY,
  MEMORY_TABS,
  MEMORY_TYPES,
  type MemoryPerson,
  memoryStats,
  missingIn,
  normalizedMemory,
  normalizeMemories,
  peopleIn,
  SIGNIFICANCE,
  type StoryMemory,
  validateMemoryDraft,
} from "./records";
import { act, type MemoriesState, memoriesScreen, shownPage } from "./screen";

declare global {
  interface Window {
    RerozoraMemories?: typeof PUBLISHED;
  }
}

/**
 * Checked at mounting, so a forgotten callback fails there and not at the first press.
 * `onNavigate` is not in this list and is therefore called with `?.`.
 */
const REQUIRED = ["onSaveMemory", "onDeleteMemory", "onAutofill", "onOpenLink", "onBack"] as const;
const FILTERS = ["type", "person", "significance", "sort"] as const;

export function mountMemories(element: HTMLElement, options: MemoriesOptions): MemoriesHandle {
  // Where there is no DOM, `instanceof HTMLElement` alone would throw a ReferenceError; the
  // `typeof` test turns that into the same TypeError as a wrong target.
  if (typeof HTMLElement === "undefined" || !(element instanceof HTMLElement)) {
    throw new TypeError("Mount target must be an HTMLElement");
  }
  for (const name of REQUIRED) {
    // The `?.` covers a call without options, which then gets the message about the first required
    // callback.
    if (typeof options?.[name] !== "function") throw new TypeError(`Required callback: ${name}`);
  }

  // Only null or undefined takes the default; an empty `assetBase` is used as it is.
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

  // `revealed` is not among these keys, so private memories start out hidden in each new mount.
  const noteList = asLeft(
    state,
    ["view", "tab", "query", "type", "person", "significance", "sort", "page"],
    options.list,
  );
  const frame = moduleFrame(element, {
    prefix: "smm",
    drawn: noteList,
    words: options.words,
    noticeTime: 4800,
    screen: () => standingAlone(memoriesScreen(state, look), options.showShell !== false),
    // The handler's first argument is `data-id`, else `data-value`, else an empty string; other
    // attributes are read from the dataset. The dialogs' "save", "confirmdelete" and
    // "confirmAutofill" are not in `ACTIONS`: those buttons submit the form, and the dialog's
    // `submit` does the work.
    pressed: ({ dataset }) => ACTIONS.get(dataset.action ?? "")?.(dataset.id ?? dataset.value ?? "", dataset),
    changed({ id, dataset, value }) {
      const filter = FILTERS.find((name) => name === dataset.field);
      if (filter) narrow({ [filter]: value });
      else if (id === "smm-search") narrow({ query: value });
    },
  });

  function narrow(change: Partial<MemoriesState>): void {
    // `page` comes last, so it is 1 whatever the change contains. The page that was open may not
    // exist in the narrower list.
    Object.assign(state, change, { page: 1 });
    frame.draw();
  }

  const memoryOf = (id: string) => state.memories.find((memory) => memory.id === id) ?? null;
  // The one test for whether a memory may be shown. `inspect`, `edit` and `confirmDeletion` each
  // ask it, because their titles and fields would give away a private memory.
  const isHidden = ({ id, isPrivate }: StoryMemory) => isPrivate && !state.revealed.has(id);
  const nameOf = (id: string) => state.people.find((person) => person.id === id)?.name ?? "Unknown character";

  const request = (dialog: ModuleDialog, failed: string, work: () => Promise<string>): Promise<void> =>
    frame.settle(dialog, work, (failure) => causeOf(failure, failed));

  function inspect(id: string): void {
    const memory = memoryOf(id);
    if (!memory) return;
    if (isHidden(memory)) {
      frame.tell("Reveal this memory first.");
      return;
    }
    // Reads the present version, and falls back to the one that was opened if its id has left the
    // list, so an open reading view does not lose its content. Title and line of text are fixed at
    // opening.
    const now = () => memoryOf(id) ?? memory;
    frame.open({
      key: `view:${id}`,
      eyebrow: "REROZORA · MEMORIES",
      title: memory.title,
      text: [memory.type, memory.significance, dateInWords(memory.date)].join(" · "),
      body: () => memoryReading(now(), { nameOf, linkables: state.linkables, inFolder }),
      cancel: "Close",
      actions: () => act("edit", "Edit", { "data-id": id }),
    });
  }

  /** Whoever has left the story is asked about only where the memory names them. */
  const peopleFor = (memory: StoryMemory | null): MemoryPerson[] =>
    state.people.filter(
      ({ id, hasLeft }) =>
        hasLeft !== true || (memory && [...memory.whoRemembers, ...memory.participants].includes(id)) === true,
    );

  // An empty id opens the form for a new memory. An unknown id opens nothing, and a hidden memory
  // has to be revealed first.
  function edit(id: string): void {
    const opened = id ? memoryOf(id) : null;
    if (id && !opened) return;
    if (opened && isHidden(opened)) {
      frame.tell("Reveal the private memory before editing.");
      return;
    }
    // The service may have given it another id meanwhile.
    const current = lastKnown(
      opened,
      (last) =>
        memoryOf(id) ?? state.memories.find(({ title, summary }) => title === last?.title && summary === last.summary),
    );
    const dialog: ModuleDialog = {
      key: id ? `edit:${id}` : "new",
      eyebrow: "REROZORA · MEMORIES",
      title: id ? "Edit Story Memory" : "Add Story Memory",
      // A getter, so the words are chosen each time the text is read and not once when the dialog
      // is built.
      get text() {
        return saidHere(
          "What you write here counts. Protected fields change only when you change them.",
          "User corrections are authoritative. Automatic processing must respect protected fields.",
        );
      },
      body: () => memoryFields(current(), peopleFor(current())),
      actions: () => html`<button type="submit" class="btn primary" data-action="save">Save memory</button>`,
      async submit(typed, values, seen) {
        const before = current();
        // Shared by the memory to save and the one the member saw, so the two do not differ in id,
        // time or the people offered, only in the words.
        const around = { people: peopleFor(before), id: newId(), now: new Date().toISOString() };
        const memory = writtenMemory(before, { typed, values, ...around });
        // A gap that the stored memory already had does not block saving; a new one, such as an
        // emptied title, does. The comparison is by identity, so `missingIn` must return the same
        // object for the same gap.
        const missing = missingIn(memory);
        // What the story noted without it, for example without naming anybody, can be corrected without it.
        if (missing && missing !== (before && missingIn(before))) {
          // Leaves before `request`, so the host is not asked to save an incomplete memory.
          return frame.fault(dialog, missing.said, missing.field);
        }
        // `before` is null for a new memory and is passed on as such; `save` takes its mode from
        // that.
        await request(dialog, "Unable to save.", () =>
          save(memory, before && seen ? writtenMemory(before, { ...seen, ...around }) : before),
        );
      },
    };
    frame.open(dialog);
  }

  async function save(memory: StoryMemory, opened: StoryMemory | null): Promise<string> {
    const mode = opened ? "edit" : "create";
    // Both arguments are clones, so the host can keep or alter them without touching the memory
    // that is stored below.
    const answer = await options.onSaveMemory(structuredClone(memory), structuredClone({ mode, opened }));
    // Only a plain `false` refuses. A host that answers with nothing accepts, and the memory is
    // then kept as it was sent.
    if (answer === false) throw new Error("Save was declined");
    const stored = recordOf(answer).memory;
    const saved = isRecord(stored) ? normalizedMemory(stored) : memory;
    // The host may have given it another id, and told of it before this answer.
    const isSaved = ({ id }: StoryMemory) => id === memory.id || id === saved.id;
    // The place is that of the first match, so nothing before it is removed and the index still
    // fits `others`. Say b in [a, b, x, c] was saved and came back as x: the place is 1, `others`
    // is [a, c], and the result is [a, x, c]. A new memory has place -1, which becomes 0, the
    // front.
    const place = state.memories.findIndex(isSaved);
    const others = state.memories.filter((each) => !isSaved(each));
    // A host can answer with `active: false`; the memory then leaves the list instead of being put
    // back.
    const isListed = recordOf(stored).active !== false;
    state.memories = isListed ? others.toSpliced(Math.max(0, place), 0, saved) : others;
    // A private memory is hidden again after saving, even if it had been revealed in order to edit
    // it.
    if (saved.isPrivate) state.revealed.delete(saved.id);
    return textOf(recordOf(answer).message) || ALONE.saved;
  }

  function confirmDeletion(id: string): void {
    const memory = memoryOf(id);
    if (!memory) return;
    // The ids at the moment of asking. `isIt` uses them to tell a memory that came back under a
    // new id from another one with the same title and summary that was there all along.
    const listed = new Set(state.memories.map((each) => each.id));
    // The service may give it another id meanwhile. One that says the same and was there before is another memory.
    const isIt = (each: StoryMemory) =>
      !listed.has(each.id) && each.title === memory.title && each.summary === memory.summary;
    // The question must not give away the title of a memory that is still hidden.
    const named = isHidden(memory) ? "A private memory" : `“${memory.title}”`;
    const dialog: ModuleDialog = {
      key: `delete:${id}`,
      eyebrow: "REROZORA · MEMORIES",
      title: "Delete this memory?",
      text: "Only a deliberate manual action may delete a memory.",
      body: () =>
        html`<p>${named} will be removed from the Story Memories view. This action does not delete original RP messages.</p>`,
      cancel: "Keep memory",
      isQuestion: true,
      actions: () =>
        html`<button type="submit" class="btn danger smm-danger" data-action="confirmdelete">Delete memory</button>`,
      submit: () =>
        request(dialog, "Could not delete memory.", async () => {
          // The id is tried first, and only if it is gone the memory that appeared since with the
          // same title and summary.
          const now = memoryOf(id) ?? state.memories.find(isIt);
          // If neither is found, the memory has already gone: the host is not called, the filter
          // below removes nothing, and the dialog ends as after a deletion.
          const answer = now && (await options.onDeleteMemory(structuredClone(now)));
          if (answer === false) throw new Error("Delete declined");
          state.memories = state.memories.filter((each) => each.id !== now?.id);
          state.revealed.delete(id);
          return textOf(recordOf(answer).message) || "Memory deleted from this view.";
        }),
    };
    frame.open(dialog);
  }

  function confirmAutofill(mode: "update" | "rebuild"): void {
    const isUpdate = mode === "update";
    const dialog: ModuleDialog = {
      key: mode,
      eyebrow: "REROZORA · MEMORIES",
      title: isUpdate ? "Autofill Missing Memories" : "Rebuild Story Memories",
      get text() {
        return saidHere("Only your memories change.", "Category-specific background processing only.");
      },
      body: () => html`<p>VESK will ${
        isUpdate ? "fill missing or outdated story memories" : "reprocess canonical evidence for memories only"
      }.</p><ul>
        <li>Does not rebuild World Bible or other categories.</li>
        <li>Preserves manual corrections and locked fields.</li>
        <li>Does not promote speculation to objective fact.</li>
        <li>Runs in the background without interrupting roleplay.</li></ul>
        ${options.isSimulated !== false && html`<p class="muted">${ALONE.simulated}</p>`}`,
      actions: () =>
        html`<button type="submit" class="btn primary" data-action="confirmAutofill">${isUpdate ? "Autofill Memories" : "Rebuild Memories"}</button>`,
      submit: () =>
        requestFill(frame, dialog, {
          // The host gets the category and the mode, nothing else. Memories and their locked
          // fields are not sent along.
          send: () => options.onAutofill({ category: MEMORY_CATEGORY, mode }),
          sent: "Memories job requested (host callback).",
          failed: "Memory job could not be requested.",
          took({ memories }) {
            // An answer without `memories` leaves the list alone, as when the host delivers the
            // result later through `updateData`.
            if (memories) state.memories = normalizeMemories(memories);
          },
        }),
    };
    frame.open(dialog);
  }

  // Also given out in the handle, so a host can switch the view. Filters and page stay as they
  // are.
  function showView(view: string): void {
    state.view = view;
    frame.draw();
  }

  // Built after the functions it names and before the first draw. `pressed` looks into it only
  // when something is pressed.
  const ACTIONS = new Map<string, (value: string, dataset: DOMStringMap) => void>([
    ["back", () => void options.onBack()],
    ["navigate", (_value, { name = "" }) => void options.onNavigate?.(name)],
    ["view", showView],
    ["tab", (tab) => narrow({ tab })],
    ["add", () => edit("")],
    ["edit", edit],
    ["inspect", inspect],
    [
      "reveal",
      (id) => {
        // Changes only this mount's set. The memory itself stays private, and the host is not
        // told.
        state.revealed.add(id);
        frame.tell("Revealed to you only. Persona knowledge is unchanged.");
      },
    ],
    ["delete", confirmDeletion],
    ["autofill", (_value, { mode }) => confirmAutofill(mode === "rebuild" ? "rebuild" : "update")],
    [
      "filters",
      () => {
        state.showsFilters = !state.showsFilters;
        frame.draw();
      },
    ],
    ["filterfocus", () => element.querySelector<HTMLElement>("#smm-search")?.focus()],
    [
      "link",
      (id) => {
        const record = linkableOf(id, state.linkables);
        if (record) void options.onOpenLink(record);
      },
    ],
    [
      "page",
      (page) => {
        // The page is set first because `shownPage` reads it from the state. Its answer is then
        // kept, so the state holds the page that is really shown.
        state.page = Number(page);
        state.page = shownPage(state).page;
        frame.draw();
      },
    ],
  ]);

  frame.draw();
  return {
    updateData(next) {
      // Tests for the key and not for its value: `memories: undefined` counts as given and is
      // normalized like missing data at mounting. To keep a part, leave its key out.
      if ("memories" in next) state.memories = normalizeMemories(next.memories);
      if ("engine" in next) state.engine = recordOf(next.engine);
      if ("people" in next) state.people = peopleIn(next.people);
      if ("linkables" in next) state.linkables = recordsOf(next.linkables);
      frame.draw();
    },
    // A copy, so changes the host makes to the result do not reach the list.
    getMemories: () => normalizeMemories(structuredClone(state.memories)),
    showView,
    destroy: frame.destroy,
  };
}

/**
 * The type on `Window` is derived from this object, so a member added here is known there as well.
 */
const PUBLISHED = {
  MEMORY_CATEGORY,
  MEMORY_TYPES,
  SIGNIFICANCE,
  MEMORY_TABS,
  // Puts the value through `html` as the screens do with their texts, so both are written by the
  // same rules. Null and undefined become empty text.
  escapeHTML: (value: unknown): string => String(html`${String(value ?? "")}`),
  normalizeMemories,
  filterMemories,
  memoryStats,
  validateMemoryDraft,
  mountMemories,
};

export const memoriesModule = (): void => void publish("RerozoraMemories", PUBLISHED);
