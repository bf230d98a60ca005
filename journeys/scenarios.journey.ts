/*
 * Follows members through writing a scenario, in a short form and in six steps, from choosing a
 * cast to the saved result. The tests press and fill what a member sees, and some then look behind
 * the page: at the member's content on the backend, or at the page's own snapshot of the steps. A
 * full device, a lost answer, a sign-out and a second tab are brought about on purpose, and the
 * text has to outlive them. Within a test the order of steps matters, because later pages read
 * what earlier ones have stored.
 */
import type { Page } from "@playwright/test";
import type { localBackendAt, TestMember } from "../local-backend/testing";
import type {} from "../src/creators/scenario/steps/review";
import { choose, expect, loseNextAnswer, openPage, signInOn, test, waitUntilShown } from "./fixtures";

/**
 * A name given as a string matches any part of the accessible name, in upper or lower case. This
 * is why some calls below use an expression that starts with ^, or take the last match.
 */
const button = (page: Page, name: string | RegExp) => page.getByRole("button", { name });
const box = (page: Page, name: string) => page.getByRole("textbox", { name });

/** From now on, storing anything fails as on a full device. */
const fillUp = (page: Page) =>
  page.evaluate(() => {
    // Replacing the method on the prototype covers localStorage and sessionStorage at once, but
    // only in the document that is open now. After a reload, storing works again.
    Storage.prototype.setItem = () => {
      throw new DOMException("full", "QuotaExceededError");
    };
  });

/** Presses a button that opens another page, and waits for that page. */
async function follow(page: Page, name: string | RegExp, to: RegExp): Promise<void> {
  // Playwright refuses to click when several elements match, so the last one is chosen.
  await button(page, name).last().click();
  // This returns at once if the present address already matches, so `to` must fit the next page
  // and not the current one.
  await page.waitForURL(to);
  await waitUntilShown(page);
}
const goOn = (page: Page, to: RegExp) => follow(page, "Continue", to);

const ownScenarios = async (backend: ReturnType<typeof localBackendAt>, member: TestMember) => {
  const items = await backend.edge<Record<string, unknown>[]>(member, "zeduzururizi-write", "list_my_content");
  // Other kinds of content, such as a character saved in the same test, must not count as
  // scenarios.
  return items.filter(({ item_type }) => item_type === "scenario");
};

async function savePrivately(page: Page): Promise<void> {
  await button(page, "Save private scenario").click();
  // The message marks the end of the save. Reading the member's content before it appears could
  // miss the scenario.
  await page.getByText("Saved privately to your account.").waitFor();
}

test("the site's address opens Home, and `index.html` lets members choose a cast", async ({ page }) => {
  await page.goto("/");
  await page.waitForURL(/home\.html/);
  await openPage(page, "/index.html");
  await button(page, "Maren, Healer").click();
  await button(page, "Sable, Shade Dancer").click();
  // The count includes characters that were selected before the two clicks. Pressing Sable again
  // takes her out, which turns 4 into 3.
  await expect(page.locator(".card.selected")).toHaveCount(4);
  await button(page, "Sable, Shade Dancer").click();
  await expect(page.locator(".card.selected")).toHaveCount(3);
  await button(page, "Recent").click();
  // Given a list, toHaveText asks for exactly these cards in this order. Sable therefore stays
  // among the recent ones although she has just left the cast.
  await expect(page.locator("#characters .card")).toHaveText([/Maren/, /Sable/]);
  await page.locator("#characters .card").first().click({ button: "right" });
  await expect(page.getByRole("dialog")).toContainText("Healer · Kind · Gentle · Supportive");
  await button(page, "Done").click();
  // Whatever the page held in memory is gone after this, so the three selected cards have to come
  // from storage.
  await page.reload();
  await waitUntilShown(page);
  await expect(page.locator(".card.selected")).toHaveCount(3);
  await button(page, "Cancel").click();
  await expect(button(page, /Continue to scenario settings/)).toBeDisabled();
  // Comes after the reload, which would have brought the working setItem back.
  await fillUp(page);
  await button(page, "Maren, Healer").click();
  await expect(page.getByText("Your selection could not be saved on this device.")).toBeVisible();
});

