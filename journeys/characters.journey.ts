import type { Page } from "@playwright/test";
import type { localBackendAt, TestMember } from "../local-backend/testing";
import { expect, loseNextAnswer, openPage, signInOn, test, waitUntilShown } from "./fixtures";

const CREATOR = "/creators/character";
const save = (page: Page) => page.getByRole("button", { name: "Save private character" }).click();
const expectSaved = (page: Page) => expect(page.getByText("Saved privately to your account.")).toBeVisible();
const typeIn = (page: Page, label: string, text: string) => page.getByLabel(label, { exact: true }).fill(text);

/** Presses a button and waits for the page that it opens. */
async function go(page: Page, control: string, address: string): Promise<void> {
  await page.getByRole("button", { name: control }).click();
  await page.waitForURL(`**${CREATOR}/${address}.html`);
  await waitUntilShown(page);
}

interface Story {
  state: { world_bible: { characters: Record<string, unknown>[] } };
}

const charactersOf = (backend: ReturnType<typeof localBackendAt>, member: TestMember) =>
  backend.edge<Record<string, unknown>[]>(member, "zeduzururizi-write", "list_my_content");

test("a character is saved only once, even if the answer gets lost", async ({ page, member, backend }) => {
  await openPage(page, `${CREATOR}/simple.html`);
  await save(page);
  await expect(page.getByText("A name or title is required.")).toBeVisible();
  await typeIn(page, "Name", "Mira");
  await typeIn(page, "Description", "A keeper of lamps.");
  await loseNextAnswer(page, "**/zeduzururizi-write");
  await save(page);
  await expect(page.getByText("The server did not confirm this creation.")).toBeVisible();
  await page.reload();
  await waitUntilShown(page);
  await save(page);
  await expectSaved(page);
  await typeIn(page, "Name", "Mira Vane");
  await save(page);
  await expectSaved(page);
  expect(await charactersOf(backend, member)).toMatchObject([{ title: "Mira Vane", summary: "A keeper of lamps." }]);
});

test("a visitor who signs in to save comes back to what they wrote", async ({ page, backend }) => {
  const { email, password } = await backend.newMember();
  await openPage(page, `${CREATOR}/simple.html`);
  await typeIn(page, "Name", "Mira");
  await save(page);
  await page.getByRole("link", { name: "Sign in" }).click();
  await page.getByLabel("Email").fill(email);
  await page.getByLabel("Password", { exact: true }).fill(password);
  await page.keyboard.press("Enter");
  await page.waitForURL(`**${CREATOR}/simple.html`);
  await waitUntilShown(page);
  await expect(page.getByLabel("Name", { exact: true })).toHaveValue("Mira");
  await save(page);
  await expectSaved(page);
});

