/*
 * Runs the Back and Edit passes and the click handler of `historyTrail` together in a real
 * document. Each test draws markup into the shared `page` element, waits for the passes to mark
 * it, and then checks which controls can be seen, what they say or where a click leads. The passes
 * and the handler are installed once, so all tests share them and the history entry below. Tests
 * that click a Back replace `history.back`, which would otherwise leave the test's page.
 */
import { afterEach, expect, test, vi } from "vitest";
import { draw, html, type Markup } from "../../kit/html";
import { historyTrail } from "../back/history-trail";
import { backPass } from "./back-pass";
import { editPass } from "./edit-pass";

const page = document.createElement("div");
document.body.append(page);
// This has to come before `historyTrail`, which reads the depth at once. With 2 stored in the
// entry, `goBack` sees earlier pages of the app to return to.
history.replaceState({ rerozoraAppDepth: 2 }, "", "persona-create.html?id=4#advanced/0");
backPass();
editPass();
historyTrail();

const frames = async () => {
  for (let frame = 0; frame < 3; frame += 1) await new Promise(requestAnimationFrame);
};
const show = async (markup: Markup) => {
  draw(page, markup);
  await frames();
};
const visible = () =>
  Array.from(page.querySelectorAll<HTMLElement>("button, a"))
    .filter((control) => control.checkVisibility())
    .map((control) => control.id);

afterEach(() => vi.restoreAllMocks());

test("a page's own Back is hidden, whether the app or a host has drawn it", async () => {
  await show(html`
    <a id="named" data-control="back" href="home.html">‹</a>
    <header><a id="top" href="home.html">‹ Back to Library</a><button id="background">Background Image</button></header>
    <main class="chat-shell"><header class="app-header"><button id="leave" data-action="leave-chat">Leave RP</button></header></main>`);
  // "‹ Back to Library" loses its arrow in `wordsOf` and then matches `back to`. "Background
  // Image" doesn't match, because only whole words count.
  expect(visible()).toEqual(["background", "leave"]);
});

test("what members and editors have written stays as it is, even if it says Back or Edit", async () => {
  const written = ["Back to Eden", "Previous", "Go back to a checkpoint", "Edit"];
  await show(
    html`${written.map(
      (
        words,
      ) => html`<article><header><a href="#a">${words}</a></header><footer><button>${words}</button></footer></article>
      <header><h1><a href="#b">${words}</a></h1><a href="#c">The cast</a></header>
      <p>See <a href="#d">${words}</a></p><ul><li><button>${words}</button></li></ul><a href="#e">${words}</a>
      <footer><nav><a href="#f">${words}</a></nav></footer><dialog open><footer><button>${words}</button></footer></dialog>`,
    )}`,
  );
  const controls = Array.from(page.querySelectorAll<HTMLElement>("a, button")).filter((each) => each.checkVisibility());
  const shown = controls.map((control) => control.textContent);
  // Each phrase stands in eight places, so 4 × 8 = 32 labels must survive. A hidden control would
  // be missing from the list.
  expect(shown.filter((text) => text !== "The cast")).toEqual(written.flatMap((words) => Array(8).fill(words)));
});

test("a step's Back stays visible and leads to the step before, however the page was opened", async () => {
  const back = vi.spyOn(history, "back").mockImplementation(() => {});
  const steps: string[] = [];
  await show(html`<div class="heading"><button id="back" data-control="back">Back</button></div>
    <footer><div><button id="step">Previous</button><button id="next">Next</button></div></footer>`);
  expect(visible()).toEqual(["step", "next"]);
  const [top, step] = [page.querySelector<HTMLElement>("#back"), page.querySelector<HTMLElement>("#step")];
  expect(step?.getAttribute("aria-label")).toBe("Go back");
  top?.addEventListener("click", () => steps.push("saved, one step back"));
  // Copies what a page with steps does: the Back in the footer presses the hidden one. `goBack`
  // must let that second click through to the listener on `top`.
  step?.addEventListener("click", () => top?.click());
  step?.click();
  expect(steps).toEqual(["saved, one step back"]);
  expect(back).not.toHaveBeenCalled();
});

test("any other Back goes to the previous page of the app", async () => {
  const back = vi.spyOn(history, "back").mockImplementation(() => {});
  await show(html`<a class="rp-back" href="#elsewhere">Back</a>`);
  page.querySelector("a")?.click();
  expect(back).toHaveBeenCalledOnce();
});

test("an Edit in a page's header shows as an icon, and then the passes change nothing more", async () => {
  await show(html`<header><h1>Mira</h1><button id="edit">✎ Edit</button><a href="#x">Edit public profile</a></header>
    <footer><button aria-label="Back">←</button></footer>`);
  expect(page.querySelector("#edit")?.getAttribute("aria-label")).toBe("Edit");
  expect(page.querySelector("#edit img")).not.toBeNull();
  expect(page.querySelector("a")?.textContent).toBe("Edit public profile");
  const changes: MutationRecord[] = [];
  const observer = new MutationObserver((records) => changes.push(...records));
  observer.observe(document.documentElement, { childList: true, subtree: true });
  window.dispatchEvent(new Event("resize"));
  await frames();
  observer.disconnect();
  // Controls that carry `data-control` are no longer found by `unnamedControls`, so another run
  // has nothing to redraw.
  expect(changes).toEqual([]);
});