test("a scenario can be started with a published character in its cast", async ({ page, backend }) => {
  await openPage(page, "/library.html?kind=character&q=Circe");
  await expect(page.getByText("Sign in to see everything that’s been published.")).toBeVisible();
  await signInOn(page.context(), await backend.newMember());
  // The page was loaded for a visitor, so it is started again now that the member is signed in.
  await page.reload();
  await button(page, "Preview").first().click();
  await page.getByRole("link", { name: "Create a scenario with this character" }).click();
  await page.waitForURL(/creators\/scenario\/simple/);
  await waitUntilShown(page);
  await expect(button(page, "Remove Circe of Aiaia")).toBeVisible();
  await follow(page, /^Choose Existing/, /index\.html/);
  // The list has one entry, so exactly one card may be selected: the published character, without
  // anybody from another cast.
  await expect(page.locator(".card.selected")).toHaveText([/Circe of Aiaia/]);
  await expect(page.locator(".card", { hasText: "Osric" })).toBeVisible();
});

test("a short scenario with a new character is saved only once, even if the answer gets lost", async ({
  page,
  backend,
  member,
}) => {
  // Triples the time limit, because the journey crosses many pages and two creators.
  test.slow();
  await openPage(page, "/scenario.html");
  await follow(page, /Simple Creation/, /scenario\/simple/);
  await box(page, "Scenario Title").fill("The Lantern Bar");
  await follow(page, "Choose Existing", /index\.html\?creatorReturn=simple/);
  await button(page, "Osric, Stoic Knight").click();
  await follow(page, "Create New", /character-create/);
  await follow(page, /Simple Creation/, /character\/simple/);
  await box(page, "Name").fill("Wren Hale");
  // The detour through the character creator must come back with the same creatorReturn, or the
  // choice would no longer know which form had asked for it.
  await follow(page, "Save private character", /index\.html\?creatorReturn=simple/);
  // The new character arrives already selected. Together with Osric this gives the "2 selected"
  // below.
  await expect(button(page, "Wren Hale").first()).toHaveAttribute("aria-pressed", "true");
  await follow(page, /Continue to scenario settings/, /scenario\/simple\.html$/);
  await expect(page.locator("#cast-count")).toHaveText("2 selected");

  // Enter in a text field sends the form while two required texts are missing, and one message has
  // to name both.
  await box(page, "Scenario Title").press("Enter");
  await expect(page.getByText("A scenario description is required. An opening message is required.")).toBeVisible();
  await box(page, "Scenario Description").fill("A bar at the end of the pier.");
  await box(page, "Opening Message").fill("The bell rings twice.");
  await page.getByRole("radio", { name: /^SFW/ }).check();
  // The page is left without knowing whether its scenario was stored, which is the moment when a
  // second try could create a double.
  await loseNextAnswer(page, "**/functions/v1/zeduzururizi-write");
  await button(page, "Save private scenario").click();
  await expect(page.getByText("The server did not confirm this creation.")).toBeVisible();
  // This empties the page's memory. Whatever lets the second save recognise the first one must
  // therefore have been kept outside it.
  await page.reload();
  await waitUntilShown(page);
  await savePrivately(page);
  // toMatchObject also compares the length of arrays, so a second scenario would fail here even if
  // it had the same title.
  expect(await ownScenarios(backend, member)).toMatchObject([{ title: "The Lantern Bar" }]);
});

test("a saved short scenario can be extended in the six steps, and stays one scenario", async ({
  page,
  backend,
  member,
}) => {
  test.slow();
  await openPage(page, "/creators/scenario/simple.html");
  await box(page, "Scenario Title").fill("The Lantern Bar");
  await button(page, "Create Simple").click();
  await box(page, "Name").fill("Wren");
  await button(page, "Add character").click();
  await box(page, "Scenario Description").fill("A bar at the end of the pier.");
  await box(page, "Opening Message").fill("The bell rings twice.");
  await page.getByRole("radio", { name: /^SFW/ }).check();
  await savePrivately(page);

  await openPage(page, "/creations.html");
  await page.locator(".creation-card", { hasText: "The Lantern Bar" }).getByRole("button", { name: "Edit" }).click();
  await follow(page, "Advanced", /scenario\/identity/);
  await box(page, "Premise").fill("Nobody remembers who lit the lamp.");
  await openPage(page, "/creators/scenario/review.html");
  // The scenario was saved from the short form without a starting date or time. The six steps ask
  // for them, so they are filled in on the timeline before saving.
  await expect(page.getByText("2 items need attention")).toBeVisible();
  await page.getByRole("link", { name: /Choose a starting date/ }).click();
  await page.waitForURL(/timeline/);
  await waitUntilShown(page);
  await page.getByLabel("Starting Date", { exact: true }).fill("1887-03-04");
  await page.getByLabel("Starting Time", { exact: true }).fill("20:00");
  await openPage(page, "/creators/scenario/review.html");
  await savePrivately(page);
  // One entry that holds both the new premise and the opening message from the short form shows
  // that the second save updated the scenario and dropped nothing.
  expect(await ownScenarios(backend, member)).toMatchObject([
    { payload: { premise: "Nobody remembers who lit the lamp.", opening_message: "The bell rings twice." } },
  ]);

  // Choosing a cast without coming from a scenario starts a new one.
  await openPage(page, "/index.html");
  await follow(page, /Continue to scenario settings/, /scenario\/simple/);
  await expect(box(page, "Scenario Title")).toHaveValue("");
  await expect(page.locator("#cast-count")).toHaveText("1 selected");
});

