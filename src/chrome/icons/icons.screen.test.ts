/*
 * Checks the icon set in two parts: that each key leads to an existing picture, and that `swap`
 * puts a picture into a slot exactly once. The second part matters because `decorate` runs `swap`
 * in a pass over the page, where a slot may already be filled.
 */
import { describe, expect, test } from "vitest";
import { draw, html } from "../../kit/html";
import { ICON_LISTS } from "./keys";
import { iconRegistry, image, src } from "./registry";
import { swap } from "./swap";

const slot = () => document.querySelector("[data-slot]");

describe("approved pictures", () => {
  test("come from their list's folder, small ones unless large is asked for", () => {
    expect(src("forward")).toMatch(/rerozora-icons\/compact\/forward\.png$/);
    expect(src("forward", true)).toMatch(/rerozora-icons\/forward\.png$/);
    expect(src("edit")).toBe(src("edit", true));
    // Every plain object inherits a `constructor`, so a careless lookup would find something here.
    expect(src("constructor")).toBeNull();
    expect(image("no_such_icon")).toBeNull();
  });

  test("are published as a set that can't be changed, and every file of it exists", async () => {
    iconRegistry();
    const registry: Record<string, string> = window.RerozoraIcons?.registry ?? {};
    // Adding or removing a published icon means changing this number too.
    expect(Object.keys(registry)).toHaveLength(235);
    expect(Object.isFrozen(registry)).toBe(true);
    const addresses = [...Object.values(registry), ...ICON_LISTS.main.map((key) => src(key) ?? "")];
    const answers = await Promise.all(addresses.map((address) => fetch(address, { method: "HEAD" })));
    // The type is compared rather than the status, since a server may answer a missing file with a
    // page.
    expect(answers.filter((answer) => answer.headers.get("content-type") !== "image/png")).toEqual([]);
  });
});

describe("placing a picture in a slot", () => {
  // Swaps once more and compares the whole markup, so even a picture replaced by an equal one with
  // other attributes counts as a change.
  const settled = () => {
    const before = document.body.innerHTML;
    swap(slot(), "edit");
    return document.body.innerHTML === before;
  };

  test.each([
    ["an empty slot", html`<span data-slot></span>`],
    ["a drawing", html`<button data-slot><svg></svg> Edit</button>`],
    ["another picture", html`<button data-slot><img data-sor-icon="delete" alt=""> Edit</button>`],
  ])("fills %s once", (_, markup) => {
    draw(document.body, markup);
    swap(slot(), "edit");
    expect(document.querySelectorAll("svg, img")).toHaveLength(1);
    expect(document.querySelector("img")?.dataset.sorIcon).toBe("edit");
    expect(settled()).toBe(true);
  });

  // Each slot carries a different mark that `swap` has to respect: the picture's own key, another
  // pass's attribute, or the slot's `data-sor-icon-slot`.
  test.each([
    ["already shows it", html`<span data-slot><img data-sor-icon="edit" alt=""></span>`],
    ["belongs to another pass", html`<span data-slot data-batch3-icon="save"><svg></svg></span>`],
    ["lost its picture to a wrapper", html`<a data-slot data-sor-icon-slot="edit"><span><img alt=""></span></a>`],
  ])("leaves a slot alone that %s", (_, markup) => {
    draw(document.body, markup);
    expect(settled()).toBe(true);
  });
});
