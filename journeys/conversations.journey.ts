/*
 * These tests follow private and group conversations from both ends: the page of the member under
 * test, and either a second browser for the other member or direct calls and SQL in their name.
 * `say` writes as a person would, and `messages` reads the visible texts in order, so most checks
 * compare whole lists and catch a lost, doubled or misplaced message at once. To reach awkward
 * moments, the tests drop or hold answers, go offline and date messages in the past. Undelivered
 * messages and drafts belong to a member on a device, which is why tabs, sign-ins and closed pages
 * play a part.
 */
import type { Browser, Page } from "@playwright/test";
import type { TestMember } from "../local-backend/testing";
import { expect, loseNextAnswer, openPage, signInOn, test, toastIn, waitUntilDrawn } from "./fixtures";

const composer = (page: Page) => page.getByRole("textbox", { name: "Message" });
/**
 * This takes the texts without the delivery state, which is part of the surrounding
 * `.talk-message`.
 */
const messages = (page: Page) => page.locator(".talk-log .prose");
/**
 * Without `exact`, a name matches on a part of it: "Message" would also find "Message requests",
 * and "Delete" would find "Delete message".
 */
const button = (page: Page, name: string) => page.getByRole("button", { name, exact: true });

/**
 * A context of its own keeps this member's session apart from that of the test's `page`. The tests
 * that call it close the context themselves.
 */
async function pageOf(browser: Browser, member: TestMember): Promise<Page> {
  const context = await browser.newContext();
  await signInOn(context, member);
  return context.newPage();
}

/**
 * Returns once Enter is pressed and doesn't wait for delivery, so it also works offline or while
 * an answer is held.
 */
async function say(page: Page, text: string): Promise<void> {
  await composer(page).fill(text);
  await composer(page).press("Enter");
}

