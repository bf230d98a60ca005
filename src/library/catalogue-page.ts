/*
 * Connects the search box, the category tabs, the select and the grid of results. The view asked
 * for sets the first category and search text; after that, the category lives in a variable that
 * `choose` changes, and the search text is read from its box at each drawing. `loaded` is shared
 * with the loader: it holds the items, and gets its render function here before loadLibrary
 * receives it. Rendering narrows the items by category and text, then by the filters, and updates
 * the grid, the empty message and the status.
 */
import { signInAddress } from "../account/sign-in-addresses";
import type { Backend } from "../backend/client";
import type { ContentItem } from "../backend/transport/records";
import { keepListPosition } from "../chrome/back/list-position";
import { reloadAfterSignOut } from "../device/device-changes";
import { currentPage } from "../kit/address";
import { showInstead } from "../kit/card-list";
import { chooseOption } from "../kit/choose-option";
import { foldText } from "../kit/fold";
import { draw, html } from "../kit/html";
import { askedView, keepView } from "../kit/kept-view";
import { markChosen } from "../kit/mark-chosen";
import { pluralize } from "../kit/pluralize";
import { say } from "../kit/status";
import { filtered, hasLoaded, type LoadedItems, loadLibrary } from "./library-loader";
import { storyCards } from "./story-card";

/** Library and Search: everything that is published, by category, search text and filters. */
export function cataloguePage(backend: Backend, loaded: LoadedItems, grid: HTMLElement): void {
  const empty = document.getElementById("library-empty");
  const search = document.querySelector<HTMLInputElement>("#library-search");
  const select = document.querySelector<HTMLSelectElement>("#library-filter");
  const tabs = document.querySelectorAll<HTMLElement>("[data-category]");
  const status = document.querySelector<HTMLElement>(".library-status");
  document.querySelector<HTMLElement>(".featured-section")?.setAttribute("hidden", "");

  keepListPosition(grid);
  reloadAfterSignOut();
  const asked = askedView();
  if (search) search.value = asked.get("q") ?? "";
  let category = "";
  const choose = (chosen: string) => {
    category = chosen;
    if (select) chooseOption(select, chosen);
    markChosen(tabs, (tab) => tab.dataset.category === chosen);
  };
  // `||` also passes over an empty kind. Search starts with everything, the Library with
  // scenarios.
  choose(asked.get("kind") || (currentPage() === "global-search" ? "all" : "scenario"));

  loaded.render = () => {
    // Nothing can be filtered before the stories are loaded. What is typed until then is used afterwards.
    if (!hasLoaded(loaded, category)) return;
    const shown = filtered(matching(loaded.items, category, search?.value ?? ""));
    storyCards.show(grid, shown);
    if (empty) {
      empty.hidden = shown.length > 0;
      // That nothing is loaded at all takes precedence. Otherwise a member is told that nothing
      // matches, and a visitor is offered to sign in.
      draw(empty, loaded.items.length === 0 ? NOTHING : backend.user() ? NO_MATCH : signInForMore());
    }
    say(status, pluralize(shown.length, "result"));
  };
  const stories = loadLibrary({
    backend,
    loaded,
    grid,
    // A function, since the category changes after this call.
    category: () => category,
    loading() {
      say(status, "Loading Library…");
      showInstead(grid);
      if (empty) empty.hidden = true;
    },
    failed() {
      say(status, "");
    },
    failureMessage: "The Library could not be loaded.",
  });

  const change = (chosen: string) => {
    choose(chosen);
    keepView({ kind: chosen });
    stories.show();
  };
  search?.addEventListener("input", () => {
    keepView({ q: search.value });
    loaded.render();
  });
  // The page's address gets the search text with a short delay, so the link is made again when it is pressed.
  empty?.addEventListener("click", ({ target }) => {
    if (target instanceof HTMLAnchorElement) target.href = signInAddress();
  });
  select?.addEventListener("change", () => change(select.value));
  for (const tab of tabs) tab.addEventListener("click", () => change(tab.dataset.category ?? category));
  document.getElementById("see-discover")?.addEventListener("click", () => grid.scrollIntoView({ block: "start" }));
}

const NOTHING = html`No stories have been published here yet. Check back soon, or create your own.`;
const NO_MATCH = html`No creations match your search.`;

/** Visitors can find only a few featured scenarios. */
const signInForMore = () =>
  html`<span><a href="${signInAddress()}">Sign in</a> to see everything that’s been published.</span>`;

function matching(items: readonly ContentItem[], category: string, text: string): ContentItem[] {
  // Both sides are folded alike, or `includes` would miss matches. A search of spaces alone
  // becomes empty and lets through every item of the category.
  const wanted = foldText(text.trim());
  return items.filter(
    (item) => (category === "all" || item.kind === category) && (wanted === "" || searchText(item).includes(wanted)),
  );
}

/**
 * Each item is folded once, not at every key press. The text belongs to the item object, so an
 * item changed in place would still be found by its old words; a new object gets a new text.
 */
const searchTexts = new WeakMap<ContentItem, string>();

function searchText(item: ContentItem): string {
  const known = searchTexts.get(item);
  if (known !== undefined) return known;
  const { title, description, author, kind, tags } = item;
  // The fields are searched as one string, so "Moon Castle" is found where a title ends in "Moon"
  // and the description begins with "Castle". The words aren't looked for separately.
  const text = foldText([title, description, author, kind, ...(tags ?? [])].map((word) => word ?? "").join(" "));
  searchTexts.set(item, text);
  return text;
}
