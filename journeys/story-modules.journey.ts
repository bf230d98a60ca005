/*
 * Drives the modules of a story through the browser: memories, World Bible, knowledge, scenes,
 * cast and relationships. Most tests create a story at the backend, open a module by its route,
 * and compare what the page shows with what the service has stored. Failures are staged there as
 * well: a fault refuses one save, a hold keeps a request waiting until it is released, and going
 * offline delays changes until the connection returns. Their order matters, since each must be set
 * up before the click that it is meant to hit.
 */
import type { Page } from "@playwright/test";
import { strictSettings } from "../local-backend/settings";
import type { TestMember } from "../local-backend/testing";
import { recordsOf } from "../src/kit/read";
import {
  choose,
  clockAhead,
  expect,
  type Fixtures,
  openPage,
  selectNamed,
  signInOn,
  test,
  waitUntilDrawn,
  waitUntilShown,
} from "./fixtures";

/**
 * The story's modules as members use them: correcting, protecting and searching entries, and saves that fail or get
 * lost.
 */

const OFFLINE = "Saved on this device. Your changes will sync when you’re back online.";

/**
 * The path has no leading slash, so it is resolved against the configured base address. If the
 * same story is already open, just the fragment differs and the browser changes the route without
 * loading the page again.
 */
async function openModule(page: Page, rpId: string, route: string): Promise<void> {
  await page.goto(`rp-chat-v2/index.html?rp=${rpId}#/${route}`);
  await waitUntilShown(page);
}

/** The next save of this kind is refused. */
const refuseNext = (backend: Fixtures["backend"], { email }: TestMember, call: string) =>
  backend.fault({ call: `functions/zeduzururizi-${call}`, member: email, refuse: { status: 409, error: "Not now." } });

test("a memory is written, protected, corrected and found again as it was left", async ({ page, backend, member }) => {
  // Triples the time limit, as this test goes through many saves and reloads.
  test.slow();
  const rpId = await backend.newRp(member);
  // Written straight into the table, because the editor couldn't produce these values. The first
  // row is marked as private, the second is archived by the next statement.
  await backend.sql(
    `insert into rp_memories (rp_id, title, what_happened, memory_type, importance, who_remembers, story_when, authorship, "sourceVariantId", original_context)
     values ($1, 'The letter', 'He read it twice.', 'Secret Learned', 'Important', '["Robin"]', 'The third winter', 'automatic', 'v1', '{"isPrivate":true}'),
            ($1, 'Put away', 'Long ago.', 'Other', 'Minor', '["Robin"]', '', 'automatic', 'v2', '{}')`,
    [rpId],
  );
  await backend.sql("update rp_memories set current_relevance = 'archived' where rp_id = $1 and title = 'Put away'", [
    rpId,
  ]);
  await openModule(page, rpId, "memories");
  const dialog = page.getByRole("dialog");
  const notice = page.locator("#smm-toast");
  // Finds a card by its heading, so a private memory can't be found under its real title until it
  // is revealed.
  const card = (title: string) => page.locator(".smm-card", { has: page.getByRole("heading", { name: title }) });
  const save = () => dialog.getByRole("button", { name: "Save memory" }).click();

  await page.getByRole("button", { name: "Add Memory" }).first().click();
  await dialog.getByLabel("Title", { exact: true }).fill("The night crossing");
  await dialog.getByRole("textbox", { name: "Event / experience" }).fill("Nobody spoke until the tide turned.");
  await choose(dialog, "Memory type", "Mission");
  await choose(dialog, "Significance", "Major");
  await dialog.getByLabel("Date (if established)").fill("2024-05-01");
  // Nobody has been chosen who remembers this, so the save must be refused.
  await save();
  await expect(dialog.getByRole("alert")).toHaveText("Select at least one character who remembers this.");
  await page.keyboard.press("Escape");
  await page.getByRole("button", { name: "Add Memory" }).first().click();
  // Closing the dialog with Escape must keep what was typed for the next time it opens.
  await expect(dialog.getByLabel("Title", { exact: true })).toHaveValue("The night crossing");
  await dialog.getByRole("group", { name: "Who remembers this?" }).getByLabel("Robin · Persona").check();

  // Affects one call: the first save shows the service's message in the open dialog, and the
  // second one passes with the same input.
  await refuseNext(backend, member, "write/add_memory");
  await save();
  await expect(dialog.getByRole("alert")).toHaveText("Not now.");
  await save();
  await expect(notice).toHaveText("Saved to your account");
  // After the reload the card comes from what was stored. A count of 1 also shows that the refused
  // try left no copy behind.
  await page.reload();
  await expect(card("The night crossing")).toHaveCount(1);
  await expect(card("The night crossing")).toContainText(/Mission\s*Major\s*May 1, 2024/);

  // This memory is private, and has values that the editor doesn't offer.
  await expect(page.getByText("He read it twice.")).toHaveCount(0);
  // The card is headed "Private memory" until this click. After that it has to be looked up by its
  // title.
  await card("Private memory").getByRole("button", { name: "Reveal" }).click();
  await card("The letter").getByRole("button", { name: "Edit" }).click();
  await dialog.getByLabel("Protect title from automatic changes").check();
  await save();
  await expect(dialog).toHaveCount(0);
  // Saving has hidden the memory again, so it needs to be revealed once more.
  await card("Private memory").getByRole("button", { name: "Reveal" }).click();
  await card("The letter").getByRole("button", { name: "Edit" }).click();
  // The title is still protected, so the edit has to be refused in the dialog. Taking the
  // protection off in the same dialog is enough for the second try.
  await dialog.getByLabel("Title", { exact: true }).fill("The burnt letter");
  await save();
  await expect(dialog.getByRole("alert")).toHaveText("Unlock title before changing it.");
  await dialog.getByLabel("Protect title from automatic changes").uncheck();
  await save();
  await expect(dialog).toHaveCount(0);
  // Two saves have gone through the editor by now. The values it can't offer must still be as
  // inserted, not replaced by the nearest choice.
  expect(
    await backend.sql(
      "select memory_type, importance, who_remembers, story_when from rp_memories where title = $1 and rp_id = $2",
      ["The burnt letter", rpId],
    ),
  ).toEqual([
    {
      memory_type: "Secret Learned",
      importance: "Important",
      who_remembers: ["Robin"],
      story_when: "The third winter",
    },
  ]);

  await page.getByRole("button", { name: "Archived memories" }).click();
  await expect(page.getByRole("heading", { name: "Put away" })).toBeVisible();
  await page.goBack();
  // Cut off before the deletion, so the change can only be kept on the device. The card disappears
  // at once all the same.
  await page.context().setOffline(true);
  await card("The night crossing").getByRole("button", { name: "Delete The night crossing" }).click();
  await dialog.getByRole("button", { name: "Delete memory" }).click();
  await expect(notice).toHaveText(OFFLINE);
  await expect(card("The night crossing")).toHaveCount(0);
  await page.context().setOffline(false);
  // Polled because the delayed deletion is sent some time after the connection returns. The
  // archived memory must remain untouched.
  await expect
    .poll(() => backend.sql("select title from rp_memories where rp_id = $1 order by title", [rpId]))
    .toEqual([{ title: "Put away" }, { title: "The burnt letter" }]);
});

