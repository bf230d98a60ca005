import { expect, test } from "vitest";
import { elementOf, html } from "./html";
import { impatientTaps } from "./single-presses";

test("a second tap is for what was there at the first", async () => {
  const place = elementOf(html`<div><button>Close</button></div>`);
  document.body.append(place);
  const pressed: string[] = [];
  place.addEventListener("click", ({ target }) => {
    if (!(target instanceof HTMLElement)) return;
    pressed.push(target.textContent);
    if (target.textContent === "Close") target.replaceWith(elementOf(html`<button>Menu</button>`));
  });
  const { x, y } = place.getBoundingClientRect();
  const at = { clientX: x + 9, clientY: y + 9, pointerType: "touch", bubbles: true };
  const tap = () => document.elementFromPoint(at.clientX, at.clientY)?.dispatchEvent(new PointerEvent("click", at));
  impatientTaps();
  tap();
  tap();
  expect(pressed).toEqual(["Close"]);
  const tapLater = () => {
    tap();
    return pressed;
  };
  await expect.poll(tapLater, { interval: 500 }).toEqual(["Close", "Menu"]);
  tap();
  expect(pressed).toEqual(["Close", "Menu", "Menu"]);
  place.remove();
});
