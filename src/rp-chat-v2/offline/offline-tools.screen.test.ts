/*
 * Runs the whole offline chat in a page, with the shared tools and the offline ones together. Each
 * test opens its own app and model, goes to a route, clicks as a member would, and then compares
 * the page with the model's data. Pages and answers can arrive later than the click, so the tests
 * poll before they go on. The last test also puts a host's globals on the window, which have to be
 * there before the app is opened.
 */
import { afterEach, expect, test, vi } from "vitest";
import type { FrontendConfig } from "../../backend/frontend-config";
import { createApp } from "../app/create-app";
import type { Tool, ToolHandlers } from "../app/tool";
import { changeStory } from "../hosts/story-connection";
import { TOOLS } from "../tools/all";
import { PreviewModel } from "./preview-model";
import { OFFLINE_SKIN } from "./skin";
import { offlineTools } from "./tools/all";
import { combine } from "./tools/model-catalog";

async function openedPreview() {
  const root = document.createElement("div");
  document.body.replaceChildren(root);
  const model = new PreviewModel();
  const tools: readonly (Tool | ToolHandlers)[] = [...TOOLS, ...offlineTools(model)];
  const app = await createApp(root, { model, tools, skin: OFFLINE_SKIN, hash: false });
  // Searches again on every call, so it also finds elements that were redrawn. A missing one fails
  // with its selector in the message, not with an error about null.
  const find = <Kind extends HTMLElement = HTMLElement>(selector: string): Kind => {
    const element = root.querySelector<Kind>(selector);
    if (!element) throw new Error(`Nothing on the page is ${selector}.`);
    return element;
  };
  return { app, model, root, find, tools, said: () => find("#toast").textContent };
}

// These globals outlive a test, and would give the next one a host's catalog.
afterEach(() => {
  delete window.RerozoraInternalAccess;
  delete window.RerozoraFrontendConfig;
});

