/*
 * Plays a story from the library to its end in a page whose browser has had newer features taken
 * away. The removal function runs inside the browser, ahead of the site's own scripts at each page
 * load, so the whole visit happens under the same limits.
 */
import { expect, openPage, test } from "./fixtures";

/**
 * Removes what the oldest supported browsers lack, so that code which needs it fails here, too. This also covers
 * features that the site uses where they exist, with a fallback.
 */
function removeNewFeatures(): void {
  // Array iterators inherit from a prototype of their own, whose prototype in turn is shared by
  // the built-in iterators. Going up twice from an array's iterator therefore reaches the object
  // that holds the iterator helpers.
  const lacks: [object, string[]][] = [
    [URL, ["canParse", "parse"]],
    [Element.prototype, ["checkVisibility"]],
    [HTMLElement.prototype, ["popover", "showPopover", "hidePopover", "togglePopover"]],
    [Object, ["groupBy"]],
    [Map, ["groupBy"]],
    [Array, ["fromAsync"]],
    [Promise, ["withResolvers", "try"]],
    [AbortSignal, ["any"]],
    [Set.prototype, ["union", "intersection", "difference", "isSubsetOf", "isSupersetOf", "isDisjointFrom"]],
    [Object.getPrototypeOf(Object.getPrototypeOf([].values())), ["map", "filter", "some", "every", "find", "toArray"]],
    [window, ["requestIdleCallback", "navigation"]],
  ];
  // Reflect.deleteProperty reports failure by returning false, where a plain delete would throw in
  // strict code. A name that this browser doesn't have is passed over.
  for (const [owner, names] of lacks) for (const name of names) Reflect.deleteProperty(owner, name);
  for (const prototype of [Element.prototype, Document.prototype]) {
    for (const name of ["matches", "closest", "querySelector", "querySelectorAll"]) {
      const ask = Reflect.get(prototype, name);
      if (typeof ask !== "function") continue;
      // Selector syntax can't be deleted like a property, so the query methods are wrapped and
      // throw for this pseudo-class. Other selectors reach the built-in method with the same this.
      // Document has no matches or closest, hence the check above.
      Reflect.set(prototype, name, function (this: unknown, selector: string) {
        if (selector.includes(":popover-open")) throw new SyntaxError(`${selector} is no selector here`);
        return ask.call(this, selector);
      });
    }
  }
}

test("a story can be played in an older browser", async ({ page, backend, member }) => {
  test.slow();
  // Playwright sends the function as source text, so it can use its own variables and browser
  // globals, but nothing from this module.
  await page.addInitScript(removeNewFeatures);
  await backend.edge(member, "zeduzururizi-core", "create_persona", { persona: { name: "Robin" } });
  for (const name of ["personas", "creators/scenario/simple", "social", "settings", "rps"]) {
    await openPage(page, `/${name}.html`);
  }
  await openPage(page, "/library.html");
  // The browser's own list, since the app's can't open.
  await page.getByRole("combobox", { name: "Filter library" }).selectOption("Characters only");
  await page.getByRole("combobox", { name: "Filter library" }).selectOption("Scenarios only");
  await page.getByRole("button", { name: "Start" }).first().click();
  await page.getByLabel("Playing as").selectOption("Robin");
  await page.getByLabel("Story start date").fill("1893-10-02");
  await page.getByRole("button", { name: "Start RP" }).click();

  const composer = page.getByRole("textbox", { name: "Your character’s action or dialogue" });
  await composer.fill("I knock.");
  await composer.press("Enter");
  await expect(page.locator(".transcript .bubble")).toHaveCount(3);
  await page.getByRole("button", { name: "Leave RP" }).click();
  await expect(page).toHaveURL(/library\.html/);
});
