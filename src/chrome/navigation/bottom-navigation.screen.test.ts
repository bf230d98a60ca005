/*
 * Checks the five tabs and the options button in a real page, by giving the browser another
 * address and calling `bottomNavigation` as a page would. The address and `data-root` have to be
 * set before the tabs are mounted, because both are read at that moment.
 */
import { afterEach, expect, test } from "vitest";
import { draw, html } from "../../kit/html";
import { bottomNavigation } from "./bottom-navigation";

const before = location.href;
afterEach(() => history.replaceState(null, "", before));

test.each([
  ["/create.html", "Create"],
  ["/rp-detail.html?id=3", "My RPs"],
  ["/creators/character/index.html", "Create"],
  ["/personas.html", undefined],
  ["/rp-chat-v2/index.html", "My RPs"],
])("on %s the selected tab is %s", (address, label) => {
  // Leads from the page's folder back to the root: "/creators/character/index.html" gives
  // "../../", and "/create.html" gives "./".
  const root =
    address
      .replace(/[^/]*$/, "")
      .replace(/[^/]+/g, "..")
      .replace(/^\//, "") || "./";
  history.replaceState(null, "", address);
  document.documentElement.dataset.root = root;
  draw(document.body, html`<nav class="bottom-nav"></nav>`);
  bottomNavigation();
  window.mountRerozoraNavigation?.(document.querySelector(".bottom-nav"));
  expect(document.querySelectorAll(".bottom-nav a")).toHaveLength(5);
  expect(document.querySelector("[aria-current=page]")?.textContent).toBe(label);
  expect(document.querySelector<HTMLAnchorElement>("a")?.pathname).toBe("/home.html");
});

test("a page without an options button gets one in its heading, which always opens the same dialog", () => {
  draw(document.body, html`<div class="heading"></div>`);
  bottomNavigation();
  const trigger = document.querySelector<HTMLElement>(".heading .app-options-trigger");
  for (let time = 0; time < 2; time += 1) {
    trigger?.click();
    document.querySelector<HTMLElement>("#app-options-dialog .close")?.click();
  }
  expect(document.querySelectorAll("#app-options-dialog")).toHaveLength(1);
  // The list has 11 places. A second dialog, or links added again at the second opening, would
  // make 22.
  expect(document.querySelectorAll(".app-option-link")).toHaveLength(11);
});
