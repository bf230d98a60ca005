/*
 * Plays through a web search with fixed demo results: topic, list of results, details, keeping.
 * The route's rest decides which of the three views `body` draws, while the query, filter and
 * ticks live in a state object shared by all visits within the same app. Presses and form events
 * change that state and redraw. Keeping results hands them to `keepReferences`, which writes them
 * into the story's data.
 */
import "./web-research.css";
import { searchBox } from "../../chat-ui/search-box";
import { icon } from "../../chat-ui/ui-components";
import { attributes, html, type Markup } from "../../kit/html";
import type { RpChatApp } from "../app/app-types";
import type { Mount } from "../app/tool";
import { moduleFrame } from "../modules/frame/module-frame";
import { keepReferences, REFERENCES, type Reference, TOPICS } from "./references";
import { researchTexts } from "./research-texts";

/**
 * Apart from “All”, each name must equal a `type` in `REFERENCES`, or its tab would show nothing.
 */
const FILTERS = ["All", "Articles", "Videos", "Guides"] as const;

/**
 * `selected` holds ids of `REFERENCES`. It is replaced by a new set on each change, not altered in
 * place.
 */
interface Research {
  query: string;
  filter: string;
  selected: ReadonlySet<string>;
}

/** Keeps the member's search, so that it is still there when they come back. */
const searches = new WeakMap<RpChatApp, Research>();

