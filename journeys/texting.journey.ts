/*
 * Plays a founder's way through Texting RP and the phone inside a story, and disturbs the
 * connection at chosen moments. Every test first makes the member a founder by SQL, since the
 * pages turn others away. The tests then lose, refuse or hold a call while typing goes on, and
 * check that messages, scenarios and drafts exist exactly once. A fault or a wait for a response
 * has to be set up before the step that causes the call. `lookAway` makes an open page read its
 * data again.
 */
import type { Page } from "@playwright/test";
import { type Fields, looseTextOf, recordsOf } from "../src/kit/read";
import type {} from "../src/rp-chat-v2/phone/phone";
import type {} from "../src/texting/gate";
import { expect, loseNextAnswer, openPage, test, toastIn, waitUntilDrawn } from "./fixtures";

test("a founder texts with the characters of a story, and no message is lost or sent twice", async ({
  page,
  backend,
  member,
}) => {
  await page.goto("texting/index.html");
  // Members who aren't founders are sent to Home.
  await page.waitForURL(/home\.html$/);

  await backend.sql("update profiles set founder = true, role = 'Owner' where id = $1", [member.id]);
  const rpId = await backend.newRp(member);
  await openPage(page, "rps.html");
  // The new rights take a moment to reach the page, and the gate may not be on `window` yet.
  // Opening the menu earlier could show it without the entry for Texting RP.
  await page.waitForFunction(() => window.RerozoraTextingGate?.granted());
  await page
    .getByRole("button", { name: /^Options/ })
    .first()
    .click();
  await page.getByRole("button", { name: "Import to Texting RP" }).click();
  await expect(page).toHaveURL(new RegExp(rpId));
  await page.getByTestId("confirm-rp-import").click();
  await expect(toastIn(page)).toContainText("Your existing RP was copied to Texting RP.");
  await expect(page.getByTestId("chat-count")).toHaveText("1 chat");
  await page.getByTestId("inbox-list").getByRole("button").click();

  const composer = page.getByTestId("message-input");
  const messages = page.getByTestId("message-list");
  await composer.fill("Are you up?");
  await page.getByTestId("chat-info").click();
  await page.getByTestId("texting-back").click();
  await expect(composer).toHaveValue("Are you up?");

  // The answer to this send gets lost. Nobody presses Retry here, so the page has to settle it by
  // itself: the reply appears, and “Are you up?” is listed once, not as a sent and a failed copy.
  await backend.fault({ call: "functions/zeduzururizi-texting/send", member: member.email, drop: "after" });
  await composer.press("Enter");
  await composer.fill("Half a sentence");
  await page.getByTestId("chat-back").click();
  await page.getByTestId("inbox-list").getByRole("button").click();
  await expect(composer).toHaveValue("Half a sentence");
  await expect(messages.getByText("tell me more")).toBeVisible();
  await expect(messages.getByText("Are you up?")).toHaveCount(1);

  // Messages that couldn't be sent are kept in their order, even after the tab is closed.
  await page.context().setOffline(true);
  for (const text of ["I found somebody.", "Just kidding!"]) {
    await composer.fill(text);
    await composer.press("Enter");
  }
  await expect(page.getByRole("button", { name: "Retry" })).toHaveCount(2);
  await composer.fill("It was");
  await page.context().setOffline(false);
  // A new tab in the same context shares local storage, but starts with an empty session storage.
  // The failed messages and the draft must therefore be kept somewhere that outlives the first
  // tab.
  const again = await page.context().newPage();
  const address = page.url();
  await page.close();
  await again.goto(address);
  await expect(again.getByTestId("message-input")).toHaveValue("It was");
  // A double tap discards only one message, although the next one has moved under the finger.
  await again.getByRole("button", { name: "Discard" }).first().dblclick();
  await expect(again.getByRole("button", { name: "Retry" })).toHaveCount(1);
  await again.getByRole("button", { name: "Retry" }).click();
  await expect(again.getByRole("button", { name: "Retry" })).toHaveCount(0);
  await expect(again.getByTestId("message-list").getByText("I found somebody.")).toHaveCount(0);
  await expect(again.getByTestId("message-list").getByText("Just kidding!")).toHaveCount(1);

  await again.getByTestId("conversation-story-clock").click();
  await again.getByTestId("story-clock-input").fill("1871-11-14T23:40");
  await again.getByTestId("story-clock-set").click();
  await expect(toastIn(again)).toHaveText("Story clock set.");
  // From 23:40 on 14 November, the next morning is 08:00 on the 15th, so the date has to move
  // along with the hour.
  await again.getByTestId("story-skip-next-morning").click();
  await expect(toastIn(again)).toHaveText("Story time advanced. No messages were generated.");
  await expect(again.getByTestId("story-clock-value")).toContainText("15 Nov 1871, 08:00");

  const remove = again.getByTestId("delete-scenario");
  // The second tap of a double tap comes too soon to count as a confirmation. The scenario must
  // still be there, with a toast that asks for another tap.
  await remove.dblclick();
  await expect(toastIn(again)).toHaveText("Tap again to confirm.");
  // A busy machine may press too late, and is then asked to tap again.
  await expect(async () => {
    // The pause makes the next tap count as a separate one. In a later round the button may
    // already be gone because the deletion went through slowly, and the tap is then skipped.
    await again.waitForTimeout(600);
    if (await remove.isVisible()) await remove.click({ timeout: 1000 });
    await expect(again.getByTestId("scenario-empty")).toBeVisible({ timeout: 5000 });
  }).toPass();
});

