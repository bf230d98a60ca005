/*
 * Runs the app in a real browser and checks what survives when a module or a redraw shares the
 * page with it. Each test opens the app through `openTestApp`, navigates to a route, then types
 * and clicks as a member would. To imitate a change from elsewhere, a test edits `stored.state`
 * and calls `app.model.refresh()`, which brings the edit into the app. The modules write to arrays
 * that the tests read, so the order of mounting, updating and ending can be compared.
 */
import { expect, test } from "vitest";
import { userEvent } from "vitest/browser";
import { html } from "../../kit/html";
import "../../page/controls.css";
import { moduleSlot } from "./modules";
import { openTestApp } from "./test-app";
import type { Tool } from "./tool";

/** A module like those of the story's hosts: it has a search, a form, buttons and a dialog of its own. */
function moduleTool(): { tool: Tool; happened: string[] } {
  const happened: string[] = [];
  return {
    happened,
    tool: {
      route: "cast",
      title: "Cast",
      parent: "group/characters",
      screen: {
        module(app, host) {
          host.innerHTML = `<input name="search"><form id="scene"><input name="sceneTitle"><button>Keep</button></form>
            <button data-action="back">Inner back</button><button data-route="control">Tools</button><dialog></dialog>`;
          // Enter in the title field submits the form; without this the browser would load a new
          // page and end the test.
          host.addEventListener("submit", (event) => event.preventDefault());
          happened.push(`mounted with ${app.model.data.cast.length}`);
          return {
            update: () => happened.push(`updated with ${app.model.data.cast.length}`),
            destroy: () => happened.push("ended"),
          };
        },
      },
    },
  };
}

test("a module handles its own events, gets the story's changes, and ends with its screen", async () => {
  const { tool, happened } = moduleTool();
  const { app, find, root, stored, calls } = await openTestApp({}, [], [tool]);
  app.navigate("cast");
  const search = find<HTMLInputElement>("[name=search]");
  await userEvent.type(search, "Ma");
  await userEvent.type(find("[name=sceneTitle]"), "Mine{Enter}");
  find<HTMLDialogElement>("[data-module] dialog").showModal();
  find<HTMLDialogElement>("[data-module] dialog").close();
  find('[data-module] [data-action="back"]').click();
  // The module's search field and Back button look like the app's own controls, yet the app's
  // query and route must stay as they were.
  expect([search.isConnected, search.value, app.state.query, app.state.route]).toEqual([true, "Ma", "", "cast"]);
  expect([app.model.data.formDrafts, calls]).toEqual([{}, []]);

  stored.state.world_bible = { characters: [{ id: "c", name: "Mara" }] };
  await app.model.refresh();
  // The cast grows from 0 to 1 while the same search element stays connected, so the module was
  // updated and not mounted again.
  expect([search.isConnected, happened]).toEqual([true, ["mounted with 0", "updated with 1"]]);
  find("[data-module] [data-route]").click();
  expect([app.state.route, happened.at(-1), root.querySelector("[data-module]")]).toEqual(["control", "ended", null]);
});

test("a module is mounted where the markup has a place for it; in a closed disclosure, once that opens", async () => {
  const mounted: string[] = [];
  const mount = (name: string) => () => {
    mounted.push(name);
    return { update() {}, destroy() {} };
  };
  const { app, find } = await openTestApp(
    {},
    [],
    [
      {
        route: "activity",
        title: "Activity",
        screen: () => html`${moduleSlot("open")}<details><summary>More</summary>${moduleSlot("hidden")}</details>`,
        modules: { open: mount("open"), hidden: mount("hidden") },
      },
    ],
  );
  app.navigate("activity");
  // A second render must not mount the open module twice: the list still has one entry.
  app.render();
  expect(mounted).toEqual(["open"]);
  find<HTMLDetailsElement>("details").open = true;
  // Polled because the browser reports the opening of a disclosure only after the current code has
  // run.
  await expect.poll(() => mounted).toEqual(["open", "hidden"]);
});

test("a redraw shows what has changed in the story, and keeps the scroll position and the field in use", async () => {
  const { app, find, stored, root } = await openTestApp({ scene: { title: "Rain", location: "The mill" } });
  root.style.height = "400px";
  document.body.classList.add("rp-chat-page");
  app.navigate("scene");
  const threads = find<HTMLTextAreaElement>("#field-threads");
  await userEvent.type(threads, "Who lit it?");
  const content = find(".page-content");
  const { scrollTop } = content;
  // Guards the later comparison: if nothing had scrolled, equal positions of 0 would prove
  // nothing.
  expect(scrollTop).toBeGreaterThan(50);
  stored.state.scene = { title: "Rain", location: "The river" };
  await app.model.refresh();
  expect([document.activeElement, find(".page-content").scrollTop]).toEqual([threads, scrollTop]);
  expect(find<HTMLInputElement>("#field-location").value).toBe("The river");
  // Undo still empties the field only if the redraw neither replaced the element nor assigned its
  // value, as either would lose the browser's undo history.
  await userEvent.keyboard("{Control>}z{/Control}");
  expect(threads.value).toBe("");
  document.body.classList.remove("rp-chat-page");
});
