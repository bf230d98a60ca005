/*
 * Runs the cookie form in a page with the consent service behind it, and checks what is allowed
 * after saving and what is ticked when the form is drawn again.
 */
import { beforeEach, expect, test } from "vitest";
import { consent } from "../backend/consent";
import { draw, html } from "../kit/html";
import { cookiePreferences } from "./cookie-preferences";

const boxes = () => [...document.querySelectorAll<HTMLInputElement>("form [type=checkbox]:not(:disabled)")];
const ticked = () => boxes().flatMap(({ name, checked }) => (checked ? name : []));

function open(): void {
  draw(document.body, html`<main id="content"></main>`);
  cookiePreferences();
}

beforeEach(() => {
  localStorage.clear();
  history.replaceState(null, "", "?view=cookies");
  // Has to come before open(), as the form isn't drawn without a published consent service.
  consent();
  open();
});

test("each checkbox allows what its label says, and nothing else", async () => {
  const names = boxes().map(({ name }) => name);
  for (const name of names) {
    for (const box of boxes()) box.checked = box.name === name;
    document.querySelector("form")?.requestSubmit();
    await expect.poll(() => document.querySelector("[role=status]")?.textContent).toMatch(/have been saved/);
    expect(names.filter((each) => window.RerozoraConsent?.allows(each))).toEqual([name]);
    // Drawing anew shows what was stored, not what was clicked. It also empties the status line,
    // so the next round can't pass on this round's message.
    open();
    expect(ticked()).toEqual([name]);
  }
  // Without this, the test would pass with no checkboxes at all.
  expect(names).toHaveLength(3);
});