test("a character written in six steps can be reviewed, and keeps everything after a simple edit", async ({
  page,
  member,
  backend,
}) => {
  test.slow();
  await openPage(page, `${CREATOR}/identity.html`);
  await typeIn(page, "Age", "17");
  await page.getByRole("button", { name: "Continue" }).click();
  for (const fault of [
    "Please enter a Character Name.",
    "Chat characters must be adults (18+).",
    "Choose SFW or NSFW to continue.",
  ]) {
    await expect(page.getByText(fault)).toBeVisible();
  }
  await expect(page.locator("#character-name")).toBeFocused();
  await page.locator("#character-name").fill("Aurel");
  await typeIn(page, "Age", "41");
  await page.getByRole("radio", { name: "SFW Safe-for-work" }).check();
  await go(page, "Continue", "appearance");
  await typeIn(page, "Height", "tall");

  // After Back and Forward, each page shows what was written last.
  await page.goBack();
  await page.locator("#character-name").fill("Aurel Hale");
  await page.goForward();
  await expect(page.getByLabel("Height")).toHaveValue("tall");
  await typeIn(page, "Scars", "one, on the left hand");

  await go(page, "Continue", "index");
  await page.getByRole("button", { name: "Curious" }).click();
  await typeIn(page, "Custom personality trait", "Loyal, to a fault");
  await page.getByRole("button", { name: "Add Custom" }).click();
  await expect(page.getByRole("button", { name: "Loyal, to a fault" })).toHaveAttribute("aria-pressed", "true");
  await typeIn(page, "Custom personality trait", "Patient");
  await go(page, "Continue", "life");
  await typeIn(page, "Secrets", "He burned the letters.");
  await go(page, "Continue", "rp-skills");
  await go(page, "Continue", "lore");
  await typeIn(page, "Species", "Human");
  await go(page, "Review & Create", "review");
  await expect(page.locator("#review-name")).toHaveText("Aurel Hale");
  await page.getByRole("link", { name: "Edit Life & Relationships" }).click();
  await page.waitForURL("**/life.html*");
  await waitUntilShown(page);
  await typeIn(page, "Friends", "A ferryman.");
  await go(page, "Go back", "review");
  await expect(page.getByText("A ferryman.")).toBeVisible();
  await expect(page.getByText("Private · hidden until revealed")).toBeVisible();
  await page.getByRole("switch", { name: "Show private details" }).check();
  await expect(page.getByText("He burned the letters.")).toBeVisible();
  await save(page);
  await expectSaved(page);

  await openPage(page, `${CREATOR}/simple.html`);
  await typeIn(page, "Description", "A clerk who left.");
  await save(page);
  await expectSaved(page);
  const [character, ...others] = await charactersOf(backend, member);
  expect(others).toEqual([]);
  expect(character).toMatchObject({
    title: "Aurel Hale",
    payload: {
      description: "A clerk who left.",
      fields: {
        identity: { full_name: "Aurel Hale", age: "41" },
        appearance: { height: "tall", scars: "one, on the left hand" },
        personality_profile: { traits: ["Curious", "Loyal, to a fault", "Patient"] },
        life_history: { secrets: "He burned the letters." },
        lore: { species: "Human" },
      },
    },
  });
});

test("two tabs can edit one character, a full device keeps the page open, and drafts can be resumed", async ({
  page,
  context,
}) => {
  test.slow();
  await openPage(page, `${CREATOR}/life.html`);
  const other = await context.newPage();
  await openPage(other, `${CREATOR}/lore.html`);
  for (const [tab, label, words] of [
    [page, "Family", "A sister in the north"],
    [other, "Species", "Human"],
    [page, "Pets", "A heron"],
    [other, "Factions", "None"],
  ] as const) {
    await typeIn(tab, label, words);
    await expect(tab.getByText("Draft saved")).toBeVisible();
  }
  await openPage(other, `${CREATOR}/review.html`);
  for (const words of ["A sister in the north", "A heron", "Human", "None"]) {
    await expect(other.getByText(words, { exact: true })).toBeVisible();
  }
  await other.close();

  await page.getByRole("button", { name: "Save Draft" }).click();
  await expect(page.getByRole("dialog", { name: "Draft saved ✓" })).toBeVisible();
  await page.getByRole("button", { name: "Done" }).click();

  await page.evaluate(() => {
    let size = 4_000_000;
    for (let at = 0; size > 0; at++) {
      try {
        localStorage.setItem(`filled-${at}`, "x".repeat(size));
      } catch {
        size = Math.floor(size / 2);
      }
    }
  });
  await typeIn(page, "Friends", "Nobody he would name. ".repeat(50));
  await expect(page.getByText("Storage unavailable · Keep this page open")).toBeVisible();
  for (const control of ["Continue", "Back to Personality"]) {
    await page.getByRole("button", { name: control }).click();
    await expect(page.getByRole("dialog", { name: "Storage unavailable" })).toBeVisible();
    await page.getByRole("button", { name: "Done" }).click();
  }
  await page.evaluate(() => {
    for (const key of Object.keys(localStorage)) if (key.startsWith("filled-")) localStorage.removeItem(key);
  });
  await go(page, "Continue", "rp-skills");
  await page.getByRole("button", { name: "My Drafts" }).click();
  await page.getByRole("button", { name: "Resume" }).click();
  const length = () => page.evaluate(() => history.length);
  const before = await length();
  await go(page, "Back to Life", "life");
  expect(await length()).toBe(before);
  await expect(page.getByLabel("Family")).toHaveValue("A sister in the north");
  await expect(page.getByLabel("Friends")).toHaveValue("");
});