test("messages between two members arrive once and in order, even if answers are lost", async ({
  page,
  backend,
  member,
  browser,
}) => {
  // Triples the time limit, since a single wait below may already take forty seconds.
  test.slow();
  const ben = await backend.newMember({ name: "Ben Vale" });
  await openPage(page, "/social.html?view=new-message");
  await page.getByLabel("Search people").fill(`@${ben.handle}`);
  await button(page, "Message").click();
  await expect(page.getByText("You can message each other once they accept.")).toBeVisible();
  await button(page, "Send request").click();
  await expect(page.getByText(`Waiting for @${ben.handle} to accept your message request.`)).toBeVisible();
  await expect(composer(page)).toBeHidden();

  const bensPage = await pageOf(browser, ben);
  await openPage(bensPage, "/social.html?view=messages");
  await bensPage.getByRole("button", { name: "Message requests" }).click();
  await button(bensPage, "Accept").click();
  // "Two" is sent twice on purpose. Protection against doubled messages must not swallow a text
  // that the member really wrote twice.
  for (const text of ["One", "Two", "Two"]) await say(bensPage, text);
  await expect(messages(bensPage)).toHaveText(["One", "Two", "Two"]);
  // The page may only notice at its own check, every fifteen seconds.
  await expect(messages(page)).toHaveText(["One", "Two", "Two"], { timeout: 40_000 });

  // The message arrives, but its answer is late and then lost. Before that, the conversation is closed and opened
  // again.
  let lose = () => {};
  // The promise hands its `done` to `lose`, so the test decides when the waiting route may go on.
  const late = new Promise<void>((done) => {
    lose = done;
  });
  let isLost = false;
  await page.route("**/rest/v1/zeduzururizi_social_messages*", async (route) => {
    // This affects the first POST alone. The flag is set before anything is awaited, so a repeat
    // that comes while the answer is held passes through.
    if (isLost || route.request().method() !== "POST") return route.continue();
    isLost = true;
    // The server receives and stores the message here. The abort further down then looks to the
    // page like a broken connection, so it can't know that the message got through.
    await route.fetch();
    await late;
    await route.abort();
  });
  await say(page, "Three");
  await expect(messages(bensPage)).toHaveText(["One", "Two", "Two", "Three"]);
  await button(page, "Close conversation").click();
  await page.getByRole("button", { name: "Ben Vale" }).click();
  // The reopened page knows "Three" both as a stored message and as one still without an answer,
  // and must show it once.
  await expect(messages(page)).toHaveText(["One", "Two", "Two", "Three"]);
  // The send now fails for good. If the page sent "Three" again as a new message, the lists below
  // would have it twice.
  lose();

  // A message fails without a connection, the next one is half-typed, and then the tab is closed.
  await page.context().setOffline(true);
  await say(page, "Four");
  await expect(page.getByText("Not delivered")).toBeVisible();
  await composer(page).fill("Fi");
  await page.context().setOffline(false);
  await say(bensPage, "Between");
  // "Four" was written before "Between" but hasn't been delivered, so it stays at the end.
  await expect(messages(page)).toHaveText(["One", "Two", "Two", "Three", "Between", "Four"]);
  // The new page belongs to the same context, so it has what the closed one left in storage: the
  // failed message and the draft "Fi".
  const again = await page.context().newPage();
  await page.close();
  await openPage(again, "/social.html?view=messages");
  const row = again.getByRole("button", { name: "Ben Vale" });
  await expect(row).toContainText("Not delivered: Four");
  await row.click();
  await expect(composer(again)).toHaveValue("Fi");
  await expect(messages(again)).toHaveText(["One", "Two", "Two", "Three", "Between", "Four"]);
  await button(again, "Retry").click();
  await expect(again.getByText("Not delivered")).toBeHidden();
  // The caret goes behind "Fi", and `press` also focuses the field, so the keys that follow
  // complete it to "Five".
  await composer(again).press("End");
  await again.keyboard.type("ve");
  await again.keyboard.press("Enter");

  const all = ["One", "Two", "Two", "Three", "Between", "Four", "Five"];
  for (const each of [again, bensPage]) await expect(messages(each)).toHaveText(all);
  // Ben's page is open and may already have read it, so either state is right.
  await expect(again.locator(".talk-message", { hasText: "Five" })).toContainText(/Sent|Read/);
  const stored = await backend.sql<{ body: string }>(
    "select body from zeduzururizi_social_messages where sender_user_id in ($1, $2) order by created_at",
    [member.id, ben.id],
  );
  // The table has to hold exactly these seven rows, so neither the lost answer nor the retry has
  // left a second copy. "Four" comes after "Between" because it was stored at the retry.
  expect(stored.map(({ body }) => body)).toEqual(all);

  await button(again, "Close conversation").click();
  await expect(row).toContainText("You: Five");
  await bensPage.context().close();
});

test("a message sent while the conversation is opening appears at once", async ({ page, backend, member }) => {
  const ben = await backend.newMember({ name: "Ben Vale" });
  const id = await backend.rpc<string>(member, "sc_social_create_direct", { p_other: ben.id });
  await backend.rpc(ben, "sc_social_accept_invite", { p_thread: id });
  const hello = "insert into zeduzururizi_social_messages (thread_id, sender_user_id, body) values ($1, $2, 'Hello')";
  let isSaid = false;
  await page.route("**/rest/v1/zeduzururizi_social_messages*", async (route) => {
    // The answer is fetched first and "Hello" is added after it. The page thus receives a list
    // that is already out of date, and has to find the message in another way.
    const response = await route.fetch();
    if (!isSaid) await backend.sql(hello, [id, ben.id]);
    isSaid = true;
    await route.fulfill({ response });
  });
  await openPage(page, `/social.html?view=thread&id=${id}`);
  // That is less than the fifteen seconds after which the page checks by itself.
  await expect(messages(page)).toHaveText("Hello", { timeout: 12_000 });
});