test("a memory that the service's list leaves out is stored once, and can be edited", async ({
  page,
  backend,
  member,
}) => {
  const rpId = await backend.newRp(member);
  // A thousand earlier memories fill up the service's list, so that those added below are missing
  // from it.
  await backend.sql(
    "insert into rp_memories (rp_id, title, what_happened) select $1, 'Night ' || night, 'Calm.' from generate_series(1, 1000) night",
    [rpId],
  );
  // Applied once the rows are in place and before the page reads them.
  await backend.settings(strictSettings, member.email);
  await openModule(page, rpId, "memories");
  const dialog = page.getByRole("dialog");
  // The second save reads the story first, and doesn't find the memory that was just stored.
  for (const title of ["The tide bell", "The burnt rope"]) {
    await page.getByRole("button", { name: "Add Memory" }).first().click();
    await dialog.getByLabel("Title", { exact: true }).fill(title);
    await dialog.getByRole("textbox", { name: "Event / experience" }).fill("Nobody had touched it.");
    await dialog.getByRole("group", { name: "Who remembers this?" }).getByLabel("Robin · Persona").check();
    await dialog.getByRole("button", { name: "Save memory" }).click();
    // The save must have ended before the next round opens the dialog again.
    await expect(dialog).toHaveCount(0);
  }
  // The page must show its own new memory even though the list it read from the service lacks it.
  const card = page.locator(".smm-card", { has: page.getByRole("heading", { name: "The burnt rope" }) });
  await card.getByRole("button", { name: "Edit" }).click();
  await dialog.getByLabel("Title", { exact: true }).fill("The cut rope");
  await dialog.getByRole("button", { name: "Save memory" }).click();
  await expect(dialog).toHaveCount(0);
  // Skips the thousand rows from the start. Exactly two may follow: a repeated save would add a
  // third, and an edit stored as a new entry would leave the old title behind.
  expect(
    await backend.sql("select title from rp_memories where rp_id = $1 order by created_at offset 1000", [rpId]),
  ).toEqual([{ title: "The tide bell" }, { title: "The cut rope" }]);
});

