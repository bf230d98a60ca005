/*
 * Checks how a laid-out page makes room for a phone's keyboard. `keyboard` fakes the height of the
 * visual viewport and fires its resize event, which runs the one listener that `keyboardRoom` adds
 * for all the tests here. They share that viewport and the document, so each test closes the
 * keyboard and removes what it drew.
 */
import "../page/look.css";
import { expect, test, vi } from "vitest";
import { openDialog } from "./dialog";
import { elementOf, html } from "./html";
import { keyboardRoom } from "./keyboard-room";

const view = window.visualViewport ?? new VisualViewport();

/** Opens the keyboard (or closes it, with null) as an iPhone does: the window keeps its size. */
function keyboard(room: number | null): void {
  // The faked height is an own property that hides the browser's getter, so deleting it brings the
  // real height back.
  if (room === null) Reflect.deleteProperty(view, "height");
  else Object.defineProperty(view, "height", { value: room, configurable: true });
  view.dispatchEvent(new Event("resize"));
}

keyboardRoom();

test("a long form keeps its scroll position when a phone's keyboard opens", () => {
  const form = elementOf(html`<div style="block-size: 300vh"></div>`);
  document.body.append(form);
  window.scrollTo(0, 200);
  // The page is 300vh long and no modal dialog is open, so the listener returns before it scrolls
  // anything.
  keyboard(innerHeight / 2);
  expect(window.scrollY).toBe(200);
  keyboard(null);
  form.remove();
});

test("a dialog and its focused field stay above the keyboard, and the dialog grows back afterwards", () => {
  const body = html`<div style="block-size: 120vh"></div><textarea rows="2"></textarea>`;
  const { element, close } = openDialog({ label: "Report", body });
  const height = element.offsetHeight;
  const field = element.querySelector("textarea");
  field?.focus();
  const room = Math.round(innerHeight / 2);
  keyboard(room);
  expect(element.getBoundingClientRect().bottom).toBeLessThanOrEqual(room);
  expect(field?.getBoundingClientRect().bottom).toBeLessThanOrEqual(room);
  keyboard(null);
  expect(element.offsetHeight).toBe(height);
  close();
});

test("on a page that fills the window, a field near the bottom scrolls into view above the keyboard", () => {
  // A fixed element adds no length to the page, so the listener goes on to scroll the field into
  // view.
  const tool =
    elementOf(html`<main style="position: fixed; inset: 0 0 auto; block-size: var(--view-height); overflow: auto">
    <div style="block-size: 80vh"></div><textarea rows="2"></textarea><div style="block-size: 50vh"></div></main>`);
  document.body.append(tool);
  const field = tool.querySelector("textarea");
  field?.focus();
  const room = Math.round(innerHeight / 2);
  keyboard(room);
  // Scrolling rounds to whole pixels.
  expect(Math.floor(field?.getBoundingClientRect().bottom ?? room + 1)).toBeLessThanOrEqual(room);
  keyboard(null);
  tool.remove();
});

test("a short page stays pushed up if its field would be hidden otherwise", () => {
  const pushed = vi.spyOn(window, "scrollBy");
  Object.defineProperty(view, "offsetTop", { value: 100, configurable: true });
  const field = elementOf(html`<input style="position: absolute; inset-block-start: 80vh">`);
  document.body.append(field);
  field.focus();
  // In a window 800 high, the field begins at 640, below the 400 left free, so the push stays.
  keyboard(innerHeight / 2);
  expect(pushed).not.toHaveBeenCalled();
  // At the top, the field shows without the push, so its 100 pixels are undone.
  field.style.insetBlockStart = "0";
  keyboard(innerHeight / 2);
  expect(pushed).toHaveBeenCalledWith(0, -100);
  keyboard(null);
  Reflect.deleteProperty(view, "offsetTop");
  pushed.mockRestore();
  field.remove();
});
