/*
 * Takes the story preview, which works without the service and keeps its turns in the browser,
 * through situations where turns could get lost: a reload during a reply, two tabs, a full device,
 * a backup and an imported conversation. Three journeys note the member's own turns first and
 * later compare the whole list, so a turn that is missing, doubled or out of order fails.
 * `openPreview` and `say` do the steps they share.
 */
import { readFile } from "node:fs/promises";
import type { Page } from "@playwright/test";
import { choose, expect, openPage, test } from "./fixtures";

const PREVIEW = "/rp-chat-v2/preview.html";

const composer = (page: Page) => page.getByRole("textbox", { name: "Your character’s action or dialogue" });
/**
 * The name has to match exactly, as `Continue` would otherwise find `Continue here` too.
 */
const button = (page: Page, name: string) => page.getByRole("button", { name, exact: true });
const mine = (page: Page) => page.locator(".transcript .user-bubble .prose");
const toast = (page: Page) => page.locator("#toast");

/**
 * `query` is appended as it is, so it brings its own `?`. Waiting for the composer means that
 * callers find a story ready for writing.
 */
async function openPreview(page: Page, query = ""): Promise<void> {
  await openPage(page, PREVIEW + query);
  await expect(composer(page)).toBeVisible();
}

/**
 * Doesn't wait for the reply. Before another turn, callers wait until `Continue` is enabled again.
 */
async function say(page: Page, text: string): Promise<void> {
  await composer(page).fill(text);
  await composer(page).press("Enter");
}

