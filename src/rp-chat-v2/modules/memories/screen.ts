/*
 * Renders the memories screen as markup from a state object, without changing that state.
 * `memoriesScreen` draws the frame and both views, `stories` draws the list with its toolbar, tabs
 * and pager, and the engine's view comes from `enginePanel`. Filtering and paging are worked out
 * anew on each render from the full list of memories. Controls carry `data-action` and
 * `data-value` attributes instead of handlers, so whoever mounts the markup has to act on them.
 */
import { searchBox } from "../../../chat-ui/search-box";
import { icon } from "../../../chat-ui/ui-components";
import { cssAddress } from "../../../kit/address";
import { attributes, html, type Markup } from "../../../kit/html";
import { pluralize } from "../../../kit/pluralize";
import type { Fields } from "../../../kit/read";
import { ABOUT } from "../about";
import { type Choices, choice, choicesOf } from "../frame/choice";
import { filterToggle } from "../frame/filter-toggle";
import { pager, rowsShown } from "../frame/pager";
import { type Page, paginate } from "../frame/paginate";
import { storyOrStandalone } from "../frame/story-or-standalone";
import { type CardContext, memoryCard } from "./cards";
import { enginePanel, type MemoryEngineStatus } from "./engine";
import {
  filterMemories,
  MEMORY_TABS,
  MEMORY_TYPES,
  type MemoryFilters,
  type MemoryPerson,
  SIGNIFICANCE,
  type StoryMemory,
} from "./records";

/** The state of one mounted screen. */
export interface MemoriesState extends Required<Omit<MemoryFilters, "revealed">> {
  /**
   * "stories" or "engine", as in `VIEWS`. Any other value would hide both sections.
   */
  view: string;
  /**
   * Ids of private memories that may be shown. The search and the cards both read this set, so a
   * revealed memory is also found by its words.
   */
  revealed: Set<string>;
  page: number;
  /** Whether the filters are unfolded on a phone. */
  showsFilters: boolean;
  /**
   * The full list, before filters. Its length goes to the engine's panel and decides which advice
   * an empty result gives.
   */
  memories: readonly StoryMemory[];
  people: readonly MemoryPerson[];
  linkables: readonly Fields[];
  engine: MemoryEngineStatus;
}

export interface MemoriesLook {
  /** Whether the engine's panel calls itself an example. */
  isPreview: boolean;
  /**
   * Turns the name of a picture, such as "hero-library.webp", into its address.
   */
  inFolder(picture: string): string;
}

const PER_PAGE = 5;

/**
 * The state extends the filters, so it is passed as they are. Filtering comes before paging, so
 * the total counts all matches and not just the rows of one page.
 */
const shownPage = (state: MemoriesState): Page<StoryMemory> =>
  paginate(filterMemories(state.memories, state, state.people), state.page, PER_PAGE);

/**
 * `extra` adds attributes, such as the `data-mode` that tells the two autofill buttons apart.
 */
export const actionButton = (
  action: string,
  label: Markup | string,
  extra: Parameters<typeof attributes>[0] = {},
): Markup => html`<button type="button" class="btn" data-action="${action}" ${attributes(extra)}>${label}</button>`;

/**
 * Appears in the toolbar and again in an empty list, so both can be on the page at once. It has no
 * id for that reason to stay valid.
 */
const addMemory = html`<button type="button" class="btn primary module-add" data-action="add">
  ${icon("plus")}
  <span>Add Memory</span>
</button>`;

/**
 * Both views are always rendered and one gets `hidden`. Switching views therefore needs only
 * another `view` in the state, and the ids of both sections exist at any time.
 */
export function memoriesScreen(state: MemoriesState, { isPreview, inFolder }: MemoriesLook): Markup {
  const { view, memories, engine } = state;
  return html`<div class="smm-app">
    <header class="module-hero on-picture smm-hero" style="--module-hero: ${cssAddress(inFolder("hero-library.webp"))}">
      <span class="eyebrow">REROZORA · VESK & CONTINUITY</span>
      <h2>Memories</h2>
      <p>${ABOUT.memories}</p>
    </header>
    <div class="module-head">
      <span class="eyebrow">A STORY THAT REMEMBERS</span>
      <h3 id="smm-page-heading">${view === "stories" ? "Story Memories" : "Memory Engine"}</h3>
    </div>
    <div class="segments" role="group" aria-label="Memory views">
      ${VIEWS.map(([name, label]) => {
        const isShown = name === view;
        return html`<button type="button" class="btn ${isShown && "selected active"}" data-action="view" ${attributes({
          "data-key": name,
          "data-value": name,
          "aria-pressed": String(isShown),
        })}>${label}</button>`;
      })}
    </div>
    <section id="smm-stories" aria-label="Story Memories" ${attributes({ hidden: view !== "stories" })}>
      ${stories(state, inFolder)}
    </section>
    <section id="smm-engine" aria-label="VESK Memory Engine" ${attributes({ hidden: view !== "engine" })}>
      ${enginePanel(engine, memories.length, isPreview)}
    </section>
  </div>`;
}

/**
 * The first value of each pair is compared with `state.view` and sent back as `data-value`, and
 * the second is the label. It is read only while `memoriesScreen` runs, so it can be declared
 * below it.
 */
const VIEWS = [
  ["stories", "Story Memories"],
  ["engine", "Memory Engine"],
] as const;