test("a scenario is written in six steps, and none of them undoes another", async ({ page, context }) => {
  test.slow();
  await openPage(page, "/creators/scenario/identity.html");
  await button(page, "Continue").click();
  await expect(page.getByText("Please enter a Scenario Title before continuing.")).toBeVisible();
  await button(page, "Done").click();
  // Closing the message puts the member into the field that it was about.
  await expect(box(page, "Scenario Title")).toBeFocused();
  await box(page, "Scenario Title").fill("Storm");
  await box(page, "Short Description").fill("A pier at night.");
  await page.getByRole("radio", { name: /^SFW/ }).check();
  // The # is not kept as part of the tag: the snapshot further down holds "harbour".
  await page.getByPlaceholder("Add a tag…").fill("#harbour");
  await page.keyboard.press("Enter");
  // A tag that was typed but not added is kept, whichever way the member leaves the page.
  await page.getByPlaceholder("Add a tag…").fill("fog");
  await openPage(page, "/creators/scenario/identity.html");
  // "fog" was left behind by opening an address, "rain" is left behind by Continue. Both have to
  // be in the snapshot at the end.
  await page.getByPlaceholder("Add a tag…").fill("rain");
  await goOn(page, /cast/);

  // Adds two characters, so that there is a pair for the relationship that follows.
  for (const name of ["Wren", "Isolde"]) {
    await button(page, "Create Simple").click();
    await box(page, "Name").fill(name);
    await button(page, "Add Character").click();
  }
  await button(page, "+ Add Relationship").click();
  await box(page, "How do they interact?").fill("Wary");
  // The editor was closed by mistake, and still has what was typed.
  await page.keyboard.press("Escape");
  await button(page, "+ Add Relationship").click();
  await expect(box(page, "How do they interact?")).toHaveValue("Wary");
  // The button on the page, "+ Add Relationship", contains the same words. The last match is the
  // one in the editor.
  await button(page, "Add Relationship").last().click();
  await expect(page.getByText("Allies · Established · Wary")).toBeVisible();

  // At the same time, the first step is edited in another tab.
  const other = await context.newPage();
  await openPage(other, "/creators/scenario/identity.html");
  await box(other, "Premise").fill("A sealed gate.");
  // Browsers pass a stored change on to other tabs with a short delay. Nobody types in two tabs at once.
  await page.waitForFunction(() => Object.values(localStorage).some((text) => text.includes("A sealed gate.")));
  // This tab was loaded before the premise existed. Storing the role from here must not put back a
  // scenario without the premise, which the snapshot at the end checks.
  await page.getByLabel("Wren scenario role").fill("Keeper");
  await goOn(page, /world/);
  // Going back loads the step again, and the role must be there although no button had saved it
  // explicitly.
  await page.goBack();
  await expect(page.getByLabel("Wren scenario role")).toHaveValue("Keeper");
  await goOn(page, /world/);

  await button(page, "+ Add Known Place").click();
  await box(page, "Place Name").fill("The Lantern");
  await button(page, "Add Known Place").last().click();
  await button(page, "Remove The Lantern").click();
  // The place was removed without a question, and Undo has to bring it back before the journey
  // goes on.
  await button(page, "Undo").click();
  await goOn(page, /timeline/);
  await button(page, "Fictional Date").click();
  await box(page, "Starting Date (fictional calendar)").fill("Third of Frostwane");
  await box(page, "Starting Time (fictional calendar)").fill("Dusk");
  await button(page, "Add Timeline Event").click();
  await box(page, "Event Name *").fill("The lamp goes out");
  // A belief needs somebody who holds it. The first "Add Event" is therefore refused, and the
  // editor stays open with its text, so that only the character has to be added before the second
  // try.
  await choose(page, "Established fact, knowledge, or theory?", "Character belief (not verified fact)");
  await button(page, "Add Event").click();
  await expect(page.getByText("Choose at least one Character Sheet who knows")).toBeVisible();
  await button(page, "Choose Character Sheets").last().click();
  await button(page, /^Wren/).last().click();
  await button(page, "Add Event").click();
  await expect(page.getByText("character belief · Known by: Wren")).toBeVisible();
  await goOn(page, /scene/);
  await page.getByRole("checkbox", { name: "Wren on scene" }).check();
  await box(page, "Opening Message").fill("The bell rings.");
  await goOn(page, /review/);
  await expect(page.getByText("Ready to save")).toBeVisible();
  await expect(page.locator("#review-cards")).toContainText("The bell rings.");
  // Reads the state that all the steps have built up together. Arrays must agree in length and
  // order, while fields that are not named here are ignored.
  expect(await page.evaluate(() => window.RerozoraScenarioAdvancedStep6?.snapshot())).toMatchObject({
    premise: "A sealed gate.",
    tags: ["harbour", "fog", "rain"],
    castSetup: { relationships: [{ dynamics: "Wary" }] },
  });

  await openPage(page, "/creators/scenario/cast.html");
  // What refers to a removed character is not dropped silently. The page marks it as missing from
  // the cast.
  await button(page, "Remove Isolde").click();
  await button(page, "Remove").last().click();
  // Members at the keyboard go on with the next character.
  await expect(page.locator(".cast-strip button:focus")).toBeVisible();
  await expect(page.getByText("⚠ Missing from cast · ")).toBeVisible();
  await follow(page, "Add More", /index\.html\?creatorReturn=cast/);
  await openPage(page, "/creators/scenario/review.html");
  // The same scenario was ready to save a moment ago. Saving has to check it again, because a
  // change in an earlier step can make it incomplete.
  await button(page, "Save private scenario").click();
  await expect(page.getByText("Complete the required scenario fields in Review.")).toBeVisible();
});

