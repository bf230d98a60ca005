/*
 * Checks against a real document that the work guard forbids a reload during unfinished work and
 * allows it again afterwards. Each row of the table has a function that starts one kind of work
 * and returns the function that ends it. One shared test body runs them all with the same guard,
 * so a row has to clean up its work before the next one starts.
 */
import { expect, test } from "vitest";
import { openDialog } from "../kit/dialog";
import { draw, html, type Markup } from "../kit/html";
import { keepView, storeInHistory } from "../kit/kept-view";
import type { Infrastructure } from "./browser";
import { workGuard } from "./work-guard";

const guard = workGuard(document);
window.RerozoraInfrastructure = { work: guard } as Infrastructure;
const field = () => document.querySelector("input") as HTMLInputElement;
/**
 * The event bubbles, as a real one does, so listeners further up, such as on the document, receive
 * it.
 */
const typeInto = () => field().dispatchEvent(new Event("input", { bubbles: true }));
/**
 * For work that is visible just in the markup: drawing it is the start, and emptying the body is
 * the end.
 */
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
      typeInto();
      return () => guard.markSaved(field());
    },
  ],
  [
    "a dialog holds what was typed",
    () => {
      document.body.replaceChildren();
      const dialog = openDialog({ label: "Rename", body: html`<input>` });
      typeInto();
      return dialog.close;
    },
  ],
  ...[
    { type: "search", keep: () => keepView({ q: "moth" }) },
    { type: "checkbox", keep: () => keepView({ tag: ["moth"] }) },
    { type: "search", keep: () => storeInHistory("list", { query: "moth" }) },
  ].map(({ type, keep }): [string, () => () => void] => [
    `a ${type} would be lost`,
    () => {
      draw(document.body, html`<input type="${type}">`);
      typeInto();
      // The field keeps its text here. What ends the risk is that the value has been stored
      // elsewhere.
      return keep;
    },
  ]),
])("the page may not reload while %s", async (_, begin) => {
  const end = begin();
  // Tested at once, without polling, because a reload must be ruled out from the moment the work
  // begins. Afterwards the test polls, since the guard may need a moment to notice the end.
  expect(guard.isSafe()).toBe(false);
  end();
  await expect.poll(guard.isSafe).toBe(true);
});
