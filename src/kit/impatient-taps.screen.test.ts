import { expect, test } from "vitest";
import { elementOf, html } from "./html";
import { impatientTaps } from "./single-presses";

test("a second tap is for what was there at the first", async () => {
  const place = elementOf(html`<div><button>Next</button></div>`);
  document.body.append(place);
  const pressed: string[] = [];
  const instead: Record<string, string[]> = { Next: ["Next", "Close"], Close: ["Menu"] };
  place.addEventListener("click", ({ target }) => {
    if (!(target instanceof HTMLElement)) return;
    const name = target.textContent;
    pressed.push(name);
    const next = instead[name]?.shift();
    if (next) target.replaceWith(elementOf(html`<button class="${pressed.length}">${next}</button>`));
  });
  const { x, y } = place.getBoundingClientRect();
  const at = { clientX: x + 9, clientY: y + 9, pointerType: "touch", bubbles: true };
  const tap = () => document.elementFromPoint(at.clientX, at.clientY)?.dispatchEvent(new PointerEvent("click", at));
  const tapLater = () => {
    tap();
    return pressed;
  };
  impatientTaps();
  // The same button of the next step is meant, whatever comes after it isn't.
  for (let taps = 0; taps < 3; taps += 1) tap();
  expect(pressed).toEqual(["Next", "Next"]);
  await expect.poll(tapLater, { interval: 500 }).toEqual(["Next", "Next", "Close"]);
  tap();
  expect(pressed).toHaveLength(3);
  await expect.poll(tapLater, { interval: 500 }).toHaveLength(4);
  tap();
  expect(pressed.slice(3)).toEqual(["Menu", "Menu"]);
  place.remove();
});
