/*
 * Builds a search field with a result list and offers it in two forms, one that picks a single
 * person and one that ticks several. Both hand a row renderer to the shared search, which loads
 * once when it is created and again after a pause in typing, and keeps its last results in
 * `people`. A press carries only an id, which `found` turns back into a profile. When several are
 * picked, the caller's map is the one record of the choice, and chips and checkboxes are drawn
 * from it.
 */
import "./people-picker.css";
import { attributes, elementOf, html, type Markup } from "../../kit/html";
import { latest } from "../../kit/latest";
import { partOf } from "../../kit/part-of";
import { redraw } from "../../kit/redraw";
import { socialLayer } from "../data";
import { button, empty, loading } from "../kit/controls";
import { personRow } from "../kit/people";
import { onPress } from "../kit/press";
import { errorState, fill } from "../kit/states";
import type { ProfileSummary } from "../records";

interface Picker {
  me: string;
  /** The ids of people who can't be chosen. */
  without?: ReadonlySet<string>;
}

/** Picks one person: each result has a button. */
export function pickPerson(picker: Picker, pick: (person: ProfileSummary) => unknown): HTMLElement {
  const search = peopleSearch(picker, (person) =>
    personRow(person, { trailing: button("Message", { look: "primary", action: "pick", value: person.id }) }),
  );
  onPress(search.element, {
    pick({ dataset }) {
      // Looks only in the current results. If they have changed and no longer hold this id,
      // nothing is picked.
      const person = search.found(dataset.value);
      return person && pick(person);
    },
  });
  return search.element;
}

/** Picks several people. `chosen` belongs to the caller, so it outlives the picker. */
export function pickPeople(
  picker: Picker,
  chosen: Map<string, ProfileSummary>,
  changed: () => void = () => {},
): HTMLElement {
  const picked = elementOf(html`<div class="picked-people" hidden></div>`);
  const search = peopleSearch(picker, (person) => {
    const label = person.displayName;
    // Read from `chosen` on each draw, so somebody who was ticked in an earlier search is ticked
    // again when they come up in a later one.
    const box = attributes({ "aria-label": `Select ${label}`, checked: chosen.has(person.id) });
    return personRow(person, {
      action: "toggle",
      label,
      trailing: html`<input type="checkbox" value="${person.id}" ${box}>`,
    });
  });

  function drawPicked(): void {
    picked.hidden = chosen.size === 0;
    redraw(
      picked,
      html`${[...chosen.values()].map(
        ({ id, handle, displayName }) =>
          html`<button type="button" class="chip" data-key="${id}" data-action="drop" data-value="${id}"
            aria-label="Remove ${displayName}">@${handle}  ×</button>`,
      )}`,
    );
  }

  function toggle(id = ""): void {
    const person = search.found(id);
    // `delete` returns true if the id was there, so this one call both tests and removes. With Ben
    // chosen, his id removes him and nothing is added; an id that isn't chosen is added if the
    // results hold it. Removing doesn't need the results, so a chip works after the search has
    // moved on.
    if (!chosen.delete(id) && person) chosen.set(id, person);
    drawPicked();
    // A chip can drop somebody whose row is in the list, and its checkbox has to follow.
    search.drawAgain();
    changed();
  }

  search.element.addEventListener("change", ({ target }) => {
    // The search field fires change events too, which the type check leaves out.
    if (target instanceof HTMLInputElement && target.type === "checkbox") toggle(target.value);
  });
  onPress(
    search.element,
    { toggle: ({ dataset }) => toggle(dataset.value), drop: ({ dataset }) => toggle(dataset.value) },
    ["drop"],
  );
  // The chips stand outside the result list, so drawing new results doesn't remove them.
  partOf(search.element, "input").after(picked);
  drawPicked();
  return search.element;
}

/**
 * In milliseconds. Each input restarts the wait: two letters typed 100 ms apart lead to one
 * search, 250 ms after the second.
 */
const TYPING_PAUSE = 250;

/** A search field with its results below. */
function peopleSearch({ me, without = new Set() }: Picker, row: (person: ProfileSummary) => Markup) {
  const hasSuggestions = socialLayer().supports("listFollowing");
  const element = elementOf(html`<div class="people-picker">
    <input type="search" placeholder="Search by name or @handle" aria-label="Search people" autocomplete="off"
      autocapitalize="off" spellcheck="false" enterkeyhint="search">
    ${hasSuggestions && html`<h2>Suggested: people you follow</h2>`}
    <div aria-live="polite"></div>
  </div>`);
  const field = partOf<HTMLInputElement>(element, "input");
  const list = partOf(element, "[aria-live]");
  const searches = latest();
  let people: ProfileSummary[] = [];
  let waiting: ReturnType<typeof setTimeout> | undefined;

  async function search(): Promise<void> {
    // Comes before the check for an empty field, so that clearing the field also outdates a search
    // that is still running.
    const current = searches.start();
    const typed = field.value.trim();
    if (!typed && !hasSuggestions) {
      people = [];
      return draw();
    }
    fill(list, loading(typed ? "Searching…" : "Loading people you follow…"));
    try {
      const layer = socialLayer();
      const { items } = await (typed ? layer.searchPeople(typed) : layer.listFollowing(me));
      if (!current()) return;
      people = items.filter(({ id }) => id !== me && !without.has(id));
      draw();
    } catch (failure) {
      // The failure of an outdated search is dropped, as the list now belongs to a newer one.
      if (current()) fill(list, errorState(failure, search));
    }
  }

  function draw(): void {
    const nobody = field.value.trim() ? "No people found" : "Search for someone";
    redraw(
      list,
      people.length > 0 ? html`${people.map(row)}` : empty(nobody, "Only eligible REROZORA members appear."),
    );
  }

  field.addEventListener("input", () => {
    clearTimeout(waiting);
    waiting = setTimeout(() => {
      // The picker may have been taken off the page during the pause; then no request is made.
      if (field.isConnected) void search();
    }, TYPING_PAUSE);
  });
  void search();
  return {
    element,
    found: (id: string | undefined) => people.find((each) => each.id === id),
    /** Draws the rows again after a change. Without results the list may show a spinner or an error, which stays. */
    drawAgain: () => people.length > 0 && draw(),
  };
}
