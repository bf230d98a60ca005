/*
 * Follows what a member keeps on the device: stars and notes, an imported story, and drafts. Each
 * test is one long journey whose later steps rely on what earlier ones stored, so the order of the
 * steps matters. A second page opened from the same browser context shares `localStorage` with the
 * first and plays the part of another tab. Failing storage is simulated inside the open document,
 * so the tests arrange it again after they move to another page.
 */
import type { Page } from "@playwright/test";
import { expect, openPage, test, waitUntilShown } from "./fixtures";

/** From now on, storing anything fails as on a full device. */
const fillUp = (page: Page) =>
  page.evaluate(() => {
    // `localStorage` and `sessionStorage` share this prototype, so writes to both fail, while
    // reading and removing still work. The change ends with the document: after a navigation or
    // reload, storing works again until this is called anew.
    Storage.prototype.setItem = () => {
      throw new DOMException("full", "QuotaExceededError");
    };
  });

/**
 * The title matches as a part of the card's text, in any case. A title that occurs in two cards
 * would make the click fail, since Playwright refuses an ambiguous target.
 */
const star = (page: Page, title: string) =>
  page.locator(".story-card, .rp-card", { hasText: title }).locator(".favorite-toggle");

test("a member finds everything that they have starred", async ({ page, backend, member }) => {
  const rp = await backend.newRp(member, { scenario: "The Rain Archive", persona: "Isolde" });
  await openPage(page, "/library.html");
  await star(page, "Nine Seats").click();
  // The first page stays open while this tab stars a story. When it then stars another one itself,
  // it must not write back a list that lacks the other tab's favorite.
  const other = await page.context().newPage();
  await openPage(other, "/rps.html");
  await star(other, "The Rain Archive").click();
  await star(page, "The Treaty Supper").click();
  await page.getByRole("button", { name: "☆ Favorites" }).click();
  // Three are starred by now, but The Rain Archive is a roleplay from the other page. Only cards
  // that are shown count here, not those that the filter hides.
  await expect(page.locator(".story-card:visible")).toHaveCount(2);

  await page.getByRole("link", { name: "View all favorites" }).click();
  // A list of texts checks number and order as well: the latest star comes first.
  await expect(page.locator(".fav-card h3")).toHaveText(["The Treaty Supper", "The Rain Archive", "Nine Seats"]);
  // Neither a double tap nor a held key removes the next favorite as well.
  await page.getByRole("button", { name: "Remove The Treaty Supper from favorites" }).dblclick();
  await expect(page.locator(".fav-card h3")).toHaveText(["The Rain Archive", "Nine Seats"]);
  await page.waitForTimeout(500);
  await page.getByRole("button", { name: "Remove Nine Seats from favorites" }).focus();
  // Pressing a key again without letting go counts as its automatic repeat, so this is one held
  // key and not 20 presses. The Rain Archive has to survive it, as the next step opens it.
  for (let press = 0; press < 20; press += 1) await page.keyboard.down("Enter");
  await page.keyboard.up("Enter");
  await page.getByRole("link", { name: "The Rain Archive" }).click();
  await expect(page.getByRole("link", { name: "Open RP" })).toHaveAttribute("href", new RegExp(rp));
});

