import type { Page } from "@playwright/test";
import { expect, type Fixtures, openPage, test } from "./fixtures";

const CHAT = "functions/zeduzururizi-chat";
const CORE = "functions/zeduzururizi-core";

const bubbles = (page: Page) => page.locator(".transcript .bubble");
const mine = (page: Page) => page.locator(".transcript .user-bubble .prose");
const composer = (page: Page) => page.getByRole("textbox", { name: "Your character’s action or dialogue" });
const button = (page: Page, name: string) => page.getByRole("button", { name, exact: true });
const toast = (page: Page) => page.locator("#toast");

async function openStory(page: Page, { backend, member }: Fixtures): Promise<string> {
  const rp = await backend.newRp(member);
  await openPage(page, `/rp-chat-v2/index.html?rp=${rp}`);
  await expect(composer(page)).toBeVisible();
  return rp;
}

async function say(page: Page, text: string): Promise<void> {
  await composer(page).fill(text);
  await composer(page).press("Enter");
}

/** The member's messages as the account holds them. */
const stored = async ({ backend }: Fixtures, rp: string): Promise<string[]> =>
  (
    await backend.sql<{ content: string }>(
      "select content from rp_messages where rp_id = $1 and role = 'user' order by position",
      [rp],
    )
  ).map(({ content }) => content);

test("a member plays a story, compares and edits replies, and deletes messages", async ({ page, backend, member }) => {
  const fixtures = { backend, member };
  const rp = await openStory(page, fixtures);
  const opening = await bubbles(page).count();

  await composer(page).fill("“Good evening.” I close the door behind me.");
  await button(page, "Send message").click();
  await expect(composer(page)).toBeFocused();
  await expect(mine(page).last()).toHaveText("“Good evening.” I close the door behind me.");
  await expect(bubbles(page)).toHaveCount(opening + 2);
  await expect(button(page, "Regenerate")).toBeEnabled();
  await expect(composer(page)).toHaveValue("");

  const first = await bubbles(page).last().locator(".prose").textContent();
  await button(page, "Regenerate").click();
  await expect(page.getByLabel("Saved response position")).toHaveText("2 / 2");
  await button(page, "Previous saved response").click();
  await expect(bubbles(page).last().locator(".prose")).toHaveText(first ?? "");
  await button(page, "Continue").click();
  await expect(bubbles(page)).toHaveCount(opening + 3);
  // The reply is counted as soon as it begins, but has a menu only when it is complete.
  await expect(button(page, "Continue")).toBeEnabled();

  await bubbles(page).last().click({ button: "right" });
  await page.getByRole("button", { name: "Edit latest message" }).click();
  await page.getByRole("textbox", { name: "Message" }).fill("The lamp goes out.");
  await page.getByRole("button", { name: "Save edit" }).click();
  await expect(toast(page)).toHaveText("Reply changed. It becomes part of the story when you continue.");
  await expect(bubbles(page).last().locator(".prose")).toHaveText("The lamp goes out.");

  const deleteFromFirst = async (question: string) => {
    await mine(page).first().click({ button: "right" });
    await page.getByRole("button", { name: "Delete From Here" }).click();
    await expect(page.getByRole("dialog")).toContainText(question);
    await page.getByRole("button", { name: "Delete from here" }).last().click();
  };
  const elsewhere = { rp_id: rp, content: "Said on my phone.", client_request_id: crypto.randomUUID() };
  await backend.edge(member, "zeduzururizi-chat", "generate", elsewhere);
  await deleteFromFirst(
    "Delete this message and everything after it (3 messages in total)? This includes 3 saved replies, counting every version.",
  );
  await expect(toast(page)).toHaveText(/^The story has continued since you last saw it/);
  await expect(mine(page).last()).toHaveText("Said on my phone.");
  await deleteFromFirst("Delete this message and everything after it (5 messages in total)?");
  await expect(toast(page)).toHaveText("Deleted, along with what the story noted from there on.");
  await expect(bubbles(page)).toHaveCount(opening);
  expect(await stored(fixtures, rp)).toEqual([]);
});

