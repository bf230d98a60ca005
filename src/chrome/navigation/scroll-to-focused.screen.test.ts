/*
 * Checks with real Tab presses that a strip scrolls just as far as the focused button needs.
 */
import { expect, it } from "vitest";
import { userEvent } from "vitest/browser";
import { draw, html } from "../../kit/html";
import { scrollToFocused } from "./scroll-to-focused";

it("a button in a strip scrolls fully into view when the keyboard reaches it", async () => {
  draw(
    document.body,
    html`<nav style="display: flex; inline-size: 300px; overflow-x: auto">${["One", "Two", "Three"].map(
      (name) => html`<button type="button" style="flex: none; inline-size: 200px">${name}</button>`,
    )}</nav>`,
  );
  scrollToFocused();
  const nav = document.querySelector("nav") as HTMLElement;
  // The strip shows 300 of 600 pixels. The second button ends at 400 and needs 100, the third ends
  // at 600 and needs 300.
  for (const shown of [0, 100, 300]) {
    await userEvent.tab();
    expect(nav.scrollLeft).toBe(shown);
  }
  document.body.replaceChildren();
});
