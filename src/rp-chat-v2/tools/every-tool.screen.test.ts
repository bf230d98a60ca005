/*
 * Opens the tools in a test app and checks them as a member would use them: by route, by search
 * and by submitting forms. The first tests go through all routes, including unknown and restricted
 * ones. The later ones compare the forms with `stored`, the state on the service's side, to see
 * what was really written. Since drawing and saving may take a while, many checks poll until the
 * expected text is there.
 */
import { afterEach, expect, test } from "vitest";
import { openTestApp } from "../app/test-app";
import { TOOLS } from "./all";

// The tests share one window, so the access object of one test would otherwise still apply in the
// next.
afterEach(() => {
  delete window.RerozoraInternalAccess;
});

/**
 * Records that are hard to show on purpose: a name with markup in it, a relationship to a
 * character that doesn't exist, a fact that is a bare text, and a time that is no date.
 */
const FULL = {
  scene: {
    story_time: "Dusk",
    present: ["c1"],
    history: [{ title: "The mill" }],
    date: { mode: "Unknown", era: "1023" },
  },
  world_bible: {
    characters: [
      { id: "c1", name: "Mara <b>" },
      { id: "c2", name: "Finch" },
    ],
    locations: [{ title: "The mill" }],
    story_timeline: [{ title: "Arrival" }],
  },
  relationship: { items: [{ id: "r", a: "c1", b: "gone" }] },
  knowledge: { facts: ["The seal is new"] },
  activity: { items: [{ type: "Scene", at: "never" }] },
  imports: { items: [{ title: "Old chat" }] },
};

