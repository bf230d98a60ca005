/*
 * Browser journeys that drive the story tools through Playwright against a local backend. Each
 * test creates its own RP for the member, opens a route in the page, acts as a player would, then
 * checks what the page shows, what the backend stored, or both. Failures are staged through the
 * backend fixture, which can refuse a call or hold it until released, and through the browser
 * context, which can go offline. Faults and holds are set up before the click that should meet
 * them.
 */
import type { Page } from "@playwright/test";
import type { TestMember } from "../local-backend/testing";
import { recordOf, recordsOf } from "../src/kit/read";
import { choose, clockAhead, expect, type Fixtures, test, waitUntilShown } from "./fixtures";

/**
 * Sent as the PNG in the portrait journey, where the upload must be accepted.
 */
const PNG = Buffer.from(
  "iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==",
  "base64",
);

/**
 * The tool is picked by the hash route, and the wait belongs to the opening, so callers can act as
 * soon as this resolves. A later reload skips this helper, so tests that reload repeat the wait or
 * rely on a retrying assertion.
 */
async function openTool(page: Page, rpId: string, route: string): Promise<void> {
  await page.goto(`rp-chat-v2/index.html?rp=${rpId}#/${route}`);
  await waitUntilShown(page);
}

/**
 * Resolves after the click, not after the answer. A test that needs the finished reply waits for
 * an enabled Regenerate button on the last AI bubble.
 */
async function send(page: Page, text: string): Promise<void> {
  await page.getByRole("textbox", { name: "Your character’s action or dialogue" }).fill(text);
  await page.getByRole("button", { name: "Send message" }).click();
}

/**
 * Retries until the whole toast text matches, not just a part of it. The promise must be awaited,
 * or a mismatch would not fail the step that caused it.
 */
const expectToast = (page: Page, text: string) => expect(page.locator("#toast")).toHaveText(text);

/** Gives the story a long timeline, as after a year of playing. */
async function withTimeline(backend: Fixtures["backend"], member: TestMember, rpId: string): Promise<void> {
  // Ids count from 0 and titles from 1, so index 40 is "event 40" with the title "Night 41". Only
  // that event carries type, sceneId and date; for the others the condition is false, and
  // spreading false adds nothing.
  const events = Array.from({ length: 60 }, (_, at) => ({
    id: `event ${at}`,
    title: `Night ${at + 1}`,
    description: "The lamp burned until morning.",
    ...(at === 40 && { type: "Festival", sceneId: "s1", date: "1023" }),
  }));
  const { state } = await backend.edge(member, "zeduzururizi-core", "get_rp_bundle", { id: rpId });
  // The stored world bible is copied into the payload first, so its other fields are sent back
  // along with the replaced timeline.
  const payload = { ...recordOf(recordOf(state).world_bible), story_timeline: events };
  await backend.edge(member, "zeduzururizi-core", "save_state", { rp_id: rpId, doc_type: "world_bible", payload });
}

const composer = (page: Page) => page.getByRole("textbox", { name: "Your character’s action or dialogue" });
const button = (page: Page, name: string | RegExp) => page.getByRole("button", { name });
/**
 * Refuses a matching call of this member with a 409 and the text "Not now.". The journeys repeat
 * the same click afterwards and expect success, so one refusal must be used up by one call. Set it
 * directly before the action that should fail, or another call could consume it.
 */
const refuse = (backend: Fixtures["backend"], { email }: TestMember, call: string) =>
  backend.fault({ call: `functions/zeduzururizi-${call}`, member: email, refuse: { status: 409, error: "Not now." } });

test("every tool can be reached from the chat, and leads back to the half-typed sentence", async ({
  page,
  backend,
  member,
}) => {
  const rpId = await backend.newRp(member);
  await openTool(page, rpId, "chat");
  // The sentence breaks off mid-word and is never sent, so finding it again proves that the draft
  // survives a visit to each tool.
  await composer(page).fill("I reach for the la");
  for (const [group, tool] of [
    ["Story & Scene", "Date & Timeline"],
    ["VESK & Continuity", "Timeline & Events"],
    ["POV & Narration", "Story Perspective"],
    ["RP Management", "Full Clone"],
  ]) {
    await button(page, "Open RP Control Centre").click();
    await button(page, String(group)).click();
    await button(page, String(tool)).click();
    // Focus must move to the tool's main heading, so that keyboard and screen reader users land in
    // the new view.
    await expect(page.getByRole("heading", { name: tool, level: 1 })).toBeFocused();
    await button(page, "Return to RP").click();
    await expect(composer(page)).toHaveValue("I reach for the la");
  }
});