test("a reply shows before the story has been read again, and screen readers announce it once", async ({
  page,
  backend,
  member,
}) => {
  const rp = await openStory(page, { backend, member });
  const opening = await bubbles(page).count();
  const received = await page.evaluateHandle(() => {
    const said: string[] = [];
    const log = document.querySelector(".transcript");
    const listening = new MutationObserver((changes) => {
      for (const { addedNodes, target } of changes) {
        const isQuiet = (target instanceof Element ? target : target.parentElement)?.closest('[aria-live="off"]');
        if (!isQuiet) said.push(...[...addedNodes].map(({ textContent }) => textContent ?? ""));
      }
    });
    if (log) listening.observe(log, { childList: true, subtree: true });
    return said;
  });
  await backend.edge(member, "zeduzururizi-write", "update_rp", { id: rp, patch: { title: "Read at last" } });
  const reading = await backend.hold({ call: `${CORE}/get_rp_bundle`, member: member.email });
  await say(page, "Is anybody there?");
  await expect(button(page, "Regenerate")).toBeEnabled();
  await expect(bubbles(page)).toHaveCount(opening + 2);
  const told = (await bubbles(page).last().locator(".prose p").first().textContent()) ?? "";
  await reading.release();
  await expect(page).toHaveTitle(/Read at last/);
  const said = await received.jsonValue();
  expect(said.filter((text) => text.includes(told))).toHaveLength(1);
  expect(said.filter((text) => text.includes("Is anybody there?"))).toHaveLength(1);
  expect(await stored({ backend, member }, rp)).toEqual(["Is anybody there?"]);
});

test("text typed while a reply is written stays, and the reply still arrives", async ({ page, backend, member }) => {
  const fixtures = { backend, member };
  const rp = await openStory(page, fixtures);
  const held = await backend.hold({ call: CHAT, member: member.email });
  await say(page, "I wait.");
  await held.arrived();
  await expect(page.getByTestId("typing")).toBeVisible();
  await bubbles(page).first().click({ button: "right" });
  await page.getByRole("button", { name: "Delete From Here" }).click();
  await expect(page.getByRole("dialog")).toContainText(
    "A reply is still being written. Wait for it to finish, then try again.",
  );
  await page.keyboard.press("Escape");
  await composer(page).pressSequentially("And then I speak.");
  await composer(page).press("Enter");
  await held.release();
  await expect(page.getByTestId("typing")).toHaveCount(0);
  await expect(composer(page)).toHaveValue("And then I speak.");
  await expect(composer(page)).toBeFocused();

  await page.reload();
  await expect(composer(page)).toHaveValue("And then I speak.");
  await composer(page).press("Enter");
  await expect(composer(page)).toHaveValue("");
  await expect(button(page, "Continue")).toBeEnabled();
  expect(await stored(fixtures, rp)).toEqual(["I wait.", "And then I speak."]);
});

test("a reply whose answer got lost is found again, and no message is doubled", async ({ page, backend, member }) => {
  const fixtures = { backend, member };
  const rp = await openStory(page, fixtures);
  // `lasting`, since browsers repeat a request by themselves when the connection breaks.
  const lost = await backend.fault({ call: CHAT, member: member.email, drop: "after", lasting: true });
  const offline = await backend.fault({ call: CORE, member: member.email, drop: "before", lasting: true });
  await say(page, "I light the lamp.");
  await expect(page.getByRole("alert")).toContainText("Retry");
  await expect(composer(page)).toHaveValue("I light the lamp.");
  await lost.clear();
  await offline.clear();
  await button(page, "Retry").click();
  await expect(page.getByRole("alert")).toHaveCount(0);
  await expect(composer(page)).toHaveValue("");
  await expect(mine(page)).toHaveText(["I light the lamp."]);
  expect(await stored(fixtures, rp)).toEqual(["I light the lamp."]);
});