test("on a shared device, an undelivered message waits only for the member who wrote it, in any tab", async ({
  page,
  context,
  backend,
  member,
}) => {
  const ben = await backend.newMember({ name: "Ben Vale" });
  const id = await backend.rpc<string>(member, "sc_social_create_direct", { p_other: ben.id });
  await backend.rpc(ben, "sc_social_accept_invite", { p_thread: id });
  const address = `/social.html?view=thread&id=${id}`;
  // A second tab of the same browser shares session and storage with `page`. The account is
  // switched here, while `page` stays where it is and must follow without a reload.
  const other = await context.newPage();
  await openPage(other, "/home.html");
  const signIn = ({ email, password }: TestMember) =>
    other.evaluate(([name, secret]) => window.RerozoraBackend?.signIn(name, secret), [email, password] as const);
  await openPage(page, address);
  await expect(composer(page)).toBeVisible();
  // The switch belongs to the context and cuts off both tabs.
  await context.setOffline(true);
  await say(page, "Are you coming?");
  await expect(page.getByText("Not delivered")).toBeVisible();
  await composer(page).fill("We could");
  await context.setOffline(false);

  await other.evaluate(() => window.RerozoraBackend?.signOut({ scope: "local" }));
  // `page` is never touched between here and the draft's return, so it has to notice both the
  // sign-out and the new sign-in by itself.
  await expect(composer(page)).toBeHidden();
  await signIn(member);
  await expect(composer(page)).toHaveValue("We could");

  // Ben signs in directly over the other member, with no sign-out in between.
  await signIn(ben);
  await expect(composer(page)).toBeHidden();
  await openPage(other, address);
  // The empty field shows that the conversation is open for Ben. Without that, the hidden text in
  // the next check could simply mean that nothing has loaded.
  await expect(composer(other)).toHaveValue("");
  await expect(other.getByText("Are you coming?")).toBeHidden();
  await signIn(member);
  await openPage(other, address);
  await expect(messages(other)).toHaveText(["Are you coming?"]);
  await expect(composer(other)).toHaveValue("We could");
  // The retry comes from a tab that didn't write the message, so what is stored must be enough to
  // send it.
  await button(other, "Retry").click();
  await expect(other.locator(".talk-message")).toContainText("Sent");
});

test("a group is made, joined, handed over and left", async ({ page, backend, member, browser }) => {
  test.slow();
  const ben = await backend.newMember({ name: "Ben Vale" });
  await openPage(page, "/social.html?view=messages");
  await button(page, "Create a group").click();
  await expect(button(page, "Next")).toBeDisabled();
  await page.getByLabel("Search people").fill(ben.handle);
  await page.getByRole("checkbox", { name: "Select Ben Vale" }).check();
  // The button's name carries the number of selected people, so this click also checks the count.
  await button(page, "Next · 1 selected").click();
  await button(page, "Review").click();
  await expect(toastIn(page)).toHaveText("Enter a group name.");
  await page.getByLabel("Group name").fill("Night readers");
  await button(page, "Review").click();
  await page.locator(".group-foot").getByRole("button", { name: "Back" }).click();
  await expect(page.getByLabel("Group name")).toHaveValue("Night readers");
  await button(page, "Review").click();
  // The group is created, but the answer gets lost, and the member tries again.
  await loseNextAnswer(page, "**/rpc/sc_social_create_group");
  await button(page, "Create group").click();
  // The member is told that it failed although the group exists. The second click must find that
  // group and not make another.
  await expect(toastIn(page)).toHaveText("REROZORA couldn’t reach the server. Please try again.");
  await button(page, "Create group").click();
  await expect(toastIn(page)).toHaveText("Group created. Invitations sent.");
  await say(page, "Said before he came");
  await expect(page.locator(".talk-message")).toContainText("Sent");

  const bensPage = await pageOf(browser, ben);
  await openPage(bensPage, "/social.html?view=requests");
  // One invitation means one group: a second group from the retry would show a second "Accept"
  // here.
  await expect(button(bensPage, "Accept")).toHaveCount(1);
  await button(bensPage, "Accept").click();
  await say(bensPage, "Good evening");
  // Ben sees messages from when he joined, so the earlier one is missing for him, while the
  // owner's page has both.
  await expect(messages(bensPage)).toHaveText(["Good evening"]);
  await expect(messages(page)).toHaveText(["Said before he came", "Good evening"]);

  await button(page, "Group information").click();
  // An owner can't leave while others remain. The button appears after the transfer, when this
  // member is an ordinary one.
  await expect(button(page, "Leave group")).toHaveCount(0);
  await expect(page.getByText("make another member the owner first")).toBeVisible();
  await button(page, "Options for Ben Vale").click();
  await button(page, "Transfer ownership").click();
  await button(page, "Transfer").click();
  await expect(page.getByText("You are a member")).toBeVisible();
  await button(page, "Leave group").click();
  // The page and its dialog both have a button of this name, so the second click has to be limited
  // to the dialog.
  await page.getByRole("dialog").getByRole("button", { name: "Leave group" }).click();
  await expect(toastIn(page)).toHaveText("You left Night readers.");
  await expect(page.getByText("Your inbox is empty")).toBeVisible();
  // A select without columns still returns a row for each match, so the empty list shows that the
  // membership is gone.
  expect(await backend.sql("select from zeduzururizi_social_members where user_id = $1", [member.id])).toEqual([]);
  await bensPage.context().close();
});

