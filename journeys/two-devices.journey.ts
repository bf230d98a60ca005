/*
 * Lets separate browser contexts act as a member's devices and checks that what one saves reaches
 * the other without loss or doubles. Contexts share no storage, so anything that appears on both
 * has gone through the backend. The tests cover creations, scenarios, drafts and notes inside a
 * story, first in turn and then at the same time, with calls dropped, delayed or held back. The
 * order of steps makes the conflicts: both devices must have opened the same state before either
 * one saves. Results are read from the pages and often from the database as well.
 */
import type { Browser, Page, Request } from "@playwright/test";
import type { TestMember } from "../local-backend/testing";
import { expect, openPage, signInOn, test, waitUntilShown } from "./fixtures";

/** A second browser, in which the member is signed in. */
async function deviceOf(browser: Browser, member: TestMember) {
  // The sign-in is put into the context before its first page exists, so that page starts signed
  // in. The caller has to close the context.
  const context = await browser.newContext();
  await signInOn(context, member);
  return context.newPage();
}

test("a character made on another device is in My Creations, and opens with all of its settings", async ({
  browser,
  page,
  backend,
  member,
}) => {
  const draft = { id: "d", title: "Mira", description: "Keeps the lamp.", updated: "2027-01-01T10:00:00.000Z" };
  const item = { item_type: "character", title: "Mira", summary: "Keeps the lamp.", content_rating: "NSFW" };
  const payload = { description: "Keeps the lamp.", mode: "simple", creatorDraft: draft };
  const list = "functions/zeduzururizi-write/list_my_content";
  await backend.edge(member, "zeduzururizi-write", "create_content", { item: { ...item, payload } });

  // The fault is lasting, so the list keeps failing however often the page asks, until `clear()`.
  // That makes “Try again” the step that brings the creations back.
  const fault = await backend.fault({ call: list, member: member.id, drop: "before", lasting: true });
  await openPage(page, "/creations.html");
  await expect(page.getByText("Your creations could not be loaded.")).toBeVisible();
  await fault.clear();
  await page.getByRole("button", { name: "Try again" }).click();
  const card = page.locator(".creation-card", { hasText: "Mira" });
  await expect(card).toContainText("Character · Private in your account");
  await card.getByRole("button", { name: "Edit" }).click();
  await page.getByRole("button", { name: "Simple", exact: true }).click();
  await page.waitForURL(/character\/simple/);
  await waitUntilShown(page);
  await page.getByRole("textbox", { name: "Description" }).fill("Keeps the lamp, and a secret.");
  await page.getByRole("button", { name: "Save private character" }).click();
  await expect(page.getByText("Saved privately to your account.")).toBeVisible();
  const saved = await backend.sql(
    "select title, summary, content_rating from zeduzururizi_creator_content where creator_user_id = $1",
    [member.id],
  );
  // One row means that the edit updated the character instead of adding another. The summary
  // follows the new description. The rating was stored with the item and not in its draft, so
  // opening the draft must not reset it.
  expect(saved).toEqual([{ title: "Mira", summary: "Keeps the lamp, and a secret.", content_rating: "NSFW" }]);

  // Another member sees none of it.
  const other = await deviceOf(browser, await backend.newMember());
  await openPage(other, "/creations.html");
  await expect(other.getByText("No private creations saved here yet.")).toBeVisible();
  await other.context().close();
});

