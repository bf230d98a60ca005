/*
 * Runs the passes together on one real page. The address and the history state are set first, then
 * the passes start once and stay on for all the tests. Each test draws its markup into the same
 * element, waits for some frames, and then looks at what is visible or what a click does.
 */
import { afterEach, expect, test, vi } from "vitest";
import { draw, html, type Markup } from "../../kit/html";
import { iconRegistry } from "../icons/registry";
import { backPass } from "./back-pass";
import { controlPlaces } from "./control-places";
import { historyTrail } from "./history-trail";

const page = document.createElement("div");
document.body.append(page);
history.replaceState({ rerozoraAppDepth: 2 }, "", "persona-create.html?id=4#advanced/0");
iconRegistry();
backPass();
controlPlaces();
historyTrail();

const frames = async () => {
  for (let frame = 0; frame < 3; frame += 1) await new Promise(requestAnimationFrame);
};
const show = async (markup: Markup) => {
  draw(page, markup);
  await frames();
};
/**
 * `hide` sets `hidden`, which `checkVisibility` reports as not visible. The ids come in document
 * order.
 */
const visible = () =>
  Array.from(page.querySelectorAll<HTMLElement>("button, a"))
    .filter((control) => control.checkVisibility())
    .map((control) => control.id);

afterEach(() => vi.restoreAllMocks());

test("a page's own Back gives way to the browser's; what only sounds like it stays", async () => {
  await show(html`
    <header><a id="top" href="home.html">‹ Back to Library</a><button id="background">Background Image</button></header>
    <div class="pagination"><button id="page" class="back">Previous</button></div>
    <form><p>Name your group</p><button id="group" type="button">Back</button></form>
    <dialog open><button id="phone" class="back" aria-label="Back"></button></dialog>
    <main class="chat-shell"><header class="app-header"><button id="leave" data-action="leave-chat">Leave RP</button></header></main>`);
  // Only `top` goes: it is a link that says Back. `page` and `phone` have a known class, but
  // pagination and dialogs are ruled out first. `group` says Back, but is a plain button outside
  // any heading. `leave` is known by its action and kept in the chat's header.
  expect(visible()).toEqual(["background", "page", "group", "phone", "leave"]);
});

test("a step's Back keeps its place, and its own way back, however the page was reached", async () => {
  const back = vi.spyOn(history, "back").mockImplementation(() => {});
  const steps: string[] = [];
  await show(html`<div class="heading"><button id="back" class="shared-back">Back</button></div>
    <div class="advanced-footer"><div class="buttons"><button id="step">Previous</button><button id="next">Next</button></div></div>`);
  expect(visible()).toEqual(["step", "next"]);
  const [top, step] = [page.querySelector<HTMLElement>("#back"), page.querySelector<HTMLElement>("#step")];
  top?.addEventListener("click", () => steps.push("saved, one step back"));
  // `top` is hidden by now, but code can still click it. The footer's button relies on that to
  // reach the handler that saves.
  step?.addEventListener("click", () => top?.click());
  step?.click();
  expect(steps).toEqual(["saved, one step back"]);
  expect(back).not.toHaveBeenCalled();
});

test("elsewhere a Back control goes back through the app", async () => {
  const back = vi.spyOn(history, "back").mockImplementation(() => {});
  // The link would only change the hash by itself, so the test page stays loaded whatever happens.
  await show(html`<a class="rp-back" href="#elsewhere">Back</a>`);
  page.querySelector("a")?.click();
  expect(back).toHaveBeenCalledOnce();
});

test("Edit shows as its icon, and a dressed page goes quiet", async () => {
  await show(html`<button id="edit">✎ Edit</button><a href="#x">Edit public profile</a>
    <div class="footer"><button aria-label="Back">←</button></div>`);
  expect(page.querySelector("#edit")?.getAttribute("aria-label")).toBe("Edit");
  expect(page.querySelector("#edit img")).not.toBeNull();
  expect(page.querySelector("a")?.textContent).toBe("Edit public profile");
  // Only added and removed nodes are recorded, so a pass that drew a finished control again would
  // fail here, while a repeated attribute would go unnoticed.
  const changes: MutationRecord[] = [];
  const observer = new MutationObserver((records) => changes.push(...records));
  observer.observe(document.documentElement, { childList: true, subtree: true });
  window.dispatchEvent(new Event("resize"));
  await frames();
  observer.disconnect();
  expect(changes).toEqual([]);
});
