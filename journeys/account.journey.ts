/*
 * Plays a member's dealings with support, notifications, safety, reports and their profile in the
 * browser, while the tests change the backend behind the page. `backend.sql` reads what was stored
 * or acts for someone else, such as the staff or another device. `backend.fault` is set before the
 * action whose answer it spoils. The tests then repeat that action without clearing anything, so
 * they count on a fault being used up by one call. What a member has typed must survive such
 * failures.
 */
import type { Page } from "@playwright/test";
import { choose, expect, type Fixtures, loseNextAnswer, openPage, signInOn, test } from "./fixtures";

/**
 * Faults name a call by function and action, as in `/create`. The address of the request ends with
 * the function, which is why `loseNextAnswer` gets a pattern without an action.
 */
const SUPPORT = "functions/zeduzururizi-support";

const statusOf = (page: Page) => page.locator(".support-panel [role=status]");

/**
 * Leaves the category as it is. A test that needs a certain one chooses it afterwards.
 */
async function writeTicket(page: Page): Promise<void> {
  await page.getByLabel("Subject").fill("A chapter is missing");
  await page.getByLabel("How can we help?").fill("It was here yesterday.");
}

test("a member writes to support, is answered, replies, and finds the ticket closed", async ({
  page,
  member,
  backend,
}) => {
  // An unknown view leads to the first screen.
  await openPage(page, "/support.html?view=guides");
  await page.getByRole("link", { name: "Contact Us" }).click();
  await writeTicket(page);
  await page.getByRole("combobox", { name: "Category" }).click();
  await page.getByRole("option", { name: "Technical issue" }).click();
  await page.getByRole("button", { name: "Send ticket" }).click();

  // The address gets the ticket's id after it has been created. The database is read after this,
  // and the id is taken from the address below.
  await page.waitForURL(/view=ticket&id=/);
  const cases = await backend.sql("select subject, category from support_cases where user_id = $1", [member.id]);
  expect(cases).toEqual([{ subject: "A chapter is missing", category: "Technical issue" }]);
  await expect(page.getByRole("heading", { name: "A chapter is missing" })).toBeVisible();
  const id = new URL(page.url()).searchParams.get("id");
  const answer = "insert into support_messages (case_id, author_role, body) values ($1, 'staff', $2)";
  // Written straight to the database, so the open page doesn't show it before the reload. The tags
  // are there to test how the text is displayed.
  await backend.sql(answer, [id, "Found: <b>https://example.com/chapter</b>"]);
  // Typed before the reload on purpose: the reload must fetch the staff's answer and also bring
  // back the unsent words.
  await page.getByLabel("Reply").fill("Thank you!");
  await page.reload();
  const messages = page.getByRole("listitem");
  await expect(messages).toContainText(["It was here yesterday.", "REROZORA Support"]);
  // The link must end before the closing tag. Taking everything up to the next space would add
  // `</b>` to the address.
  await expect(messages.getByRole("link")).toHaveAttribute("href", "https://example.com/chapter");

  // The reply is stored, but its answer gets lost. The reply must appear once, and its field must be empty.
  await expect(page.getByLabel("Reply")).toHaveValue("Thank you!");
  await loseNextAnswer(page, "**/zeduzururizi-support");
  await page.getByRole("button", { name: "Send reply" }).click();
  // The ticket's text, the staff's answer and the reply make three. A reply stored or shown twice
  // would make four.
  await expect(messages).toHaveCount(3);
  await expect(messages.last()).toContainText("Thank you!");
  await expect(page.getByLabel("Reply")).toHaveValue("");

  await page.getByLabel("Reply").fill("One thing more");
  // The ticket closes while a second reply is still a draft. A closed ticket has no reply field,
  // so the draft must turn up under "Not sent" instead of vanishing.
  await backend.sql("update support_cases set status = 'closed' where user_id = $1", [member.id]);
  await page.getByRole("link", { name: "My Tickets" }).click();
  await page.getByRole("link", { name: /A chapter is missing · closed$/ }).click();
  await expect(messages).toHaveCount(3);
  await expect(page.getByLabel("Reply")).toHaveCount(0);
  await expect(page.getByLabel("Not sent")).toHaveValue("One thing more");
  await page.goBack();
  await expect(page.getByRole("heading", { name: "My Tickets" })).toBeVisible();
});