/** The web search for background to the story. The results, and each of them, have routes below `research`. */
export const webResearch: Mount = (app, place, rest) => {
  const texts = researchTexts(app);
  // The part of the route below `research/`: empty for the search page, `results` for the list,
  // `results/visual` for one result.
  let view = rest;
  // This very object stays in the map, so changes must be assigned into it. A fresh object in its
  // place would be lost when the member leaves.
  const state = searches.get(app) ?? { query: "", filter: "All", selected: new Set() };
  searches.set(app, state);

  const frame = moduleFrame(place, {
    prefix: "research",
    screen: body,
    pressed({ dataset: { act = "", name = "" } }) {
      // Buttons that only carry a `data-route` have no `act`, find no entry here and are left to
      // the app's navigation.
      ACTIONS[act]?.(name);
    },
    changed(field) {
      // Typing in the search box changes no state; the query is read from the form when it is
      // submitted.
      if (field.type !== "checkbox") return;
      const others = [...state.selected].filter((id) => id !== field.value);
      // The id is first taken out and then added again if ticked. With `background` selected,
      // ticking `visual` gives both, and unticking it leaves `background`.
      setState({ selected: new Set(field.matches(":checked") ? [...others, field.value] : others) });
    },
    submitted: (form) => search(String(new FormData(form).get("query") ?? "")),
  });

  const ACTIONS: Readonly<Record<string, (name: string) => void>> = {
    topic: search,
    filter: (filter) => setState({ filter }),
    all: () => setState({ selected: new Set(REFERENCES.map(({ id }) => id)) }),
    keep(name) {
      // The button on a detail page names its result, so only that one is kept, whatever is
      // ticked. The button below the list has no name and keeps the selection.
      const kept = REFERENCES.filter(({ id }) => (name ? id === name : state.selected.has(id)));
      // Neither the selection nor the route changes, so the button can be pressed again; the
      // second press stores nothing new.
      keepReferences(app.model.data, state.query, kept);
      frame.showNotice(texts.kept);
    },
  };

  function setState(change: Partial<Research>): void {
    Object.assign(state, change);
    frame.draw();
  }

  function search(text: string): void {
    const query = text.trim();
    if (!query) return;
    // A new search starts without the old filter and ticks. This has to come before navigating,
    // since `body` shows the search page as long as there is no query.
    Object.assign(state, { query, filter: "All", selected: new Set() });
    app.navigate("research/results");
    // A search from the results page leaves the route as it is, so the new query is drawn here.
    frame.draw();
  }

  function body(): Markup {
    const open = REFERENCES.find(({ id }) => view === `results/${id}`);
    // Without a query even `results/visual` shows the search page, for instance when that address
    // is opened in a fresh app. With a query, an unknown id falls back to the list.
    if (!state.query || !view) return searchView();
    return open ? detailView(open) : resultsView();
  }

  const searchForm = (): Markup =>
    html`<form class="research-search" role="search">
      ${searchBox({
        value: state.query,
        placeholder: "Search anything...",
        label: "Search topic",
        control: { name: "query" },
      })}
      <button type="submit" class="btn primary">Search</button>
    </form>`;

  const searchView = (): Markup => html`
    ${searchForm()}
    <h2 class="research-heading">Example searches</h2>
    <div class="research-topics">
      ${TOPICS.map(
        ([topic, drawing]) =>
          html`<button type="button" class="tile" data-act="topic" ${attributes({ "data-name": topic })}>
            ${icon(drawing)}
            <span>${topic}</span>
          </button>`,
      )}
    </div>
    <p class="muted research-marked">${texts.note}</p>
  `;

  // The same form as the title that `keepReferences` stores, so a kept reference can be recognized
  // by what was shown here.
  const titleOf = ({ title }: Reference): string => `${state.query} — ${title}`;

  function resultsView(): Markup {
    const { filter, selected } = state;
    // The filter only narrows the cards. Ticks on hidden ones remain: with `background` and
    // `visual` selected, “Videos” shows one card, but the button still counts 2.
    const shown = REFERENCES.filter(({ type }) => filter === "All" || filter === type);
    return html`
      ${searchForm()}
      <div class="module-tabs research-filters" role="group" aria-label="Kind of result">
        ${FILTERS.map(
          (each) =>
            html`<button type="button" class="btn" data-act="filter" data-name="${each}" data-key="${each}"
              aria-pressed="${String(each === filter)}">${each}</button>`,
        )}
      </div>
      <p class="research-demo-label muted">Demo results · not live web results</p>
      <div class="module-cards research-results">
        ${shown.map(
          (result) => html`<article class="tile research-result" data-key="${result.id}">
            <button type="button" class="research-result-copy" data-route="research/results/${result.id}">
              <small class="muted">REROZORA demo reference</small>
              <strong>${titleOf(result)}</strong>
              <span>${result.text}</span>
              <small class="muted">Synthetic preview • ${result.type}</small>
            </button>
            <label>
              <input type="checkbox" ${attributes({
                value: result.id,
                checked: selected.has(result.id),
                "aria-label": `Select ${result.title}`,
              })}>
            </label>
          </article>`,
        )}
      </div>
      <footer class="research-footer">
        <button type="button" class="btn" data-act="all">Select all</button>
        <button type="button" class="btn primary research-save" data-act="keep"
          ${attributes({ disabled: selected.size === 0 })}>${texts.keep} (${selected.size})</button>
      </footer>
    `;
  }

  const detailView = (result: Reference): Markup => html`
    <p class="research-demo-label muted">REROZORA demo · not web verified</p>
    <h2>${titleOf(result)}</h2>
    <h3>Summary</h3>
    <p>${result.text}</p>
    <h3>Key details</h3>
    <dl class="research-details">
      ${[
        ["Topic", state.query],
        ["Result type", result.type],
        ["Source status", "Synthetic preview; no external source"],
        ["Destination", texts.destination],
      ].map(([name, value]) => html`<dt>${name}</dt><dd>${value}</dd>`)}
    </dl>
    <footer class="research-footer">
      <button type="button" class="btn" data-route="research/results">Back to results</button>
      <button type="button" class="btn primary research-save" data-act="keep" data-name="${result.id}">
        ${texts.keep}
      </button>
    </footer>
  `;

  frame.draw();
  return {
    update(now) {
      // A notice belongs to the page it appeared on. An update with the same route leaves it
      // alone, so “kept” doesn't vanish at the next redraw.
      if (now !== view) frame.showNotice("");
      view = now;
      frame.draw();
    },
    destroy: frame.destroy,
  };
};