test("a scenario made on the phone is played on the laptop, with the characters that were made for it", async ({
  browser,
  page: phone,
  backend,
  member,
}) => {
  test.slow();
  // A name given as text also matches longer names that contain it, in upper or lower case.
  // Playwright refuses to click if several buttons fit, so the name must point to one.
  const press = (page: Page, name: string) => page.getByRole("button", { name }).click();
  await openPage(phone, "/creators/scenario/simple.html");
  const write = (name: string, text: string) => phone.getByRole("textbox", { name }).fill(text);
  await write("Scenario Title", "The Last Ferry");
  await write("Scenario Description", "Fog, and one boat.");
  await write("Opening Message", "A bell rings on the water.");
  await phone.getByRole("radio", { name: /^SFW/ }).check();
  await press(phone, "Create Simple");
  await write("Name", "Bram Tully");
  await write("Role", "Ferryman");
  await press(phone, "Add character");
  await press(phone, "Save private scenario");
  await phone.getByText("Saved privately to your account.").waitFor();

  const laptop = await deviceOf(browser, member);
  await laptop.setViewportSize({ width: 1280, height: 800 });
  await openPage(laptop, "/creations.html");
  await press(laptop, "Start");
  // Without a persona, the member creates one first and then comes back to this start.
  await laptop.getByRole("link", { name: "Create Persona" }).click();
  await press(laptop, "Advanced Creation");
  await laptop.getByLabel("Persona Name").fill("Isolde");
  await laptop.goto("/persona-create.html#advanced/6");
  await press(laptop, "Save Persona");
  await laptop.waitForURL(/persona-detail/);
  await laptop.getByLabel("Story start date").fill("1812-06-24");
  await press(laptop, "Start RP");
  await laptop.waitForURL(/rp-chat-v2/);
  await expect(laptop.getByText("A bell rings on the water.")).toBeVisible();
  const composer = laptop.getByRole("textbox", { name: "Your character’s action or dialogue" });
  await composer.fill("Is anybody there?");
  await composer.press("Enter");
  await expect(laptop.getByText(/Bram Tully/).first()).toBeVisible();

  // The account has the character once, with his role, and the next story uses him, too.
  const people = () =>
    backend.sql(
      `select title, payload #>> '{fields,identity,occupation}' as role from zeduzururizi_creator_content
       where creator_user_id = $1 and item_type = 'character'`,
      [member.id],
    );
  // Starting the story must neither add a second Bram Tully nor lose the role typed on the phone.
  // The same count is checked after the phone has started its own story.
  expect(await people()).toEqual([{ title: "Bram Tully", role: "Ferryman" }]);
  // Otherwise newer data from the laptop could reload the page during the press.
  await phone.evaluate(() => sessionStorage.setItem("rerozora.sync.reloaded", String(Number.MAX_SAFE_INTEGER)));
  await openPage(phone, "/creations.html");
  await press(phone, "Start");
  await phone.getByLabel("Story start date").fill("1812-06-24");
  await press(phone, "Start RP");
  await phone.waitForURL(/rp-chat-v2/);
  expect(await people()).toHaveLength(1);
  await laptop.context().close();
});

