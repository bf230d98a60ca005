/*
 * Turns an ActivityState into the markup of the activity log and changes nothing itself. Events
 * are filtered, cut into a page and given date lines, while the inspector beside them shows one
 * event from the whole filtered list. Controls carry data attributes such as data-tab, data-page
 * and data-export, which the mounting code reads to change the state and draw again. Tab and
 * filter names must therefore match the keys and values used there.
 */
import { searchBox } from "../../../chat-ui/search-box";
import { empty, icon } from "../../../chat-ui/ui-components";
import { html, type Markup } from "../../../kit/html";
import { capitalise } from "../../../kit/initial";
import { pluralize } from "../../../kit/pluralize";
import { type Choices, choice } from "../frame/choice";
import { filterToggle } from "../frame/filter-toggle";
import { pager } from "../frame/pager";
import { paginate } from "../frame/paginate";
import { isDrawnInStory } from "../frame/story-or-standalone";
import { eventCard, ICONS, inspector } from "./cards";
import {
  ACTIVITY_KINDS,
  ACTIVITY_STATUSES,
  activityCounts,
  type EngineActivityEvent,
  filterActivity,
  LABELS,
} from "./records";

/** The state of one mounted screen. */
export interface ActivityState {
  /**
   * All events, unfiltered. The counts and the exports use this list, so filters don't affect
   * them.
   */
  events: EngineActivityEvent[];
  people: readonly { id: string; name: string }[];
  /**
   * Either "all" or one of ACTIVITY_KINDS. The tabs and the count tiles both set it.
   */
  tab: string;
  status: string;
  character: string;
  date: string;
  search: string;
  sort: string;
  page: number;
  /**
   * Id of the chosen event. When it matches nothing in the filtered list, the first event of that
   * list is shown.
   */
  selected: string;
  /**
   * Collects the values of the reveal controls pressed so far. Each press puts a new set here
   * instead of adding to the old one.
   */
  revealed: Set<string>;
  /** Whether the filters are unfolded on a phone. */
  showsFilters: boolean;
  mobileMenu: boolean;
  /**
   * Left out when the host gives no time of its own.
   */
  now?: number;
}

export const PER_PAGE = 6;
/**
 * The state itself serves as the filter criteria. The screen and the code that opens references
 * both call this, so they agree on which event is being read.
 */
export const filteredEvents = (state: ActivityState): EngineActivityEvent[] => filterActivity(state.events, state);

export function activityScreen(state: ActivityState, inFolder: (name: string) => string): Markup {
  const list = filteredEvents(state);
  const page = paginate(list, state.page, PER_PAGE);
  // Searches all filtered events, not just the current page, so the inspector keeps its event
  // while the member turns pages. It is undefined only if the filtered list is empty. A story then
  // leaves the inspector out, and a standalone page still draws it.
  const selected = list.find(({ id }) => id === state.selected) ?? list[0];
  return html`
    <header class="module-hero sva-hero">
      <span class="eyebrow">VESK &amp; CONTINUITY · READ-ONLY LOG</span>
      <h2>Activity &amp; History</h2>
      <p>See what VESK updated behind the scenes. Inspect the source of each change without interrupting your RP.</p>
      <span class="pill">Silent continuity · No approval queue</span>
    </header>
    ${toolbar(state)}
    <div class="module-tabs" role="tablist" aria-label="Activity categories">
      ${["all" as const, ...ACTIVITY_KINDS].map((tab) => {
        const isShown = tab === state.tab;
        return html`<button type="button" role="tab" class="btn ${isShown && "active"}" data-key="tab-${tab}"
            data-tab="${tab}" aria-selected="${String(isShown)}">
          ${tab === "all" ? "All Activity" : LABELS[tab]}
        </button>`;
      })}
    </div>
    ${counts(state)}
    <div class="module-columns">
      <section aria-label="VESK activity log">
        <div class="module-summary"><h3>Recent activity</h3><p>${pluralize(page.total, "recorded event")}</p></div>
        ${withDates(page.rows).map((each) =>
          typeof each === "string" ? html`<p class="sva-date">${each}</p>` : eventCard(each, state),
        )}
        ${page.total === 0 && emptyList(state)}
        ${page.total > 0 && html`<p class="muted">${page.first}–${page.last} of ${page.total}</p>`}
        ${pager(page, { className: "sva-pagination", control: (each) => ({ "data-page": each }), maxButtons: 7 })}
      </section>
      ${
        (selected || !isDrawnInStory()) &&
        html`<aside class="tile sva-inspector" aria-label="Selected activity details">
          ${inspector(selected, state, inFolder)}
        </aside>`
      }
    </div>
    <div class="module-fill">
      <p class="muted">
        This is VESK's processing history, not your story
        timeline.${!isDrawnInStory() && " No global rebuild tools live here."}
      </p>
      <button type="button" class="btn" data-export="csv">Export CSV</button>
      <button type="button" class="btn" data-export="json" data-key="json">Export JSON</button>
    </div>
  `;
}