test("a saved draft can be resumed after another scenario was started, and a full device keeps the page open", async ({
  page,
}) => {
  await openPage(page, "/creators/scenario/simple.html");
  await box(page, "Scenario Title").fill("Storm");
  await button(page, "Save Draft").click();
  await button(page, "Done").click();
  // The draft is saved, so the next scenario starts empty.
  await openPage(page, "/scenario.html");
  await follow(page, /Simple Creation/, /scenario\/simple/);
  await expect(box(page, "Scenario Title")).toHaveValue("");
  await button(page, "My Drafts").click();
  await button(page, "Resume").click();
  await expect(box(page, "Scenario Title")).toHaveValue("Storm");

  await fillUp(page);
  await box(page, "Scenario Description").fill("A pier at night.");
  await expect(page.getByText("Device storage unavailable. Keep this page open.")).toBeVisible();
  // The next page would read the scenario from storage, where the latest text is missing. The
  // member is therefore kept on this page, which still holds it.
  await button(page, /Create with Advanced Tools/).click();
  await expect(page.getByRole("dialog")).toContainText("Storage unavailable");
  await expect(page).toHaveURL(/scenario\/simple/);
});

test("text for one scenario never gets into another one that a second tab has opened", async ({ page, context }) => {
  test.slow();
  await openPage(page, "/creators/scenario/identity.html");
  await box(page, "Scenario Title").fill("Storm");
  await box(page, "Short Description").fill("A pier at night.");
  await openPage(page, "/creators/scenario/world.html");
  for (const name of ["Pier", "Lantern"]) {
    await button(page, "+ Add Known Place").click();
    await box(page, "Place Name").fill(name);
    // Only "Pier" is added. The editor stays open with "Lantern" typed into it, so that the other
    // tab can change the scenario underneath it.
    if (name === "Pier") await button(page, "Add Known Place").last().click();
  }
  const other = await context.newPage();
  await openPage(other, "/creators/scenario/simple.html");
  // Both tabs share one storage. The second one finds Storm there, puts it among the drafts and
  // then starts another scenario in its place.
  await button(other, "Save Draft").click();
  await openPage(other, "/scenario.html");
  await follow(other, /Simple Creation/, /scenario\/simple/);
  await box(other, "Scenario Title").fill("Banquet");
  // The first tab can only learn of Banquet once it is stored, so the test waits for that.
  await expect(other.getByText("Draft saved · Private on this device")).toBeVisible();

  // The page says that another scenario was opened. An editor that was already open saves nothing into it.
  const told = page.getByRole("dialog", { name: "Something else was opened in another tab" });
  await expect(told).toContainText("Storm is in My Drafts");
  await told.getByRole("button", { name: "Done" }).click();
  // Tries to add "Lantern" from the editor that belonged to Storm. It must be refused, not added
  // to Banquet.
  await button(page, "Add Known Place").last().click();
  await expect(page.getByText("Another scenario is now open.")).toBeVisible();
  await page.keyboard.press("Escape");
  await expect(page.locator("[data-list=locations]")).not.toContainText("Lantern");
  await button(page, "My Drafts").click();
  // The list can hold more than one draft, so the button is looked for within Storm's entry.
  await page.getByRole("listitem").filter({ hasText: "Storm" }).getByRole("button", { name: "Resume" }).click();
  // What was typed but never saved is still there after a reload.
  await page.reload();
  await waitUntilShown(page);
  await button(page, "+ Add Known Place").click();
  await expect(box(page, "Place Name")).toHaveValue("Lantern");
});