test("a story without the service survives a reload, and says what went wrong", async ({ page }) => {
  const asked: string[] = [];
  page.on("request", (request) => asked.push(request.url()));
  await openPreview(page);
  const before = await mine(page).allTextContents();

  // The clock stands still, so that the reply can't come before the reload.
  await page.clock.install();
  // The clock can be paused at a later time but not an earlier one, so the target lies a second
  // ahead.
  await page.clock.pauseAt(Date.now() + 1000);
  await say(page, "Who sent it?");
  // A tenth of a second lets the typing sign appear, but is too short for the reply.
  await page.clock.runFor(100);
  await expect(page.getByTestId("typing")).toBeVisible();
  await page.reload();
  // The clock is still stopped after the reload, and without this the retry would get no reply.
  await page.clock.resume();
  await expect(page.getByRole("alert")).toContainText("Your last action hasn’t been confirmed yet.");
  await expect(composer(page)).toHaveValue("");
  await button(page, "Retry").click();
  await expect(button(page, "Continue")).toBeEnabled();
  // The action appears once: the retry asks for the reply again and must not add a second turn.
  await expect(mine(page)).toHaveText([...before, "Who sent it?"]);
  await expect(page.getByRole("alert")).toHaveCount(0);

  await page.getByRole("button", { name: "Local preview" }).click();
  // The error has to apply to a single reply, as the retry below succeeds without a change of this
  // setting.
  await choose(page, "Next generated reply", "error");
  await button(page, "Save changes").click();
  await expect(toast(page)).toHaveText("Saved locally");
  await button(page, "Return to RP").click();
  await button(page, "Continue").click();
  await expect(page.getByRole("alert")).toContainText("Mock service unavailable. Your previous reply is safe.");
  await button(page, "Retry").click();
  await expect(page.getByRole("alert")).toHaveCount(0);
  await expect(page.getByText("On Scene · Elara, Corin")).toBeVisible();

  const site = new URL(page.url()).origin;
  // Addresses such as `data:` and `blob:` don't begin with the site's origin either, but need no
  // network, so just those that begin with `http` count.
  expect(asked.filter((address) => !address.startsWith(site) && /^http/.test(address))).toEqual([]);
  expect(asked.filter((address) => /\/(functions|rest|auth)\//.test(address))).toEqual([]);
});

test("a story that is open in two tabs goes on in the newer one, and can be taken back to the older", async ({
  page,
  context,
}) => {
  await openPreview(page);
  const before = await mine(page).allTextContents();
  await composer(page).fill("Half a thought");
  const other = await context.newPage();
  await openPreview(other);
  await expect(composer(other)).toHaveValue("Half a thought");
  await say(other, "Who sent it?");
  await expect(button(other, "Continue")).toBeEnabled();

  // Escape must not dismiss the choice: `Continue here` still has to be there afterwards.
  await page.keyboard.press("Escape");
  await page.keyboard.press("Escape");
  await button(page, "Continue here").click();
  await expect(mine(page)).toHaveText([...before, "Who sent it?"]);
  await say(page, "And why?");
  await expect(button(page, "Continue")).toBeEnabled();
  await expect(page.getByRole("alert")).toHaveCount(0);
  await button(other, "Continue here").click();
  await expect(mine(other)).toHaveText([...before, "Who sent it?", "And why?"]);
  await expect(other.getByRole("alert")).toHaveCount(0);
});

test("turns that a full device can't store stay in their tab, even if another tab opens the story", async ({
  page,
  context,
}) => {
  await openPreview(page);
  const before = await mine(page).allTextContents();
  await page.evaluate(() => {
    // Each size is written until storage throws for lack of room, which ends the endless inner
    // loop; then half that size fills what is left, down to a single character. With large pieces
    // alone, a gap would remain in which a turn could fit.
    for (let size = 4_000_000; size > 0; size = Math.floor(size / 2)) {
      try {
        for (let at = 0; ; at += 1) localStorage.setItem(`filler-${size}-${at}`, "x".repeat(size));
      } catch {}
    }
  });
  await say(page, "Who sent it?");
  await expect(page.getByRole("alert")).toContainText("This browser is out of space.");
  const other = await context.newPage();
  await openPreview(other);
  await expect(button(other, "Continue here")).toBeVisible();
  // While a reply is being written, nothing can be sent.
  await expect(button(page, "Continue")).toBeEnabled();
  await say(page, "And why?");
  await expect(mine(page)).toHaveText([...before, "Who sent it?", "And why?"]);
  // The first tab has to stay in charge of the story, because the turns that couldn't be stored
  // exist just there.
  await expect(button(page, "Continue here")).toHaveCount(0);
});

test("restoring a backup creates a separate story beside the original", async ({ page }) => {
  await openPreview(page);
  await openPage(page, `${PREVIEW}#/ref/export`);
  // The address above differs from the open one just after the `#`, which loads no new document.
  // The reload makes the page start at the export.
  await page.reload();
  const downloading = page.waitForEvent("download");
  await page.getByRole("button", { name: "Download RP backup" }).click();
  const path = await (await downloading).path();
  const backup = JSON.parse(await readFile(path, "utf8"));
  // Hides the imported `choose` in this journey. The file is made from text in memory, so changed
  // backups need no file on disk.
  const choose = (text: string) =>
    page
      .locator("input[type=file]")
      .setInputFiles({ name: "backup.json", mimeType: "application/json", buffer: Buffer.from(text) });

  // Everything but the version is as downloaded, so the version alone can cause the rejection. The
  // real backup follows in the same field, which a rejected file must not block.
  await choose(JSON.stringify({ ...backup, version: 2 }));
  await expect(page.getByText("Backup rejected: Choose a REROZORA RP backup (version 1).")).toBeVisible();
  await choose(JSON.stringify(backup));
  await expect(page.getByText("2 turns · 3 saved replies · 0 checkpoints")).toBeVisible();
  await page.getByRole("button", { name: "Restore as a separate RP" }).click();
  await button(page, "Confirm").click();
  await expect(composer(page)).toBeVisible();
  await page.goto(`${PREVIEW}#/management`);
  await expect(page.getByRole("heading", { name: "The Glasshouse Accord · restored" })).toBeVisible();
  await page.getByRole("button", { name: "Resume without a date prompt" }).click();
  await expect(composer(page)).toBeVisible();
  await expect(page).toHaveTitle(/^The Glasshouse Accord ·/);
});

test("an imported conversation can be continued, separately from other stories", async ({ page }) => {
  await openPreview(page);
  await page.evaluate(() => {
    const say = (role: string, content: string) => ({ role, content });
    // The conversation ends with the member's turn, so `Regenerate` has to write a reply that
    // wasn't there before.
    const messages = [say("user", "Hello?"), say("assistant", "*Nobody answers.*"), say("user", "Hello!")];
    const chat = { id: "chat-1", rpId: "import-1", imported: true, title: "The empty house", messages };
    localStorage.setItem("rerozora-saved-chats", JSON.stringify([chat]));
  });
  await openPreview(page, "?rp=import-1&savedChat=chat-1");
  await expect(mine(page)).toHaveText(["Hello?", "Hello!"]);
  await expect(page).toHaveTitle(/^The empty house/);
  await button(page, "Regenerate").click();
  await expect(button(page, "Continue")).toBeEnabled();
  // Without a query the preview has to open its own story again, not the imported one that was
  // used last.
  await openPreview(page);
  await expect(page).toHaveTitle(/^The Glasshouse Accord/);
});