test("an event in a long timeline can be found and edited, and Back leads to its place", async ({
  page,
  backend,
  member,
}) => {
  const rpId = await backend.newRp(member);
  await withTimeline(backend, member, rpId);
  await openTool(page, rpId, "timeline");
  // Reads the timeline from the backend rather than the page, so the checks below see what was
  // really saved.
  const stored = async () => {
    const { state } = await backend.edge(member, "zeduzururizi-core", "get_rp_bundle", { id: rpId });
    return recordsOf(recordOf(recordOf(state).world_bible).story_timeline);
  };
  await button(page, "Details for Night 41").click();
  await button(page, "Edit event").click();
  await page.getByLabel("Event title").fill("The night of lanterns");
  await page.getByLabel("Mark as important").check();
  await refuse(backend, member, "core/save_state");
  await button(page, "Save event").click();
  await expectToast(page, "Not now.");
  // The form is not filled in again: the second click must save the same edits that the refused
  // attempt left in place.
  await button(page, "Save event").click();
  await expectToast(page, "Saved to your account");
  await expect(page.locator(".event-detail")).toContainText(/The night of lanterns\s*1023.*Festival/);
  // Index 40 shows that the edit kept the event's position. The id, type, sceneId and date were
  // not touched in the form and must come through unchanged.
  expect((await stored())[40]).toMatchObject({
    id: "event 40",
    title: "The night of lanterns",
    type: "Festival",
    sceneId: "s1",
    date: "1023",
    important: true,
  });
  // toMatchObject ignores extra properties, so the absence of a phase needs its own check.
  expect((await stored())[40]).not.toHaveProperty("phase");

  await page.goBack();
  // The card sits at place 41 of 60, so being in the viewport means that the list returned to it
  // and not to its top. The reload below must keep the place too.
  await expect(button(page, "Details for The night of lanterns")).toBeInViewport();
  await page.reload();
  await expect(button(page, "Details for The night of lanterns")).toBeInViewport();
  await button(page, "Details for Night 42").click();
  await button(page, "Delete event").click();
  // The button that opened the dialog has the same name, so the search is limited to the dialog.
  await page.getByRole("dialog").getByRole("button", { name: "Delete event" }).click();
  await expect(page.locator(".event-card")).toHaveCount(59);
  // The card can leave the page before the save reaches the backend, hence the polling. 60 events
  // less the deleted one make 59.
  await expect.poll(async () => (await stored()).length).toBe(59);
  await button(page, "Add timeline event").first().click();
  await page.getByLabel("Event title").fill("No, not that");
  await button(page, "Cancel").click();
  await button(page, "Add timeline event").first().click();
  // The cancelled title must not reappear when a new event is started.
  await expect(page.getByLabel("Event title")).toHaveValue("");
  await page.getByLabel("Event title").fill("A new lamp");
  await button(page, "Save event").click();
  await expect(page.locator(".event-detail")).toContainText("Manual event");
});

test("the story's date and clock are set, corrected and kept", async ({ page, backend, member }) => {
  const rpId = await backend.newRp(member);
  await openTool(page, rpId, "date");
  const save = async () => {
    await button(page, "Save changes").click();
    await expectToast(page, "Saved to your account");
  };
  // Without the exact match, "Date" would also find the label "Custom calendar date or era", since
  // label matching otherwise accepts substrings in any case.
  const day = page.getByLabel("Date", { exact: true });
  const custom = page.getByLabel("Custom calendar date or era");
  await choose(page, "Time or phase", "Evening");
  // Saving "Evening" alone gives the later correction its starting point, which the history shows
  // to the left of the arrow.
  await save();
  await choose(page, "When does this story happen?", "Custom calendar");
  await custom.fill("14 Moonfall");
  await choose(page, "When does this story happen?", "Set a date");
  await day.fill("2024-05-02");
  await choose(page, "When does this story happen?", "Custom calendar");
  // Each calendar choice keeps its own value: the custom date is still there after a detour
  // through the dated form.
  await expect(custom).toHaveValue("14 Moonfall");
  await choose(page, "When does this story happen?", "Set a date");
  await choose(page, "Time or phase", "Specific time…");
  await page.getByLabel("Story time in hours and minutes").fill("21:30");
  // Nothing has been saved since "Evening", so this reload checks that the unsaved form is
  // restored. The second reload, after the save, checks the stored values.
  await page.reload();
  await waitUntilShown(page);
  await expect(day).toHaveValue("2024-05-02");
  await save();
  await page.reload();
  await waitUntilShown(page);
  await expect(day).toHaveValue("2024-05-02");
  await expect(page.getByLabel("Story time in hours and minutes")).toHaveValue("21:30");
  await expect(page.locator(".key-events li").first()).toContainText("Manual time correction");
  // The custom date was never saved, so the entry leads straight from "Evening" to the date and
  // time set last.
  await expect(page.locator(".key-events li").first()).toContainText("Evening → May 2, 2024 · 21:30");

  await button(page, "Add timeline event").click();
  const dialog = page.getByRole("dialog");
  await dialog.getByLabel("Event title").fill("The bell");
  await refuse(backend, member, "core/save_state");
  await dialog.getByRole("button", { name: "Save event" }).click();
  // A refusal while the dialog is open is reported inside it. The dialog stays open with its title
  // filled in, so the next click can save.
  await expect(dialog.getByRole("status")).toHaveText("Not now.");
  await dialog.getByRole("button", { name: "Save event" }).click();
  await expect(page.locator(".key-events li").last()).toContainText("The bell");
});