test("a protected memory stays when its reply is deleted, and when another device deletes it", async ({
  page,
  backend,
  member,
  browser,
}) => {
  test.slow();
  const rpId = await backend.newRp(member);
  // A new story already contains a reply. Its id ties the memories below to it, so deleting the
  // reply concerns them.
  const [reply] = await backend.sql("select id from rp_messages where rp_id = $1 and role = 'assistant'", [rpId]);
  // unnest turns the two titles into two rows that differ in nothing else, so protection alone
  // decides which one survives.
  await backend.sql(
    `insert into rp_memories (rp_id, title, what_happened, who_remembers, authorship, "sourceVariantId")
     select $1, title, 'Rain.', '["Robin"]', 'automatic', $2 from unnest(array['The promise', 'The storm']) as title`,
    [rpId, reply?.id],
  );
  // Takes the page as a parameter because the same card is examined on two devices.
  const card = (on: Page, title: string) =>
    on.locator(".smm-card", { has: on.getByRole("heading", { name: title, exact: true }) });
  const context = await browser.newContext();
  await signInOn(context, member);
  const phone = await context.newPage();
  // The phone has to load the list before the other device protects the memory. Its copy is then
  // out of date, which is the case under test.
  for (const device of [page, phone]) await openModule(device, rpId, "memories");
  await expect(card(phone, "The promise")).toBeVisible();

  await card(page, "The promise").getByRole("button", { name: "Edit" }).click();
  await page.getByLabel("Protect title from automatic changes").check();
  await page.getByRole("button", { name: "Save memory" }).click();
  await expect(card(page, "The promise")).toContainText("Protected");

  // The phone still believes that the memory is unprotected. The deletion must be checked against
  // the stored version and refused.
  await phone.getByRole("button", { name: "Delete The promise" }).click();
  await phone.getByRole("button", { name: "Delete memory" }).click();
  await expect(phone.getByRole("alert")).toHaveText(
    /^“The promise” has changed since you opened it, so it wasn’t deleted\./,
  );
  await phone.keyboard.press("Escape");
  // After the refusal the phone shows the current state, without a reload.
  await expect(card(phone, "The promise")).toContainText("Protected");
  await context.close();

  await openModule(page, rpId, "chat");
  await page.locator(".bubble").last().click({ button: "right" });
  await page.getByRole("button", { name: "Delete From Here" }).click();
  // Names are compared without regard to case, so the menu entry and the confirming button both
  // match. The last one is the confirmation.
  await page.getByRole("button", { name: "Delete from here" }).last().click();
  // The storm goes with its reply, while the promise stays because its title was protected on the
  // other device.
  await expect
    .poll(() => backend.sql("select title from rp_memories where rp_id = $1", [rpId]))
    .toEqual([{ title: "The promise" }]);
});

test("a list keeps its search and page after a visit to the chat, after Back and after a reload", async ({
  page,
  backend,
  member,
}) => {
  const rpId = await backend.newRp(member);
  // Fourteen matches at five to a page make three pages, so the second one, 6–10, differs from
  // both the first and the last.
  await backend.sql(
    `insert into rp_memories (rp_id, title, what_happened, memory_type, importance, who_remembers)
     select $1, 'Storm ' || at, 'Rain.', 'Other', 'Minor', '["Robin"]' from generate_series(1, 14) as at`,
    [rpId],
  );
  // Twenty entries at six to a page: the second page of the activity shows 7–12.
  const changes = Array.from({ length: 20 }, (_, at) => ({ id: `change ${at}`, type: "Memory saved" }));
  await backend.sql("insert into rp_documents (rp_id, doc_type, payload) values ($1, 'activity', $2)", [
    rpId,
    JSON.stringify({ items: changes }),
  ]);
  await openModule(page, rpId, "group/vesk");
  const tool = (name: string) => page.getByRole("button", { name }).first();
  const search = page.getByRole("searchbox", { name: "Search memories" });
  const summary = page.locator(".smm-summary");
  await tool("Memories").click();
  await search.fill("storm");
  await page.getByRole("button", { name: "Next page" }).click();
  // Used after each detour. It checks page and search together, as a search that was restored
  // alone would start again at 1–5.
  const asLeft = async () => {
    await expect(summary).toHaveText("Showing 6–10 of 14 memories");
    await expect(search).toHaveValue("storm");
  };
  await asLeft();
  // A single step back must lead to the group, so neither typing the search nor turning the page
  // may have added steps of its own to the history.
  await page.goBack();
  await tool("Knowledge & Theories").click();
  await page.goBack();
  await tool("Memories").click();
  await asLeft();
  await page.reload();
  await asLeft();
  // Leaves the document altogether, so the list can't survive merely in the page's memory.
  await page.goto("home.html");
  await page.goBack();
  await asLeft();

  await page.goBack();
  await page.getByText("Activity history").click();
  await page.getByRole("button", { name: "Next page" }).click();
  await page.getByRole("button", { name: "Open Memories" }).click();
  await asLeft();
  // The activity has a position of its own, which the visit to the memories must not have
  // disturbed.
  await page.goBack();
  await expect(page.getByText("7–12 of 20")).toBeVisible();
});

