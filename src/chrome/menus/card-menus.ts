import { closestTo } from "../../kit/closest-to";
import { attributes, html, type Markup } from "../../kit/html";
import { isMenuKey, pressAndHold } from "../../kit/press-and-hold";
import { icon } from "../icons/registry";
import "./card-menus.css";

/** The attributes of a card that has a menu. */
export const holdable = (): Markup =>
  attributes({
    "data-hold-options": "true",
    tabindex: 0,
    "aria-description": "Press and hold, right click, or press Shift F10 for options.",
  });

/** A hidden button that is clicked when the card's menu should open. The code that draws the card listens to it. */
export const cardMenuButton = (className: string, label: string): Markup => html`<button type="button"
    class="${className} sor-hold-menu" hidden aria-hidden="true" tabindex="-1" aria-label="${label}">
  ${icon("three_dots_menu")}
</button>`;

const CARD = '[data-hold-options="true"]';
/** Elements that show a menu of their own at a context-menu event. */
const OTHERS = '[data-hold-context="true"]';
/** Controls on which a long press doesn't open the menu. */
const OWN_PRESS = `input, textarea, select, [contenteditable="true"], .app-favourite-star, .favorite, .rp-archive,
  .button, .story-icon-action, .content-report-button`;

/** Opens a card's menu at a long press, at a right click, or at the menu key while the card has the focus. */
export function cardMenus(): void {
  const openCard = (card: HTMLElement) => {
    hold.cancel();
    card.querySelector<HTMLButtonElement>(".sor-hold-menu, .rp-archive")?.click();
  };
  const hold = pressAndHold<HTMLElement>(document, {
    at: (pressed) => (pressed.closest(OWN_PRESS) ? null : pressed.closest<HTMLElement>(`${CARD}, ${OTHERS}`)),
    isThere: (held) => held.isConnected,
    open(held) {
      if (held.matches(CARD)) openCard(held);
      else held.dispatchEvent(new MouseEvent("contextmenu", { bubbles: true, cancelable: true }));
    },
  });

  // Many systems open a menu of their own after a long press.
  document.addEventListener(
    "contextmenu",
    (event) => {
      if (!(event.target instanceof Node) || !hold.opened()?.contains(event.target)) return;
      event.preventDefault();
      event.stopImmediatePropagation();
    },
    { capture: true },
  );
  const openAt = (event: Event) => {
    const card = closestTo(event, `${CARD}, ${OTHERS}`);
    if (!card?.matches(CARD) || event.defaultPrevented) return;
    event.preventDefault();
    openCard(card);
  };
  document.addEventListener("contextmenu", openAt);
  document.addEventListener("keydown", (event) => {
    if (isMenuKey(event)) openAt(event);
  });
}