test("every tool shows the sample story", async () => {
  const { app, find, tools } = await openedPreview();
  // Some entries only have handlers and no route, and a route that occurs twice is visited once.
  const routes = new Set(tools.flatMap((tool) => ("route" in tool ? [tool.route] : [])));
  for (const key of routes) {
    // A route that ends in a slash needs something after it, so "x/" is opened as "x/6".
    app.navigate(key.endsWith("/") ? `${key}6` : key);
    await expect.poll(() => find(".page-content").textContent?.trim(), { message: key }).toBeTruthy();
    // Catches missing values and objects that were turned into text by mistake. The key tells
    // which route failed.
    expect(find(".page-content").textContent, key).not.toMatch(/undefined|\[object|NaN/);
  }
});

test("the length and style of replies are saved as soon as they are chosen", async () => {
  const { app, model, find } = await openedPreview();
  app.navigate("group/ai");
  find('[data-action="reply-length:Very Long"]').click();
  await expect.poll(() => find('[data-action="reply-length:Very Long"]').ariaPressed).toBe("true");
  const slider = find<HTMLInputElement>("[name=creativity]");
  slider.value = "3";
  // While the slider moves, only its spoken value changes: it says "Wild" and the model still has
  // "Balanced". The change event, sent on release, is what saves.
  slider.dispatchEvent(new InputEvent("input", { bubbles: true }));
  expect([slider.ariaValueText, model.data.settings.creativity]).toEqual(["Wild", "Balanced"]);
  slider.dispatchEvent(new Event("change", { bubbles: true }));
  expect(model.data.settings).toMatchObject({ length: "Very Long", creativity: "Wild" });
});

test("pictures stay in the browser, and another persona only changes the name", async () => {
  const { app, model, find, said } = await openedPreview();
  app.navigate("pictures");
  find('[data-action="pick-image:elara"]').click();
  find('[data-action="image-generate"]').click();
  await expect.poll(said).toBe("RP image saved; master portraits unchanged.");
  expect(model.data.portraits.elara).toMatch(/^data:image\/png/);
  // The log has a short placeholder, so the image data is kept only with the portraits.
  expect(model.data.activity[0]).toMatchObject({ type: "RP portrait", after: "<local image>", entity: "elara" });
  expect(find<HTMLImageElement>('[data-action="pick-image:elara"] img').src).toBe(model.data.portraits.elara);

  app.navigate("persona");
  find('[data-action="change-persona"]').click();
  find<HTMLSelectElement>("#dialog-form select").value = "Rowan";
  find<HTMLFormElement>("#dialog-form").requestSubmit();
  // The id stays "wren", so whatever refers to the persona by id still finds it.
  await expect.poll(() => model.data.persona).toMatchObject({ id: "wren", name: "Rowan" });
});

test("the log has the changes from a module, but none that was refused", async () => {
  const { app, model, root, find } = await openedPreview();
  app.navigate("cast/elara");
  // The button isn't there right after navigating, so a click at this point could come too early.
  await expect.poll(() => root.querySelector('[data-action="remove"]')).not.toBeNull();
  find('[data-action="remove"]').click();
  find<HTMLFormElement>(".module-dialog form").requestSubmit();
  await expect.poll(() => model.data.activity[0]).toMatchObject({ type: "Cast removed", before: [{ name: "Elara" }] });
  expect(model.present({ id: "elara" })).toBe(false);
  const refuse = () => {
    throw new Error("Unlock it first.");
  };
  // The error has to reach the caller, and the removal has to remain the newest entry in the log.
  await expect(changeStory(app, ["Delete memory"], refuse)).rejects.toThrow("Unlock it first.");
  expect(model.data.activity[0]).toMatchObject({ type: "Cast removed" });
});

test("a copy at a checkpoint opens its chat", async () => {
  const { app, model, find } = await openedPreview();
  const { id: turnId, committedVariantId: variantId } = model.rp.turns[0] ?? {};
  const original = model.activeId;
  model.data.checkpoints = [{ id: "c1", title: "The letter", turnId, variantId }] as typeof model.data.checkpoints;
  app.navigate("ref/history");
  find('[data-action="copy-checkpoint:c1"]').click();
  find<HTMLFormElement>("#dialog-form").requestSubmit();
  await expect.poll(() => app.state.route).toBe("chat");
  // A copy gets an id of its own and becomes the open story.
  expect(model.activeId).not.toBe(original);
});

test("a copy from a checkpoint whose reply was replaced ends before that turn", async () => {
  const { app, model, find } = await openedPreview();
  const latest = model.rp.turns.at(-1);
  // Any reply of the latest turn that isn't the displayed one stands for a reply that was replaced
  // after the checkpoint was made.
  const aside = latest?.variants.find(({ id }) => id !== latest.displayedVariantId);
  const checkpoint = { id: "c1", title: "The seal", turnId: latest?.id, variantId: aside?.id };
  model.data.checkpoints = [checkpoint] as typeof model.data.checkpoints;
  // Counted before copying, because model.rp is the copy afterwards. The latest turn is left out,
  // as the checkpoint's reply no longer stands there.
  const before = model.rp.turns.length - 1;
  app.navigate("ref/history");
  find('[data-action="copy-checkpoint:c1"]').click();
  find<HTMLFormElement>("#dialog-form").requestSubmit();
  await expect.poll(() => app.state.route).toBe("chat");
  expect(model.rp.turns).toHaveLength(before);
});

test("a host's catalog shows the models that the account may use, and drops a chosen one that is gone", async () => {
  // The rows differ on purpose: the key has two names, the status can be absent or capitalised,
  // and only one row has a sort order. "old" is retired and drops out, and "first" with order 1
  // comes before "late", which has none.
  const rpc = vi.fn(async () => ({
    models: [
      { key: "late", label: "Late" },
      { key: "old", status: "retired" },
      { model_key: "first", sort_order: 1, status: "Active", style_note: "Calm" },
    ],
  }));
  window.RerozoraFrontendConfig = {
    distribution: "play",
    modelTransport: { edge() {}, rpc },
  } as never as FrontendConfig;
  window.RerozoraInternalAccess = { canOpen: () => true, isRestricted: () => false, refresh: async () => {} };
  const { app, model, root, find } = await openedPreview();
  model.data.settings.model = "old";
  app.navigate("models");
  const keys = () => [...root.querySelectorAll<HTMLElement>("[data-model]")].map(({ dataset }) => dataset.model);
  await expect.poll(keys).toEqual(["first", "late"]);
  // The chosen "old" isn't offered any more, so the choice is cleared. This is read after the
  // poll, since the catalog arrives later than the page.
  expect(model.data.settings.model).toBe("");
  expect(rpc).toHaveBeenCalledWith("zeduzururizi_model_catalog", { p_distribution: "PLAY_SFW" });
  find('[data-model="first"]').click();
  await expect.poll(() => find('[data-model="first"]').ariaPressed).toBe("true");
  expect(model.data.settings.model).toBe("first");
  // An answer without a list of models is an error, not an empty catalog.
  expect(() => combine({})).toThrow("Model access unavailable");
});