/** The member looks at another tab for a moment. */
const lookAway = (page: Page) =>
  page.evaluate(() => {
    for (const value of ["hidden", "visible"]) {
      // This hides the browser's own getter. The property must be configurable, because the second
      // round defines it again and would otherwise throw. The event doesn't bubble, so it reaches
      // listeners on `document`, but not ordinary ones on `window`.
      Object.defineProperty(document, "visibilityState", { value, configurable: true });
      document.dispatchEvent(new Event("visibilitychange"));
    }
  });

test("neither a look at another tab nor a lost answer loses or doubles anything", async ({ page, backend, member }) => {
  test.slow();
  await backend.sql("update profiles set founder = true, role = 'Owner' where id = $1", [member.id]);
  const item = { title: "Wren", item_type: "character", payload: {}, tags: [] };
  await backend.edge(member, "zeduzururizi-write", "create_content", { item });
  await page.goto("texting/index.html#/create");
  // A title that is too long is still there, and still too long, after a reload.
  await page.getByTestId("scenario-title").fill("Pier".repeat(26));
  // “Pier” 26 times is 104 characters, 4 over the limit of 100. If the reload brought back a text
  // cut to 100, the message below would not appear.
  await page.reload();
  await page.getByTestId("start-scenario").click();
  await expect(page.getByText("4 characters too long")).toBeVisible();
  await page.getByTestId("scenario-title").fill("Pier");
  await page.getByTestId("add-characters").click();
  await page.getByTestId("character-picker").getByRole("button", { name: "Wren" }).click();
  await page.getByTestId("picker-done").click();
  await page.getByTestId("rating-sfw").click();
  // The page can't know whether the lost request created the scenario. Pressing again must not
  // make a second one, which is why the list is then read from the service itself.
  await loseNextAnswer(page, "**/functions/v1/zeduzururizi-texting");
  await page.getByTestId("start-scenario").click();
  await expect(toastIn(page)).toHaveText("No connection.");
  await page.getByTestId("start-scenario").click();
  await page.getByTestId("inbox-list").getByRole("button").click();
  const { items } = await backend.edge(member, "zeduzururizi-texting", "list_scenarios");
  expect(items).toHaveLength(1);

  const composer = page.getByTestId("message-input");
  await composer.pressSequentially("Are you");
  const held = await backend.hold({ call: "functions/zeduzururizi-texting/get_messages", member: member.email });
  await lookAway(page);
  // The read is under way and began before the message existed. “ up?” goes to whatever has the
  // focus, so the refresh must not take it from the composer. Once released, the late answer must
  // neither remove the message nor double it.
  await held.arrived();
  await page.keyboard.type(" up?");
  await page.keyboard.press("Enter");
  await expect(composer).toHaveValue("");
  await held.release();
  await expect(page.getByTestId("message-list").getByText("Are you up?")).toHaveCount(1);

  await page.getByTestId("conversation-story-clock").click();
  await page.getByTestId("story-clock-input").fill("1871-11-14T23:40");
  // Registered before `lookAway`, or a quick response could slip past. The clock field is already
  // filled in, and the fresh data must not reset it.
  const read = page.waitForResponse((answer) => /session_start/.test(answer.request().postData() ?? ""));
  await lookAway(page);
  await read;
  await page.getByTestId("story-clock-set").click();
  await expect(toastIn(page)).toHaveText("Story clock set.");

  // `void` lets `evaluate` return at once. Signing out leads the page away, and waiting for a
  // promise in a page that is being left could fail.
  await page.evaluate(() => void window.RerozoraBackend?.signOut({ scope: "local" }));
  await page.waitForURL(/home\.html$/);
});

