/*
 * Turns the state of one mounted category into markup: a hero, a toolbar, one page of cards,
 * counts and the buttons for filling in. Rows go from `categoryItems` through a check for
 * concealed secrets, then through `filterItems` and `paginate`, while the statistics are taken
 * from the unfiltered rows. Nothing here changes the state or listens for events. Buttons carry a
 * `data-act` and the search box a `data-field`, which the mounting module answers by changing the
 * state and drawing again.
 */
import { searchBox } from "../../../chat-ui/search-box";
import { empty, icon } from "../../../chat-ui/ui-components";
import { cssAddress } from "../../../kit/address";
import { attributes, html, type Markup } from "../../../kit/html";
import { pluralize } from "../../../kit/pluralize";
import { looseTextOf } from "../../../kit/read";
import { type Choices, choice } from "../frame/choice";
import { pager, rowsShown } from "../frame/pager";
import { type Page, paginate } from "../frame/paginate";
import { storyOrStandalone } from "../frame/story-or-standalone";
import { rowCard } from "./cards";
import { CATEGORY_SPECS, type CategoryKind, type WorldBibleCategorySpec } from "./categories";
import {
  type BibleRow,
  categoryItems,
  categoryStats,
  filterItems,
  type WorldBibleEntry,
  type WorldBibleShared,
} from "./entries";

/** The state of one mounted screen. */
export interface BibleState {
  category: WorldBibleCategorySpec;
  /**
   * Entries of different categories together; `categoryItems` picks those of the shown one.
   */
  entries: WorldBibleEntry[];
  shared: WorldBibleShared;
  /**
   * Kept as typed. It is trimmed and folded only for comparing, so the box shows exactly what was
   * entered.
   */
  search: string;
  source: string;
  sort: string;
  /**
   * Counts from 1, and goes back to 1 when a filter or the category changes.
   */
  page: number;
  /**
   * Ids of the secrets that have been revealed. Switching the category replaces the set with an
   * empty one, which conceals them again.
   */
  revealed: Set<string>;
}

const PER_PAGE = 5;

export function bibleScreen(state: BibleState, inFolder: (picture: string) => string): Markup {
  const { category } = state;
  // The index is padded to two digits: 4 is shown as 04, and 12 stays 12.
  return html`<div class="swb-app">
    <div class="swb-inner">
      <p class="module-crumb">
        <button type="button" class="btn text-link" data-act="back">World Bible</button>
        <span> › ${category.title}</span>
      </p>
      <header class="module-hero on-picture swb-hero"
          style="--module-hero: ${cssAddress(inFolder("hero-library.webp"))}">
        <div class="swb-hero-content">
          <span class="eyebrow swb-eyebrow">REROZORA · THE WORLD YOU'RE WRITING</span>
          <h2>${category.title}</h2>
          <p>${category.subtitle}</p>
        </div>
      </header>
      <div class="module-head">
        <span class="eyebrow">WORLD BIBLE · CATEGORY ${String(category.index).padStart(2, "0")}</span>
        <h3>${HEADINGS[category.kind] ?? "Established entries"}</h3>
        <p class="muted">Accepted canon and manual corrections stay synchronized. VESK never interrupts the RP.</p>
      </div>
      ${toolbar(state)}
      ${list(state, inFolder)}
    </div>
  </div>`;
}

const HEADINGS: Partial<Record<CategoryKind, string>> = {
  characters: "Shared cast identities",
  relationships: "Shared relationship history",
  scene: "Current live scene",
  timeline: "Canonical chronology",
};

/**
 * The keys matter as much as the labels, because `isSharedKind` tests for them. A kind listed here
 * gets this label on its main button, and pressing it opens the other screen instead of the entry
 * editor. Relationships and scenes can list the World Bible's own entries as well.
 */
const ADD: Partial<Record<CategoryKind, string>> = {
  characters: "Open cast",
  relationships: "Open relationships",
  scene: "Open scene",
  timeline: "Open timeline",
};

/** Whether the records belong to another screen. */
export const isSharedKind = (kind: CategoryKind): boolean => kind in ADD;

/**
 * The action has to be a key of the mounted module's action map, since a press with an unknown one
 * is ignored. The bars of the standalone page use this too, so their buttons run the same actions.
 */
export const button = (action: string, label: Markup | string, extra: Parameters<typeof attributes>[0] = {}): Markup =>
  html`<button type="button" class="btn" data-act="${action}" ${attributes(extra)}>${label}</button>`;

function toolbar({ category, search, source, sort }: BibleState): Markup {
  const chosen = { category: category.id, source, sort };
  return html`
    <div class="module-tools">
      ${searchBox({
        value: search,
        placeholder: `Search ${category.title.toLowerCase()}...`,
        label: "Search category",
        control: { "data-field": "search" },
      })}
      ${
        ADD[category.kind]
          ? html`<button type="button" class="btn primary swb-primary" data-act="add">${ADD[category.kind]}</button>`
          : html`<button type="button" class="btn primary swb-primary module-add" data-act="add">
            ${icon("plus")}
            <span>Add entry</span>
          </button>`
      }
    </div>
    <div class="module-filters">
      ${FILTERS.map(([field, label, choices]) =>
        choice({ field, label, choices, chosen: chosen[field], className: "swb-select-wrap", hidesLabel: true }),
      )}
    </div>
  `;
}

