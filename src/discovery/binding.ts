import { type DiscoveryState, initial } from "./filter";
import { comparable } from "./label";

const bindings = new WeakMap<Element, AbortController>();

/**
 * Makes the controls of a drawn panel change the state. Call it again when the panel has been redrawn: the earlier
 * listeners are then removed.
 */
export function bind(host: HTMLElement, state: DiscoveryState, changed: () => void): void {
  bindings.get(host)?.abort();
  const binding = new AbortController();
  bindings.set(host, binding);
  const listen = (event: "change" | "click" | "input", handle: (target: Element) => void) =>
    host.addEventListener(event, ({ target }) => target instanceof Element && handle(target), {
      signal: binding.signal,
    });

  /** Reports a change. This may redraw the panel, so the same control gets the focus again. */
  const reportChange = (control: string) => {
    changed();
    const now = host.id ? document.getElementById(host.id) : null;
    now?.querySelector<HTMLElement>(control)?.focus({ preventScroll: true });
  };

  listen("change", (control) => {
    if (control instanceof HTMLSelectElement) {
      const field = control.dataset.discoverySelect;
      if (field !== "rating" && field !== "canon" && field !== "sort") return;
      state[field] = control.value;
      reportChange(`[data-discovery-select="${field}"]`);
    } else if (control instanceof HTMLInputElement && control.dataset.discoveryGroupKey) {
      const key = control.dataset.discoveryGroupKey;
      choose(state, key, control.value, control.checked);
      reportChange(`[data-discovery-group-key="${CSS.escape(key)}"][value="${CSS.escape(control.value)}"]`);
    }
  });
  listen("click", (target) => {
    if (!target.closest("[data-discovery-clear]")) return;
    Object.assign(state, initial());
    reportChange("[data-discovery-clear]");
  });
  listen("input", (field) => {
    if (!(field instanceof HTMLInputElement) || !field.matches("[data-discovery-search]")) return;
    state.filterSearch = field.value;
    showMatches(host, field.value);
  });
  showMatches(host, state.filterSearch);
}

function choose(state: DiscoveryState, key: string, option: string, chosen: boolean): void {
  const others = (state.selected[key] ?? []).filter((each) => each !== option);
  state.selected[key] = chosen ? [...others, option] : others;
}

/**
 * Shows only the options that match the search. An option's label begins with the title of its group, so a search for
 * the title finds the whole group.
 */
function showMatches(host: Element, text: string): void {
  const wanted = comparable(text);
  for (const group of host.querySelectorAll<HTMLDetailsElement>("[data-discovery-group]")) {
    let matches = 0;
    for (const row of group.querySelectorAll<HTMLElement>("[data-filter-label]")) {
      row.hidden = wanted !== "" && !comparable(row.dataset.filterLabel).includes(wanted);
      if (!row.hidden) matches += 1;
    }
    group.hidden = wanted !== "" && matches === 0;
    if (wanted !== "" && matches > 0) group.open = true;
  }
}