test("two devices with a slow connection end up with the same creations and drafts", async ({ browser, backend }) => {
  test.slow();
  const member = await backend.newMember();
  const devices = await Promise.all([deviceOf(browser, member), deviceOf(browser, member)]);
  // The order is fixed: `at` is 0 for the phone and 1 for the laptop, which picks Ann or Bob, and
  // later Cleo or Dan.
  const [phone, laptop] = devices as [Page, Page];
  const onBoth = (work: (page: Page, at: number) => Promise<unknown>) => Promise.all(devices.map(work));
  /** A page that takes a newer copy reloads, which can interrupt this call. */
  const sync = (page: Page) => page.evaluate(() => window.RerozoraCloudSync?.sync()).catch(() => null);
  /** A page that is just reloading may ignore the new address, so this tries again. */
  const open = async (page: Page, address: string) => {
    // Each try gets 5 seconds, so a navigation that hangs is started again instead of using up the
    // whole test.
    await expect(async () => void (await page.goto(address, { timeout: 5000 }))).toPass();
    await waitUntilShown(page);
  };
  const write = (page: Page, label: string, text: string) => page.getByLabel(label, { exact: true }).fill(text);
  // The delay of 700 ms on every push makes it likely that the two devices' uploads overlap.
  await backend.fault({
    call: "functions/zeduzururizi-account-sync/push",
    member: member.id,
    delay: 700,
    lasting: true,
  });

  // Both devices save a character at the same time, and both pages stay open.
  await onBoth(async (page, at) => {
    await open(page, "/creators/character/simple.html");
    await write(page, "Name", ["Ann", "Bob"][at] ?? "");
    await write(page, "Description", ["Born at sea.", "Afraid of water."][at] ?? "");
    await page.getByRole("button", { name: "Save private character" }).click();
    await expect(page.getByText("Saved privately to your account.")).toBeVisible();
  });
  await onBoth(sync);
  // Then each device starts another character and keeps them as a draft.
  await onBoth(async (page, at) => {
    await open(page, "/character-create.html");
    await page.getByRole("button", { name: /Simple Creation/ }).click();
    await page.waitForURL(/character\/simple/);
    await waitUntilShown(page);
    await write(page, "Name", ["Cleo", "Dan"][at] ?? "");
    await page.getByRole("button", { name: "Save Draft" }).click();
    await expect(page.getByText(/Draft saved/).first()).toBeVisible();
  });
  await onBoth(sync);

  // Reading the lists can also fail, when the page is reloading.
  const listsOn = (page: Page) =>
    page
      .evaluate(() => ["rerozora-draft", "rerozora.preview.character.savedDrafts.v1"].map((key) => localStorage[key]))
      .then(String, () => "");
  await onBoth((page) => open(page, "/home.html"));
  await expect
    .poll(
      async () => {
        // One round may not be enough, since a device can fetch before the other has finished its
        // push. The texts must match exactly, so the order of the entries has to agree, too.
        await onBoth(sync);
        const [one = "", other] = await Promise.all(devices.map(listsOn));
        return one === other && ["Ann", "Bob", "Cleo", "Dan"].every((name) => one.includes(name));
      },
      { timeout: 60_000 },
    )
    .toBe(true);
  await onBoth(async (page) => {
    await open(page, "/creations.html");
    await expect(page.locator(".creation-card h2", { hasText: /Ann|Bob/ })).toHaveCount(2);
    await open(page, "/drafts.html");
    await expect(page.locator(".draft-card h2", { hasText: /Cleo|Dan/ })).toHaveCount(2);
  });
  // Neither device may have put a copy aside as a backup. If the sync object were missing, the
  // result would be undefined and this check would fail.
  const kept = await phone.evaluate(() => window.RerozoraCloudSync?.backups());
  expect([kept, await laptop.evaluate(() => window.RerozoraCloudSync?.backups())]).toEqual([[], []]);
  await onBoth((page) => page.context().close());
});

test("a member is told when another device has changed the same notes, and keeps what they wrote", async ({
  browser,
  page: phone,
  backend,
  member,
}) => {
  const rpId = await backend.newRp(member, { scenario: "The Light at Skerry Vor" });
  const laptop = await deviceOf(browser, member);
  const open = (page: Page) => page.getByRole("button", { name: "Edit character notes" }).click();
  const field = (page: Page, label = "RP Character Notes") => page.getByRole("dialog").getByLabel(label);
  // Both dialogs are open before anyone saves, so the laptop starts from notes that the phone is
  // about to replace.
  for (const page of [phone, laptop]) {
    await openPage(page, `/rp-chat-v2/index.html?rp=${rpId}#/cast`);
    await page.locator(".scc-card", { hasText: "Ines" }).click();
    await open(page);
  }
  await field(phone).fill("Keeps the lamp, and a whole evening's words.");
  await saveNotes(phone);
  await expectNotesSaved(phone);
  await field(laptop).fill("Keeps the lamps.");
  await field(laptop, "Role (not scene presence)").fill("Keeper");
  await saveNotes(laptop);
  await expect(laptop.getByRole("alert")).toContainText("Reopen before saving. What you wrote won’t be lost.");
  await expect(field(laptop)).toHaveValue("Keeps the lamps.");
  await laptop.keyboard.press("Escape");
  await open(laptop);
  // Nothing is typed again after reopening. The dialog has to bring back the laptop's words, now
  // based on the phone's save, and this time they replace the phone's notes.
  await saveNotes(laptop);
  await expectNotesSaved(laptop);

  // Changes to different fields are both kept.
  await open(phone);
  // The phone's page hasn't been loaded again since the laptop saved. Its save must carry over
  // just the changed details, or its own older notes would replace “Keeps the lamps.”.
  await field(phone, "Character Details").fill("Dry humour.");
  await saveNotes(phone);
  await expectNotesSaved(phone);
  const { state } = await backend.edge<{ state: { world_bible: { characters: object[] } } }>(
    member,
    "zeduzururizi-core",
    "get_rp_bundle",
    { id: rpId },
  );
  expect(state.world_bible.characters[0]).toMatchObject({
    notes: "Keeps the lamps.",
    role: "Keeper",
    profile: { details: "Dry humour." },
  });
  await laptop.context().close();
});