test("a message on the phone inside a story continues the story, and a half-typed sentence stays", async ({
  page,
  backend,
  member,
}) => {
  await backend.sql("update profiles set founder = true, role = 'Owner' where id = $1", [member.id]);
  const rpId = await backend.newRp(member);
  await openPage(page, `rp-chat-v2/index.html?rp=${rpId}#/control`);
  await page.goto(`rp-chat-v2/index.html?rp=${rpId}#/chat`);
  const composer = page.getByRole("textbox", { name: "Your character’s action or dialogue" });
  await composer.fill("Before I could");
  // The base for the later counts: with 2 bubbles here, the first phone message must lead to 3 and
  // the second to 4. The refused send in between adds none.
  const replies = await page.locator(".ai-bubble").count();
  await page.waitForFunction(() => window.RerozoraRPPhone?.canShow());
  const phone = page.getByRole("dialog", { name: "RP phone" });
  const openPhone = async () => {
    await page.getByRole("button", { name: "Open quick commands" }).click();
    await page.getByRole("button", { name: "Phone" }).click();
  };
  // Without `lasting`, the refusal doesn't stay: the first opening shows the status text, and a
  // later one gets as far as the contacts.
  await backend.fault({
    call: "functions/zeduzururizi-rp-phone/capabilities",
    member: member.email,
    refuse: { status: 503, error: "Not now." },
  });
  await openPhone();
  await expect(phone.getByRole("status")).toHaveText("Shared-world phone backend is not connected yet.");
  await page.keyboard.press("Escape");
  await expect(page.getByRole("button", { name: "Open quick commands" })).toBeFocused();
  await openPhone();
  await page.goBack();
  await expect(phone).toHaveCount(0);
  await page.goForward();
  await openPhone();
  await phone.getByRole("button", { name: "Finch" }).click();
  const message = phone.getByRole("textbox", { name: "Write a phone message" });
  await message.fill("Where are you?");
  await backend.fault({
    call: "functions/zeduzururizi-rp-phone/send_message",
    member: member.email,
    refuse: { status: 503, error: "Not now." },
  });
  await phone.getByRole("button", { name: "Send" }).click();
  // The field keeps the focus, so that a phone's keyboard stays open for the next message.
  await expect(message).toBeFocused();
  await expect(phone.getByRole("status")).toContainText("Message unconfirmed.");
  await message.click();
  // Retry has to send the kept “Where are you?”, not what is in the field now. The new text must
  // survive that, and the reload further down as well.
  await message.fill("Half a text");
  await phone.getByRole("button", { name: "Retry" }).click();
  await expect(phone.getByText("got it.")).toBeVisible();
  await expect(phone.getByText("Where are you?")).toHaveCount(1);
  await expect(message).toHaveValue("Half a text");
  await page.keyboard.press("Escape");
  await expect(page.locator(".ai-bubble")).toHaveCount(replies + 1);
  await expect(composer).toHaveValue("Before I could");

  // The phone is closed while a message is still being sent. The story goes on with it all the same.
  await page.reload();
  await page.waitForFunction(() => window.RerozoraRPPhone?.canShow());
  await openPhone();
  const notes = phone.getByLabel("Private contact notes");
  const openContact = async () => {
    await phone.getByRole("button", { name: "Contacts" }).last().click();
    await phone.getByRole("button", { name: "Finch" }).click();
  };
  await openContact();
  // No save button is pressed. Leaving the contact has to be enough to keep the notes.
  await notes.fill("Owes me a coat.");
  await phone.getByRole("button", { name: "Back", exact: true }).click();
  await openContact();
  await expect(notes).toHaveValue("Owes me a coat.");
  await phone.getByRole("button", { name: "Home", exact: true }).click();
  await phone.getByRole("button", { name: "Finch" }).click();
  await expect(message).toHaveValue("Half a text");
  const held = await backend.hold({ call: "functions/zeduzururizi-rp-phone/send_message", member: member.email });
  await phone.getByRole("button", { name: "Send" }).click();
  await page.keyboard.press("Escape");
  await held.release();
  await expect(page.locator(".ai-bubble")).toHaveCount(replies + 2);
});