test("a favorite keeps the member's notes, and a full device says what it can't save", async ({ page }) => {
  await openPage(page, "/library.html");
  await star(page, "The Honest Thieves").click();
  // The key is the kind and the title in lower case. Encoded, it becomes
  // `scenario%3Athe%20honest%20thieves`.
  await openPage(page, `/favorite-detail.html?key=${encodeURIComponent("scenario:the honest thieves")}`);
  await page.getByPlaceholder("Add a personal note…").fill("The one with the magnifying glass");
  // The other tab reads the note from storage, so it may open only after this one was saved.
  await expect(page.getByText("Saved on this device.")).toBeVisible();
  const other = await page.context().newPage();
  await openPage(other, page.url());
  await other.getByPlaceholder("Add a personal note…").fill("The one with the magnifying glass. And the cat.");
  const note = page.getByPlaceholder("Add a personal note…");
  await expect(note).toHaveValue(/the cat/);
  // When the notes of two devices are joined, they can be longer than the field allows.
  await other.evaluate(() => {
    // Written from the other tab on purpose: a browser reports a change of storage to the other
    // documents, not to the one that made it.
    const details = { "scenario:the honest thieves": { note: "x".repeat(3100), tags: [] } };
    localStorage.setItem("rerozora-favorite-details", JSON.stringify(details));
  });
  await expect(note).toHaveValue(/^x{3100}$/);
  // The note stays over the limit at 3100 - 1 = 3099 characters, yet this edit must be saved.
  // Otherwise nobody could shorten a joined note step by step.
  await note.press("Backspace");
  await openPage(other, page.url());
  await expect(other.getByPlaceholder("Add a personal note…")).toHaveValue(/^x{3099}$/);
  // A note that is too long isn't saved, but stays in its tab.
  await note.fill("y".repeat(3200));
  await page.reload();
  await expect(note).toHaveValue(/^y{3200}$/);
  await expect(page.getByText("Not saved: this note is too long.")).toBeVisible();
  // There, it doesn't replace a newer note.
  await other.getByPlaceholder("Add a personal note…").fill("A newer note");
  await page.reload();
  await expect(note).toHaveValue("A newer note");
  await fillUp(page);
  await page.getByRole("textbox", { name: "New favorite tag" }).fill("cosy");
  await page.getByRole("button", { name: "+ Add Tag" }).click();
  await expect(page.getByText("Could not save on this device.")).toBeVisible();
  await expect(page.getByRole("textbox", { name: "New favorite tag" })).toHaveValue("cosy");

  await page.getByRole("link", { name: "View scenario" }).click();
  await expect(page.locator(".story-card")).toHaveCount(1);
  await fillUp(page);
  await star(page, "The Honest Thieves").click();
  await expect(page.getByRole("button", { name: "Storage unavailable" })).toBeVisible();
  // The star could not be removed from storage, so the button must go on showing it as set.
  await expect(star(page, "The Honest Thieves")).toHaveAttribute("aria-pressed", "true");
  await openPage(page, "/favorites-page.html?kind=rp&notes=only");
  await expect(page.locator(".fav-card h3")).toHaveText(["The Honest Thieves"]);
});

