/*
 * Sends pointer and click events to whatever lies at a point of the page, and compares the names
 * of the buttons whose clicks got through. Each press looks up its target anew, so a press can hit
 * a button or dialog that the one before it brought up. The tests share one list of presses and
 * one page, which are reset after each test.
 */
import { afterEach, beforeAll, expect, test } from "vitest";
import { openDialog } from "./dialog";
import { ignoreSecondTaps } from "./double-taps";
import { draw, html } from "./html";
import { pause } from "./wait";

const pressed: string[] = [];

// A dropped click never reaches this listener, so `pressed` holds only the presses that counted.
beforeAll(() => {
  ignoreSecondTaps();
  document.addEventListener("click", ({ target }) => {
    if (target instanceof HTMLButtonElement) pressed.push(target.textContent);
  });
});

afterEach(async () => {
  pressed.length = 0;
  document.body.replaceChildren();
  // Without this pause, the first tap of the next test could pass for the second tap of a double
  // tap.
  await pause(450);
});

const AT = { clientX: 20, clientY: 20, bubbles: true, cancelable: true };

function press(pointerType: string, { detail = 1, clientX = AT.clientX } = {}): void {
  const place = document.elementFromPoint(clientX, AT.clientY);
  place?.dispatchEvent(new PointerEvent("pointerdown", { ...AT, pointerType }));
  // Safari doesn't report the pointer type of a click.
  place?.dispatchEvent(new MouseEvent("click", { ...AT, clientX, detail }));
}

/** Draws a button that changes its name at each press, and another button beside it. */
function buttons(...names: string[]): void {
  const show = (at: number) => {
    draw(
      document.body,
      html`<button style="position: fixed; inset: 0 auto auto 0; inline-size: 40px; block-size: 40px">${names[at]}</button>
      <button style="position: fixed; inset: 0 auto auto 41px; inline-size: 40px; block-size: 40px">Beside</button>`,
    );
    // The last name stays: at "Created", `at + 1` is 4, but the highest index is 3.
    document.querySelector("button")?.addEventListener("click", () => show(Math.min(at + 1, names.length - 1)));
  };
  show(0);
}

test("the second tap of a double tap doesn't press a button that has just appeared", async () => {
  buttons("Next", "Next", "Create", "Created");
  for (let taps = 0; taps < 4; taps += 1) press("touch");
  // The first two taps each hit a "Next". The other two hit "Create", which has only just
  // appeared, and are dropped.
  expect(pressed).toEqual(["Next", "Next"]);
  await pause(450);
  press("touch");
  expect(pressed).toEqual(["Next", "Next", "Create"]);
});

test("with a mouse, only the second click of a double click is dropped", () => {
  buttons("Menu", "Delete");
  press("mouse");
  press("mouse", { detail: 2 });
  expect(pressed).toEqual(["Menu"]);
  // A `detail` of 1 means a new click, so it counts without a pause.
  press("mouse");
  expect(pressed).toEqual(["Menu", "Delete"]);
});

test("a quick press on another button, or by keyboard, always counts", () => {
  buttons("One", "Two");
  press("touch", { clientX: 35 });
  press("touch", { clientX: 70 });
  // `click()` sends no `pointerdown`, as with a press by keyboard.
  document.querySelector("button")?.click();
  expect(pressed).toEqual(["One", "Beside", "Two"]);
});

test("a double tap on a message opens its dialog and doesn't close it again", async () => {
  draw(document.body, html`<p style="position: fixed; inset: 0 0 auto">Hello</p>`);
  document
    .querySelector("p")
    ?.addEventListener("click", () => openDialog({ label: "Message", body: html`<p>Copy</p>` }));
  press("touch");
  press("touch");
  expect(document.querySelector("dialog")?.open).toBe(true);
  await pause(450);
  press("touch");
  // The `close` event, which removes the dialog, comes a moment after `close()`, hence the
  // polling.
  await expect.poll(() => document.querySelector("dialog")).toBeNull();
});

test("when a dialog closes late, the next tap doesn't press the button beneath it", async () => {
  buttons("Beneath");
  const { element, close } = openDialog({ label: "Story", body: html`<button>Send</button>` });
  element.style.cssText = "margin: 0; padding: 0";
  press("touch");
  // After this pause the tap on "Send" is long over, so only the closing of the dialog can make
  // the next tap not count.
  await pause(450);
  close();
  await expect.poll(() => document.querySelector("dialog")).toBeNull();
  press("touch");
  expect(pressed).toEqual(["Send"]);
});