test("a newly chosen persona is played at once, unless the service refuses the change", async ({
  page,
  context,
  backend,
  member,
}) => {
  const rpId = await backend.newRp(member);
  // The two entries differ in shape: one has a UUID, a role and an image, the other a numeric id
  // and a description.
  const personas = [
    {
      id: "00000000-0000-4000-8000-000000000001",
      name: "Ysolde",
      role: "The pilot",
      image: "data:image/png;base64,AA==",
    },
    { id: 7, name: "Wren", description: "Gentle and stubborn." },
  ];
  // The script runs before the page's own code on every load, so a reload resets this key to the
  // same list. Edits that survive a reload therefore can't come from it.
  await context.addInitScript(
    (kept) => localStorage.setItem("rerozora-personas", kept),
    JSON.stringify({ personas, defaultId: null, recent: [] }),
  );
  await openTool(page, rpId, "persona/edit");
  await page.getByLabel("Role in this story").fill("Somebody else");
  await button(page, "Choose persona").click();
  await refuse(backend, member, "write/update_rp");
  await button(page, /Ysolde/).click();
  await expectToast(page, "Not now.");
  // The refused change leaves the old persona in place, and the role typed before it, still
  // unsaved, is not lost.
  await expect(page.getByLabel("RP display name")).toHaveValue("Robin");
  await expect(page.getByLabel("Role in this story")).toHaveValue("Somebody else");

  await backend.fault({
    call: "functions/zeduzururizi-images/upload",
    member: member.email,
    refuse: { status: 400, error: "This picture was refused." },
  });
  await button(page, "Choose persona").click();
  await button(page, /Ysolde/).click();
  await expectToast(page, "This picture was refused.");
  // A refused picture does not undo the choice: the toast reports the upload, yet Ysolde's role is
  // already in the form.
  await expect(page.getByLabel("Role in this story")).toHaveValue("The pilot");
  await page.getByLabel("Short description").fill("Never lost.");
  await button(page, "Advanced edit").click();
  await button(page, "Background").click();
  await page.getByLabel("RP background").fill("Born at sea.");
  await button(page, "Save changes").click();
  await expectToast(page, "Saved to your account");

  await button(page, "Choose persona").click();
  await context.setOffline(true);
  await button(page, /Wren/).click();
  await expectToast(page, "Saved on this device. Your changes will sync when you’re back online.");
  await context.setOffline(false);
  // No click happens after the connection returns, so the waiting change must be sent by itself.
  await expectToast(page, "Saved to your account");
  const rps = await backend.sql("select persona_id, persona_name from rps where id = $1", [rpId]);
  // The numeric id 7 is stored in prefixed form, as "saved-persona-7".
  expect(rps).toEqual([{ persona_id: "saved-persona-7", persona_name: "Wren" }]);
  await page.reload();
  await waitUntilShown(page);
  await expect(page.getByLabel("Short description")).toHaveValue("Gentle and stubborn.");
  await button(page, "Choose persona").click();
  await button(page, /Ysolde/).click();
  // Ysolde's entry in the list has no description, so this text must come from the edit saved
  // earlier for this story.
  await expect(page.getByLabel("Short description")).toHaveValue("Never lost.");
});

