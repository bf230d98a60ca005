import { expect, it } from "vitest";
import { html } from "./html";
import { pageDialog } from "./page-dialog";
import { partOf } from "./part-of";

it("asks before it lets go of words, and not of a switch that has done its work", async () => {
  const dialog = pageDialog();
  const closeAfter = async (change: (dialog: HTMLElement) => void) => {
    const shown = dialog.show("Options", html`<input type="checkbox"><input name="title">`);
    change(shown);
    partOf(shown, "[data-close]").click();
    // The question follows in the next turn.
    await new Promise((done) => setTimeout(done));
    return shown.isConnected;
  };
  expect(await closeAfter((shown) => partOf(shown, "[type=checkbox]").click())).toBe(false);
  const typed = new Event("input", { bubbles: true });
  expect(await closeAfter((shown) => partOf(shown, "[name=title]").dispatchEvent(typed))).toBe(true);
  for (const open of document.querySelectorAll("dialog")) open.remove();
});