test("one story can be played in two tabs", async ({ page, context, backend, member }) => {
  const fixtures = { backend, member };
  const rp = await openStory(page, fixtures);
  const other = await context.newPage();
  await openPage(other, `/rp-chat-v2/index.html?rp=${rp}`);
  await say(other, "From the second tab.");
  await expect(button(other, "Continue")).toBeEnabled();
  await expect(mine(other)).toHaveCount(1);
  await say(page, "From the first.");
  await expect(mine(page)).toHaveText(["From the second tab.", "From the first."]);
  await expect(button(page, "Continue")).toBeInViewport();
  expect(await stored(fixtures, rp)).toEqual(["From the second tab.", "From the first."]);
});

test("other screens lead back to the story, and a story that can't be opened says why", async ({
  page,
  backend,
  member,
}) => {
  await openStory(page, { backend, member });
  await composer(page).fill("Half a thought");
  await button(page, "Open RP Control Centre").click();
  await expect(page.getByRole("heading", { name: "RP Control Centre" })).toBeFocused();
  await page.goBack();
  await expect(composer(page)).toHaveValue("Half a thought");

  await page.goto("/rp-chat-v2/index.html");
  await expect(page.getByRole("alert")).toHaveText("Could not open this saved RP: Open a saved RP from My RPs.");
  await page.getByRole("link", { name: "Return to My RPs" }).click();
  await expect(page).toHaveURL(/\/rps\.html/);
});

test("closing a page during a reply loses neither the message nor a half-typed sentence", async ({
  page,
  context,
  backend,
  member,
}) => {
  const fixtures = { backend, member };
  const rp = await openStory(page, fixtures);
  const held = await backend.hold({ call: CHAT, member: member.email });
  await say(page, "I close my eyes.");
  await held.arrived();
  await composer(page).pressSequentially("And open them.");
  await page.reload();
  await expect(mine(page)).toHaveText(["I close my eyes."]);
  await expect(composer(page)).toHaveValue("And open them.");
  const inNewTab = async () => {
    const tab = await context.newPage();
    await openPage(tab, `/rp-chat-v2/index.html?rp=${rp}`);
    await expect(mine(tab)).toHaveText(["I close my eyes."]);
    return tab;
  };
  const beside = await inNewTab();
  await expect(composer(beside)).toHaveValue("");
  await page.close();
  // As after an empty battery, when the browser hadn't written its storage to the disk yet.
  await beside.evaluate(() => {
    for (const key of Object.keys(localStorage))
      if (/^rerozora\.(unsent|lasting)/.test(key)) localStorage.removeItem(key);
  });
  await expect(composer(await inNewTab())).toHaveValue("And open them.");
  await held.release();
  expect(await stored(fixtures, rp)).toEqual(["I close my eyes."]);
});

test("a reply that was being written during a reload appears by itself", async ({ page, backend, member }) => {
  await openStory(page, { backend, member });
  const reply = await backend.hold({ call: CHAT, member: member.email, holdBefore: "reply" });
  await say(page, "I wait.");
  await reply.arrived();
  await page.reload();
  await expect(page.getByText("A reply may still finish saving.")).toBeVisible();
  await reply.release();
  await expect(page.locator(".transcript .ai-bubble").last()).not.toContainText("Generate a fresh reply");
  await expect(page.getByText("A reply may still finish saving.")).toHaveCount(0);
  await expect(mine(page)).toHaveText(["I wait."]);
});

test("a failed message that is reworded is sent only in its new words", async ({ page, backend, member }) => {
  const fixtures = { backend, member };
  const rp = await openStory(page, fixtures);
  await backend.fault({ call: CHAT, member: member.email, refuse: { status: 400, error: "Not now." } });
  await say(page, "I nock.");
  await expect(button(page, "Retry")).toBeVisible();
  await composer(page).fill("I knock.");
  await expect(button(page, "Retry")).toHaveCount(0);
  await composer(page).press("Enter");
  await expect(button(page, "Continue")).toBeEnabled();
  await expect(page.getByRole("alert")).toHaveCount(0);
  expect(await stored(fixtures, rp)).toEqual(["I knock."]);
});
