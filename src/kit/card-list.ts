import { draw, html, type Markup } from "./html";

/**
 * A long list of cards that members search as they type. Each record's card is drawn once and kept, so a search only
 * moves elements in and out. The first cards appear at once. The rest follow in the next frames, so that the page never
 * freezes.
 */
export interface CardList<Item> {
  /** Makes `place` show exactly these cards, in this order. */
  show(place: Element, items: readonly Item[]): void;
  /** The record's card, if it has been drawn. */
  cardOf(item: Item): HTMLElement | undefined;
  /** Draws a card that isn't part of any list. */
  drawCard(item: Item): HTMLElement;
}

/** A large screen shows about thirty cards. */
const BATCH = 40;

/** What each place was last told to show. A `show` that is still adding cards stops when this changes. */
const wanted = new WeakMap<Element, object>();

export function cardList<Item extends object>(
  markup: (item: Item) => Markup,
  wire: (card: HTMLElement, item: Item) => void,
): CardList<Item> {
  const cards = new WeakMap<Item, HTMLElement>();

  /** Parsing the markup of many cards at once is much faster than parsing each card by itself. */
  const drawAll = (items: readonly Item[]): HTMLElement[] => {
    const container = document.createElement("div");
    draw(container, html`${items.map(markup)}`);
    const drawn = Array.from(container.children) as HTMLElement[];
    for (const [at, card] of drawn.entries()) {
      const item = items[at];
      if (item) wire(card, item);
    }
    return drawn;
  };
  const cardsOf = (items: readonly Item[]): HTMLElement[] => {
    const missing = items.filter((item) => !cards.has(item));
    if (missing.length > 0) {
      for (const [at, card] of drawAll(missing).entries()) {
        const item = missing[at];
        if (item) cards.set(item, card);
      }
    }
    return items.flatMap((item) => cards.get(item) ?? []);
  };

  return {
    cardOf: (item) => cards.get(item),
    drawCard(item) {
      const [card] = drawAll([item]);
      if (!card) throw new TypeError("The card could not be drawn.");
      return card;
    },
    show(place, items) {
      wanted.set(place, items);
      const staying = new Set<Element | undefined>(items.map((item) => cards.get(item)));
      for (const child of Array.from(place.children)) if (!staying.has(child)) child.remove();
      let next = place.firstElementChild;
      let from = 0;
      const showMore = () => {
        if (wanted.get(place) !== items) return;
        for (const card of cardsOf(items.slice(from, from + BATCH))) {
          if (card === next) next = next.nextElementSibling;
          else place.insertBefore(card, next);
        }
        from += BATCH;
        if (from < items.length) requestAnimationFrame(showMore);
      };
      showMore();
    },
  };
}

/** Shows these elements instead of the cards, and stops adding cards. Without elements, the place is emptied. */
export function showInstead(place: Element, ...others: Element[]): void {
  wanted.set(place, others);
  place.replaceChildren(...others);
}
