/*
 * Lists the member's favourites in two tabs, characters and stories, with a search, a sort order
 * and filters for notes and tags. `items` and `detailsOf` are snapshots of what the device stores,
 * and `show` draws the cards that follow from them and from the controls. A changed control also
 * passes the view to keepView, and the view is read with askedView when the page opens. Removing a
 * star writes to the device first, and the item leaves the snapshot only if that succeeded.
 */
import { keepListPosition } from "../../chrome/back/list-position";
import { favouriteStar } from "../../chrome/controls/star";
import { cardMenuButton, holdable } from "../../chrome/menus/card-menus";
import { reloadAfterSignOut, whenDeviceChanges } from "../../device/device-changes";
import { pageAddress } from "../../kit/address";
import { cardList } from "../../kit/card-list";
import { chooseOption } from "../../kit/choose-option";
import { guardRowRemoval, isByKeyboard } from "../../kit/double-taps";
import { html, type Markup } from "../../kit/html";
import { askedView, keepView } from "../../kit/kept-view";
import { markChosen } from "../../kit/mark-chosen";
import { partOf } from "../../kit/part-of";
import { pluralize } from "../../kit/pluralize";
import { findPublished } from "../../kit/publish";
import { artStyle, type FavouriteItem, favouriteItems } from "./favourite-items";
import { DETAILS_KEY, FAVOURITES_KEY, favouriteDetails, NOTHING_STARRED, setFavourite } from "./favourites";
import { type FavouritesView, favouritesToShow } from "./favourites-to-show";
import "../library-page.css";
import "../rp-row.css";
import "../story-card.css";
import "./favourites-page.css";