test("a World Bible entry can be found, edited and protected while an autofill is running", async ({
  page,
  backend,
  member,
}) => {
  test.slow();
  const rpId = await backend.newRp(member);
  await openModule(page, rpId, "bible/6");
  const dialog = page.getByRole("dialog");
  const notice = page.locator("#swb-toast");
  const save = () => dialog.getByRole("button", { name: "Save entry" }).click();
  // count() doesn't wait, so the list has to be drawn before it is counted.
  await expect(page.getByRole("button", { name: "Add entry" })).toBeVisible();
  const before = await page.locator(".swb-card").count();

  await page.getByRole("button", { name: "Add entry" }).click();
  await dialog.getByLabel("Location name", { exact: true }).fill("Café Ondine");
  await dialog.getByLabel("Established location details", { exact: true }).fill("Open before dawn.");
  // This protection is needed later: it is what stops the entry from being deleted.
  await dialog.getByLabel("Protect Location name").check();
  await refuseNext(backend, member, "core/save_state");
  await save();
  await expect(dialog.getByRole("alert")).toHaveText("Save failed: Not now.");
  await save();
  await expect(notice).toHaveText("Entry saved. Manual changes are authoritative.");
  await page.reload();
  // One more than before, although saving took two tries. This assumes that the first page still
  // had room for another card.
  await expect(page.locator(".swb-card")).toHaveCount(before + 1);
  // Neither the capital nor the accent of "Café" may matter to the search. It stays filled in, so
  // that a single card is left to edit below.
  await page.getByRole("searchbox", { name: "Search category" }).fill("cafe");
  await expect(page.locator(".swb-card")).toHaveCount(1);
  await expect(page.locator(".swb-card")).toContainText("Protected");
  await page.getByRole("button", { name: "Delete Café Ondine" }).click();
  await dialog.getByRole("button", { name: "Delete entry" }).click();
  await expect(dialog.getByRole("alert")).toHaveText(
    "Delete failed: Unlock protected fields before deleting this entry.",
  );
  await page.keyboard.press("Escape");

  // The autofill's answer comes while another entry is being edited. It must neither close that dialog nor hold up its
  // save.
  const fastForwardUntil = await clockAhead(page);
  // Keeps the autofill running for as long as the test needs, with its answer ready to be released
  // at a chosen moment.
  const filling = await backend.hold({ call: "functions/zeduzururizi-world-autofill", member: member.email });
  await page.getByRole("button", { name: "Autofill Locations" }).click();
  await dialog.getByRole("button", { name: "Request autofill" }).click();
  await filling.arrived();
  // The dialog closes once the request is sent, not when it is answered.
  await expect(dialog).toHaveCount(0);
  const parent = dialog.getByRole("textbox", { name: "Parent location" });
  await page.getByRole("button", { name: "Edit", exact: true }).click();
  await parent.fill("The harbour");
  // Has to succeed while the autofill is still waiting.
  await save();
  await expect(notice).toHaveText("Entry saved. Manual changes are authoritative.");
  await page.getByRole("button", { name: "Edit", exact: true }).click();
  // Typed but not saved, so the arriving autofill could overwrite it.
  await parent.fill("The quay");
  await filling.release();
  await fastForwardUntil(() => expect(notice).toHaveText("Autofill completed.", { timeout: 100 }));
  // The entry's text is still the one typed, and the dialog is still open.
  await expect(parent).toHaveValue("The quay");
  await save();
  await expect(dialog).toHaveCount(0);
  await page.getByRole("searchbox", { name: "Search category" }).fill("");
  // The new entry and one from the autofill are added, but a page shows five at most: 2 before
  // gives 4, while 4 before gives 5 and not 6.
  await expect(page.locator(".swb-card")).toHaveCount(Math.min(5, before + 2));

  // The page's heading names the category.
  await choose(page, "World Bible category", "Characters");
  await expect(page.getByRole("heading", { level: 1 })).toHaveText("Characters");
  await expect(page.getByRole("button", { name: "Open cast" })).toBeVisible();
});

test("beliefs are kept apart from facts, and private ones are hidden until they are revealed", async ({
  page,
  backend,
  member,
}) => {
  const rpId = await backend.newRp(member);
  // Stored through the service and not through the dialog, so the test can choose the kind and the
  // restriction itself.
  await backend.edge(member, "zeduzururizi-core", "save_state", {
    rp_id: rpId,
    doc_type: "knowledge",
    payload: { suspicions: [{ id: "k", title: "The seal is new", kind: "rumour", restricted: true }] },
  });
  await openModule(page, rpId, "knowledge");
  const dialog = page.getByRole("dialog");
  // While the belief is private, even its title must be absent from the page.
  await expect(page.getByText("The seal is new")).toHaveCount(0);
  await page.locator(".skt-card").getByRole("button", { name: "Reveal" }).click();
  await page.getByRole("button", { name: "Edit The seal is new" }).click();
  await dialog.getByLabel("Short explanation").fill("The wax was still soft.");
  await page.keyboard.press("Escape");
  await page.getByRole("button", { name: "Edit The seal is new" }).click();
  // The text survived Escape although it was never saved.
  await expect(dialog.getByLabel("Short explanation")).toHaveValue("The wax was still soft.");

  await refuseNext(backend, member, "core/save_state");
  await dialog.getByRole("button", { name: "Save Changes" }).click();
  await expect(dialog.getByRole("alert")).toHaveText("Not now.");
  await dialog.getByRole("button", { name: "Save Changes" }).click();
  await expect(page.getByText("Saved to your account")).toBeVisible();
  const [stored] = await backend.sql<{ payload: { suspicions: unknown } }>(
    "select payload from rp_documents where rp_id = $1 and doc_type = 'knowledge'",
    [rpId],
  );
  // Only the explanation was edited, so the kind and the restriction must come through unchanged.
  expect(stored?.payload.suspicions).toMatchObject([{ kind: "rumour", revision: "1", restricted: true }]);

  await page.getByRole("button", { name: "Delete The seal is new" }).click();
  // With the focus on Cancel, pressing Enter by habit deletes nothing.
  await expect(dialog.getByRole("button", { name: "Cancel" })).toBeFocused();
  await dialog.getByRole("button", { name: "Delete", exact: true }).click();
  await expect(page.locator("#skt-toast")).toHaveText("Entry deleted.");
});

