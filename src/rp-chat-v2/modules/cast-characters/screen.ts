/*
 * Draws the whole cast screen from one state object: the heading, a toolbar with search, counts
 * and filters, the list of characters and the profile of the selected one. The toolbar's counts
 * and role choices come from the full cast, while the list goes through the filter. The list and
 * the profile both find the selected member with selectedIn, so they agree on who it is. Nothing
 * here changes the state; the controls carry data attributes that name the action, criterion or
 * character they stand for.
 */
import { searchBox } from "../../../chat-ui/search-box";
import { empty, icon } from "../../../chat-ui/ui-components";
import { html, type Markup } from "../../../kit/html";
import { ABOUT } from "../about";
import { avatar } from "../frame/avatar";
import { type Choices, choice, choicesOf } from "../frame/choice";
import { filterToggle } from "../frame/filter-toggle";
import { type PaneState, panes } from "../frame/panes";
import { storyOrStandalone } from "../frame/story-or-standalone";
import {
  type CastCriteria,
  type CastMember,
  castCounts,
  filterCast,
  identityKey,
  PRESENCE,
  PRESENCES,
  type Presence,
} from "./cast";
import { presenceBadge, presenceDot } from "./presence-badge";
import { type ProfileTab, profile } from "./profile";

/** The state of one mounted screen. */
export interface CastState extends PaneState {
  /**
   * The full cast, before any filter. The counts, the role choices and the selection depend on it
   * being complete.
   */
  cast: readonly CastMember[];
  tab: ProfileTab;
  /**
   * Required, so every filter has a value at each drawing; "all" means that a filter is off.
   */
  criteria: Required<CastCriteria>;
  /** Whether the filters are unfolded on a phone. */
  showsFilters: boolean;
}

/**
 * One shared object, so writing into it would alter the defaults for everything that uses it. The
 * value "all" must stay the same as the one countFilters compares with.
 */
export const NO_FILTERS: Required<CastCriteria> = {
  query: "",
  presence: "all",
  role: "all",
  source: "all",
  sort: "name",
};

/**
 * Falls back to the first member when nothing is selected or the selected key no longer matches
 * anyone, and gives undefined only for an empty cast. It searches the unfiltered cast, so a
 * profile stays open even when a filter hides its card.
 */
export const selectedIn = ({ cast, selected }: CastState): CastMember | undefined =>
  cast.find((member) => identityKey(member) === selected) ?? cast[0];

export type PictureOf = (member: CastMember) => string;

/**
 * pictureOf runs at each drawing, once per listed card and once more for the selected member, and
 * must return its address synchronously.
 */
export function castScreen(state: CastState, pictureOf: PictureOf): Markup {
  const member = selectedIn(state);
  return html`<div class="scc-app">
      <header class="module-hero scc-hero"><span class="eyebrow">RP CONTROL CENTRE › CHARACTERS & RELATIONSHIPS</span>
        <h1>Cast & Characters</h1><p>${ABOUT.cast}</p></header>
      ${panes({
        className: state.showsDetail ? "scc-work is-profile" : "scc-work",
        showsDetail: state.showsDetail,
        top: toolbar(state),
        list: html`${roster(state, pictureOf)}${foot()}`,
        detail: member ? profile(member, state.tab, pictureOf(member)) : empty("No characters in this RP."),
      })}
    </div>`;
}

/**
 * The search text and the sort order aren't counted, even though they are part of the criteria.
 * Role "Ally", presence "all" and source "rp" give 2.
 */
const countFilters = ({ role, presence, source }: CastCriteria): number =>
  [role, presence, source].filter((each) => each !== "all").length;

function toolbar({ cast, criteria, showsFilters }: CastState): Markup {
  // Counted over the whole cast, so the numbers don't move when a search or filter shortens the
  // list.
  const counts = castCounts(cast);
  return html`
    <div class="module-tools">
      ${searchBox({
        value: criteria.query,
        placeholder: "Search characters...",
        label: "Search cast",
        control: { id: "scc-search", "data-change": "query" },
      })}
      ${filterToggle({ filters: "scc-filters", isOpen: showsFilters, filterCount: countFilters(criteria) })}
      <button type="button" class="btn primary scc-primary module-add" data-action="add"
          title="${storyOrStandalone("Choose characters for this RP", "Open the app's existing Choose Characters picker")}">
        ${icon("plus")}
        <span>Add Character</span>
      </button>
    </div>
    <div class="scc-narrowing">
      <div class="scc-counts" role="group" aria-label="Cast status summary">
        <span class="scc-count">
          <span class="scc-metric-icon">${icon("total_characters")}</span>
          <b>${counts.total}</b>
          <span>Total<span class="scc-more"> Characters</span></span>
        </span>
        ${PRESENCES.map((presence) => count(presence, counts[presence], criteria.presence === presence))}
      </div>
      <div class="module-filters ${!showsFilters && "folded"}" id="scc-filters">
        ${filters(cast).map(([field, label, choices]) =>
          choice({
            field,
            label,
            choices,
            chosen: criteria[field],
            id: `scc-${field}`,
            nameAttribute: "data-change",
            hidesLabel: true,
          }),
        )}
      </div>
    </div>
  `;
}

