import { beforeEach, describe, expect, test } from "vitest";
import { draw, html, type Markup } from "../../kit/html";
import { brandHeader } from "./brand-header";
import { headerActions } from "./header-actions";
import { headerSearch } from "./header-search";

function build(page: Markup): void {
  draw(document.body, page);
  brandHeader();
  headerActions();
  headerSearch();
}
const tools = () =>
  Array.from(document.querySelectorAll(".brand-tools > *"), (tool) => tool.id || tool.getAttribute("aria-label"));
const badge = () => document.querySelector(".notification-unread-badge")?.textContent;

beforeEach(() => localStorage.clear());

describe("the header's tools stand in one order", () => {
  test.each([
    [
      "a page with its own buttons",
      html`<main class="app"><div class="rps-brand"><button id="focus-search" aria-label="Search roleplays"></button>
        <button id="rp-notifications" aria-label="Notifications"><i></i></button><button id="rp-options"></button></div></main>`,
      ["Search", "rp-notifications", "rp-options"],
    ],
    [
      "a page with a trigger in its heading",
      html`<main class="app"><div class="heading"><button class="app-options-trigger" id="own"></button></div></main>`,
      ["Search", "Notifications", "own"],
    ],
    [
      "a page without any, and one that keeps its own options",
      html`<main class="app"><button id="detail-menu"></button></main>`,
      ["Search", "Notifications", "Open settings"],
    ],
  ])("on %s", (_, page, order) => {
    build(page);
    expect(tools()).toEqual(order);
  });
});

test("the logo takes the place of the page's brand, whose other buttons move below it", () => {
  build(
    html`<main class="app"><p>first</p><div class="brand">Old <button id="options-open" aria-label="Appearance options"></button></div></main>`,
  );
  expect(document.querySelector(".brand")).toBeNull();
  expect(document.querySelector("p + .official-brand + .shell-page-actions > #options-open")).not.toBeNull();
});

test("a page without an app column gets no header, yet its bells look the same", () => {
  build(html`<button data-action="notifications"><span class="notification-unread-badge">3</span></button>`);
  expect(document.querySelector(".official-brand")).toBeNull();
  expect(document.querySelector(".app-header-action > svg + .notification-unread-badge")).not.toBeNull();
});

test.each([
  ["all read", [{ read: true }], undefined],
  ["one without the mark", [{ read: true }, {}], "1"],
  ["twelve", Array(12).fill({ read: false }), "9+"],
  ["nothing readable", "x", undefined],
])("the bell counts the device's unread notifications: %s", (_, stored, shown) => {
  localStorage.setItem("rerozora-notifications", JSON.stringify(stored));
  build(html`<main class="app"></main>`);
  expect(badge()).toBe(shown);
});