/** Favorites: what the member has starred, with one tab for characters and one for stories. */
export function favouritesPage(): void {
  const list = document.getElementById("fav-items");
  if (!list) return;
  const page = document.body;
  const search = partOf<HTMLInputElement>(page, "#fav-search");
  const sort = partOf<HTMLSelectElement>(page, "#fav-sort");
  const withNotes = partOf<HTMLInputElement>(page, "#fav-notes-only");
  const withTags = partOf<HTMLInputElement>(page, "#fav-tags-only");
  const count = partOf(page, "#fav-count");
  const empty = partOf(page, "#fav-empty");
  const tabs = page.querySelectorAll<HTMLElement>("[data-kind]");

  let items = favouriteItems();
  // This looks things up in a map that was built once, so it has to be replaced when the details
  // change. Otherwise the filters would go by old notes and tags.
  let detailsOf = favouriteDetails();

  reloadAfterSignOut();
  const asked = askedView();
  // If only stories are starred, their tab is open at first.
  const hasOnlyStories = items.length > 0 && items.every((item) => item.kind !== "character");
  // A kind that was asked for wins over hasOnlyStories, and one other than "rp" means the
  // characters. Without any favourites the characters are shown too, since `every` alone would be
  // true for an empty list. The "rp" tab also holds the scenarios.
  let kind = (asked.has("kind") ? asked.get("kind") === "rp" : hasOnlyStories) ? "rp" : "character";
  search.value = asked.get("q") ?? "";
  if (asked.get("sort") === "az") chooseOption(sort, "az");
  // The presence of the parameter is enough, whatever its value.
  withNotes.checked = asked.has("notes");
  withTags.checked = asked.has("tags");
  const viewNow = (): FavouritesView => ({
    kind,
    search: search.value,
    byName: sort.value === "az",
    withNotes: withNotes.checked,
    withTags: withTags.checked,
  });

  const show = () => {
    const shown = favouritesToShow(items, detailsOf, viewNow());
    const isRps = kind === "rp";
    markChosen(tabs, (tab) => tab.dataset.kind === kind);
    list.className = isRps ? "rp-list" : "fav-faces";
    // `cards` is declared further down, so `show` must not be called before that declaration has
    // run.
    cards.show(list, shown);
    count.textContent = pluralize(shown.length, isRps ? "RP" : "character");
    empty.hidden = shown.length > 0;
    // Whether this tab has anything at all, regardless of search and filters. In the story tab, a
    // scenario gives false !== true and counts, while a character gives true !== true and doesn't.
    // This separates a search without results from an empty tab, and that from having no
    // favourites at all.
    const hasAny = items.some((item) => (item.kind === "character") !== isRps);
    const noneYet = `No favorite ${isRps ? "RPs" : "characters"} yet. Tap a star to save one here.`;
    partOf(empty, "p").textContent = hasAny
      ? "No favorites match your search."
      : items.length > 0
        ? noneYet
        : NOTHING_STARRED;
  };
  const change = () => {
    const { byName, ...view } = viewNow();
    keepView({
      kind,
      q: view.search,
      sort: byName ? "az" : "",
      notes: view.withNotes ? "only" : "",
      tags: view.withTags ? "only" : "",
    });
    show();
  };

  // If the device refuses, the card stays, and the message takes the place of the count until the
  // next `show`.
  const unstar = (card: Element, item: FavouriteItem, event: MouseEvent) => {
    if (!setFavourite(item.key, false)) {
      count.textContent = "Storage unavailable";
      return;
    }
    // Found before the list is drawn again, because a card that was taken out has no neighbours.
    // The following card comes first, then the previous one. After the last remaining card, the
    // focus goes to the search field.
    const next = card.nextElementSibling ?? card.previousElementSibling;
    items = items.filter((each) => each !== item);
    show();
    if (isByKeyboard(event)) (next?.querySelector<HTMLElement>(".fav-star") ?? search).focus();
  };
  const press = guardRowRemoval(list, ".fav-star");
  const cards = cardList(cardMarkup, (card, item) => {
    const star = partOf(card, ".fav-star");
    star.addEventListener("click", (event) => void press(event, star, () => unstar(card, item, event)));
    // This button leads to the favourite's own page, where its note and tags are changed.
    partOf(card, ".fav-card-menu").addEventListener("click", () => location.assign(addressOf(item)));
    findPublished("RerozoraContentReporting")?.attach(card, item);
  });

  for (const tab of tabs) {
    tab.addEventListener("click", () => {
      kind = tab.dataset.kind ?? kind;
      change();
    });
  }
  search.addEventListener("input", change);
  for (const control of [sort, withNotes, withTags]) control.addEventListener("change", change);
  const filter = partOf(page, "#fav-filter");
  const panel = partOf(page, "#fav-filter-panel");
  const openPanel = (isOpen: boolean) => {
    panel.hidden = !isOpen;
    filter.ariaExpanded = String(isOpen);
  };
  filter.addEventListener("click", () => openPanel(panel.hidden === true));
  // The panel starts open if a filter is on, so that the member can see why some favourites are
  // missing.
  openPanel(withNotes.checked || withTags.checked);

  // Both snapshots are taken again before drawing. The view itself hasn't changed, so this calls
  // `show` and not `change`.
  whenDeviceChanges([FAVOURITES_KEY, DETAILS_KEY], () => {
    items = favouriteItems();
    detailsOf = favouriteDetails();
    show();
  });
  show();
  // This comes after the first `show`, when the list has been given its cards.
  keepListPosition(list);
}

/**
 * favouriteDetail reads the same `key` parameter and looks for an exact match.
 */
const addressOf = ({ key }: FavouriteItem): string => pageAddress("favorite-detail", { key });

/**
 * The star and the menu button stand beside the link, not in it, so a click on them doesn't follow
 * it. The portrait is compared with null because 0 is a valid number: the first sample scenario
 * has it.
 */
function cardMarkup(item: FavouriteItem): Markup {
  const { title, subtitle, tags } = item;
  return html`<article class="fav-card" ${holdable()}>
    <a href="${addressOf(item)}">
      ${
        !item.image && item.portrait !== null
          ? html`<div class="fav-art"><div class="sample-face" style="${artStyle(item)}"></div></div>`
          : html`<div class="fav-art" style="${artStyle(item)}"></div>`
      }
      <div class="fav-info">
        <h3 aria-level="2">${title}</h3>
        <div class="byline">${subtitle}</div>
        <div class="genre-tags">${tags.map((tag) => html`<span class="genre-tag">${tag}</span>`)}</div>
      </div>
    </a>
    ${favouriteStar({ className: "fav-star", pressed: true, label: `Remove ${title} from favorites` })}
    ${cardMenuButton("fav-card-menu", `Options for ${title}`)}
  </article>`;
}