test("a member who is removed from a group while reading it is told so", async ({ page, backend, member }) => {
  const ben = await backend.newMember({ name: "Ben Vale" });
  const invited = { p_title: "Night readers", p_invitees: [member.id] };
  const group = await backend.rpc<string>(ben, "sc_social_create_group", invited);
  await backend.rpc(member, "sc_social_accept_invite", { p_thread: group });
  await openPage(page, `/social.html?view=thread&id=${group}`);
  await say(page, "Good evening");
  await expect(page.locator(".talk-message")).toContainText("Sent");
  await composer(page).fill("Half a sentence");
  // Ben's removal goes directly to the backend, so the open page learns of it only by checking.
  await backend.rpc(ben, "sc_social_remove_group_member", { p_thread: group, p_user: member.id });
  // The conversation checks again as soon as the connection is back.
  await page.evaluate(() => window.dispatchEvent(new Event("online")));
  await expect(page.getByRole("heading", { name: "Not available" })).toBeVisible();
  await expect(composer(page)).toBeHidden();
  // The member still finds what they were writing.
  await openPage(page, "/social.html?view=messages");
  // The conversation can't be opened any more, but its unsent text keeps an entry in the inbox
  // until the member discards it.
  await page.getByRole("button", { name: "No longer available" }).click();
  await expect(page.getByText("Half a sentence")).toBeVisible();
  await button(page, "Discard").click();
  await page.getByRole("dialog").getByRole("button", { name: "Discard" }).click();
  await expect(page.getByText("Your inbox is empty")).toBeVisible();
});

test("new messages don't move a member who is reading earlier ones", async ({ page, backend, member }) => {
  const ben = await backend.newMember({ name: "Ben Vale" });
  const id = await backend.rpc<string>(member, "sc_social_create_direct", { p_other: ben.id });
  await backend.rpc(ben, "sc_social_accept_invite", { p_thread: id });
  const addMessages = (body: string, lines: number, by = ben, since = "0 days") =>
    backend.sql(
      `insert into zeduzururizi_social_messages (thread_id, sender_user_id, body, created_at)
       select $1, set_config('call.member', $2, true)::uuid, $3 || n, now() - $5::interval - (n - 1) * interval '2 minutes'
       from generate_series(1, $4::int) n`,
      [id, by.id, body, lines, since],
    );
  // This message is a day old and the member's own, so it is the first in the list and can be
  // deleted. With the 59 others that makes 60.
  await addMessages("Mine ", 1, member, "1 day");
  await addMessages("Line ", 59);
  await openPage(page, `/social.html?view=thread&id=${id}`);
  await button(page, "Load earlier messages").click();
  await expect(messages(page)).toHaveCount(60);
  await messages(page).first().click();
  await button(page, "Delete message").click();
  await button(page, "Delete").click();
  // Deleting replaces the text but keeps the place, so the count stays at 60.
  await expect(messages(page).first()).toHaveText("Message deleted");
  await addMessages("New ", 1);
  const asked: string[] = [];
  page.on("request", (request) => asked.push(request.url()));
  // The event would normally set off a check. The extra `fetch` gives such a request time to
  // appear in `asked` before the list is examined.
  await page.evaluate(async () => {
    window.dispatchEvent(new Event("online"));
    await fetch("/auth/v1/settings");
  });
  // "New 1" is already stored, but the page must not ask for messages while the member reads at
  // the top, as a new list would move them.
  expect(asked.filter((address) => address.includes("social_messages"))).toEqual([]);
  await expect(messages(page)).toHaveCount(60);
  // Reaching the end is what lets the page fetch again.
  await messages(page).last().scrollIntoViewIfNeeded();
  await expect(messages(page).last()).toHaveText("New 1");
  // Attached is enough, because the button is at the top while the view is at the end.
  await expect(button(page, "Load earlier messages")).toBeAttached();

  // An answer that arrives while the member reads earlier messages doesn't take them back to the end.
  const held = await backend.hold({ call: "tables/zeduzururizi_social_messages", member: member.email });
  await say(page, "Where was that?");
  // The message has reached the backend but its answer is held, so there is time to scroll up
  // before it comes.
  await held.arrived();
  // Not the topmost message: it leaves the list when a new one comes.
  const earlier = messages(page).getByText("Line 40", { exact: true });
  await earlier.scrollIntoViewIfNeeded();
  await held.release();
  await expect(page.locator(".talk-message").last()).toContainText("Sent");
  // A jump to the end would show only once the new state is drawn. Checking the viewport earlier
  // could miss it.
  await waitUntilDrawn(page);
  await expect(earlier).toBeInViewport();
});