test("a scene can be edited, story threads added to it, and its pace set by keyboard", async ({
  page,
  backend,
  member,
}) => {
  const rpId = await backend.newRp(member);
  await openModule(page, rpId, "scenes");
  const dialog = page.getByRole("dialog");
  const notice = page.locator("#sn-toast");
  const saveField = () => dialog.getByRole("button", { name: "Save correction" }).click();

  await page.getByRole("button", { name: "Correct Location" }).click();
  await dialog.getByLabel("Location").fill("The ferry landing");
  // The location is left unsaved here. It must still be there further down, after another field
  // has been saved in between.
  await page.keyboard.press("Escape");
  await page.getByRole("button", { name: "Correct Date & time" }).click();
  await dialog.getByLabel("Time or phase").fill("Midnight");
  // The choice shows up in the sentence that the page displays after saving.
  await choose(dialog, "Time precision", "Exact");
  await refuseNext(backend, member, "core/save_state");
  await saveField();
  await expect(dialog.getByRole("alert")).toHaveText("Could not save: Not now.");
  await saveField();
  await expect(notice).toHaveText("Scene correction saved for this RP.");
  await expect(page.getByText("Exact story time · Not based on message count")).toBeVisible();
  await page.getByRole("button", { name: "Correct Location" }).click();
  await expect(dialog.getByLabel("Location")).toHaveValue("The ferry landing");
  await dialog.getByLabel("Lock this field against automatic changes").check();
  await saveField();
  await expect(page.getByText("Locked", { exact: true })).toBeVisible();

  await page.getByRole("button", { name: "Open Threads" }).click();
  // The first title contains a line break, which must appear as a space in the heading below.
  for (const thread of ["Who rang\nthe bell", "The debt"]) {
    await page.getByRole("button", { name: "Add story thread" }).click();
    await dialog.getByRole("textbox", { name: "Thread" }).fill(thread);
    await dialog.getByRole("button", { name: "Save thread" }).click();
    await expect(notice).toHaveText("Thread saved for this RP.");
  }
  // The refusal comes after the member has left the module.
  await page.getByRole("button", { name: "Add story thread" }).click();
  await dialog.getByRole("textbox", { name: "Thread" }).fill("The third bell");
  // Combines both kinds of trouble: the request waits, and is refused when it is released.
  const refusal = await backend.hold({
    call: "functions/zeduzururizi-core/save_state",
    member: member.email,
    refuse: { status: 409, error: "Not now." },
  });
  await dialog.getByRole("button", { name: "Save thread" }).click();
  await refusal.arrived();
  // The dialog closes and the member returns to the chat while the save is pending, so the module
  // can no longer show its message. The chat's own notice has to do it.
  await page.keyboard.press("Escape");
  await page.getByRole("button", { name: "Return to RP" }).click();
  await refusal.release();
  await expect(page.locator("#toast")).toHaveText("Not now.");
  await openModule(page, rpId, "scenes");
  await page.getByRole("button", { name: "Open Threads" }).click();
  await expect(page.getByRole("heading", { name: "Who rang the bell" })).toBeVisible();
  // The refused third thread must not be counted among the stored ones.
  await expect(page.locator(".sn-host article")).toHaveCount(2);

  await openModule(page, rpId, "flow");
  const pace = page.getByRole("slider", { name: "Scene Pacing" });
  await pace.focus();
  // Each press changes the value again, so several saves may follow quickly. The last value is the
  // one that has to be kept.
  for (let step = 0; step < 5; step += 1) await page.keyboard.press("ArrowLeft");
  await expect(page.locator(".sf-pace strong")).toHaveText("Slower");
  await expect(page.locator("#sf-toast")).toHaveText("Scene Flow preferences saved.");
  // If saving redrew the slider and lost the focus, the next arrow key would do nothing.
  await expect(pace).toBeFocused();
  await page.reload();
  await expect(page.getByRole("slider", { name: "Scene Pacing" })).toHaveValue("25");
});

