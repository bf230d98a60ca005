/*
 * Closes a page's dialog after two kinds of input and looks at whether it is still open.
 */
import { expect, it } from "vitest";
import { html } from "./html";
import { pageDialog } from "./page-dialog";
import { partOf } from "./part-of";

it("asks before it discards typed words, but not after a checkbox, which has already taken effect", async () => {
  const dialog = pageDialog();
  const staysOpen = (change: (dialog: HTMLElement) => void) => {
    const shown = dialog.show("Options", html`<input type="checkbox"><input name="title">`);
    change(shown);
    partOf(shown, "[data-close]").click();
    return shown.matches("[open]");
  };
  expect(staysOpen((shown) => partOf(shown, "[type=checkbox]").click())).toBe(false);
  // The dialog listens on its own element, so the event must bubble up from the field.
  const typed = new Event("input", { bubbles: true });
  expect(staysOpen((shown) => partOf(shown, "[name=title]").dispatchEvent(typed))).toBe(true);
  await expect.poll(() => document.body.textContent).toContain("Discard your changes?");
  // Nobody answers the question, so the form below it is still open too.
  for (const open of document.querySelectorAll("dialog")) open.remove();
});