/**
 * The rows, the summary, the empty message and the pager all use one result of `shownPage`, so
 * they can't disagree. The empty message depends on the total of matches, and its wording on
 * whether there are memories at all: filters may be hiding them, or none exist yet.
 */
function stories(state: MemoriesState, inFolder: MemoriesLook["inFolder"]): Markup {
  const shown = shownPage(state);
  // Built once per render, so the cards don't search the list of people for each id.
  const names = new Map(state.people.map(({ id, name }) => [id, name]));
  const context: CardContext = {
    inFolder,
    // Memories can name ids that aren't among the people, for example of a character who is no
    // longer in the list.
    nameOf: (id) => names.get(id) ?? "Unknown character",
    isRevealed: (id) => state.revealed.has(id),
  };
  return html`
    ${toolbar(state)}
    <div class="module-tabs" role="group" aria-label="Story memory categories">
      ${MEMORY_TABS.map((tab) => {
        const isShown = tab === state.tab;
        return html`<button type="button" class="btn ${isShown && "active"}" data-action="tab" ${attributes({
          "data-key": tab,
          "data-value": tab,
          "aria-pressed": String(isShown),
        })}>${tab}</button>`;
      })}
    </div>
    <div class="module-summary smm-summary">${rowsShown(shown, pluralize(shown.total, "memory", "memories"))}</div>
    <div class="module-cards" id="smm-cards" aria-live="polite">
      ${shown.rows.map((memory) => memoryCard(memory, context))}
      ${
        shown.total === 0 &&
        html`<div class="empty smm-empty">
          ${icon("memories", true)}
          <p>
            <strong>No memories found</strong>
            <br>
            ${storyOrStandalone(
              state.memories.length > 0
                ? "Adjust your filters, or add a memory."
                : "Memories are added automatically as your story continues. You can also add one yourself.",
              "Adjust your filters, add a memory, or let accepted RP events populate this page.",
            )}
          </p>
          ${addMemory}
        </div>`
      }
    </div>
    <div id="smm-paging" class="smm-paging">
      ${pager(shown, {
        className: "",
        control: (page) => ({ "data-action": "page", "data-value": page }),
        maxButtons: 7,
      })}
    </div>
    <div class="module-fill">
      <div>
        <h3>Autofill Missing Memories</h3>
        <p class="muted">
          ${storyOrStandalone(
            "VESK searches your story for missing memories. Anything you wrote or protected stays unchanged.",
            "Only this memory category; use accepted story evidence and skip existing, manually protected entries.",
          )}
        </p>
      </div>
      ${actionButton("autofill", html`${icon("spark")}Autofill Memories`, { "data-mode": "update" })}
      ${actionButton("autofill", html`${icon("refresh")}Rebuild Memories`, {
        "data-mode": "rebuild",
        "data-key": "rebuild",
      })}
    </div>
    <p class="note">
      ${icon("info")}
      <span>
        A memory can involve several characters, with different perspectives. Confirmed story events stay separate from
        subjective recollections. No interrupting the RP.
      </span>
    </p>
  `;
}

/**
 * The current choices come from the state, so a new render keeps what was searched and chosen. The
 * filters are always in the markup, and `folded` is only a class on them.
 */
function toolbar(state: MemoriesState): Markup {
  const { query, showsFilters, type, person, significance, sort } = state;
  // Counts the filters that narrow the list: "Event", "All" and "High" give 2. The search and the
  // sort order aren't included.
  const filterCount = [type, person, significance].filter((each) => each !== "All").length;
  return html`
    <div class="module-tools">
      ${searchBox({
        value: query,
        placeholder: "Search memories...",
        label: "Search memories",
        control: { id: "smm-search" },
        className: "smm-search",
      })}
      ${filterToggle({ filters: "smm-filters", isOpen: showsFilters, filterCount })}
      ${addMemory}
    </div>
    <div class="module-filters ${!showsFilters && "folded"}" id="smm-filters">
      ${choice({ id: "smm-type", field: "type", label: "Type", chosen: type, choices: TYPES })}
      ${choice({
        id: "smm-person",
        field: "person",
        label: "Character",
        chosen: person,
        choices: [ALL, ...state.people.map(({ id, name }) => [id, name] as const)],
      })}
      ${choice({
        id: "smm-significance",
        field: "significance",
        label: "Significance",
        chosen: significance,
        choices: SIGNIFICANCES,
      })}
      ${choice({ id: "smm-sort", field: "sort", label: "Sort", chosen: sort, choices: ORDERS })}
    </div>
  `;
}

/**
 * The first value has to stay "All", because `filterMemories` compares with that very text to skip
 * a filter.
 */
const ALL = ["All", "All"] as const;
/**
 * Built from the same list that `normalizeMemory` checks against, so a type added there can be
 * chosen here too.
 */
const TYPES: Choices = [ALL, ...choicesOf(MEMORY_TYPES)];
const SIGNIFICANCES: Choices = [ALL, ...choicesOf(SIGNIFICANCE)];
/**
 * The first values are the names `filterMemories` sorts by. "recent" has no entry of its own there
 * and gets the default order, so a misspelled name would silently sort by most recent too.
 */
const ORDERS: Choices = [
  ["recent", "Recently updated"],
  ["oldest", "Oldest first"],
  ["importance", "Most significant"],
  ["title", "Title A–Z"],
];
