import type { Page } from "@playwright/test";
import { recordOf } from "../src/kit/read";
import { expect, shown, test } from "./lived";

const PNG = Buffer.from(
  "iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==",
  "base64",
);

async function openTool(page: Page, rpId: string, route: string): Promise<void> {
  await page.goto(`rp-chat-v2/index.html?rp=${rpId}#/${route}`);
  await shown(page);
}

async function send(page: Page, text: string): Promise<void> {
  await page.getByRole("textbox", { name: "Your character’s action or dialogue" }).fill(text);
  await page.getByRole("button", { name: "Send message" }).click();
}

const said = (page: Page, text: string) => expect(page.locator("#toast")).toHaveText(text);

test("the scene can be edited while a reply is written, and nothing is lost or doubled", async ({
  page,
  backend,
  member,
}) => {
  const rpId = await backend.newRp(member);
  await openTool(page, rpId, "chat");
  const reply = await backend.hold({ call: "functions/zeduzururizi-chat", member: member.email });
  await send(page, "I light the lamp.");
  await reply.arrived();

  await page.locator('[data-route="scene"]').first().click();
  await page.locator('#scene [name="sceneTitle"]').fill("The lamp room");
  await page.getByRole("button", { name: "Save changes" }).click();
  await said(page, "Saved to your account");
  await reply.release();
  await expect.poll(() => page.evaluate(() => document.querySelector("form#scene") !== null)).toBe(true);
  await page.getByRole("button", { name: "Return to RP" }).click();
  await expect(page.locator(".user-bubble").last()).toContainText("I light the lamp.");
  await expect(page.locator(".ai-bubble").last().getByRole("button", { name: "Regenerate" })).toBeEnabled();

  await page.reload();
  await shown(page);
  await expect(page.locator(".scene-banner strong")).toHaveText("The lamp room");
  const memories = await backend.sql<{ title: string }>("select title from rp_memories where rp_id = $1", [rpId]);
  expect(new Set(memories.map(({ title }) => title)).size).toBe(memories.length);
});

test("a change made without a connection outlasts the page, and is saved by the next one", async ({
  page,
  context,
  backend,
  member,
}) => {
  const rpId = await backend.newRp(member);
  await openTool(page, rpId, "scene");
  await context.setOffline(true);
  await page.locator('#scene [name="sceneTitle"]').fill("The lamp room");
  await page.getByRole("button", { name: "Save changes" }).click();
  await said(page, "No connection. Your changes are kept on this device and saved once it is back.");
  await page.close();
  await context.setOffline(false);
  const tabs = [await context.newPage(), await context.newPage()];
  await Promise.all(tabs.map((tab) => openTool(tab, rpId, "chat")));
  for (const tab of tabs) await expect(tab.locator(".scene-banner strong")).toHaveText("The lamp room");
});

test("a portrait of one's own stays with the RP", async ({ page, backend, member }) => {
  const rpId = await backend.newRp(member);
  await openTool(page, rpId, "pictures");
  const portrait = page.locator(".persona-card .avatar img");
  await expect(portrait).toHaveCount(0);
  await page.getByRole("button", { name: "Change the portrait of Robin" }).click();
  const upload = page.locator("#picture-upload");
  await upload.setInputFiles({ name: "me.gif", mimeType: "image/gif", buffer: Buffer.from("GIF89a") });
  await said(page, "Choose a PNG, JPEG or WebP under 2 MB.");
  await upload.setInputFiles({ name: "me.png", mimeType: "image/png", buffer: PNG });
  await said(page, "RP image saved; master portraits unchanged.");
  await expect(portrait).toBeVisible();
  await page.reload();
  await shown(page);
  await expect(portrait).toBeVisible();
});

test("the World Bible fills itself from the story, or goes on doing so in the background", async ({
  page,
  backend,
  member,
}) => {
  const rpId = await backend.newRp(member);
  await openTool(page, rpId, "bible");
  await page.clock.install();
  /** The page asks every three seconds; the clock runs ahead of each question. */
  const autofill = async (ends: string) => {
    await page.locator('[data-action="rebuild:bible"]').click();
    await expect(async () => {
      await page.clock.fastForward(3000);
      await expect(page.locator("#toast")).toHaveText(ends, { timeout: 100 });
    }).toPass({ intervals: [0] });
  };
  await autofill("Autofill completed.");
  await backend.fault({
    call: "functions/zeduzururizi-world-autofill/status",
    member: member.email,
    lasting: true,
    set: { status: "queued" },
  });
  await autofill("Autofill is still processing.");
});

test("a copy goes its own way", async ({ page, backend, member }) => {
  const rpId = await backend.newRp(member);
  const messages = async (id: string) => {
    const bundle = await backend.edge(member, "zeduzururizi-core", "get_rp_bundle", { id });
    return (bundle.messages as unknown[]).map((row) => recordOf(row).content);
  };
  const before = await messages(rpId);
  await openTool(page, rpId, "management");
  await page.locator('[data-action="clone-full"]').click();
  await expect(page.getByRole("dialog")).toContainText("Clone this RP?");
  await page.getByRole("button", { name: "Create copy" }).click();
  await said(page, "Saved copy opened.");
  await page.getByRole("button", { name: "Return to RP" }).click();
  await send(page, "I take the other road.");
  await expect(page.locator(".user-bubble").last()).toContainText("I take the other road.");
  await expect(page.locator(".ai-bubble").last().getByRole("button", { name: "Regenerate" })).toBeEnabled();
  expect(await messages(rpId)).toEqual(before);
  const copies = await backend.sql<{ id: string }>("select id from rps where user_id = $1 and id <> $2", [
    member.id,
    rpId,
  ]);
  expect(copies).toHaveLength(1);
  expect(await messages(copies[0]?.id ?? "")).toContain("I take the other road.");
});