test("the scene can be edited while a reply is being written, and nothing is lost or doubled", async ({
  page,
  backend,
  member,
}) => {
  const rpId = await backend.newRp(member);
  await openTool(page, rpId, "chat");
  const reply = await backend.hold({
    call: "functions/zeduzururizi-chat",
    member: member.email,
    holdBefore: "reply",
  });
  await send(page, "I light the lamp.");
  // Waits until the chat call is held at the backend, so that the scene is certainly edited while
  // the reply is pending.
  await reply.arrived();

  await page.locator('[data-route="scene"]').first().click();
  await page.locator('#scene [name="sceneTitle"]').fill("The lamp room");
  await page.getByRole("button", { name: "Save changes" }).click();
  await expectToast(page, "Saved to your account");
  await page.getByRole("button", { name: "Return to RP" }).click();
  await expect(page.locator(".user-bubble").last()).toContainText("I light the lamp.");
  await expect(page.locator(".transcript > :last-child").getByTestId("typing")).toBeVisible();
  // The message has no answer yet, but one is on its way, so the page must not offer to generate
  // another.
  await expect(page.locator(".transcript")).not.toContainText("Generate a fresh reply");
  await reply.release();
  // Regenerate becomes available once the reply is complete. Reloading earlier would cut into the
  // part being tested.
  await expect(page.locator(".ai-bubble").last().getByRole("button", { name: "Regenerate" })).toBeEnabled();

  await page.reload();
  await waitUntilShown(page);
  await expect(page.locator(".scene-banner strong")).toHaveText("The lamp room");
  const memories = await backend.sql<{ title: string }>("select title from rp_memories where rp_id = $1", [rpId]);
  // A Set drops duplicates, so equal sizes mean that no memory was stored twice. Titles A, B, A
  // would give 2 against 3.
  expect(new Set(memories.map(({ title }) => title)).size).toBe(memories.length);
});

/** Changes a field of the scene's form without a connection, and closes the page. */
async function writeOffline(page: Page, name: string, text: string): Promise<void> {
  const field = page.locator(`#scene [name="${name}"]`);
  // The form must have loaded before the connection is cut.
  await expect(field).toBeVisible();
  // This applies to the whole browser context and outlasts the closed page, so callers must go
  // online again before opening another.
  await page.context().setOffline(true);
  await field.fill(text);
  await page.getByRole("button", { name: "Save changes" }).click();
  // Waiting for this toast ensures that the change is kept on the device before the page closes.
  await expectToast(page, "Saved on this device. Your changes will sync when you’re back online.");
  await page.close();
}

test("a change made without a connection is kept when the page closes, and saved by the next one", async ({
  page,
  context,
  backend,
  member,
}) => {
  const rpId = await backend.newRp(member);
  await openTool(page, rpId, "scene");
  await writeOffline(page, "sceneTitle", "The lamp room");
  await context.setOffline(false);
  const tabs = [await context.newPage(), await context.newPage()];
  // Both tabs open at once and find the same waiting change, and both must end up showing it.
  await Promise.all(tabs.map((tab) => openTool(tab, rpId, "chat")));
  for (const tab of tabs) await expect(tab.locator(".scene-banner strong")).toHaveText("The lamp room");
});

test("a change is saved even if its tab is closed during the save", async ({ page, context, backend, member }) => {
  const rpId = await backend.newRp(member);
  await openTool(page, rpId, "scene");
  await page.locator('#scene [name="sceneTitle"]').fill("The lamp room");
  // Set after the page has opened, so that the call held is the read made during the save and not
  // the one made on loading.
  const reading = await backend.hold({ call: "functions/zeduzururizi-core/get_rp_bundle", member: member.email });
  await page.getByRole("button", { name: "Save changes" }).click();
  // The tab is closed only when the save is known to be under way. The held call is released after
  // the tab has gone.
  await reading.arrived();
  await page.close();
  await reading.release();
  const next = await context.newPage();
  await openTool(next, rpId, "chat");
  await expect(next.locator(".scene-banner strong")).toHaveText("The lamp room");
});