test("a saved character stays one character when another tab edits them", async ({
  page,
  member,
  backend,
  context,
}) => {
  await openPage(page, `${CREATOR}/simple.html`);
  await typeIn(page, "Name", "Mira");
  await save(page);
  await expectSaved(page);
  const other = await context.newPage();
  await openPage(other, "/creations.html");
  await other.getByRole("button", { name: "Edit" }).click();
  await go(other, "Simple", "simple");
  await typeIn(other, "Name", "Mira Vane");
  await expect(page.getByLabel("Name", { exact: true })).toHaveValue("Mira Vane");
  await expect(page.getByRole("dialog")).toHaveCount(0);
  await save(page);
  await expectSaved(page);
  expect(await charactersOf(backend, member)).toMatchObject([{ title: "Mira Vane" }]);
});

test("a story's character is saved into the story, and the member's own draft comes back", async ({
  page,
  member,
  backend,
}) => {
  const rp = await backend.newRp(member);
  const castOf = async () => {
    const story = await backend.edge<Story>(member, "zeduzururizi-core", "get_rp_bundle", { id: rp });
    return story.state.world_bible.characters;
  };
  const [first] = await castOf();
  await openPage(page, `${CREATOR}/simple.html`);
  await typeIn(page, "Name", "My own");
  await expect(page.getByText("Draft saved")).toBeVisible();
  await page.evaluate(
    ([rpId, id]) => {
      const keys = ["current.v1", "advanced.v1"].map((name) => `rerozora.preview.character.${name}`);
      const previous = Object.fromEntries(keys.map((key) => [key, localStorage.getItem(key)]));
      const visit = { rpId, chatId: "main", characterId: id, previous };
      sessionStorage.setItem("rerozora-character-studio-context", JSON.stringify(visit));
      localStorage.setItem(keys[0] ?? "", JSON.stringify({ id, title: "Vesk", description: "Old", mode: "simple" }));
    },
    [rp, String(first?.id)],
  );
  await openPage(page, `${CREATOR}/simple.html?studio=1`);
  await typeIn(page, "Name", "Vesk the Bold");
  await save(page);
  await page.waitForURL(`**/rp-chat-v2/index.html?rp=${rp}&savedChat=main#/cast`);
  expect((await castOf())[0]).toMatchObject({ id: first?.id, name: "Vesk the Bold" });
  await openPage(page, `${CREATOR}/simple.html`);
  await expect(page.getByLabel("Name", { exact: true })).toHaveValue("My own");
});

