import { draw, html, type Markup } from "./html";

/**
 * Long lists that are searched while the member types. Each record is drawn once and its element kept, so that a
 * search only moves elements in and out. What fits on the first screens is there at once; the rest follows in the next
 * frames, a handful at a time, and the page never stands still.
 */
export interface CardList<Item> {
  /** Gives the place exactly these cards, in this order. */
  show(place: Element, items: readonly Item[]): void;
  /** The record's card, when it has been drawn. */
  drawn(item: Item): HTMLElement | undefined;
  /** One new card that belongs to no list. */
  single(item: Item): HTMLElement;
}

/** A big screen shows some thirty cards. */
const AT_ONCE = 40;

/** What each place is to show; whatever was on its way before then stops. */
const wanted = new WeakMap<Element, object>();

export function cardList<Item extends object>(
  markup: (item: Item) => Markup,
  wire: (card: HTMLElement, item: Item) => void,
): CardList<Item> {
  const cards = new WeakMap<Item, HTMLElement>();

  /** The browser reads one text of many cards much faster than many texts of one. */
  const drawAll = (items: readonly Item[]): HTMLElement[] => {
    const table = document.createElement("div");
    draw(table, html`${items.map(markup)}`);
    const drawn = Array.from(table.children) as HTMLElement[];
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
    drawn: (item) => cards.get(item),
    single(item) {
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
        for (const card of cardsOf(items.slice(from, from + AT_ONCE))) {
          if (card === next) next = next.nextElementSibling;
          else place.insertBefore(card, next);
        }
        from += AT_ONCE;
        if (from < items.length) requestAnimationFrame(showMore);
      };
      showMore();
    },
  };
}

/** Puts something else in the place of the cards, those on their way included; nothing leaves it empty. */
export function showInstead(place: Element, ...others: Element[]): void {
  wanted.set(place, others);
  place.replaceChildren(...others);
}
