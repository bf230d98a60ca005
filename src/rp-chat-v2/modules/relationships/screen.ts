/*
 * Draws the whole relationship screen as markup from one PairsState and changes nothing itself.
 * The selected pair is looked up once, the portraits are built once from the people, and both the
 * list and the detail pane draw with them. The toolbar and the list read the same criteria, so
 * what the controls show is what the list was filtered by. Buttons and fields only carry data
 * attributes that name an action, a field or a pair.
 */
import { searchBox } from "../../../chat-ui/search-box";
import { empty, icon } from "../../../chat-ui/ui-components";
import { html, type Markup } from "../../../kit/html";
import { pluralize } from "../../../kit/pluralize";
import { ABOUT } from "../about";
import { type Choices, choice, choicesOf } from "../frame/choice";
import { filterToggle } from "../frame/filter-toggle";
import { type PaneState, panes } from "../frame/panes";
import { isDrawnInStory, storyOrStandalone } from "../frame/story-or-standalone";
import { type DetailTab, pairDetail, tagChips } from "./pair-detail";
import { type PairPortraits, pairPortraits } from "./pair-portraits";
import { type CharacterIdentity, filterRelationships, type PairCriteria, type RelationshipPair } from "./pairs";

/** The state of one mounted screen. */
export interface PairsState extends PaneState {
  /**
   * The characters offered in the character filter; the portraits and names of the pairs are built
   * from them too.
   */
  people: readonly CharacterIdentity[];
  /** New pairs come first. */
  pairs: readonly RelationshipPair[];
  /**
   * Required, so that each control has a value to show. For the character and the tag, "all" means
   * that the filter is off.
   */
  criteria: Required<PairCriteria>;
  /** Whether the filters are unfolded on a phone. */
  showsFilters: boolean;
  tab: DetailTab;
}

/**
 * Looks through all pairs and not just the filtered ones, so an open detail stays when a filter
 * hides its card. An id that matches no pair gives undefined, and the screen then draws its hint
 * instead.
 */
export const selectedIn = ({ pairs, selected }: PairsState): RelationshipPair | undefined =>
  pairs.find(({ id }) => id === selected);

/**
 * The detail pane has three cases: the selected pair, a hint to select one, or false. False is
 * passed only in a story that has no pairs yet, where there is nothing to select and the list
 * already explains how to begin.
 */
export function pairsScreen(state: PairsState): Markup {
  const pair = selectedIn(state);
  const portraits = pairPortraits(state.people);
  return html`<div class="srl-app">
    <header class="module-hero srl-hero">
      <span class="eyebrow">RP CONTROL CENTRE › CHARACTERS & RELATIONSHIPS</span>
      <h1>Relationships</h1>
      <p>${ABOUT.relationships}</p>
    </header>
    ${panes({
      className: state.showsDetail ? "srl-show-detail" : "",
      showsDetail: state.showsDetail,
      top: toolbar(state),
      list: html`${list(state, portraits)}${foot}`,
      detail: pair
        ? pairDetail(pair, state.tab, portraits)
        : (state.pairs.length > 0 || !isDrawnInStory()) &&
          html`<section aria-label="Relationship detail">
            <p class="empty">
              ${storyOrStandalone(
                "Select a relationship to see the details.",
                "Select a relationship to inspect its individual dynamics.",
              )}
            </p>
          </section>`,
    })}
  </div>`;
}

/**
 * The title is what the click reports, the label only what is read, so a narrow bar can show
 * "Cast" and still ask for "Cast & Characters". It has to stay above the footer constant, which
 * calls it while the module loads.
 */
export const section = (title: string, label = title): Markup =>
  html`<button type="button" class="btn" data-action="host-nav" data-title="${title}">${label}</button>`;

/**
 * The heading counts all pairs, whatever the filters say. The number on the filter toggle covers
 * the character and the tag only: with the character "c-ines" and the tag "all" it is 1, and the
 * search text and the sort order don't add to it.
 */
