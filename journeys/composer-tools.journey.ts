/*
 * These tests drive the chat page of an RP through its quick commands and its export view. Each
 * one creates an RP through the backend, opens it by id, and works through visible names and
 * roles. Where the moment matters, the test holds a reply back, changes a row behind the page's
 * back or cuts the connection, then compares what the page shows with what it sends or saves.
 * Waits for requests and downloads begin before the click that causes them, since a later wait
 * could miss them.
 */
import { readFile } from "node:fs/promises";
import { expect, openPage, test } from "./fixtures";

test("a hidden command from the composer waits visibly for the next reply, and can be taken back", async ({
  page,
  backend,
  member,
}) => {
  const rpId = await backend.newRp(member);
  await openPage(page, `rp-chat-v2/index.html?rp=${rpId}`);
  // Locators look their element up at each use, so these two remain valid after the reloads below.
  const composer = page.getByRole("textbox", { name: "Your character’s action or dialogue" });
  const plus = page.getByRole("button", { name: "Open quick commands" });
  await composer.fill("I light the lamp.");
  await plus.click();
  // Opening the menu moves the focus into it, and Escape gives it back to the button, so the menu
  // can be used by keyboard alone.
  await expect(page.getByRole("button", { name: "RP Commands" })).toBeFocused();
  await page.keyboard.press("Escape");
  await expect(plus).toBeFocused();
  await plus.click();
  await page.getByRole("button", { name: "RP Commands" }).click();

  const command = page.getByRole("textbox", { name: "Custom hidden command" });
  const run = page.getByRole("button", { name: "Run hidden command" });
  await expect(run).toBeDisabled();
  await page.getByRole("button", { name: "Shorter reply" }).click();
  // The suggestion has filled the field. End puts the caret behind it and the keys add to it,
  // where `fill` would have replaced it.
  await command.press("End");
  await command.pressSequentially(" Let the bell ring.");
  // This reload comes before the command is run, so it checks that a half-written command and its
  // open view survive.
  await page.reload();
  await expect(command).toHaveValue("Keep the next reply shorter and focused. Let the bell ring.");
  await run.click();
  // The command waits, even after a reload, until it is taken back or sent.
  await page.reload();
  const waiting = page.getByRole("button", { name: "A hidden command is waiting" });
  // A click on the notice takes the command back. Its text isn't lost: it is in the field again
  // when the view is next opened.
  await waiting.click();
  await expect(waiting).toBeHidden();
  await plus.click();
  await page.getByRole("button", { name: "RP Commands" }).click();
  await expect(command).toHaveValue("Keep the next reply shorter and focused. Let the bell ring.");
  await run.click();
  await expect(waiting).toBeVisible();
  // The message from the start of the test has come through two reloads and all the command steps
  // unchanged.
  await expect(composer).toHaveValue("I light the lamp.");
  // The hold must be in place before sending, so that the reply can't finish before the steps that
  // have to happen while it is being written.
  const reply = await backend.hold({ call: "functions/zeduzururizi-chat", member: member.email });
  const asked = page.waitForRequest((request) => request.url().includes("zeduzururizi-chat"));
  await page.getByRole("button", { name: "Send message" }).click();
  expect((await asked).postDataJSON().next_reply_directive).toContain("Let the bell ring.");
  await reply.arrived();
  // The reply is still held here, so the command is used up when the message is sent, not when the
  // answer is complete.
  await expect(waiting).toBeHidden();
  // A command that is given while this reply is being written waits for the next one.
  await plus.click();
  await page.getByRole("button", { name: "RP Commands" }).click();
  await page.getByRole("button", { name: "More tension" }).click();
  await run.click();
  await reply.release();
  const regenerate = page.locator(".ai-bubble").last().getByRole("button", { name: "Regenerate" });
  // The button becomes usable once the released reply is finished, and a new request can then be
  // made.
  await expect(regenerate).toBeEnabled();
  const again = page.waitForRequest((request) => request.url().includes("zeduzururizi-chat"));
  await regenerate.click();
  // The pattern is tied to the start of the text, so the used command about the bell can't stand
  // in front of the new one.
  expect((await again).postDataJSON().next_reply_directive).toMatch(/^Increase tension/);
});

test("the web search says on each view that it is a demonstration, and Back leads out of it step by step", async ({
  page,
  backend,
  member,
}) => {
  const rpId = await backend.newRp(member);
  await openPage(page, `rp-chat-v2/index.html?rp=${rpId}`);
  await page.getByRole("button", { name: "Open quick commands" }).click();
  await page.getByRole("button", { name: "Search the Web" }).click();
  await expect(page.getByText("Live search is not connected")).toBeVisible();
  await page.getByRole("searchbox").fill("Lamp oil");
  await page.keyboard.press("Enter");
  await page.getByRole("checkbox", { name: "Select Visual reference guide" }).check();
  // The number in the name follows the selection. The later click leaves it out, which works
  // because a role's name matches on a part of it.
  await expect(page.getByRole("button", { name: "Keep demo reference (1)" })).toBeEnabled();
  await page.getByRole("button", { name: "Lamp oil — Context and terminology" }).click();
  await expect(page.getByText("not web verified")).toBeVisible();
  await page.getByRole("button", { name: "Keep demo reference" }).click();
  await expect(page.getByText("Replies don’t use it. No canon, memories or World Bible")).toBeVisible();
  // Each step back undoes one view: from the kept reference to the results, then from the results
  // to the example searches.
  await page.goBack();
  await expect(page.getByText("Demo results · not live web results")).toBeVisible();
  await page.goBack();
  await expect(page.getByRole("heading", { name: "Example searches" })).toBeVisible();
});

test("a backup has the latest changes, or without a connection the story as it was last read", async ({
  page,
  backend,
  member,
}) => {
  const rpId = await backend.newRp(member);
  await openPage(page, `rp-chat-v2/index.html?rp=${rpId}#/ref/export`);
  // The title changes after the page has read the story, and nothing tells the page. The new title
  // can be in the file only if the download reads the story again.
  await backend.sql("update rps set title = 'Named elsewhere' where id = $1", [rpId]);
  const download = page.getByRole("button", { name: "Download RP backup" });
  const file = page.waitForEvent("download");
  await download.click();
  // `path` waits until the download is complete, so the file isn't read half-written.
  const backup = JSON.parse(await readFile(await (await file).path(), "utf8"));
  expect([backup.format, backup.bundle.conversation.title]).toEqual([
    "rerozora-connected-rp-export-v2",
    "Named elsewhere",
  ]);
  await page.context().setOffline(true);
  const older = page.waitForEvent("download");
  await download.click();
  // Offline, the story as last read is the one from the first download, so both bundles must be
  // equal.
  expect(JSON.parse(await readFile(await (await older).path(), "utf8")).bundle).toEqual(backup.bundle);
  await expect(page.getByText("your latest changes may be missing")).toBeVisible();
  await page.context().setOffline(false);

  await page.getByRole("link", { name: "Restore as a separate RP" }).click();
  // The file is built in memory from the parsed backup, which takes the exported data full circle
  // into the import.
  await page.locator("#import-file").setInputFiles({
    name: "rerozora-rp-backup.json",
    mimeType: "application/json",
    buffer: Buffer.from(JSON.stringify(backup)),
  });
  await page.getByRole("button", { name: "Preview import" }).click();
  await expect(page.getByText("This is an RP backup.")).toBeVisible();
  await expect(page.getByLabel("RP title")).toHaveValue("Named elsewhere");
});
