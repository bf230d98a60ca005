/*
 * Sends taps and clicks to whatever lies at one point of a real page and records which buttons
 * hear them. Most tests change what lies there between two presses, by redrawing the buttons or by
 * opening or closing a dialog. The time since the last press matters, so the pauses are part of
 * the tests.
 */
import { afterEach, beforeAll, expect, test } from "vitest";
import { openDialog } from "./dialog";
import { draw, html } from "./html";
import { impatientTaps } from "./single-presses";
import { pause } from "./wait";

const pressed: string[] = [];

beforeAll(() => {
  impatientTaps();
  // A button that redraws the page is still recorded, because a click's path is fixed when it is
  // dispatched. A click that is stopped on its way never gets here.
  document.addEventListener("click", ({ target }) => {
    if (target instanceof HTMLButtonElement) pressed.push(target.textContent);
  });
});

afterEach(async () => {
  pressed.length = 0;
  document.body.replaceChildren();
  // Lets the time for a second tap run out, so that the last press of one test can't swallow the
  // first of the next.
  await pause(450);
});

const AT = { clientX: 20, clientY: 20, bubbles: true, cancelable: true };

/**
 * The element is looked up anew at each press, as a finger would find it after a redraw. `detail`
 * is the click's place in a series: 2 for the second of a double click.
 */
function press(pointerType: string, { detail = 1, clientX = AT.clientX } = {}): void {
  const place = document.elementFromPoint(clientX, AT.clientY);
  place?.dispatchEvent(new PointerEvent("pointerdown", { ...AT, pointerType }));
  // Safari doesn't tell a click's pointer.
  place?.dispatchEvent(new MouseEvent("click", { ...AT, clientX, detail }));
}

/** At each press, the next of these stands in the same place. */
function buttons(...names: string[]): void {
  const show = (at: number) => {
    draw(
      document.body,
      html`<button style="position: fixed; inset: 0 auto auto 0; inline-size: 40px; block-size: 40px">${names[at]}</button>
      <button style="position: fixed; inset: 0 auto auto 41px; inline-size: 40px; block-size: 40px">Beside</button>`,
    );
    // A redraw discards the button together with its listener, so each new one gets its own. The
    // last name stays in place.
    document.querySelector("button")?.addEventListener("click", () => show(Math.min(at + 1, names.length - 1)));
  };
  show(0);
}

test("a second tap is for what was there at the first", async () => {
  buttons("Next", "Next", "Create", "Created");
  // The second tap finds "Next" again and counts. It brings up "Create", so the third and fourth
  // are ignored.
  for (let taps = 0; taps < 4; taps += 1) press("touch");
  expect(pressed).toEqual(["Next", "Next"]);
  await pause(450);
  press("touch");
  expect(pressed).toEqual(["Next", "Next", "Create"]);
});

test("of a mouse's presses, only a double click is one", () => {
  buttons("Menu", "Delete");
  press("mouse");
  press("mouse", { detail: 2 });
  expect(pressed).toEqual(["Menu"]);
  press("mouse");
  expect(pressed).toEqual(["Menu", "Delete"]);
});

test("whoever presses something else at once, or by keyboard, is heard", () => {
  buttons("One", "Two");
  press("touch", { clientX: 35 });
  press("touch", { clientX: 70 });
  // A click made by script has a `detail` of 0, like one from the keyboard, so it counts although
  // it follows at once.
  document.querySelector("button")?.click();
  expect(pressed).toEqual(["One", "Beside", "Two"]);
});

test("a dialog that comes up over a message stays open", async () => {
  draw(document.body, html`<p style="position: fixed; inset: 0 0 auto">Hello</p>`);
  document
    .querySelector("p")
    ?.addEventListener("click", () => openDialog({ label: "Message", body: html`<p>Copy</p>` }));
  press("touch");
  press("touch");
  expect(document.querySelector("dialog")?.open).toBe(true);
  await pause(450);
  // The same tap closes the dialog once the time is over, so it was the timing that kept it open
  // before.
  press("touch");
  await expect.poll(() => document.querySelector("dialog")).toBeNull();
});

test("a dialog that waits for the service before it closes keeps the next tap from what lies beneath", async () => {
  buttons("Beneath");
  const { element, close } = openDialog({ label: "Story", body: html`<button>Send</button>` });
  element.style.cssText = "margin: 0; padding: 0";
  press("touch");
  // The tap on "Send" is too old by now. The next one is ignored only because the time starts
  // again when the dialog closes.
  await pause(450);
  close();
  await expect.poll(() => document.querySelector("dialog")).toBeNull();
  press("touch");
  expect(pressed).toEqual(["Send"]);
});