test("an unconfirmed ticket keeps its text while the member looks at their other tickets", async ({
  page,
  member,
  backend,
}) => {
  // Expected when an answer is unreadable or incomplete, but not when the service clearly refuses.
  const unconfirmed = "The server did not confirm your ticket. Keep your message and check My Tickets before retrying.";
  await openPage(page, "/support.html?view=contact");
  await writeTicket(page);
  const send = page.getByRole("button", { name: "Send ticket" });
  await backend.fault({ call: `${SUPPORT}/create`, member: member.email, garble: true });
  await send.click();
  await expect(statusOf(page)).toHaveText(unconfirmed);
  await backend.fault({
    call: `${SUPPORT}/create`,
    member: member.email,
    refuse: { status: 429, error: "Later, please." },
  });
  await send.click();
  // A refusal with status 429 is a definite answer, so the warning about an unconfirmed ticket
  // must give way to another text.
  await expect(statusOf(page)).not.toHaveText(unconfirmed);

  await page.getByRole("link", { name: "My Tickets" }).click();
  // Neither try has left a ticket behind. Following the links to this list and back must not cost
  // the member their text.
  await expect(page.getByText("You have no support tickets yet.")).toBeVisible();
  await page.getByRole("link", { name: "Contact Us" }).click();
  await expect(page.getByLabel("How can we help?")).toHaveValue("It was here yesterday.");
  // The answer arrives, but without the ticket's reference. That alone must not count as a
  // confirmation.
  await backend.fault({ call: `${SUPPORT}/create`, member: member.email, remove: ["case.reference"] });
  await send.click();
  await expect(statusOf(page)).toHaveText(unconfirmed);

  // A text that is too long is still there, and still too long, after a reload.
  await page.getByLabel("How can we help?").fill("a".repeat(12_300));
  await page.reload();
  await send.click();
  // 12,300 characters are 300 too many, so the limit is 12,000. The message also proves that the
  // reload has restored the text uncut, since a shortened one would have been sent.
  await expect(page.getByText("300 characters too long")).toBeVisible();
});