const toolbar = ({ people, pairs, criteria, showsFilters }: PairsState): Markup =>
  html`
    <div class="module-summary srl-total">
      <h2>${pluralize(pairs.length, "relationship")}</h2>
      <p>Separate character pairs · NPC-to-NPC supported</p>
    </div>
    <div class="module-tools">
      ${searchBox({
        value: criteria.search,
        placeholder: "Search relationships...",
        label: "Search relationships",
        control: { "data-change": "search" },
      })}
      ${filterToggle({
        filters: "srl-filters",
        isOpen: showsFilters,
        filterCount: [criteria.character, criteria.tag].filter((each) => each !== "all").length,
      })}
      <button type="button" class="btn primary module-add" data-action="add">
        ${icon("plus")}
        <span>Add relationship</span>
      </button>
    </div>
    <div class="module-filters ${!showsFilters && "folded"}" id="srl-filters">
      ${filters(people, pairs).map(([field, label, choices]) =>
        choice({ field, label, choices, chosen: criteria[field], nameAttribute: "data-change", hidesLabel: true }),
      )}
    </div>
  `;

/**
 * The first entry of each row is also a key of the criteria, from which the toolbar reads the
 * chosen value. The tags come from all pairs, not from the filtered ones, so choosing one doesn't
 * remove the others from the list. Duplicates are dropped before sorting: Close and Playful with
 * Close and Protective give Close, Playful, Protective.
 */
const filters = (
  people: readonly CharacterIdentity[],
  pairs: readonly RelationshipPair[],
): readonly (readonly ["character" | "tag" | "sort", string, Choices])[] => [
  [
    "character",
    "Character",
    [["all", "All characters"], ...people.map(({ identityId, name }) => [identityId, name] as const)],
  ],
  ["tag", "Status", [["all", "All dynamics"], ...choicesOf([...new Set(pairs.flatMap(({ tags }) => tags))].sort())]],
  [
    "sort",
    "Sort",
    [
      ["name", "Name A–Z"],
      ["updated", "Recently updated"],
    ],
  ],
];

/**
 * An empty result has two meanings. If pairs exist, the criteria have excluded them all; if none
 * exist, a story invites the member to add one. The count here is that of the filtered pairs,
 * unlike the one in the toolbar.
 */
function list({ pairs, people, criteria, selected }: PairsState, portraits: PairPortraits): Markup {
  const shown = filterRelationships(pairs, people, criteria);
  return html`<section aria-label="Relationship list">
    <div class="module-summary"><p>${pluralize(shown.length, "relationship")}</p><p>Current RP only</p></div>
    ${
      shown.length === 0 &&
      empty(
        pairs.length > 0
          ? "No matching relationships found."
          : storyOrStandalone(
              html`
                <strong>No relationships yet</strong><br>Add one yourself, or let VESK find them in your story.
              `,
              html`No matching relationships found.`,
            ),
      )
    }
    <div class="srl-list">${shown.map((pair) => card(pair, pair.id === selected, portraits))}</div>
  </section>`;
}

/**
 * The pressed state is turned into a string because the attribute needs the word "false", while a
 * bare false is used in this markup to leave something out. An empty phase is replaced by a
 * general sentence, so the card keeps its second line.
 */
const card = (pair: RelationshipPair, isSelected: boolean, { portraitsOf, namesOf }: PairPortraits): Markup =>
  html`<button type="button" class="tile srl-card ${isSelected && "is-selected"}" data-pair="${pair.id}"
      data-key="${pair.id}" aria-pressed="${String(isSelected)}">
    ${portraitsOf(pair)}
    <span class="srl-card-words">
      <strong>${namesOf(pair)}</strong>
      <small>${pair.phase || "Relationship established"}</small>
      ${tagChips(pair)}
    </span>
    ${icon("arrow")}
  </button>`;

/**
 * Built once when the module loads, which works because nothing in it depends on the state. The
 * current section is a span and not a button, since it leads nowhere.
 */
const foot = html`<div class="module-fill">
    <p class="muted">VESK tracks changes silently; characters cannot magically know each other's feelings.</p>
    <button type="button" class="btn" data-action="autofill">${icon("spark")}Autofill relationships</button>
    <button type="button" class="btn" data-action="rebuild">${icon("refresh")}Rebuild relationships only</button>
  </div>
  <nav class="module-tabs" aria-label="Related controls"><span class="btn" aria-current="page">Relationships</span>
    ${["Cast & Characters", "World Bible", "Memories", "Timeline & Events"].map((title) => section(title))}</nav>`;
