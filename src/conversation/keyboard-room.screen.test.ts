/*
 * Checks keyboardRoom against real layout, which is why the stylesheet is loaded: the function
 * only sets `--view-height`, and a dialog can shrink only through styles that read it.
 */
import "../page/look.css";
import { expect, test } from "vitest";
import { openDialog } from "../kit/dialog";
import { elementOf, html } from "../kit/html";
import { keyboardRoom } from "./keyboard-room";

const view = window.visualViewport ?? new VisualViewport();

test("a long form stays where its member writes when a phone's keyboard opens", () => {
  const form = elementOf(html`<div style="block-size: 300vh"></div>`);
  document.body.append(form);
  const stop = keyboardRoom();
  window.scrollTo(0, 200);
  view.dispatchEvent(new Event("resize"));
  expect(window.scrollY).toBe(200);
  stop();
  form.remove();
});

test("a dialog keeps above the keyboard, with the field that is written in", () => {
  const body = html`<div style="block-size: 120vh"></div><textarea rows="2"></textarea>`;
  const { element, close } = openDialog({ label: "Report", body });
  const field = element.querySelector("textarea");
  field?.focus();
  const room = Math.round(innerHeight / 2);
  // Hides the browser's own height behind a property of the object itself; being configurable, it
  // can be deleted afterwards. It must be set before keyboardRoom starts, which measures at once.
  Object.defineProperty(view, "height", { value: room, configurable: true });
  const stop = keyboardRoom();
  expect(element.getBoundingClientRect().bottom).toBeLessThanOrEqual(room);
  expect(field?.getBoundingClientRect().bottom).toBeLessThanOrEqual(room);
  stop();
  Reflect.deleteProperty(view, "height");
  close();
});
