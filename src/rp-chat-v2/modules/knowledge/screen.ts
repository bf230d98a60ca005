/*
 * Draws the whole knowledge screen from its state: tabs, toolbar, one page of cards, the selected
 * entry and the autofill tools. The state doubles as the query, so the list is filtered and sorted
 * anew on each drawing and then cut into pages. Nothing is handled here. Buttons carry data
 * attributes and filters carry field names, which knowledge.ts matches to its actions, so renaming
 * one means changing both sides.
 */
import { searchBox } from "../../../chat-ui/search-box";
import { empty, icon } from "../../../chat-ui/ui-components";
import { html, type Markup } from "../../../kit/html";
import { capitalise } from "../../../kit/initial";
import { pluralize } from "../../../kit/pluralize";
import { ABOUT } from "../about";
import { type Choices, choice, choicesOf } from "../frame/choice";
import { filterToggle } from "../frame/filter-toggle";
import { pager, rowsShown } from "../frame/pager";
import { paginate } from "../frame/paginate";
import { isDrawnInStory, storyOrStandalone } from "../frame/story-or-standalone";
import { type CardContext, inspector, knowledgeCard } from "./cards";
import type { LinkTargets } from "./editor";
import { EVIDENCE, IMPORTANCE, KINDS, KINDS_LABELS, type KnowledgeItem, queryKnowledge } from "./records";

/** The state of one mounted screen. */
export interface KnowledgeState extends LinkTargets {
  entries: KnowledgeItem[];
  /**
   * One of the kinds, "all" or "restricted". It applies together with the kind filter, so the
   * Theories tab with the type Research shows nothing.
   */
  tab: string;
  kind: string;
  holder: string;
  importance: string;
  evidence: string;
  search: string;
  sort: string;
  /**
   * Counted from 1. Code that changes a filter sets it back to 1.
   */
  page: number;
  /**
   * An id, or empty when nothing has been chosen. It may name an entry that the filters currently
   * leave out.
   */
  selected: string;
  /**
   * Ids of the restricted entries that were opened up on this screen; queryKnowledge uses them to
   * decide whether a search may look into an entry.
   */
  revealed: Set<string>;
  /** Whether the filters are unfolded on a phone. */
  showsFilters: boolean;
}

/**
 * Twelve matching entries make three pages, with 5, 5 and 2 cards.
 */
export const PER_PAGE = 5;

/**
 * Suspicions have no tab of their own and are found under All Entries or through the type filter.
 */
const TABS: readonly (readonly [tab: string, label: string])[] = [
  ["all", "All Entries"],
  ["known_information", "Known Information"],
  ["theory", "Theories"],
  ["character_belief", "Character Beliefs"],
  ["open_question", "Open Questions"],
  ["research", "Research"],
  ["restricted", "Hidden / Restricted"],
];

export function knowledgeScreen(state: KnowledgeState, inFolder: (picture: string) => string): Markup {
  // Works because the state uses the names of KnowledgeQuery. A filter that is renamed on one side
  // would silently stop filtering, as all fields of the query are optional.
  const list = queryKnowledge(state.entries, state);
  const page = paginate(list, state.page, PER_PAGE);
  const context: CardContext = { ...state, inFolder };
  // Searches the whole filtered list and not just the visible page, so the detail stays while the
  // member turns pages. If the selected entry is filtered out or none is chosen, the first match
  // is shown, which on page 2 is a card from page 1. The state keeps its selection, so the entry
  // returns when the filters allow it again.
  const active = list.find(({ id }) => id === state.selected) ?? list[0];
  return html`
    <p class="module-crumb">
      <button type="button" class="btn text-link" data-back>World Bible</button>
      <span> › Knowledge &amp; Theories</span>
    </p>
    <header class="module-hero skt-hero"><h2>Knowledge &amp; Theories</h2><p>${ABOUT.knowledge}</p></header>
    ${toolbar(state)}
    <nav class="module-tabs" aria-label="Knowledge types">
      ${TABS.map(
        ([tab, label]) =>
          html`<button type="button" class="${tab === state.tab ? "btn selected" : "btn"}" data-key="${tab}"
            data-tab="${tab}" aria-pressed="${String(tab === state.tab)}">${label}</button>`,
      )}
    </nav>
    <div class="module-summary">
      ${rowsShown(page, pluralize(page.total, "entry", "entries"))}
      <p><strong>Independent knowledge states</strong> · No assumptions become factual canon.</p>
    </div>
    <div class="module-columns">
      <div>
        <div class="module-cards">${page.rows.map((item) => knowledgeCard(item, context))}</div>
        ${page.total === 0 && emptyList(state)}
        ${pager(page, { className: "skt-pagination", control: (each) => ({ "data-page": each }) })}
      </div>
      ${
        (active || !isDrawnInStory()) &&
        html`<aside class="tile skt-inspector" aria-label="Selected entry">${inspector(active, context)}</aside>`
      }
    </div>
    <p class="note">
      ${icon("info")}
      <span>
        Fact, belief, suspicion, and theory remain distinct. Revealing a secret here does not reveal it to the Persona.
        VESK never interrupts the RP.
      </span>
    </p>
    <section class="module-fill">
      <div>
        <h3>Knowledge Tools</h3>
        <p class="muted">Only this page’s records are scanned. Manual edits and locks take priority.</p>
      </div>
      <button type="button" class="btn" data-autofill="missing">${icon("spark")}Autofill Missing Knowledge</button>
      <button type="button" class="btn" data-autofill="rebuild">${icon("refresh")}Rebuild This Category</button>
    </section>
  `;
}