test("a transcript from elsewhere becomes a story on the device", async ({ page }) => {
  await openPage(page, "/import-rp.html");
  const file = (name: string, text: string) => ({ name, mimeType: "text/plain", buffer: Buffer.from(text) });
  const choose = async (name: string, text: string) => {
    await page.locator("#import-file").setInputFiles(file(name, text));
    await page.getByRole("button", { name: "Preview import" }).click();
  };
  // A refused file must not block the form: the next one is chosen on the same page without a
  // reload.
  await choose("Story.json", '{"messages":[{"role":"system","content":"x"}]}');
  await expect(page.getByText("JSON message roles must be user or assistant.")).toBeVisible();
  // Blank lines part this into three messages. Without its two trailing spaces the first equals
  // the second, which gives one tidied and one removed message and leaves two. The single line
  // break inside Робин's message belongs to its text.
  await choose("Ночной паром.txt", "Исольда: Входи.  \n\nИсольда: Входи.\n\nРобин: Я не могу\nостаться.\n");
  await expect(page.getByLabel("RP title")).toHaveValue("Ночной паром");
  await page.getByRole("radio", { name: /^Normal Fix/ }).check();
  await expect(page.getByText("Normal Fix: 1 message tidied, 1 repeated message removed.")).toBeVisible();

  await page.getByRole("button", { name: "Import RP" }).click();
  await page.waitForURL(/rp-detail\.html\?id=import-/);
  await waitUntilShown(page);
  await expect(page.getByRole("heading", { name: "Ночной паром" })).toBeVisible();
  await expect(page.locator(".rp-messages li")).toHaveText(["Исольда: Входи.", "Робин: Я не могу остаться."]);
  await page.getByRole("link", { name: "Read story" }).click();
  const messages = page.locator(".sih-message");
  await expect(messages).toHaveCount(2);
  // Text assertions with a plain string treat a line break like a space, as in the list checked
  // before. Reading `innerText` shows that the break itself has survived.
  await expect.poll(() => messages.last().innerText()).toContain("Я не могу\nостаться.");
  // The word is in the title but in neither message, so nothing matches. The search must also
  // outlast the reload that follows.
  await page.getByRole("searchbox", { name: "Search imported messages" }).fill("паром");
  await expect(messages).toHaveCount(0);
  await page.reload();
  await expect(page.getByText("No matching imported messages.")).toBeVisible();
  await page.goBack();
  await expect(page.locator("main")).not.toContainText(/demo|sample|Slow Burn/i);
  await page.getByRole("button", { name: "Edit synopsis" }).click();
  await page.getByRole("textbox", { name: "Synopsis" }).fill("A night on the ferry.");
  // Nothing has been saved yet, so the reload shows that typed text is kept until the member
  // returns to it.
  await page.reload();
  await page.getByRole("button", { name: "Edit synopsis" }).click();
  await expect(page.getByRole("textbox", { name: "Synopsis" })).toHaveValue("A night on the ferry.");
  await page.getByRole("button", { name: "Done" }).click();
  await page.getByRole("button", { name: "Keep editing" }).click();
  await page.getByRole("button", { name: "Save", exact: true }).click();
  await page.getByRole("button", { name: "Roleplay options" }).click();
  await page.getByRole("menuitem", { name: "Saved Chats" }).click();
  await page.getByRole("button", { name: "Clone conversation" }).click();
  await expect(page.getByText("Ночной паром (Copy)")).toBeVisible();

  await openPage(page, "/import-rp.html");
  await choose("Second.txt", "One\n\nTwo");
  await expect(page.getByText("2 messages · stored on this device")).toBeVisible();
  await fillUp(page);
  await page.getByRole("button", { name: "Import RP" }).click();
  await expect(page.getByText("Import was not completed: This device doesn’t have enough space.")).toBeVisible();
  // The failed import must leave the story that was imported earlier whole, with its synopsis.
  await page.getByRole("link", { name: "Ночной паром" }).click();
  await expect(page.getByText("A night on the ferry.")).toBeVisible();

  await fillUp(page);
  await page.getByRole("button", { name: "Edit synopsis" }).click();
  await page.getByRole("textbox", { name: "Synopsis" }).fill("A night on the ferry, and a morning.");
  await page.getByRole("button", { name: "Save", exact: true }).click();
  await page.getByRole("dialog", { name: "Storage unavailable" }).getByRole("button", { name: "Done" }).click();
  await expect(page.getByRole("textbox", { name: "Synopsis" })).toHaveValue(/morning/);
});

test("drafts wait on the device until the member goes on with them", async ({ page }) => {
  await openPage(page, "/drafts.html");
  await expect(page.locator(".draft-card")).toHaveCount(5);
  await page.getByRole("button", { name: "New Draft" }).click();
  await page.getByRole("button", { name: "Character draft" }).click();
  await page.getByLabel("Character name").fill("Wren Hale");
  await page.getByRole("button", { name: "Save draft" }).click();
  // A saved draft no longer counts as typed text, so newer data from other devices may reload the page.
  await expect.poll(() => page.evaluate(() => window.RerozoraInfrastructure?.work.isSafe())).toBe(true);
  await page.getByRole("searchbox", { name: "Search drafts" }).fill("wren");
  await expect(page.locator(".draft-card")).toHaveText(/Wren Hale/);
  // The search isn't typed again. Exactly one card may match afterwards, so both the draft and the
  // search have to come back.
  await page.reload();
  await expect(page.locator(".draft-card")).toHaveText(/Wren Hale/);
  await page.getByRole("searchbox", { name: "Search drafts" }).fill("banquet");
  await page.getByRole("button", { name: "Continue" }).click();
  await page.getByLabel("Scenario description").fill("The soup is poisoned.");
  // Left without pressing a save button. The search for “soup” then finds the draft by its new
  // description alone.
  await page.goBack();
  await page.getByRole("searchbox", { name: "Search drafts" }).fill("soup");
  await page.getByRole("button", { name: "Continue" }).click();
  await expect(page.getByLabel("Scenario description")).toHaveValue("The soup is poisoned.");
});