test("every tool opens in a new RP and in one that is full of records", async () => {
  const tools = TOOLS.flatMap((tool) => ("route" in tool ? [tool.route] : []));
  // A route that is used twice makes the set shorter than the list, and the comparison fails.
  expect(tools, "each tool once").toEqual([...new Set(tools)]);
  // A route with a trailing slash needs an id, so it is tried with two: `group/` becomes
  // `group/ai` and `group/6`. Where an id is unknown, the page still has to say something.
  const routes = tools.flatMap((key) => (key.endsWith("/") ? [`${key}ai`, `${key}6`] : [key]));
  for (const state of [{}, FULL]) {
    const { app, find } = await openTestApp(state);
    for (const route of routes) {
      app.navigate(route);
      await expect.poll(() => find(".page-content").textContent?.trim(), { message: route }).toBeTruthy();
      // These are the traces that a value leaves when it is put into text without being there or
      // without being formatted.
      expect(find(".page-content").textContent, route).not.toMatch(/undefined|\[object|NaN/);
    }
  }
});

test("an unknown route shows no tool, and founders' tools only open with permission", async () => {
  const { app, find } = await openTestApp();
  // “constructor” and “toString” are names that every plain object inherits, so a careless lookup
  // by route would find something for them.
  for (const [route, sentence] of [
    ["group/none", "Choose an RP tool."],
    ["bible/16", "Category not found."],
    ["bible/toString", "Category not found."],
    ["constructor", "Choose an RP tool."],
  ] as const) {
    app.navigate(route);
    await expect.poll(() => find(".page-content .empty p").textContent, { message: route }).toBe(sentence);
  }
  // canOpen reads this variable on each call, so the permission can change without a new access
  // object.
  let isOpen = false;
  window.RerozoraInternalAccess = {
    canOpen: () => isOpen,
    isRestricted: (route) => route === "lab",
    refresh: async () => {},
  };
  app.navigate("lab");
  expect(find(".page-content .empty p").textContent).toBe("This page is unavailable.");
  isOpen = true;
  app.render();
  expect(find("#lab")).toBeTruthy();
});

test("an imported history is offered only where there is one", async () => {
  const { app, root } = await openTestApp();
  // Opens each group in turn and counts its links to the imports, so the second call shows whether
  // the groups look again when they are drawn.
  const offered = () =>
    ["group/vesk", "group/story", "group/characters"].map((route) => {
      app.navigate(route);
      return root.querySelectorAll('[data-route="imports"]').length;
    });
  expect(offered()).toEqual([0, 0, 0]);
  // The chat belongs to the open story through rpId.
  const chat = { id: "c", rpId: app.model.activeId, imported: true, messages: [{ role: "user", content: "Hello" }] };
  localStorage.setItem("rerozora-saved-chats", JSON.stringify([chat]));
  expect(offered()).toEqual([1, 1, 1]);
});

test("a search shows only what it finds, and keeps the focus", async () => {
  const { app, find, root } = await openTestApp(FULL);
  app.navigate("bible");
  const search = find<HTMLInputElement>("#search");
  search.focus();
  search.value = "history";
  search.dispatchEvent(new InputEvent("input", { bubbles: true }));
  const shown = () => [...root.querySelectorAll(".bible-card strong")].map(({ textContent }) => textContent);
  expect(shown()).toEqual(["History & Backstory"]);
  expect(document.activeElement).toBe(find("#search"));
  // The search looks only at what members can read, not at internal names.
  search.value = "index";
  search.dispatchEvent(new InputEvent("input", { bubbles: true }));
  expect(shown()).toEqual([]);
});

test("saving the scene only writes what the member has changed", async () => {
  const { app, find, stored, said } = await openTestApp({ scene: { title: "Rain", location: "The mill" } });
  app.navigate("scene");
  // Stands for a change from another device while the form is open. The form still holds “The
  // mill”, so saving all its fields would overwrite “The river”.
  stored.state.scene = { title: "Rain", location: "The river" };
  await app.model.refresh();
  // The second round goes back to the title that the form opened with, which has to count as a
  // change too, because “Storm” was saved in between.
  for (const title of ["Storm", "Rain"]) {
    find<HTMLInputElement>("#field-sceneTitle").value = title;
    find<HTMLFormElement>("form#scene").requestSubmit();
    await expect.poll(() => stored.state.scene).toMatchObject({ title, location: "The river" });
    await expect.poll(said).toBe("Saved to your account");
    // Without this wait, the next round could submit while the form is still saving.
    await expect.poll(() => find("form#scene").dataset.saving).toBeUndefined();
  }
});

test("a form keeps its text when saving is refused, and can be saved again", async () => {
  const { app, find, stored, said, refuse } = await openTestApp({ scene: { title: "Rain" } });
  app.navigate("scene");
  const title = find<HTMLInputElement>("#field-sceneTitle");
  title.value = "Storm";
  refuse("save_state");
  // The refusal holds for one save only: the first attempt gets “Not now.”, and the same form then
  // succeeds.
  for (const sentence of ["Not now.", "Saved to your account"]) {
    find<HTMLFormElement>("form#scene").requestSubmit();
    await expect.poll(said).toBe(sentence);
    await expect.poll(() => find("form#scene").dataset.saving).toBeUndefined();
    expect(title.value).toBe("Storm");
  }
  expect(stored.state.scene).toMatchObject({ title: "Storm" });
  // Once the text is saved, no draft of it may stay behind.
  expect(app.model.data.formDrafts).toEqual({});
});

test("what members write about their persona in a story is saved with the story", async () => {
  const { app, find, said } = await openTestApp();
  app.navigate("persona/edit");
  find<HTMLInputElement>("#field-role").value = "The courier";
  find<HTMLTextAreaElement>("#field-notes").value = "Afraid of water.";
  find<HTMLFormElement>(".tool-form").requestSubmit();
  await expect.poll(said).toBe("Saved to your account");
  // Reads the story back and draws it again, so the values checked are the saved ones and not
  // those still standing in the typed fields.
  await app.model.refresh();
  app.render();
  expect(find<HTMLInputElement>("#field-role").value).toBe("The courier");
  expect(find<HTMLTextAreaElement>("#field-notes").value).toBe("Afraid of water.");
});