test("visitors are asked to sign in, and a ticket list that fails can be asked for again", async ({
  page,
  context,
  backend,
}) => {
  await openPage(page, "/support.html?view=tickets");
  await expect(page.getByText("Sign in to submit a ticket or view your private support history.")).toBeVisible();
  await page.getByRole("link", { name: "Sign in" }).click();
  // `from` holds the page together with its query, encoded so that its `?` and `=` stay part of
  // the one value.
  await page.waitForURL(/account-sign-in\.html\?from=support\.html%3Fview%3Dtickets#/);

  // The `member` fixture isn't used, because the first half of the test needs a visitor. The same
  // context is signed in only now.
  const member = await backend.newMember();
  await signInOn(context, member);
  // Must be set before the page opens, since the page asks for the list while it loads.
  await backend.fault({ call: `${SUPPORT}/list_mine`, member: member.email, refuse: { status: 503, error: "Down" } });
  await openPage(page, "/support.html?view=tickets");
  await page.getByRole("button", { name: "Try again" }).click();
  await expect(page.getByText("You have no support tickets yet.")).toBeVisible();
});

test("notifications are read one by one, and only what the service confirms counts", async ({
  page,
  member,
  backend,
}) => {
  // The dates are a day apart, so that the order of the cards is certain.
  await backend.sql(
    `insert into notifications (user_id, title, body, created_at) values
      ($1, 'Approved', 'Your scenario is in the library.', now()), ($1, '', 'Hello.', now() - interval '1 day')`,
    [member.id],
  );
  await openPage(page, "/notifications.html");
  const cards = page.getByRole("article");
  // With a list, `toHaveText` wants exactly these headings in this order: the newest first, and a
  // general title for the notification whose own is empty.
  await expect(cards.getByRole("heading")).toHaveText(["Approved", "Notification"]);
  const mark = cards.first().getByRole("button", { name: "Mark as read" });
  await backend.fault({ call: "functions/zeduzururizi-notifications/mark_read", member: member.email, garble: true });
  await mark.click();
  // The button must still be there after the failed try, or the second click below would find
  // nothing.
  await expect(page.locator(".sor-notification-status")).not.toBeEmpty();
  await mark.click();
  await expect(mark).toHaveCount(0);
  await expect(page.getByRole("link", { name: "Notifications, 1 unread" })).toBeVisible();
  await page.reload();
  const unread = page.getByRole("button", { name: "Mark as read" });
  // One of two is left after a reload, so the service has stored the change and the page hasn't
  // just hidden the button.
  await expect(unread).toHaveCount(1);

  // The member reads the other one on the phone. This page shows that when they come back to it.
  await backend.sql("update notifications set read_at = now() where user_id = $1", [member.id]);
  // The tab is never really hidden in a test, so the event is sent by hand. It makes the page ask
  // for the notifications again.
  await page.evaluate(() => document.dispatchEvent(new Event("visibilitychange")));
  await expect(unread).toHaveCount(0);
  // Without `exact`, the name would also match "Notifications, 1 unread".
  await expect(page.getByRole("link", { name: "Notifications", exact: true })).toBeVisible();
});

/**
 * Sets no status and no appeal. The tests rely on the table's defaults, with which the page shows
 * the strike as active and open to appeal.
 */
async function strike(backend: Fixtures["backend"], memberId: string): Promise<void> {
  await backend.sql(
    "insert into safety_strikes (user_id, strike_number, category) values ($1, 1, 'hate_or_harassment')",
    [memberId],
  );
}

test("a member appeals a strike; an unconfirmed appeal keeps its words until the status is clear", async ({
  page,
  member,
  backend,
}) => {
  await strike(backend, member.id);
  await page.goto("/account-safety.html");
  await expect(page.getByText("1 active strike · 3-strike limit · Account: active")).toBeVisible();
  const reason = page.getByLabel("Why are you appealing this decision?");
  const submit = page.getByRole("button", { name: "Submit appeal" });
  await reason.fill("too short ");
  await submit.click();
  await reason.fill("It was a line from a play.");

  const appeal = "rpc/zeduzururizi_submit_hard_safety_appeal";
  await backend.fault({ call: appeal, member: member.email, garble: true });
  await submit.click();
  await expect(page.getByText("The service did not confirm your appeal. Please reload your status")).toBeVisible();
  // The first click, with "too short ", must not have reached the service: the only call is the
  // garbled one.
  expect(await backend.calls(appeal, member.email)).toHaveLength(1);
  // Fetches the status without leaving the page, whereas `page.reload()` below starts the page
  // anew. The words must survive both.
  await page.getByRole("button", { name: "Reload safety status" }).click();
  await expect(reason).toHaveValue("It was a line from a play.");
  await page.reload();
  await expect(reason).toHaveValue("It was a line from a play.");
  await submit.click();
  await expect(page.getByRole("button", { name: "Appeal submitted" })).toBeDisabled();
  await page.reload();
  await expect(page.getByText("Appeal: submitted")).toBeVisible();
  // Once the service has the appeal, the field is gone, so a second appeal can't be written for
  // this strike.
  await expect(reason).toHaveCount(0);
});

test("a safety status that can't be verified is not guessed", async ({ page, member, backend }) => {
  await strike(backend, member.id);
  // The strike exists, but the answer lacks `ok`. The page must say that it doesn't know, instead
  // of showing a status from the rest of the answer.
  await backend.fault({ call: "rpc/zeduzururizi_my_hard_safety_state", member: member.email, remove: ["ok"] });
  await page.goto("/account-safety.html");
  await expect(page.getByRole("alert")).toContainText("Your safety status could not be verified.");
  await page.getByRole("button", { name: "Reload safety status" }).click();
  await expect(page.getByRole("heading", { name: "Strike 1 · active" })).toBeVisible();
});

test("a report that was sent without a connection can be sent again from the story's preview", async ({
  page,
  member,
  backend,
  context,
}) => {
  await openPage(page, "/library.html");
  await page.getByRole("button", { name: "Preview" }).first().click();
  await page.getByRole("button", { name: "Report scenario" }).click();
  const dialog = page.getByRole("dialog", { name: "Report scenario" });
  await choose(dialog, "Reason", "Copyright or impersonation");
  await dialog.getByLabel("Tell us more (optional)").fill("This is my poem.");
  // The connection is cut only after the dialog is filled in. The dialog stays open with its
  // entries, so the second click sends the same report.
  await context.setOffline(true);
  await dialog.getByRole("button", { name: "Submit report" }).click();
  await expect(dialog.getByRole("status")).toHaveText("Could not confirm your report was received. Please try again.");
  await context.setOffline(false);
  await dialog.getByRole("button", { name: "Submit report" }).click();
  await expect(dialog.getByRole("status")).toHaveText("Report received. Thank you for helping us review this content.");
  await dialog.getByRole("button", { name: "Done" }).click();
  // Closing the dialog must return the focus to the button that opened it, for people who use the
  // keyboard.
  await expect(page.getByRole("button", { name: "Report scenario" })).toBeFocused();
  // Exactly one row: the failed try has left none. The reason is stored as a code, not as the
  // words in the list.
  expect(await backend.sql("select reason, details from content_reports where user_id = $1", [member.id])).toEqual([
    { reason: "copyright_ip", details: "This is my poem." },
  ]);
});

test("a member with a long handle edits only their bio; what another device changed stays", async ({
  page,
  context,
  backend,
}) => {
  // A UUID without its dashes has 32 characters. 25 of them after `long_` make a handle of 30, and
  // being random, it doesn't clash with those of other runs.
  const handle = `long_${crypto.randomUUID().replaceAll("-", "").slice(0, 25)}`;
  const member = await backend.newMember({ handle });
  await signInOn(context, member);
  await openPage(page, "/profile.html?edit=1");
  const dialog = page.getByRole("dialog", { name: "Edit profile" });
  // Must come after the dialog has opened, so that the dialog still holds the profile without a
  // website. Saving all its fields would then erase the new one.
  await backend.edge(member, "zeduzururizi-account-sync", "update_profile", { website: "moss.example" });
  await dialog.getByLabel("Bio").fill("I write about tides.");

  // Closing the dialog by mistake loses nothing.
  await page.keyboard.press("Escape");
  await page.getByRole("button", { name: "Keep editing" }).click();
  const update = "functions/zeduzururizi-account-sync/update_profile";
  // Without `profile` in the answer, the page can't tell what was stored. The dialog must stay
  // open with the bio, so that the next click can save it.
  await backend.fault({ call: update, member: member.email, remove: ["profile"] });
  await dialog.getByRole("button", { name: "Save changes" }).click();
  await expect(dialog.getByRole("alert")).toHaveText("The server did not confirm your profile changes.");
  await dialog.getByRole("button", { name: "Save changes" }).click();
  await expect(dialog).toHaveCount(0);
  await expect(page.locator("#public-bio")).toHaveText("I write about tides.");
  await expect(page.locator("#public-handle")).toHaveText(`@${handle}`);
  await page.getByRole("button", { name: "Website", exact: true }).click();
  await expect(page.getByRole("dialog", { name: "Profile website" })).toContainText("moss.example");
});

test("every page shows the member's name, and no open page shows it to the next member", async ({
  page,
  context,
  backend,
}) => {
  // The second member has another name, so that a leftover of the first one would be noticed.
  const [member, next] = await Promise.all([backend.newMember(), backend.newMember({ name: "Ilse Marsh" })]);
  await backend.edge(member, "zeduzururizi-account-sync", "update_profile", { display_name: "Robin of the Tides" });
  const menu = page.getByRole("dialog", { name: "App options" });
  const openMenu = () => page.getByRole("button", { name: "Open options" }).click();

  // Nobody is signed in yet. Both pages must offer to sign in, though they do it with a button
  // here and a link on the home page.
  await openPage(page, "/profile.html");
  await expect(page.getByRole("button", { name: "Sign in" })).toBeVisible();
  await openPage(page, "/home.html");
  await expect(page.getByRole("link", { name: "Sign in" })).toBeVisible();
  await openMenu();
  await menu.getByRole("link", { name: "Sign in" }).click();
  await page.getByRole("link", { name: "Continue with Email" }).click();
  await page.getByLabel("Email").fill(member.email);
  await page.getByRole("textbox", { name: "Password" }).fill(member.password);
  await page.getByRole("button", { name: "Log In" }).click();
  await expect(page.getByRole("heading", { name: "Welcome, Robin of the Tides." })).toBeVisible();
  await openMenu();
  // The name and the handle are separate elements. Their texts are compared as one, hence no space
  // between them.
  await expect(menu).toContainText(`Robin of the Tides@${member.handle}`);

  // A second tab of the same context shares its storage and session. It is never reloaded below,
  // so what it shows later must come from its own reaction to the other tab.
  const settings = await context.newPage();
  await openPage(settings, "/settings.html?view=account");
  const facts = settings.getByRole("definition");
  await expect(facts).toHaveText(["Robin of the Tides", member.handle, member.email]);
  await menu.getByRole("link", { name: "Log Out" }).click();
  await expect(page.getByText("You have been signed out. This applies to all your devices.")).toBeVisible();
  // The log-out happened in the first tab. This one must drop the name, the handle and the email
  // by itself.
  await expect(facts).toHaveText(["Not signed in", "Not signed in", "Not signed in"]);
  await page.getByLabel("Email").fill(next.email);
  await page.getByRole("textbox", { name: "Password" }).fill(next.password);
  await page.getByRole("button", { name: "Log In" }).click();
  // The tab that once showed the first member must now show only the facts of the next.
  await expect(facts).toHaveText(["Ilse Marsh", next.handle, next.email]);
});