/**
 * The number doubles as a presence filter button. It shares its criterion with the presence choice
 * among the filters, so choosing "present" in either marks both at the next drawing.
 */
const count = (presence: Presence, number: number, isOn: boolean): Markup =>
  html`<button type="button" class="scc-count ${isOn && "is-on"}" data-presence="${presence}" data-key="${presence}"
      aria-pressed="${String(isOn)}">
    ${presenceDot(presence)}
    <b>${number}</b>
    <span>${PRESENCE[presence]}</span>
  </button>`;

/**
 * The criteria that are offered as choices; the query is left out because it has the search box.
 * Each name is also the key into the criteria and the end of the control's id.
 */
type Criterion = "role" | "presence" | "source" | "sort";

/**
 * Role choices come from the cast itself: empty roles are dropped, duplicates merged and the rest
 * sorted by character code, capitals before small letters. The roles "Lead", "Ally", "" and "Ally"
 * leave "Ally" and "Lead", placed after "All Roles". The other choices are fixed, and their values
 * have to be ones that filterCast understands.
 */
const filters = (cast: readonly CastMember[]): readonly (readonly [Criterion, string, Choices])[] => [
  [
    "role",
    "Role filter",
    [["all", "All Roles"], ...choicesOf([...new Set(cast.map(({ role }) => role).filter(Boolean))].sort())],
  ],
  [
    "presence",
    "Scene presence filter",
    [["all", "All Scene States"], ...PRESENCES.map((presence) => [presence, PRESENCE[presence]] as const)],
  ],
  [
    "source",
    "Character origin filter",
    [
      ["all", "All Characters"],
      ["library", "From My Library"],
      ["rp", "RP-only"],
    ],
  ],
  [
    "sort",
    "Sort",
    [
      ["name", "Name A–Z"],
      ["presence", "Scene Presence"],
      ["recent", "Recently Updated"],
    ],
  ],
];

/**
 * A card is marked by comparing objects, not keys, so the mark depends on filterCast passing on
 * the same member objects that the state holds. If the selected member is filtered out, no card is
 * marked.
 */
function roster(state: CastState, pictureOf: PictureOf): Markup {
  const shown = filterCast(state.cast, state.criteria);
  const selected = selectedIn(state);
  return html`<section aria-label="RP cast">
    <div class="module-summary"><h2>RP Cast</h2><p>${shown.length} shown</p></div>
    ${
      shown.length === 0
        ? html`<div class="empty">
          ${icon("spark")}
          <strong>No characters match</strong>
          <p>Try another search or filter. Your cast was not changed.</p>
          <button type="button" class="btn" data-action="clear-filters">Clear filters</button>
        </div>`
        : html`<div class="scc-roster">
          ${shown.map((member) => card(member, member === selected, pictureOf(member)))}
        </div>`
    }
  </section>`;
}

/**
 * data-pick holds the same identity key that selectedIn compares with, so a picked value can be
 * stored as the selection unchanged. The star needs featured to be exactly true; other truthy
 * values don't count.
 */
function card(member: CastMember, isSelected: boolean, picture: string): Markup {
  const { name, role, presence, featured } = member;
  const key = identityKey(member);
  return html`<button type="button" class="scc-card ${isSelected && "is-selected"}" data-pick="${key}"
      data-key="${key}" aria-pressed="${String(isSelected)}">
    ${avatar(name, picture)}
    <span class="scc-card-words">
      <strong>${name}</strong>
      <small>${role || "No role assigned"}</small>
      ${presenceBadge(presence)}
    </span>
    ${featured === true && html`<span class="scc-star" title="Featured">★</span>`}
  </button>`;
}

/**
 * Takes no state, so it stays the same whatever is filtered or selected. The current category is a
 * span, as there is nowhere to go; the other entries share the action "module-nav" and are told
 * apart by data-title.
 */
const foot = (): Markup => html`
  <div class="module-fill">
    <p class="muted">
      ${storyOrStandalone("The World Bible shows the same characters.", "Characters and World Bible share stable identities.")}
    </p>
    <button type="button" class="btn" data-action="autofill">${icon("spark")}Autofill Cast</button>
    <button type="button" class="btn" data-action="rebuild">${icon("refresh")}Rebuild This Category</button>
  </div>
  <nav class="module-tabs" aria-label="RP categories">
    <span class="btn" aria-current="page">Cast & Characters</span>
    ${["Relationships", "Locations", "Organizations", "Groups", "Summary"].map(
      (title) =>
        html`<button type="button" class="btn" data-action="module-nav" data-title="${title}">${title}</button>`,
    )}
  </nav>
`;
