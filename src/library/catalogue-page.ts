import { type Backend, currentMemberId } from "../backend/client";
import type { ContentItem } from "../backend/transport/records";
import { currentPage } from "../kit/address";
import { hear } from "../kit/events";
import { elementOf, html } from "../kit/html";
import { latest } from "../kit/latest";
import { markChosen } from "../kit/mark-chosen";
import { reasonOf } from "../kit/reason";
import { showInstead } from "./card-list";
import { notice } from "./notice";
import { filtered, restock, type Shelf } from "./shelf";
import { storyCards } from "./story-card";

/** Library and Search: everything that is published, by category, search text and filters. */
export function cataloguePage(backend: Backend, shelf: Shelf, grid: HTMLElement): void {
  const empty = document.getElementById("library-empty");
  const search = document.querySelector<HTMLInputElement>("#library-search");
  const select = document.querySelector<HTMLSelectElement>("#library-filter");
  const tabs = document.querySelectorAll<HTMLElement>("[data-category]");
  const status = elementOf(html`<p class="library-status" role="status"></p>`);
  grid.before(status);
  document.querySelector<HTMLElement>(".featured-section")?.setAttribute("hidden", "");

  const asked = new URLSearchParams(location.search).get("kind");
  let category = asked || (currentPage() === "global-search" ? "all" : "scenario");
  const choose = (chosen: string) => {
    category = chosen;
    if (select) {
      select.value = chosen;
      select.dispatchEvent(new Event("rerozora:sync"));
    }
    markChosen(tabs, (tab) => tab.dataset.category === chosen);
  };

  shelf.render = () => {
    // What is typed while the stories are on their way counts once they are there.
    if (!shelf.loaded) return;
    const shown = filtered(matching(shelf.items, category, search?.value ?? ""));
    storyCards.show(grid, shown);
    if (empty) {
      empty.hidden = shown.length > 0;
      empty.textContent =
        shelf.items.length > 0
          ? "No creations match your search."
          : "No stories have been published here yet. Check back soon, or create your own.";
    }
    status.textContent = `${shown.length} results`;
  };

  const loads = latest(currentMemberId);
  const load = async () => {
    shelf.loaded = false;
    status.textContent = "Loading Library…";
    showInstead(grid);
    grid.ariaBusy = "true";
    if (empty) empty.hidden = true;
    // Who the member is shows only now; until then no load could tell whose it is.
    await backend.ready.catch(() => null);
    const current = loads.start();
    try {
      const items = await backend.publicLibrary();
      if (!current()) return;
      grid.ariaBusy = null;
      restock(shelf, items);
    } catch (failure) {
      if (!current()) return;
      grid.ariaBusy = null;
      shelf.items = [];
      status.textContent = "";
      notice(grid, reasonOf(failure, "The Library could not be loaded."), load);
    }
  };

  choose(category);
  search?.addEventListener("input", () => shelf.render());
  select?.addEventListener("change", () => {
    choose(select.value);
    shelf.render();
  });
  for (const tab of tabs) {
    tab.addEventListener("click", () => {
      choose(tab.dataset.category ?? category);
      shelf.render();
    });
  }
  document.getElementById("see-discover")?.addEventListener("click", () => grid.scrollIntoView({ block: "start" }));
  hear("rerozora:session", () => void load());
  void load();
}

function matching(items: readonly ContentItem[], category: string, text: string): ContentItem[] {
  const wanted = text.trim().toLowerCase();
  return items.filter(
    (item) => (category === "all" || item.kind === category) && (wanted === "" || searchText(item).includes(wanted)),
  );
}

const searchTexts = new WeakMap<ContentItem, string>();

function searchText(item: ContentItem): string {
  const known = searchTexts.get(item);
  if (known !== undefined) return known;
  const { title, description, author, kind, tags } = item;
  const text = [title, description, author, kind, ...(tags ?? [])]
    .map((word) => word ?? "")
    .join(" ")
    .toLowerCase();
  searchTexts.set(item, text);
  return text;
}