test("research fills in a step from a chosen source, and leaves what the member writes in the meantime", async ({
  page,
  member,
  backend,
}) => {
  const research = { call: "functions/zeduzururizi-character-autofill/autofill", member: member.email };
  const press = (name: string) => page.getByRole("button", { name }).click();
  await openPage(page, `${CREATOR}/identity.html`);
  const card = page.getByRole("heading", { name: "Autofill This Step" });
  await card.click();
  await press("Find / Change Source");
  await expect(page.getByText("Enter a Character Name on the Identity page first.")).toBeVisible();
  await page.locator("#character-name").fill("Mira");
  await press("Find / Change Source");
  await page.getByRole("button", { name: "Use this source" }).first().click();
  await expect(page.getByText("Source selected. Autofill will research only Identity.")).toBeVisible();

  const answer = await backend.hold(research);
  await press("Autofill This Step");
  await answer.arrived();
  await typeIn(page, "Occupation / Role", "Lamp keeper");
  await answer.release();
  const suggestion = (name: string) => page.getByRole("checkbox", { name });
  await expect(suggestion("Occupation / Role")).toBeDisabled();
  await expect(suggestion("Birthplace")).toBeChecked();
  await expect(suggestion("Birthday")).not.toBeChecked();
  await typeIn(page, "Birthplace", "Carrow");
  await press("Apply Selected");
  await expect(page.getByText("Enable replacement permission to change existing values.")).toBeVisible();
  await press("Apply Selected");
  await expect(page.getByText("5 Identity fields accepted and saved locally ✓")).toBeVisible();
  await expect(page.locator("#identity-birthplace")).toHaveValue("Carrow");
  await expect(page.locator("#identity-occupation")).toHaveValue("Lamp keeper");
  await expect(page.locator("#identity-age")).toHaveValue("52");

  // The next step has the same source. An answer that arrives after another character was opened changes nothing.
  await press("Save Draft");
  await press("Done");
  await page.evaluate(() => {
    const key = "rerozora.preview.character.savedDrafts.v1";
    const drafts = JSON.parse(localStorage.getItem(key) ?? "[]");
    localStorage.setItem(key, JSON.stringify([{ id: "another", title: "Orlin", fields: {} }, ...drafts]));
  });
  await openPage(page, `${CREATOR}/lore.html`);
  await expect(page.locator("summary").filter({ has: card })).toContainText("Source · ");
  await card.click();
  const late = await backend.hold(research);
  await press("Autofill This Step");
  await late.arrived();
  await press("My Drafts");
  await page.getByRole("listitem").filter({ hasText: "Orlin" }).getByRole("button", { name: "Resume" }).click();
  const arrived = page.waitForResponse("**/zeduzururizi-character-autofill");
  await late.release();
  await arrived;
  await expect(page.getByText("Choose a source to begin.")).toBeVisible();
  await expect(page.getByText("No source selected")).toBeVisible();

  // Pressed by keyboard: the button is where Resume was, and a second tap there would be ignored.
  await page.getByRole("button", { name: "Preview how this stage's suggestions look" }).press("Enter");
  await expect(suggestion("Secrets")).not.toBeChecked();
  await press("Apply Selected");
  await expect(page.getByLabel("Species", { exact: true })).toHaveValue("Human, as far as anyone knows");
});

test("two devices edit one character, and both versions are kept", async ({ page, member, backend, browser }) => {
  test.slow();
  await openPage(page, `${CREATOR}/simple.html`);
  await typeIn(page, "Name", "Mira");
  await typeIn(page, "Description", "A keeper of lamps.");
  await save(page);
  await expectSaved(page);

  // This page stays open, while the member goes on in the steps on another device.
  const context = await browser.newContext();
  await signInOn(context, member);
  const laptop = await context.newPage();
  await openPage(laptop, "/creations.html");
  await expect(async () => {
    await laptop.reload();
    await waitUntilShown(laptop);
    await expect(laptop.getByRole("heading", { name: "Mira" })).toBeVisible({ timeout: 1000 });
  }).toPass();
  await laptop.getByRole("button", { name: "Edit" }).click();
  await laptop.getByRole("button", { name: /Advanced/ }).click();
  await laptop.waitForURL(`**${CREATOR}/identity.html`);
  await waitUntilShown(laptop);
  await typeIn(laptop, "Age", "32");
  await openPage(laptop, `${CREATOR}/life.html`);
  await expect(laptop.locator("#creator-whose")).toHaveText("Mira");
  await openPage(laptop, `${CREATOR}/simple.html`);
  await save(laptop);
  await expectSaved(laptop);

  await typeIn(page, "Name", "Mira Vane");
  await save(page);
  await expect(
    page.getByText("Another device had saved a different version, which is now in My Drafts."),
  ).toBeVisible();
  expect(await charactersOf(backend, member)).toMatchObject([
    { title: "Mira Vane", payload: { description: "A keeper of lamps." } },
  ]);
  await page.getByRole("button", { name: "My Drafts" }).click();
  await page.getByRole("dialog").getByRole("button", { name: "Resume" }).click();
  await openPage(page, `${CREATOR}/identity.html`);
  await expect(page.getByLabel("Age", { exact: true })).toHaveValue("32");
  await context.close();
});