/**
 * The field names are also the keys of `chosen` in the toolbar, and the names that the mounted
 * module accepts when a control changes. The values are the ones `filterItems` compares: "all"
 * turns the source filter off, "manual" also matches rows without a source, and a sort other than
 * "name" means most recent first.
 */
const FILTERS: readonly (readonly [field: "category" | "source" | "sort", label: string, choices: Choices])[] = [
  ["category", "World Bible category", CATEGORY_SPECS.map(({ id, title }) => [id, title])],
  [
    "source",
    "Source",
    [
      ["all", "All sources"],
      ["manual", "Manual"],
      ["canon", "From canon"],
    ],
  ],
  [
    "sort",
    "Sort",
    [
      ["recent", "Recent"],
      ["name", "A–Z"],
    ],
  ],
];

const countText = ({ kind }: WorldBibleCategorySpec, rows: number): string => {
  if (kind === "characters") return pluralize(rows, "character");
  return kind === "relationships" ? pluralize(rows, "relationship") : pluralize(rows, "entry", "entries");
};

/**
 * The state itself is passed as the filters, because its `search`, `source` and `sort` have the
 * names that `filterItems` reads.
 */
function shownPage(state: BibleState): Page<BibleRow> {
  const { category, entries, shared, search, revealed } = state;
  const rows = categoryItems(category.id, entries, shared);
  // A search doesn't find concealed secrets, since that would tell what they say.
  const isHidden = ({ id }: BibleRow) =>
    category.kind === "secrets" && search.trim() !== "" && !revealed.has(looseTextOf(id));
  // This has to come before filtering and paging, or the number of matches would give a concealed
  // secret away. If s1 is concealed and s2 revealed, a search for a word in both finds only s2.
  // With a blank search both stay in the list.
  const found = rows.filter((row) => !isHidden(row));
  return paginate(filterItems(found, state), state.page, PER_PAGE);
}

function list(state: BibleState, inFolder: (picture: string) => string): Markup {
  const { category, shared, revealed } = state;
  const shown = shownPage(state);
  const context = {
    category,
    inFolder,
    isRevealed: (id: string) => revealed.has(id),
    // Only the labels' own keys count, so an id such as "constructor" doesn't pick up an inherited
    // member. An id without a label is shown as it is.
    nameOf: (id: string) => (shared.labels && Object.hasOwn(shared.labels, id) ? (shared.labels[id] ?? id) : id),
  };
  // Counted over the whole category, regardless of search and filters. With 12 entries and a
  // search that matches 2, the summary gives both numbers.
  const { count, locked, fromCanon } = categoryStats(category.id, state.entries, shared);
  return html`
    <div class="module-summary">
      ${rowsShown(shown, countText(category, shown.total))}
      ${
        count > 0 &&
        html`<p class="module-stats">${countText(category, count)} · ${locked} protected · ${fromCanon} from canon</p>`
      }
    </div>
    <div class="module-cards">${shown.rows.map((row) => rowCard(row, context))}</div>
    ${shown.total === 0 && emptyList(state)}
    ${pager(shown, { className: "swb-pagination", control: (page) => ({ "data-act": "page", "data-id": page }) })}
    <div class="module-fill">
      <p class="note">
        ${icon("info")}
        <span>
          ${storyOrStandalone("VESK fills in this category only.", "Category-only processing; no global AI scan.")} Manual edits
          and locked fields always take priority. Viewing secret material never gives the Persona knowledge.
        </span>
      </p>
      ${button("autofill", html`${icon("spark")}Autofill ${category.title}`)}
      ${button("rebuild", html`${icon("refresh")}Rebuild this category`)}
    </div>
  `;
}

/**
 * A function rather than a constant, so that `storyOrStandalone` is asked when the text is needed
 * and not when the module loads.
 */
const hints = (): Partial<Record<CategoryKind, string>> => ({
  characters: "Characters appear here from the shared RP cast.",
  relationships: "Relationship pairs appear here from shared live relationships.",
  scene: storyOrStandalone(
    "The current scene will appear here once it starts.",
    "The live scene will appear from the host RP state.",
  ),
});

function emptyList({ category, entries, shared }: BibleState): Markup {
  // The unfiltered rows tell the two cases apart: if there are some, the search or a filter has
  // left none, otherwise the category itself is empty.
  if (categoryItems(category.id, entries, shared).length > 0) {
    return empty(html`<strong>No matches</strong><br>Try changing your search.`);
  }
  return empty(
    html`<strong>No established entries yet</strong><br>${
      hints()[category.kind] ??
      storyOrStandalone(
        "Write one yourself, or let VESK fill in this category from your story.",
        "Create an entry manually or autofill only this category from established canon.",
      )
    }`,
  );
}