/**
 * Two messages for an empty list. Blaming the filters fits when events exist but none match. With
 * no events at all, a story says that there is no activity yet, while a standalone page keeps the
 * filter message.
 */
const emptyList = ({ events }: ActivityState): Markup => {
  const noMatch = html`
    <strong>No activity matches these filters</strong><br>Try another category or date range. VESK continues working
    independently of this page.
  `;
  const none = html`<strong>No activity yet</strong><br>What VESK notes about your story will appear here.`;
  return empty(events.length > 0 || !isDrawnInStory() ? noMatch : none);
};

/**
 * The first value is "all", which the filter count treats as no filter. The rest follow
 * ACTIVITY_STATUSES, so a new status appears here by itself.
 */
const STATUSES: Choices = [
  ["all", "All outcomes"],
  ...ACTIVITY_STATUSES.map((each) => [each, capitalise(each)] as const),
];
const DATES: Choices = [
  ["all", "All dates"],
  ["today", "Today"],
  ["7d", "Last 7 days"],
  ["30d", "Last 30 days"],
];
const ORDERS: Choices = [
  ["newest", "Newest first"],
  ["oldest", "Oldest first"],
];

/**
 * The rest of the state stays in one object because its keys double as the field names of the
 * choices. A changed choice is matched by that name, so renaming a field here without FILTERS in
 * the mounting code would make it do nothing.
 */
function toolbar({ search, showsFilters, people, ...state }: ActivityState): Markup {
  // Counts the filters that narrow the list. With status "all", one character chosen and date
  // "7d", the result is 2. The order isn't counted, since it hides nothing.
  const filterCount = [state.status, state.character, state.date].filter((each) => each !== "all").length;
  const characters: Choices = [["all", "All characters"], ...people.map(({ id, name }) => [id, name] as const)];
  return html`
    <div class="module-tools">
      ${searchBox({
        value: search,
        placeholder: "Search activity...",
        label: "Search activity",
        control: { "data-search": true },
        className: "sva-search",
      })}
      ${filterToggle({ filters: "sva-filters", isOpen: showsFilters, filterCount, control: { "data-filters": true } })}
      <button type="button" class="btn" data-export="json" data-key="log">Export Log</button>
    </div>
    <div class="module-filters ${!showsFilters && "folded"}" id="sva-filters">
      ${choice({ field: "status", label: "Type", chosen: state.status, choices: STATUSES })}
      ${choice({ field: "character", label: "Character", chosen: state.character, choices: characters })}
      ${choice({ field: "date", label: "When", chosen: state.date, choices: DATES })}
      ${choice({ field: "sort", label: "Order", chosen: state.sort, choices: ORDERS })}
    </div>
  `;
}

/**
 * Captions for the kinds that need their own wording. Other kinds fall back to "Recorded updates".
 */
const CAPTIONS: Partial<Record<string, string>> = { chat: "RP events recorded", system: "Background events" };

/**
 * The numbers come from all events, so they stay the same while the member searches or filters.
 * Imports have a tab but no tile. A tile sets the same data-tab as a tab, and the "count-" prefix
 * keeps its data-key different from the tab's.
 */
function counts({ events, tab }: ActivityState): Markup {
  const numbers = activityCounts(events);
  return html`<div class="sva-counts">
    ${ACTIVITY_KINDS.filter((kind) => kind !== "import").map(
      (kind) =>
        html`<button type="button" class="tile sva-count ${kind === tab && "active"}" data-key="count-${kind}"
            data-tab="${kind}">
          <span>${icon(ICONS[kind])}${LABELS[kind]}</span>
          <strong>${numbers[kind].toLocaleString()}</strong>
          <small>${CAPTIONS[kind] ?? "Recorded updates"}</small>
        </button>`,
    )}
  </div>`;
}

/**
 * The day in the reader's time zone, such as "5 Mar 2026". A time that can't be parsed gets a
 * fixed label, because formatting an invalid date with toLocaleDateString would only print
 * "Invalid Date".
 */
const dateOf = ({ at }: EngineActivityEvent): string => {
  const time = new Date(at);
  return Number.isNaN(time.getTime()) ? "Unspecified date" : time.toLocaleDateString("en-GB", { dateStyle: "medium" });
};

/** The events of a page, with the date before the first event of each day. */
const withDates = (events: readonly EngineActivityEvent[]): (EngineActivityEvent | string)[] =>
  events.flatMap((event, at) => {
    // Labels are compared, not times, so two events on one day share a date line. Events from 5, 5
    // and 4 March become date, event, event, date, event. Neighbours with unreadable times also
    // share one line.
    const date = dateOf(event);
    // Undefined for the first event, so every page begins with a date even if the previous page
    // ended on the same day.
    const before = events[at - 1];
    return before && dateOf(before) === date ? [event] : [date, event];
  });