test("a half-written scenario leaves at sign-out, and comes back beside what was written in the meantime", async ({
  page,
  member,
}) => {
  const title = box(page, "Scenario Title");
  // Signs in through the open page without loading it again, so that the test sees how text
  // already in the form is treated.
  const comeBack = () =>
    page.evaluate(([name, secret]) => window.RerozoraBackend?.signIn(name, secret, { remember: true }), [
      member.email,
      member.password,
    ] as const);
  await openPage(page, "/creators/scenario/simple.html");
  await title.fill("Storm");
  // Only a stored draft can come back later, so the sign-out waits for this message.
  await expect(page.getByText("Draft saved · Private on this device")).toBeVisible();
  await page.evaluate(() => window.RerozoraBackend?.signOut({ scope: "local" }));
  await expect(title).toHaveValue("");
  await button(page, "Save private scenario").click();
  await expect(page.getByText("You’re signed out. Your draft is safe.")).toBeVisible();
  await title.fill("Pier");
  await button(page, "Save private scenario").click();
  await comeBack();
  // Pier was written while signed out and is still in the form. Storm must not replace it, and is
  // found in My Drafts instead.
  await expect(title).toHaveValue("Pier");
  await page.reload();
  await waitUntilShown(page);
  await expect(title).toHaveValue("Pier");
  await button(page, "My Drafts").click();
  await expect(page.getByRole("dialog")).toContainText("Storm");
  await page.keyboard.press("Escape");

  // After signing in again, the member can save from the page that was still open.
  await page.evaluate(() => window.RerozoraBackend?.signOut({ scope: "local" }));
  await expect(page.getByText("You’re signed out. Your draft is safe.")).toBeVisible();
  await comeBack();
  await expect(title).toHaveValue("Pier");
  // A title alone is not a complete scenario, so no successful save is expected. The test only
  // asks that the page no longer takes the member for signed out.
  await button(page, "Save private scenario").click();
  await expect(page.getByText("You’re signed out.")).toHaveCount(0);
});

test("My Drafts opens scenarios of the short form", async ({ page }) => {
  await openPage(page, "/drafts.html");
  await page.locator(".draft-card", { hasText: "Royal Banquet" }).getByRole("button", { name: "Continue" }).click();
  // This form has an address and field labels of its own, different from those of the form under
  // creators/scenario.
  await page.waitForURL(/scenario\.html#create\/simple/);
  await waitUntilShown(page);
  await expect(box(page, "Opening message")).toHaveValue("The doors of the royal hall open before you.");
  await box(page, "Scenario description").fill("A feast, and a plot.");
  await button(page, /^Save Scenario/).click();
  await expect(page.getByText("Your story is ready")).toBeVisible();
  await openPage(page, "/creations.html");
  await expect(page.locator(".creation-card")).toHaveText(/Royal Banquet/);
});