test("a refused read or a slow clock removes no messages, and a deleted chat leaves the typed text", async ({
  page,
  backend,
  member,
}) => {
  await backend.sql("update profiles set founder = true, role = 'Owner' where id = $1", [member.id]);
  const texting = (action: string, input: Fields) => backend.edge(member, "zeduzururizi-texting", action, input);
  const { scenario_id } = await texting("import_story_rp", { rp_id: await backend.newRp(member) });
  const { threads } = await texting("get_scenario", { scenario_id });
  const thread_id = looseTextOf(recordsOf(threads)[0]?.id);
  await page.addInitScript(() => {
    // The original function is kept, or the replacement would call itself without end. The page's
    // `Date.now()` runs 3,600,000 ms, one hour, behind: at 12:00 it says 11:00, while `new Date()`
    // still says 12:00.
    const { now } = Date;
    Date.now = () => now() - 3_600_000;
  });
  await page.goto(`texting/index.html#/t/${thread_id}`);
  const composer = page.getByTestId("message-input");
  const messages = page.getByTestId("message-list");
  await composer.fill("Are you up?");
  await composer.press("Enter");
  await expect(messages.getByText("tell me more")).toBeVisible();
  await expect(messages.getByText("Are you up?")).toHaveCount(1);

  await composer.fill("Half a sentence");
  await backend.fault({
    call: "functions/zeduzururizi-texting/get_messages",
    member: member.email,
    refuse: { status: 400, error: "Not now." },
  });
  const refused = page.waitForResponse((answer) => answer.status() === 400);
  await lookAway(page);
  await refused;
  // The reply was visible before the refusal, so checking at once would prove nothing. The page
  // first gets time to draw what it makes of the 400.
  await waitUntilDrawn(page);
  await expect(messages.getByText("tell me more")).toBeVisible();

  // Deleted through the service with nothing pressed on the page, which has to notice by itself
  // and still show the unsent words.
  await texting("delete_thread", { thread_id });
  await expect(page.getByRole("heading", { name: "No longer here" })).toBeVisible();
  await expect(page.getByText("Half a sentence")).toBeVisible();
});

test("a story is copied only once, even if the answer gets lost, and an edit keeps newer settings", async ({
  page,
  backend,
  member,
}) => {
  await backend.sql("update profiles set founder = true, role = 'Owner' where id = $1", [member.id]);
  const texting = (action: string, input: Fields = {}) => backend.edge(member, "zeduzururizi-texting", action, input);
  const rpId = await backend.newRp(member);
  await page.goto(`texting/index.html#/import?rp=${rpId}`);
  // The pattern below fits calls to the texting service whatever their action. Waiting for the
  // button lets the page's first reads finish, so that the answer lost is the one to the import.
  await expect(page.getByTestId("confirm-rp-import")).toBeEnabled();
  await loseNextAnswer(page, "**/functions/v1/zeduzururizi-texting");
  await page.getByTestId("confirm-rp-import").click();
  await expect(toastIn(page)).toHaveText("No connection.");
  await page.getByTestId("confirm-rp-import").click();
  await expect(page.getByTestId("chat-count")).toHaveText("1 chat");
  const scenarios = async () => recordsOf(await texting("list_scenarios"));
  const [{ id: scenario_id } = {}] = await scenarios();
  expect(await scenarios()).toHaveLength(1);

  await page.getByTestId("scenario-settings").click();
  await page.getByTestId("edit-scenario").click();
  await page.getByTestId("scenario-title").fill("Harbour");
  await expect(page.getByRole("button", { name: "Remove Finch" })).toHaveCount(0);
  // Changed at the service while the form is open with older settings. Saving the title must not
  // write the old `background_enabled` back.
  await texting("update_settings", { scenario_id, background_enabled: true });
  await page.getByTestId("save-draft").click();
  await page.getByRole("button", { name: "Cancel" }).click();
  await page.getByTestId("start-scenario").click();
  await expect(page.getByTestId("texting-title")).toHaveText("Harbour");
  // `toMatchObject` compares the length of arrays too, so this also rules out a second scenario.
  expect(await scenarios()).toMatchObject([{ title: "Harbour", status: "active", background_enabled: true }]);
});