test("when text written without a connection meets newer text, the member chooses between them", async ({
  page,
  context,
  backend,
  member,
}) => {
  const rpId = await backend.newRp(member);
  await openTool(page, rpId, "scene");
  await writeOffline(page, "location", "The lamp room");
  const payload = { location: "The engine room" };
  // This write goes to the backend directly, unaffected by the offline browser, and makes the
  // stored location newer than the text waiting on the device.
  await backend.edge(member, "zeduzururizi-core", "save_state", { rp_id: rpId, doc_type: "scene", payload });
  await context.setOffline(false);
  const next = await context.newPage();
  await openTool(next, rpId, "scene");
  await expect(next.getByRole("dialog")).toContainText("The engine room");
  // Reloading without an answer must not settle the conflict: the choice has to be offered again,
  // with the member's own text still available.
  await next.reload();
  await next.getByRole("button", { name: "Save mine instead" }).click();
  await expect(next.locator('#scene [name="location"]')).toHaveValue("The lamp room");
});

test("a portrait that the member chooses stays with the RP", async ({ page, backend, member }) => {
  const rpId = await backend.newRp(member);
  await openTool(page, rpId, "pictures");
  const portrait = page.locator(".persona-card .avatar img");
  await expect(portrait).toHaveCount(0);
  await page.getByRole("button", { name: "Change the portrait of Robin" }).click();
  const upload = page.locator("#picture-upload");
  // The GIF is tried first, so the refusal is seen while there is still no portrait.
  await upload.setInputFiles({ name: "me.gif", mimeType: "image/gif", buffer: Buffer.from("GIF89a") });
  await expectToast(page, "Choose a PNG, JPEG or WebP under 2 MB.");
  await upload.setInputFiles({ name: "me.png", mimeType: "image/png", buffer: PNG });
  await expectToast(page, "RP image saved; master portraits unchanged.");
  await expect(portrait).toBeVisible();
  await page.reload();
  await waitUntilShown(page);
  await expect(portrait).toBeVisible();
});

test("a World Bible category can be filled from the story, also in the background", async ({
  page,
  backend,
  member,
}) => {
  const rpId = await backend.newRp(member);
  await openTool(page, rpId, "bible/6");
  // Lets the test pass through the waiting of an autofill without spending that time for real.
  const fastForwardUntil = await clockAhead(page);
  const autofill = async (ends: string) => {
    await page.getByRole("button", { name: "Autofill Locations" }).click();
    await page.getByRole("button", { name: "Request autofill" }).click();
    // The short timeout makes a failed look at the toast end quickly, so the clock can move on
    // before the next attempt.
    await fastForwardUntil(() => expect(page.locator(".swb-toast")).toHaveText(ends, { timeout: 100 }));
  };
  await autofill("Autofill completed.");
  // This fault is lasting, so each status check reports "queued" and the run can't be seen to
  // finish. The page must then stop waiting and say that the work goes on.
  await backend.fault({
    call: "functions/zeduzururizi-world-autofill/status",
    member: member.email,
    lasting: true,
    set: { status: "queued" },
  });
  await autofill("Autofill is still processing.");
});

test("playing a copy of a story doesn't change the original", async ({ page, backend, member }) => {
  const rpId = await backend.newRp(member);
  const messages = async (id: string) => {
    const bundle = await backend.edge(member, "zeduzururizi-core", "get_rp_bundle", { id });
    return (bundle.messages as unknown[]).map((row) => recordOf(row).content);
  };
  // Taken before the copy exists, as the measure for the original's messages at the end.
  const before = await messages(rpId);
  await openTool(page, rpId, "group/management");
  await page.getByRole("button", { name: "Full Clone" }).click();
  await page.locator('[data-action="clone-full"]').click();
  await expect(page.getByRole("dialog")).toContainText("Clone this RP?");
  await page.getByRole("button", { name: "Create copy" }).click();
  await expectToast(page, "Saved copy opened.");
  await page.getByRole("button", { name: "Return to RP" }).click();
  await send(page, "I take the other road.");
  await expect(page.locator(".user-bubble").last()).toContainText("I take the other road.");
  // The reply must be complete before the original is compared, or a late write to the wrong story
  // could be missed.
  await expect(page.locator(".ai-bubble").last().getByRole("button", { name: "Regenerate" })).toBeEnabled();
  expect(await messages(rpId)).toEqual(before);
  // The member's RPs other than the original: exactly one must exist, and it must hold the new
  // message.
  const copies = await backend.sql<{ id: string }>("select id from rps where user_id = $1 and id <> $2", [
    member.id,
    rpId,
  ]);
  expect(copies).toHaveLength(1);
  expect(await messages(copies[0]?.id ?? "")).toContain("I take the other road.");
  await page.reload();
  await expect(page.locator(".user-bubble").last()).toContainText("I take the other road.");
});
