import { elementOf, html } from "../kit/html";
import { askedView, keepView } from "../kit/kept-view";
import { findPublished, publish } from "../kit/publish";
import { redraw } from "../kit/redraw";
import type { DiscoveryState } from "./filter";
import { filtersInAddress, filtersView } from "./filters-in-address";
import { panelMarkup, refreshPanel } from "./panel";
import "./filters-panel.css";

declare global {
  interface Window {
    /** The page's filters. The grid of stories reads them whenever it is drawn. */
    RerozoraDiscoveryState?: DiscoveryState;
    /** Updates the grid and, if it is open, the panel with the current catalogue. */
    RerozoraDiscoveryRefresh?: () => void;
  }
}

/** The Filters button and its panel, on the pages that show the library. */
export function filtersPanel(): void {
  const discovery = findPublished("RerozoraDiscovery");
  const searchField = document.getElementById("library-search") && document.querySelector(".library-search");
  const grid = document.getElementById("home-stories");
  if (!discovery || !(searchField || grid)) return;

  const state = filtersInAddress(askedView());
  // Set directly, since `publish` would freeze the object and the panel changes it.
  window.RerozoraDiscoveryState = state;
  const toggle = elementOf<HTMLButtonElement>(
    html`<button type="button" class="discovery-mobile-toggle" aria-expanded="false"
      aria-controls="discovery-mobile-panel">Filters</button>`,
  );
  const panel = elementOf(
    html`<section class="discovery-mobile-panel" id="discovery-mobile-panel" aria-label="Library filters"
      hidden></section>`,
  );
  if (searchField) searchField.after(toggle, panel);
  // On Home: before the row with the filter for favourites.
  else (document.querySelector(".favorites-tools") ?? grid)?.before(toggle, panel);

  let drawnFrom: readonly object[] | null = null;
  /** The panel has hundreds of options, so it is drawn only while it is open. */
  const drawPanel = () => {
    if (panel.hidden) return;
    const library = findPublished("RerozoraLiveLibrary");
    const items = library?.active ? library.items : NOTHING;
    // New options can only come with another catalogue. Otherwise it is enough to update the panel.
    if (items === drawnFrom) refreshPanel(panel, state, items);
    else redraw(panel, panelMarkup(state, items));
    drawnFrom = items;
    discovery.bind(panel, state, changed);
  };
  const update = () => {
    drawPanel();
    const library = findPublished("RerozoraLiveLibrary");
    if (library?.active) library.render();
    const active = activeFilters(state);
    toggle.textContent = active > 0 ? `Filters · ${active}` : "Filters";
  };
  const changed = () => {
    keepView(filtersView(state));
    update();
  };
  toggle.addEventListener("click", () => {
    panel.hidden = !panel.hidden;
    toggle.ariaExpanded = String(!panel.hidden);
    drawPanel();
  });
  publish("RerozoraDiscoveryRefresh", update);
  update();
}

/** The order isn't counted, since it hides no stories. */
const activeFilters = ({ selected, canon, rating }: DiscoveryState): number =>
  Object.values(selected).flat().length + Number(canon !== "Any") + Number(rating !== "Any");

const NOTHING: readonly object[] = [];
