import { favouriteStar } from "../../chrome/controls/star";
import { whenDeviceChanges } from "../../device/device-changes";
import { elementOf } from "../../kit/html";
import { newId } from "../../kit/ids";
import { askedView, keepView } from "../../kit/kept-view";
import { say } from "../../kit/status";
import {
  FAVOURITES_KEY,
  type FavouriteKind,
  favouriteKey,
  favouriteKeys,
  NOTHING_STARRED,
  setFavourite,
} from "./favourites";
import { followRenamed, keepStarredCard } from "./starred-cards";
import "./card-stars.css";

/** The lists whose cards can be starred. A card can be of another kind than its list (`data-kind`). */
const AREAS: readonly { place: string; cards: string; kind: FavouriteKind }[] = [
  { place: "#story-grid", cards: ".story-card", kind: "scenario" },
  { place: "#home-stories", cards: ".story-card", kind: "scenario" },
  { place: "#characters", cards: ".card", kind: "character" },
  { place: "#rp-list", cards: ".rp-card", kind: "rp" },
];

const FILTER = "☆ Favorites";

/** Gives every card on the page a star. The button above the cards hides those without one. */
export function cardStars(): void {
  for (const { place, cards, kind } of AREAS) {
    const area = document.querySelector<HTMLElement>(place);
    if (area) starCards(area, cards, kind);
  }
}

function starCards(area: HTMLElement, cards: string, kind: FavouriteKind): void {
  const filter = document.querySelector<HTMLElement>(".favorites-filter");
  const none = document.querySelector<HTMLElement>(".favorites-none");
  let onlyStarred = askedView().has("favorites");

  const keyOf = (card: HTMLElement) =>
    favouriteKey(card.dataset.kind === "character" ? "character" : kind, titleOf(card));

  const updateCards = (shown: readonly HTMLElement[]) => {
    followRenamed(shown.map((card) => [keyOf(card), card]));
    const starred = new Set(favouriteKeys());
    for (const card of shown) {
      const isStarred = starred.has(keyOf(card));
      const star = card.querySelector<HTMLElement>(".favorite-toggle") ?? newStar(card);
      star.ariaPressed = String(isStarred);
      star.ariaLabel = `${isStarred ? "Remove from" : "Add to"} favorites`;
      card.hidden = onlyStarred && !isStarred;
    }
    const isEmpty = onlyStarred && area.querySelector(cards) && !area.querySelector(`${cards}:not([hidden])`);
    say(none, isEmpty ? (starred.size === 0 ? NOTHING_STARRED : "None of these are favorites yet.") : "");
  };
  const refresh = () => {
    if (filter) filter.ariaPressed = String(onlyStarred);
    updateCards(Array.from(area.querySelectorAll<HTMLElement>(cards)));
  };

  const newStar = (card: HTMLElement): HTMLElement => {
    const star = elementOf(favouriteStar({ className: "favorite-toggle", label: "", pressed: false }));
    star.addEventListener("click", (event) => {
      // Otherwise the card around the star would react to the click as well.
      event.stopPropagation();
      const isFavourite = star.ariaPressed !== "true";
      const key = keyOf(card);
      const isKept = setFavourite(key, isFavourite);
      if (isKept) keepStarredCard(key, card);
      if (filter) filter.textContent = isKept ? FILTER : REFUSED;
      // The button above the cards can be out of view, so the star itself also shows the failure.
      if (isKept) delete star.dataset.refused;
      else star.dataset.refused = REFUSED;
      refresh();
    });
    const title = headingOf(card);
    if (title) {
      title.id ||= newId();
      star.setAttribute("aria-describedby", title.id);
    }
    const options = card.querySelector(":scope > .rp-archive");
    if (options) options.before(star);
    else (card.querySelector(".sor-card-title") ?? card).append(star);
    return star;
  };

  filter?.addEventListener("click", () => {
    onlyStarred = !onlyStarred;
    keepView({ favorites: onlyStarred ? "only" : "" });
    refresh();
  });
  // Long lists are added in many small portions, so only the new cards are looked at.
  new MutationObserver((changes) => {
    const added = changes.flatMap(({ addedNodes }) => Array.from(addedNodes));
    updateCards(added.filter((node): node is HTMLElement => node instanceof HTMLElement && node.matches(cards)));
  }).observe(area, { childList: true });
  whenDeviceChanges([FAVOURITES_KEY], refresh);
  refresh();
}

const REFUSED = "Storage unavailable";

const headingOf = (card: HTMLElement): HTMLElement | null => card.querySelector("h2, h4, .name");

/** The card's title, without the flag that pinned stories have. */
const titleOf = (card: HTMLElement): string => (headingOf(card)?.textContent ?? "").replaceAll("⚑", "").trim();
