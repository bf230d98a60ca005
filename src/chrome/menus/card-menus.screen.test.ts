/*
 * Checks that a card's menu opens at a long press, a right click or a menu key, and that a long
 * press leaves no stray click behind. `cardMenus` listens on the document, so one call serves all
 * tests although the body is redrawn before each. Listeners on the drawn elements note their
 * selector in `happened`, which the tests compare with the expected order.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { draw, html } from "../../kit/html";
import { cardMenuButton, cardMenus, holdable } from "./card-menus";

cardMenus();

const one = (selector: string) => document.querySelector(selector) as HTMLElement;
let happened: string[] = [];

beforeEach(() => {
  vi.useFakeTimers();
  happened = [];
  draw(
    document.body,
    html`<article class="card" ${holdable()}><a href="#story">Story</a>
      <button type="button" class="app-favourite-star">Star</button>${cardMenuButton("own-menu", "Options")}</article>
      <p class="row" data-hold-context="true">Row</p><button type="button" class="elsewhere">Delete</button>`,
  );
  for (const [selector, type] of Object.entries({
    ".own-menu": "click",
    a: "click",
    ".row": "contextmenu",
    ".elsewhere": "click",
  })) {
    // A long press on the card shows up here as a click on `.own-menu`, because `cardMenus` clicks
    // that hidden button.
    one(selector).addEventListener(type, (event) => {
      event.preventDefault();
      happened.push(selector);
    });
  }
});
afterEach(() => {
  // Ends the last long press, or the next click would be dropped as a part of it.
  point(".elsewhere", "pointerdown");
  vi.useRealTimers();
});

const point = (selector: string, type: string, more: PointerEventInit = {}) =>
  one(selector).dispatchEvent(new PointerEvent(type, { bubbles: true, isPrimary: true, pointerId: 1, ...more }));

test.each([
  ["a card's link", "a", [".own-menu"]],
  ["an element with a menu of its own", ".row", [".row"]],
  ["the star, which is pressed", ".app-favourite-star", []],
])("a long press on %s opens a menu, if there is one", (_what, selector, expected) => {
  point(selector, "pointerdown");
  // The press has to last 550 ms, so nothing may have opened one millisecond before.
  vi.advanceTimersByTime(549);
  expect(happened).toEqual([]);
  vi.advanceTimersByTime(1);
  expect(happened).toEqual(expected);
});

test("lifting the finger after a long press presses nothing, and the next press works again", () => {
  point("a", "pointerdown");
  vi.advanceTimersByTime(550);
  const menu = new MouseEvent("contextmenu", { bubbles: true, cancelable: true });
  one("a").dispatchEvent(menu);
  expect(menu.defaultPrevented).toBe(true);
  // The finger may be lifted over another element, such as a button of the menu that has just
  // opened. The first click there is dropped, and the second counts.
  point(".elsewhere", "pointerup");
  one(".elsewhere").click();
  expect(happened).toEqual([".own-menu"]);
  one(".elsewhere").click();
  expect(happened).toEqual([".own-menu", ".elsewhere"]);
});

test("a right click and the menu keys open a card's menu at once", () => {
  one("a").dispatchEvent(new MouseEvent("contextmenu", { bubbles: true, cancelable: true }));
  // Plain F10 must add nothing: one right click and two menu keys make three openings.
  for (const key of [{ key: "ContextMenu" }, { key: "F10", shiftKey: true }, { key: "F10" }])
    one(".card").dispatchEvent(new KeyboardEvent("keydown", { bubbles: true, cancelable: true, ...key }));
  one(".elsewhere").click();
  expect(happened).toEqual([".own-menu", ".own-menu", ".own-menu", ".elsewhere"]);
});