test("a member who comes back after a day goes on where they stopped reading", async ({ page, backend, member }) => {
  const [ben, cleo] = [await backend.newMember({ name: "Ben Vale" }), await backend.newMember({ name: "Cleo Marsh" })];
  const invited = { p_title: "Night readers", p_invitees: [member.id, cleo.id] };
  const id = await backend.rpc<string>(ben, "sc_social_create_group", invited);
  for (const each of [member, cleo]) await backend.rpc(each, "sc_social_accept_invite", { p_thread: id });
  // Messages from before a member joined aren't shown to them. The join has to lie further back
  // than the day-old messages below.
  await backend.sql(
    "update zeduzururizi_social_members set joined_at = now() - interval '9 days' where thread_id = $1",
    [id],
  );
  const addMessages = (by: TestMember, from: number, to: number) =>
    backend.sql(
      `insert into zeduzururizi_social_messages (thread_id, sender_user_id, body, created_at)
       select $1, set_config('call.member', $2, true)::uuid, 'Line ' || n, now() - interval '1 day' + n * interval '1 minute'
       from generate_series($3::int, $4::int) n`,
      [id, by.id, from, to],
    );
  await addMessages(ben, 1, 20);
  await addMessages(cleo, 21, 40);
  await openPage(page, `/social.html?view=thread&id=${id}`);
  await expect(messages(page)).toHaveCount(40);
  // Thirty messages, 41 to 70, come in while the page can't see them.
  await page.context().setOffline(true);
  await addMessages(ben, 41, 55);
  await addMessages(cleo, 56, 70);
  await page.context().setOffline(false);
  await expect(messages(page).last()).toHaveText("Line 70");
  // The view stops at the first unread line, not at the newest one, which is loaded but still
  // below.
  await expect(messages(page).filter({ hasText: "Line 41" })).toBeInViewport();
  await expect(messages(page).last()).not.toBeInViewport();
  await button(page, "Load earlier messages").click();
  // Counting from 1 to 70 without a gap or a repeat shows that the earlier part joins up with what
  // came after the break.
  await expect(messages(page)).toHaveText(Array.from({ length: 70 }, (_, at) => `Line ${at + 1}`));

  await page.goto("/social.html?view=feed");
  // With everything read, the tab has its bare label. An unread count would be part of this text,
  // as in the last check.
  await expect(page.getByRole("tab", { name: "Messages" })).toHaveText("Messages");
  // This message is dated a day after the first one, so it is newer than the member's last visit.
  await addMessages(ben, 1441, 1441);
  await page.getByRole("tab", { name: "Discover" }).click();
  // The label and the count of one unread message are read as a single text, hence "Messages1".
  await expect(page.getByRole("tab", { name: "Messages" })).toHaveText("Messages1");
});
