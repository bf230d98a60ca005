import { expect, test } from "vitest";
import { draw, html, type Markup } from "../kit/html";
import { workGuard } from "./work-guard";

const guard = workGuard(document);
const field = () => document.querySelector("input") as HTMLInputElement;
const shown = (markup: Markup) => () => {
  draw(document.body, markup);
  return () => document.body.replaceChildren();
};

test.each([
  ["something is being sent", () => guard.begin()],
  ["something is being saved", shown(html`<form aria-busy="true"></form>`)],
  ["a reply is being written", shown(html`<p class="typing-slot"></p>`)],
  ["a creator is saving", shown(html`<p class="creator-saving"></p>`)],
  [
    "the member is in a field",
    () => {
      draw(document.body, html`<input>`);
      field().focus();
      return () => field().blur();
    },
  ],
  [
    "there are unsaved words",
    () => {
      draw(document.body, html`<input>`);
      field().dispatchEvent(new Event("input", { bubbles: true }));
      return () => guard.markSaved(field());
    },
  ],
])("the page may not reload while %s", (_, begin) => {
  const end = begin();
  expect(guard.isSafe()).toBe(false);
  end();
  expect(guard.isSafe()).toBe(true);
});
