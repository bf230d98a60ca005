/*
 * Builds the markup of the Filters panel from a filter state and a catalogue, and later brings a
 * drawn panel up to date in place. `refreshPanel` finds the elements again through the data
 * attributes that the markup wrote, so those attributes and its selectors must change together.
 * Both take their numbers from `optionCounts`, first by group key and then by option. A refresh
 * changes ticks, counts and selects but adds no options, so a value new to the catalogue appears
 * only when the panel is drawn again.
 */
import { chooseOption } from "../kit/choose-option";
import { compareTexts } from "../kit/compare-texts";
import { attributes, html, type Markup } from "../kit/html";
import { ALLOWED_RATINGS, type DiscoveryState, optionCounts } from "./filter";
import { findOnce, namedValues } from "./item-values";
import { label } from "./label";
import { CANONS, type DiscoveryGroup, GROUPS, RATINGS, SORTS } from "./taxonomy";

/** The content of the Filters panel for this state and catalogue. */
export function panelMarkup(
  state: DiscoveryState,
  items: readonly object[],
  allowed: readonly string[] = ALLOWED_RATINGS,
): Markup {
  const countsOf = optionCounts(items, state, allowed);
  // "Any" can be picked whatever `allowed` holds. A rating outside `allowed` stays in the list but
  // is disabled.
  const isOffered = (rating: string) => rating === "Any" || allowed.includes(rating);
  return html`
    <div class="discovery-filter-heading">
      <h3 aria-level="2">Filters</h3>
      <button type="button" data-discovery-clear>Clear filters</button>
    </div>
    <div class="discovery-basics">
      ${choice("Rating", "rating", RATINGS, state, isOffered)}
      ${choice("Canon", "canon", CANONS, state)}
      ${choice("Sort", "sort", SORTS, state)}
    </div>
    <label class="discovery-field">Find a filter
      <input type="search" data-discovery-search aria-label="Search filter options"
        placeholder="Search categories and options…" value="${label(state.filterSearch)}">
    </label>
    <div class="discovery-taxonomy">
      ${GROUPS.map((group) => {
        const chosen = state.selected[group.key] ?? [];
        return groupMarkup(group, optionsOf(items, group, chosen), chosen, countsOf(group.key));
      })}
    </div>
    <p class="discovery-hint">Combine categories to narrow results. Ratings follow this app’s available content.</p>`;
}

/**
 * `field` serves twice: as the key of the state's value and as the data attribute from which
 * `refreshPanel` learns which value to read. If no option equals that value exactly, none is
 * marked, and the browser shows the first one that isn't disabled.
 */
const choice = (
  title: string,
  field: "rating" | "canon" | "sort",
  options: readonly string[],
  state: DiscoveryState,
  isOffered: (option: string) => boolean = () => true,
) => html`
  <label class="discovery-field">
    ${title}
    <select aria-label="${title}" data-discovery-select="${field}">
      ${options.map(
        (option) =>
          html`<option ${attributes({ selected: option === state[field], disabled: !isOffered(option) })}>
            ${option}
          </option>`,
      )}
    </select>
  </label>
`;

/**
 * Applies only when the panel is drawn. A refresh leaves open and closed groups alone.
 */
const OPEN_AT_FIRST = new Set(["universe", "genres"]);

function groupMarkup(
  { key, title }: DiscoveryGroup,
  options: readonly string[],
  chosen: readonly string[],
  countOf: (option: string) => number,
): Markup {
  // With nothing chosen, `chosen.length || ""` leaves the summary's number blank instead of
  // showing 0. An option that counts 0 is marked with `data-none` but can still be ticked. The
  // small count must stay inside the same label as its checkbox, because `refreshPanel` reaches it
  // through the box's parent.
  return html`
    <details data-discovery-group="${key}" data-key="${key}" ${OPEN_AT_FIRST.has(key) && "open"}>
      <summary>${title}<span>${chosen.length || ""}</span></summary>
      <div class="discovery-choices">
        ${
          options.length === 0
            ? html`<p class="discovery-no-values">No fandoms in this catalog yet.</p>`
            : options.map((option) => {
                const count = countOf(option);
                return html`<label data-filter-label="${title} ${option}" data-key="${option}"
                    ${count === 0 && "data-none"}>
                  <input type="checkbox" data-discovery-group-key="${key}" value="${option}"
                    ${chosen.includes(option) && "checked"}>
                  <span>${option}</span>
                  <small>${count}</small>
                </label>`;
              })
        }
      </div>
    </details>
  `;
}

/**
 * Updates the choices and counts in a drawn panel. The scroll position and the open groups stay as they are, and it is
 * much faster than drawing the panel again.
 */
export function refreshPanel(panel: Element, state: DiscoveryState, items: readonly object[]): void {
  // The same list is the default in `panelMarkup`, so the counts agree with those of a panel drawn
  // without a list of its own.
  const countsOf = optionCounts(items, state, ALLOWED_RATINGS);
  for (const group of panel.querySelectorAll<HTMLElement>("[data-discovery-group]")) {
    const key = group.dataset.discoveryGroup ?? "";
    const chosen = state.selected[key] ?? [];
    const countOf = countsOf(key);
    write(group.querySelector("summary span"), chosen.length || "");
    for (const box of group.querySelectorAll<HTMLInputElement>("[data-discovery-group-key]")) {
      const count = countOf(box.value);
      // Sets the property, not the attribute: once a member has clicked a box, the attribute no
      // longer decides whether it is ticked.
      box.checked = chosen.includes(box.value);
      box.parentElement?.toggleAttribute("data-none", count === 0);
      write(box.parentElement?.querySelector("small"), count);
    }
  }
  for (const select of panel.querySelectorAll<HTMLSelectElement>("[data-discovery-select]")) {
    // The cast holds because `choice` writes only these three names into the attribute.
    const chosen = state[select.dataset.discoverySelect as "rating" | "canon" | "sort"];
    if (select.value !== chosen) chooseOption(select, chosen);
  }
  const search = panel.querySelector<HTMLInputElement>("[data-discovery-search]");
  if (search) search.value = state.filterSearch;
}

function write(element: Element | null | undefined, text: string | number): void {
  // Setting `textContent` replaces the child nodes even if the text is the same, so equal text is
  // skipped. The number 3 and the text "3" count as equal. A missing element is ignored, so
  // callers can pass the result of a query directly.
  if (element && element.textContent !== String(text)) element.textContent = String(text);
}

/**
 * The options of a group: the usual ones, those that the catalogue names for this group, and those that are chosen, so
 * that they can be unticked. Plain tags also match, but aren't offered. They belong to no group, so each of them would
 * appear in seven groups ("Lighthouse" as a tone).
 */
function optionsOf(items: readonly object[], { key, defaults }: DiscoveryGroup, chosen: readonly string[]): string[] {
  // The set removes repeats: defaults A and B, named B and C and chosen D give A, B, C and D once
  // each.
  const options = new Set([...defaults, ...namedOptions(items, key), ...chosen]);
  return [...options].sort(compareTexts);
}

/**
 * Gathers the values that the items name for this key, without repeats, and keeps those that
 * `label` returns unchanged. A value that `label` would write differently is not offered.
 */
const namedOptions = findOnce((items, key) => {
  const named = new Set((items as readonly object[]).flatMap((item) => namedValues(item, key)));
  return [...named].filter((value) => label(value) === value);
});
