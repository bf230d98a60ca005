import { expect, test } from "vitest";
import { page } from "vitest/browser";
import { openedApp } from "../app/app-double";

test.each([["cast"], ["relationships"]])(
  "at a desk, an editor of the %s stays open while the story goes on",
  async (route) => {
    await page.viewport(1280, 800);
    const characters = ["Ines", "Wren"].map((name) => ({ id: name, name }));
    const items = [{ id: "pair", a: "Ines", b: "Wren" }];
    const { app, root } = await openedApp({ world_bible: { characters }, relationship: { items } });
    app.navigate(route);
    await page.getByRole("button", { name: /Wren/ }).first().click();
    await page.getByRole("button", { name: /^Edit/ }).first().click();
    const editor = () => root.querySelector<HTMLDialogElement>(".module-dialog")?.open;
    expect(editor()).toBe(true);
    await app.model.refresh();
    expect(editor()).toBe(true);
  },
);