test("leaving a module during a save loses no change, and the save doesn't lead the member back", async ({
  page,
  backend,
  member,
}) => {
  const rpId = await backend.newRp(member, SKERRY);
  // Holds the save, starts it, waits until it has reached the service, and leaves before it is
  // answered. Releasing it earlier would let the save finish while the module is still open.
  const goOnDuring = async (save: () => Promise<void>) => {
    const held = await backend.hold({ call: "functions/zeduzururizi-core/save_state", member: member.email });
    await save();
    await held.arrived();
    // Just the fragment changes, so the page isn't reloaded and the pending save goes on in it.
    await page.goto(`rp-chat-v2/index.html?rp=${rpId}#/memories`);
    await held.release();
  };
  await openModule(page, rpId, "flow");
  // Two changes in quick succession: the second is made while the first save is held, and both
  // have to arrive.
  await goOnDuring(async () => {
    await choose(page, "Story Progression", "Dynamic");
    await choose(page, "Character Initiative", "Disabled");
  });
  const stored = async () => (await storyOf(backend, member, rpId)).scene;
  await expect.poll(stored).toMatchObject({ scene_flow: { progression: "dynamic", initiative: "disabled" } });

  await openModule(page, rpId, "cast");
  await page.getByRole("button", { name: /Ines Halloran/ }).click();
  await page.getByRole("button", { name: "Remove from RP" }).click();
  await goOnDuring(() => page.getByRole("dialog").getByRole("button", { name: "Remove from RP" }).click());
  // Waits for whatever the finished removal may still do. Checked at once, the address would be
  // right even if the page was about to leave it.
  await page.waitForLoadState("networkidle");
  await waitUntilDrawn(page);
  await expect(page).toHaveURL(/#\/memories$/);
});

/**
 * Playwright accepts a file from memory, so the upload needs none on disk.
 */
const PORTRAIT = {
  name: "face.png",
  mimeType: "image/png",
  buffer: Buffer.from(
    "iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNkqGf4DwAEAwGAZcD6ygAAAABJRU5ErkJggg==",
    "base64",
  ),
};

/**
 * The tests that start from this scenario find Ines Halloran already in the cast.
 */
const SKERRY = { scenario: "The Light at Skerry Vor" };

/**
 * Covers just the parts of the answer that the tests read. It is a claim to the compiler and isn't
 * checked when the test runs.
 */
interface Story {
  state: {
    world_bible: { characters: Record<string, unknown>[] };
    relationship: { items?: unknown[] };
    scene: Record<string, unknown>;
  };
}

/**
 * Asks the service instead of the page, so a change that merely looks saved on screen doesn't
 * pass.
 */
const storyOf = async (backend: Fixtures["backend"], member: TestMember, id: string) =>
  (await backend.edge<Story>(member, "zeduzururizi-core", "get_rp_bundle", { id })).state;

test("a new character is added to the story, gets a portrait, is edited, and is removed again", async ({
  page,
  backend,
  member,
}) => {
  const rpId = await backend.newRp(member, SKERRY);
  const cast = async () => (await storyOf(backend, member, rpId)).world_bible.characters;
  await openModule(page, rpId, "cast");
  const dialog = page.getByRole("dialog");
  const notice = page.locator("#scc-toast");
  const card = (name: string) => page.locator(".scc-card", { hasText: name });
  const save = () => dialog.getByRole("button", { name: "Save Character Details" }).click();

  await page.getByRole("button", { name: "Add Character" }).click();
  // She is already in this story, and nobody may be added twice.
  await expect(dialog.getByRole("button", { name: /Ines/ })).toBeDisabled();
  await dialog.getByRole("searchbox").fill("TAMSIN");
  await dialog.getByRole("button", { name: /Tamsin/ }).click();
  await expect(notice).toContainText("has joined the cast.");
  await expect(page.getByRole("heading", { name: "Tamsin Okafor" })).toBeVisible();
  // The listener and the click start together, since a chooser that opened before anyone waited
  // for it would be missed.
  const [chooser] = await Promise.all([
    page.waitForEvent("filechooser"),
    page.getByRole("button", { name: "Choose Picture" }).click(),
  ]);
  await chooser.setFiles(PORTRAIT);
  // The picture must come from the service's storage. A preview made in the browser would have
  // another address.
  await expect(page.locator(".scc-portrait")).toHaveAttribute("src", /storage\/v1\/pictures/);

  await page.getByRole("button", { name: "Edit character notes" }).click();
  await dialog.getByLabel("RP Character Notes").fill("She came in with the snow.");
  await page.keyboard.press("Escape");
  await page.getByRole("button", { name: "Edit character notes" }).click();
  // Besides the notes kept from the closed dialog, this locks them, which is stored under
  // lockFields.
  await dialog.getByRole("checkbox", { name: "RP Notes" }).check();
  await refuseNext(backend, member, "core/save_state");
  await save();
  await expect(dialog.getByRole("alert")).toHaveText("Not now.");
  await save();
  await expect(dialog).toHaveCount(0);
  // Index 1 is the newcomer, who comes after Ines Halloran.
  expect((await cast())[1]).toMatchObject({ notes: "She came in with the snow.", lockFields: { notes: true } });

  await page.goBack();
  await card("Tamsin Okafor").click();
  await page.context().setOffline(true);
  await page.getByRole("button", { name: "Remove from RP" }).click();
  await dialog.getByRole("button", { name: "Remove from RP" }).click();
  await expect(notice).toHaveText(OFFLINE);
  await expect(page.locator(".scc-card")).toHaveCount(1);
  await page.context().setOffline(false);
  // The page already shows one character while the service still has two, until the delayed
  // removal is sent.
  await expect.poll(async () => (await cast()).length).toBe(1);
});

test("a story's character is edited in the character studio and saved back into the story", async ({
  page,
  backend,
  member,
}) => {
  const rpId = await backend.newRp(member, SKERRY);
  // A second tab of the same browser, which shares its stored draft with the first.
  const own = await page.context().newPage();
  await openPage(own, "/creators/character/simple.html");
  await own.getByLabel("Name", { exact: true }).fill("Mira");
  // The draft has to be stored before the studio opens the story's character in its place.
  await expect(own.getByText("Draft saved")).toBeVisible();
  await openModule(page, rpId, "cast");
  await page.locator(".scc-card").click();
  await page.getByRole("button", { name: "Character Studio", exact: true }).click();
  await page.waitForURL("**/creators/character/simple.html?studio=1");
  await expect(page.getByLabel("Name", { exact: true })).toHaveValue("Ines Halloran");

  // The member's other tab shows the story's character, too. It says so, and refuses to save her as one of their own.
  await expect(own.getByRole("dialog")).toContainText("Ines Halloran is now open");
  await own.getByRole("button", { name: "Done" }).click();
  // The draft is now the story's character, so this tab must not save her to the member's own
  // collection.
  await own.getByRole("button", { name: "Save private character" }).click();
  await expect(own.getByText("This character belongs to a story")).toBeVisible();
  await own.close();
  await page.getByLabel("Name", { exact: true }).fill("Ines of the Light");
  // Keeps the save unanswered while the test tries to change the draft in two ways.
  const held = await backend.hold({ call: "functions/zeduzururizi-core/save_state", member: member.email });
  await page.getByRole("button", { name: "Save private character" }).click();
  await held.arrived();
  // After this save the page closes, so it takes no more text.
  await page.getByLabel("Name", { exact: true }).press("End");
  await page.keyboard.type(" House");
  await expect(page.getByLabel("Name", { exact: true })).toHaveValue("Ines of the Light");
  // Unlike the typing, this does change the draft during the save, so the page has to stay open
  // and say that there is something left to save.
  await page.getByRole("button", { name: "Remove picture" }).click();
  await held.release();
  const saved = page.getByText("Saved to the story.");
  await expect(saved).toContainText("Your draft has changed since then: save again to add what’s new.");

  const { world_bible } = await storyOf(backend, member, rpId);
  // Stands for another device: it renames the character in the stored story while the studio still
  // works from the earlier name.
  const payload = { ...world_bible, characters: world_bible.characters.map((each) => ({ ...each, name: "Ines Vor" })) };
  await backend.edge(member, "zeduzururizi-core", "save_state", { rp_id: rpId, doc_type: "world_bible", payload });
  await page.getByLabel("Name", { exact: true }).fill("Ines Halloran");
  await page.getByRole("button", { name: "Save private character" }).click();
  // Both sides changed the same text. The member is told so, and the name from this page is the
  // one that ends up in the cast.
  await expect(saved).toContainText("The same text was also changed on another device");
  await saved.getByRole("link", { name: "Back to the RP" }).click();
  await page.waitForURL(`**/rp-chat-v2/index.html?rp=${rpId}&savedChat=main#/cast`);
  await expect(page.locator(".scc-card")).toContainText("Ines Halloran");
});

test("after a character was saved into the story, Back leads to the story", async ({ page, backend, member }) => {
  const rpId = await backend.newRp(member, SKERRY);
  // Runs once with the simple editor alone and once through further pages of the studio, which
  // leave more steps in the history.
  for (const isInSteps of [false, true]) {
    await openModule(page, rpId, "cast");
    await page.locator(".scc-card").click();
    await page.getByRole("button", { name: "Character Studio", exact: true }).click();
    await page.waitForURL("**/creators/character/simple.html?studio=1");
    await waitUntilShown(page);
    if (isInSteps) {
      await page.getByRole("button", { name: "Open Advanced Tools" }).click();
      await page.waitForURL("**/creators/character/identity.html");
      await waitUntilShown(page);
      await page.getByRole("radio", { name: /^SFW/ }).check();
      // The next page is loaded separately, so the choice must be stored before leaving this one.
      await expect(page.getByText("Draft saved")).toBeVisible();
      await openPage(page, "/creators/character/review.html");
    }
    await page.getByRole("button", { name: "Save private character" }).click();
    await page.waitForURL("**/rp-chat-v2/index.html?**#/cast");
    await waitUntilShown(page);
    // One step back must skip the studio, however many of its pages were visited, and reach the
    // character's page in the story.
    await page.goBack();
    await expect(page.getByRole("button", { name: "Character Studio", exact: true })).toBeVisible();
    await expect(page).toHaveURL(/rp-chat-v2/);
  }
});

test("two characters have only one relationship, which can be edited and removed", async ({
  page,
  backend,
  member,
}) => {
  const rpId = await backend.newRp(member, SKERRY);
  await openModule(page, rpId, "relationships");
  const dialog = page.getByRole("dialog");
  const alert = dialog.getByRole("alert");
  const notice = page.locator("#srl-toast");
  const save = () => dialog.getByRole("button", { name: "Save relationship" }).click();
  // The order of the two matters for the heading but not for what counts as the same pair, which
  // is tested further down.
  const join = async (first: string, second: string) => {
    await choose(dialog, "First character / Persona", first);
    await choose(dialog, "Second character / Persona", second);
  };

  await page.getByRole("button", { name: "Add relationship" }).click();
  // The same identity on both sides must be refused, with the focus on the second choice so that
  // it can be corrected right away.
  await join("Robin · Persona", "Robin · Persona");
  await dialog.getByLabel("Trust", { exact: true }).fill("Growing");
  await save();
  await expect(alert).toHaveText("Select two different existing identities.");
  await expect(selectNamed(dialog, "Second character / Persona")).toBeFocused();
  // Just the second choice is corrected. The trust typed before the refusal has to remain in the
  // form.
  await choose(dialog, "Second character / Persona", "Ines Halloran");
  await refuseNext(backend, member, "core/save_state");
  await save();
  await expect(alert).toHaveText("Not now.");
  await save();
  await expect(notice).toHaveText("Relationship saved for this RP.");
  await expect(page.getByRole("heading", { name: "Robin ↔ Ines Halloran" })).toBeVisible();

  await page.getByRole("button", { name: "Edit relationship" }).click();
  await dialog.getByLabel("Phase / status", { exact: true }).fill("Allies");
  await dialog.getByLabel("Lock Trust against").check();
  await save();
  await expect(dialog).toHaveCount(0);
  const joined = (await storyOf(backend, member, rpId)).relationship.items;
  // Revision 2 because the relationship was saved twice: once when added and once when edited. The
  // refused try doesn't count.
  expect(joined).toMatchObject([{ trust: "Growing", phase: "Allies", locks: { trust: true }, revision: 2 }]);

  await page.goBack();
  await page.getByRole("button", { name: "Add relationship" }).click();
  // The same pair the other way round, which must be recognized as already present.
  await join("Ines Halloran", "Robin · Persona");
  await save();
  await expect(alert).toHaveText("This character pair already has a relationship record.");
  await page.keyboard.press("Escape");
  await page.getByRole("button", { name: /Robin ↔ Ines/ }).click();
  await page.getByRole("button", { name: "Remove", exact: true }).click();
  await dialog.getByRole("button", { name: "Remove from RP" }).click();
  await expect(notice).toContainText("Relationship removed from this RP.");
  expect((await storyOf(backend, member, rpId)).relationship.items).toEqual([]);

  // While the editor is open here, another device adds the same relationship.
  await page.getByRole("button", { name: "Add relationship" }).click();
  await join("Robin · Persona", "Ines Halloran");
  // The open editor knows nothing of this record, so its own list can't warn it. The duplicate
  // must be noticed when the save meets the stored state.
  await backend.edge(member, "zeduzururizi-core", "save_state", {
    rp_id: rpId,
    doc_type: "relationship",
    payload: { items: recordsOf(joined).map((pair) => ({ ...pair, trust: "Shaken" })) },
  });
  await save();
  await expect(alert).toHaveText("This pair already has a relationship.");
});

test("the story's tools open without a connection, and one that couldn't be loaded says so", async ({
  page,
  context,
  backend,
  member,
}) => {
  const rpId = await backend.newRp(member);
  // Begins to listen before the page is opened, as the file may arrive while openModule is still
  // waiting.
  const tools = page.waitForResponse(/code\/scene-manager-.*\.js/);
  await openModule(page, rpId, "chat");
  // The chat fetches the code of the tools in advance. Going offline before that would leave
  // nothing to open them with.
  await tools;
  await context.setOffline(true);
  // Keeps the address up to the # and replaces the route, so no document has to be loaded while
  // offline.
  await page.goto(`${page.url().split("#")[0]}#/cast`);
  await expect(page.getByText("1 shown")).toBeVisible();
  await context.setOffline(false);

  await page.route(/code\/memories-/, (route) => route.abort());
  // Leaving the story discards its document, so the next visit has to request the code again and
  // runs into the blocked address.
  await page.goto("home.html");
  await openModule(page, rpId, "memories");
  await expect(page.getByText("This could not be loaded.")).toBeVisible();
  await page.unroute(/code\/memories-/);
  // With the block gone, this button alone must recover the module, without a reload of the page.
  await page.getByRole("button", { name: "Try again" }).click();
  await expect(page.getByText("No memories found")).toBeVisible();
});