/**
 * The value "all" has to stay as it is: queryKnowledge takes it as no filter, and the toolbar
 * leaves it out of its count.
 */
const ALL_TYPES: Choices = [["all", "All Types"], ...KINDS.map((kind) => [kind, KINDS_LABELS[kind]] as const)];
const ALL_EVIDENCE: Choices = [["all", "All Evidence"], ...EVIDENCE.map((each) => [each, capitalise(each)] as const)];
const ALL_IMPORTANCE: Choices = [["all", "Any Significance"], ...choicesOf(IMPORTANCE)];
/**
 * Another order also needs a comparison in records.ts; without one the list falls back to the
 * newest first.
 */
const ORDERS: Choices = [
  ["newest", "Recently Updated"],
  ["oldest", "Oldest Updated"],
  ["title", "Title A–Z"],
];

function toolbar(state: KnowledgeState): Markup {
  const { showsFilters, search, people } = state;
  // The literal field names are kept by "as const", so looking them up in the state gives a string
  // rather than a value of any of its types.
  const filters = [
    { field: "kind", label: "Type", choices: ALL_TYPES },
    {
      field: "holder",
      label: "Character",
      choices: [["all", "All Characters"], ...people.map(({ id, name }) => [id, name] as const)],
    },
    { field: "evidence", label: "Evidence", choices: ALL_EVIDENCE },
    { field: "importance", label: "Significance", choices: ALL_IMPORTANCE },
  ] as const satisfies readonly { field: keyof KnowledgeState; label: string; choices: Choices }[];
  // Counts the filters that narrow the list. With type "theory", a chosen character and the other
  // two on "all" it is 2; search text and sorting do not add to it.
  const filterCount = filters.filter(({ field }) => state[field] !== "all").length;
  return html`
    <div class="module-tools">
      ${searchBox({
        value: search,
        placeholder: "Search knowledge entries…",
        label: "Search knowledge entries",
        control: { id: "skt-search" },
        className: "skt-search",
      })}
      ${filterToggle({ filters: "skt-filters", isOpen: showsFilters, filterCount, control: { "data-filters": true } })}
      <button type="button" class="btn primary module-add skt-primary" data-add>
        ${icon("plus")}
        <span>Add Entry</span>
      </button>
    </div>
    <div class="module-filters ${!showsFilters && "folded"}" id="skt-filters">
      ${filters.map((each) => choice({ ...each, chosen: state[each.field], className: "skt-filter" }))}
      ${choice({ field: "sort", label: "Sort", chosen: state.sort, choices: ORDERS, className: "skt-filter" })}
    </div>
  `;
}

/**
 * Drawn when no entry matches, for which there are two reasons. Stored entries mean that the
 * filters or the search exclude them, so the advice is to adjust those. With nothing stored, a
 * screen in the story invites a first entry, while the standalone one keeps the wording for no
 * match.
 */
const emptyList = ({ entries }: KnowledgeState): Markup => {
  const [noMatch, advice] = ["No entries match", "Adjust your filters or add an established piece of information."];
  if (entries.length > 0) return empty(html`<strong>${noMatch}</strong><br>${advice}`);
  return empty(
    html`
      <strong>${storyOrStandalone("No entries yet", noMatch)}</strong>
      <br>
      ${storyOrStandalone("Add what someone knows, believes or suspects.", advice)}
    `,
  );
};
