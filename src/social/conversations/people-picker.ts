import "./people-picker.css";
import { attributes, elementOf, html, type Markup } from "../../kit/html";
import { latest } from "../../kit/latest";
import { redraw } from "../../kit/redraw";
import { socialLayer } from "../data";
import { button, empty, loading } from "../kit/controls";
import { personRow } from "../kit/people";
import { onPress } from "../kit/press";
import { errorState, fill } from "../kit/states";
import type { ProfileSummary } from "../records";

interface Picker {
  me: string;
  /** Who can't be chosen. */
  without?: ReadonlySet<string>;
}

/** One member: each has a button of their own. */
export const pickPerson = (picker: Picker, pick: (person: ProfileSummary) => unknown): HTMLElement =>
  peoplePicker(picker, { pick });

/** Several members, by their ids. The map is the caller's, so that it outlasts the picker. */
export const pickPeople = (
  picker: Picker,
  chosen: Map<string, ProfileSummary>,
  changed: () => void = () => {},
): HTMLElement => peoplePicker(picker, { chosen, changed });

type Choice =
  { pick: (person: ProfileSummary) => unknown } | { chosen: Map<string, ProfileSummary>; changed: () => void };

const TYPING_ENDS_WITHIN = 250;

function peoplePicker({ me, without = new Set() }: Picker, choice: Choice): HTMLElement {
  const hasSuggestions = socialLayer().supports("listFollowing");
  const field = elementOf<HTMLInputElement>(
    html`<input type="search" placeholder="Search by name or @handle" aria-label="Search people" autocomplete="off"
      autocapitalize="off" spellcheck="false" enterkeyhint="search">`,
  );
  const picked = elementOf(html`<div class="picked-people" hidden></div>`);
  const found = elementOf(html`<div aria-live="polite"></div>`);
  const place = elementOf(
    html`<div class="people-picker">${hasSuggestions && html`<h2>Suggested: people you follow</h2>`}</div>`,
  );
  place.prepend(field, picked);
  place.append(found);
  const searches = latest();
  let people: ProfileSummary[] = [];
  let waiting: ReturnType<typeof setTimeout> | undefined;

  async function search(): Promise<void> {
    const current = searches.start();
    const typed = field.value.trim();
    if (!typed && !hasSuggestions) {
      people = [];
      return drawFound();
    }
    fill(found, loading(typed ? "Searching…" : "Loading people you follow…"));
    try {
      const layer = socialLayer();
      const { items } = await (typed ? layer.searchPeople(typed) : layer.listFollowing(me));
      if (!current()) return;
      people = items.filter(({ id }) => id !== me && !without.has(id));
      drawFound();
    } catch (failure) {
      if (current()) fill(found, errorState(failure, search));
    }
  }

  function drawFound(): void {
    const nobody = field.value.trim() ? "No people found" : "Search for someone";
    redraw(
      found,
      people.length > 0 ? html`${people.map(row)}` : empty(nobody, "Only eligible REROZORA members appear."),
    );
  }

  function row(person: ProfileSummary): Markup {
    const { id, displayName } = person;
    if ("pick" in choice) {
      return personRow(person, { trailing: button("Message", { look: "primary", action: "pick", value: id }) });
    }
    const box = attributes({ "aria-label": `Select ${displayName}`, checked: choice.chosen.has(id) });
    const trailing = html`<input type="checkbox" value="${id}" ${box}>`;
    return personRow(person, { action: "toggle", label: displayName, trailing });
  }

  function toggle(id: string): void {
    if ("pick" in choice) return;
    const person = people.find((each) => each.id === id);
    if (!choice.chosen.delete(id) && person) choice.chosen.set(id, person);
    drawPicked();
    if (people.length > 0) drawFound();
    choice.changed();
  }

  function drawPicked(): void {
    if ("pick" in choice) return;
    picked.hidden = choice.chosen.size === 0;
    redraw(
      picked,
      html`${[...choice.chosen.values()].map(
        ({ id, handle, displayName }) =>
          html`<button type="button" class="chip" data-key="${id}" data-action="drop" data-value="${id}"
            aria-label="Remove ${displayName}">@${handle} ×</button>`,
      )}`,
    );
  }

  field.addEventListener("input", () => {
    clearTimeout(waiting);
    waiting = setTimeout(() => {
      if (field.isConnected) void search();
    }, TYPING_ENDS_WITHIN);
  });
  place.addEventListener("change", ({ target }) => {
    if (target instanceof HTMLInputElement && target.type === "checkbox") toggle(target.value);
  });
  onPress(
    place,
    {
      toggle: ({ dataset }) => toggle(dataset.value ?? ""),
      drop: ({ dataset }) => toggle(dataset.value ?? ""),
      pick({ dataset }) {
        const person = people.find(({ id }) => id === dataset.value);
        return person && "pick" in choice && choice.pick(person);
      },
    },
    ["drop"],
  );
  drawPicked();
  void search();
  return place;
}