test("two devices that save into one story at the same time keep the texts of both, even if one is closed", async ({
  browser,
  page: phone,
  backend,
  member,
}) => {
  const rpId = await backend.newRp(member, { scenario: "The Light at Skerry Vor" });
  const laptop = await deviceOf(browser, member);
  const story = `/rp-chat-v2/index.html?rp=${rpId}#/cast`;
  const write = async (page: Page, label: string, text: string) => {
    await page.locator(".scc-card", { hasText: "Ines" }).click();
    await page.getByRole("button", { name: "Edit character notes" }).click();
    await page.getByRole("dialog").getByLabel(label).fill(text);
  };
  // Reads the first character straight from the database, so the checks don't depend on what a
  // page has in memory.
  const ines = async () => {
    const [stored] = await backend.sql<{ ines: object }>(
      "select payload #> '{characters,0}' as ines from rp_documents where rp_id = $1 and doc_type = 'world_bible'",
      [rpId],
    );
    return stored?.ines;
  };
  await openPage(phone, story);
  await openPage(laptop, story);
  await write(phone, "RP Character Notes", "Keeps the lamp.");
  await write(laptop, "Character Details", "Dry humour.");

  // The phone's save reaches the service only after the laptop has saved.
  const isSave = (request: Request) => request.postData()?.includes("save_state") ?? false;
  // The promise runs its function at once, so `arrive` is the real release before the route can
  // need it. After the release, later saves pass without waiting.
  let arrive = () => {};
  const arriving = new Promise<void>((done) => {
    arrive = done;
  });
  await phone.route("**/zeduzururizi-core", async (route) => {
    if (isSave(route.request())) await arriving;
    await route.continue();
  });
  // The request counts as sent although the route still holds it. Its contents are therefore fixed
  // before the laptop saves, and can't include “Dry humour.”.
  const sent = phone.waitForRequest(isSave);
  await saveNotes(phone);
  await sent;
  await saveNotes(laptop);
  await expectNotesSaved(laptop);
  expect(await ines()).toMatchObject({ profile: { details: "Dry humour." } });
  // The laptop leaves the story before the phone's save gets through, so no open page there can
  // repair the loss.
  await laptop.goto("/home.html");
  arrive();
  await expectNotesSaved(phone);
  // The late save has overwritten the laptop's details for now. They must come back when the
  // laptop opens the story again, next to the phone's notes. That takes a moment, hence the poll.
  expect(await ines()).not.toMatchObject({ profile: { details: "Dry humour." } });

  await openPage(laptop, story);
  await expect.poll(ines).toMatchObject({ notes: "Keeps the lamp.", profile: { details: "Dry humour." } });
  await laptop.context().close();
});

/** Saves the notes about a character in the story's cast. */
const saveNotes = (page: Page) => page.getByRole("button", { name: "Save Character Details" }).click();
/**
 * The dialog closes after a successful save, while a refused one leaves it open with an alert.
 * Both helpers stand below the tests that use them, which works because the tests run after the
 * whole module has been loaded.
 */
const expectNotesSaved = (page: Page) => expect(page.getByRole("dialog")).toHaveCount(0);
