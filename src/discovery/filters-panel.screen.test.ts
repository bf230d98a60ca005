/*
 * Opens the filter panel in a real browser page, with a mocked library whose `render` stands for
 * redrawing the grid. The tests act as a member would, by keyboard, selection and typing, and then
 * look at the button's text, the visible options and the focus. The published window objects are
 * shared, so they are removed after each test.
 */
import { afterEach, expect, it, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { draw, html } from "../kit/html";
import { filtersPanel } from "./filters-panel";
import { discoveryModel } from "./model";

const render = vi.fn();
const library = { active: true as const, items: [] as object[], render };

function open(): { toggle: HTMLButtonElement; panel: HTMLElement } {
  draw(
    document.body,
    html`<label class="library-search"><input id="library-search"></label><div id="story-grid"></div>`,
  );
  Object.assign(window, { RerozoraLiveLibrary: library });
  // Has to come before `filtersPanel`, which does nothing unless `RerozoraDiscovery` is published.
  discoveryModel();
  filtersPanel();
  return {
    toggle: document.querySelector(".discovery-mobile-toggle") as HTMLButtonElement,
    panel: document.querySelector(".discovery-mobile-panel") as HTMLElement,
  };
}

afterEach(() => {
  for (const name of Object.keys(window).filter((name) => /^Rerozora(Discovery|Live)/.test(name)))
    Reflect.deleteProperty(window, name);
  document.body.replaceChildren();
  render.mockClear();
});

const box = (option: string) => document.querySelector(`[value="${option}"]`) as HTMLInputElement;

it("shows how many filters are set, redraws the grid once for each change, and keeps the focus", async () => {
  const { toggle, panel } = open();
  await userEvent.click(toggle);
  await userEvent.click(document.querySelector('[data-discovery-group="tone"] summary') as HTMLElement);
  // `filtersPanel` has already drawn the grid once, which mustn't count here.
  render.mockClear();
  for (const option of ["Mystery", "Quiet"]) {
    box(option).focus();
    await userEvent.keyboard(" ");
  }
  expect(render).toHaveBeenCalledTimes(2);
  // The rest of the library has been loaded.
  library.items = [{ id: "1", title: "Nine Seats", tone: ["Languid"] }];
  // The panel compares catalogues by identity, so only a new array makes it draw new options such
  // as "Languid". Adding to the old array would merely refresh it.
  window.RerozoraDiscoveryRefresh?.();
  expect(box("Languid").checkVisibility()).toBe(true);
  expect(document.activeElement).toBe(box("Quiet"));
  expect([box("Mystery").checked, box("Quiet").checked]).toEqual([true, true]);
  const canon = panel.querySelector('[data-discovery-select="canon"]') as HTMLSelectElement;
  await userEvent.selectOptions(canon, "Full AU");
  await userEvent.selectOptions(panel.querySelector('[data-discovery-select="sort"]') as HTMLElement, "Newest");
  // Mystery, Quiet and the canon make three; the sort order isn't counted because it hides
  // nothing.
  expect(toggle.textContent).toBe("Filters · 3");

  await userEvent.fill(panel.querySelector("[data-discovery-search]") as HTMLElement, "slow burn");
  expect([box("Slow Burn").checkVisibility(), box("Quiet").checkVisibility()]).toEqual([true, false]);
  await userEvent.click(panel.querySelector("[data-discovery-clear]") as HTMLElement);
  expect([toggle.textContent, canon.value, box("Mystery").checked]).toEqual(["Filters", "Any", false]);
  // Clearing also empties the panel's search, so options that "slow burn" had hidden are back.
  expect(box("Mystery").checkVisibility()).toBe(true);
});

it("a panel that has been redrawn reacts only once to a change", async () => {
  const { toggle, panel } = open();
  toggle.click();
  const changed = vi.fn();
  const state = window.RerozoraDiscovery?.initial();
  if (!state) throw new Error("no model");
  // Each `bind` aborts the listeners of the one before, including those that opening the panel
  // added. Without that, one click would report several changes.
  for (let drawn = 0; drawn < 3; drawn += 1) window.RerozoraDiscovery?.bind(panel, state, changed);
  box("Mystery").click();
  expect(changed).toHaveBeenCalledTimes(1);
  expect(window.RerozoraDiscovery?.html(state, [])).toMatch(/^\s*<div class="discovery-filter-heading">/);
});
