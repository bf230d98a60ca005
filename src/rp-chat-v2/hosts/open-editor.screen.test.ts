import { expect, test } from "vitest";
import { page, userEvent } from "vitest/browser";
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

test("what was deleted elsewhere comes back with the words that are being written about it", async () => {
  const facts = [{ id: "f1", title: "Ines lies.", summary: "About the boat.", restricted: false }];
  const { app, root, find, stored } = await openedApp({ knowledge: { facts } });
  app.navigate("knowledge");
  await page.getByRole("button", { name: /^Edit/ }).first().click();
  await userEvent.fill(find(".module-dialog [name=title]"), "Ines lies to everybody.");
  stored.state.knowledge = {};
  await app.model.refresh();
  find<HTMLFormElement>(".module-dialog form").requestSubmit();
  await expect.poll(() => root.querySelector(".module-dialog")).toBeNull();
  expect(stored.state.knowledge?.facts).toMatchObject([
    { title: "Ines lies to everybody.", summary: "About the boat." },
  ]);
});
