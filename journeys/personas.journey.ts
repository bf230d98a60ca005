/*
 * Takes members through the life of a persona: creating one in the simple or the advanced way,
 * resuming drafts, editing, copying, and playing a story as one. The tests drive the pages and
 * compare the outcome with the persona list of the backend. Much of what they check is text in
 * progress, which has to outlast page changes, failed saves, lost answers and a second tab without
 * ending up in the wrong persona. The last test covers the same road for somebody who isn't signed
 * in yet.
 */
import type { Page } from "@playwright/test";
import { expect, loseNextAnswer, openPage, test, waitUntilShown } from "./fixtures";

/**
 * By default a role's name matches as a part of the text and in any case, so "Next" could also
 * find a longer label. exact rules that out.
 */
const named = (page: Page, name: string) => page.getByRole("button", { name, exact: true });

/**
 * Expects the first step of the simple creator to be open, and leaves the page on the second,
 * where age and picture are asked for.
 */
async function writeBasics(page: Page, name: string): Promise<void> {
  await page.getByLabel("Name").fill(name);
  await page.getByLabel("Short Description").fill("A lighthouse keeper with a past.");
  await named(page, "Next").click();
}

test("a persona in three steps becomes the main one and can be played", async ({ page, member, backend }) => {
  await openPage(page, "/persona-create.html");
  await page.getByRole("button", { name: "Simple Creation" }).click();
  await writeBasics(page, "Mira");

  // 17 is the highest age that is refused. The form must stay on this step, since the next lines
  // correct the age there.
  await page.getByLabel("Age", { exact: true }).fill("17");
  await named(page, "Next").click();
  await expect(page.getByText("Persona ages must be 18 or older.")).toBeVisible();
  await page.getByLabel("Age", { exact: true }).fill("25");
  // PICTURE is declared further down. That works because test bodies run after the whole module
  // has been evaluated.
  await page.locator("#spa-file").setInputFiles({ name: "mira.png", mimeType: "image/png", buffer: PICTURE });
  await named(page, "Next").click();

  await named(page, "Kind").click();
  await page.getByRole("button", { name: "Create Persona" }).click();
  await page.waitForURL(/persona-detail/);
  // Nobody chose this persona as the main one. Being the first is enough.
  await expect(page.locator("#detail-status")).toHaveText("Main Persona");
  await expect(page.locator("#detail-facts")).toContainText("25");

  const answer = await backend.edge<{ items: Record<string, unknown>[] }>(member, "zeduzururizi-core", "list_personas");
  expect(answer.items.map(({ name }) => name)).toEqual(["Mira"]);
  // The picture was given as a file, and the stored persona refers to it by an address in the
  // storage.
  expect(answer.items[0]?.image_url).toContain("/storage/");
  // Spreading localStorage copies its entries into a plain object that can be turned into text.
  // The picture itself must not be kept there as a data address.
  const kept = await page.evaluate(() => JSON.stringify({ ...localStorage }));
  expect(kept).not.toContain("data:image");

  // The second persona is made behind the page's back. The start dialog must offer both and still
  // have the main one selected.
  await backend.edge(member, "zeduzururizi-core", "create_persona", { persona: { name: "Aurel" } });
  await openPage(page, "/library.html");
  await page.getByRole("button", { name: "Start" }).first().click();
  await expect(page.locator("[name=persona] option")).toHaveCount(2);
  await expect(page.locator("[name=persona] option:checked")).toHaveText("Mira");

  await page.getByLabel("Story start date").fill("2024-05-01");
  await page.getByRole("button", { name: "Start RP" }).click();
  await page.waitForURL(/rp-chat-v2/);
  await openPage(page, "/persona-detail.html");
  // Label and value are read as one text: "Total RPs" followed by 1, for the story that was just
  // started.
  await expect(page.locator("#quick-info")).toContainText("Total RPs1");
  await page.locator("#recent-rps").getByRole("link").click();
  await page.waitForURL(/rp-chat-v2/);
  await openPage(page, "/persona-detail.html");
  await named(page, "Delete").click();
  await expect(page.getByRole("dialog")).toContainText("you can still start new stories with them");
  // Cancelling leaves the persona in place, which the duplication below relies on.
  await named(page, "Cancel").click();
  // A double click must make a single copy. The exact list of names below would fail with a second
  // one.
  await named(page, "Duplicate").dblclick();
  await expect(page.locator("#detail-status")).toHaveText(
    "Persona · Only on this device: edit and save to play as them",
  );
  await openPage(page, "/personas.html");
  await expect(page.locator(".persona-card .name a")).toHaveText(["Mira", "Mira (Copy)"]);
});

test("a half-written advanced persona can be resumed, and saved from the review", async ({ page, member, backend }) => {
  await openPage(page, "/persona-create.html");
  await page.getByRole("button", { name: "Advanced Creation" }).click();
  // The name is still empty, so the first step has to refuse to go on.
  await named(page, "Next").click();
  await expect(page.getByText("Enter a name to continue.")).toBeVisible();
  await page.getByLabel("Persona Name").fill("Aurel");
  // Waiting for the title of the next step keeps the following action from landing on the step
  // that is being left.
  const goOn = async (title: string) => {
    await named(page, "Next").click();
    await expect(page.getByRole("heading", { level: 1 })).toContainText(title);
  };
  for (const title of ["Appearance", "Personality & Preferences"]) await goOn(title);
  await named(page, "Add Custom Trait").click();
  // The keys go to whatever has the focus, so this also needs the button above to put the focus in
  // the new trait's field.
  await page.keyboard.type("Patient");
  // A trait that was typed but not added is kept, whichever way the member leaves the step.
  await named(page, "Go back").click();
  await goOn("Personality & Preferences");
  await expect(named(page, "Patient")).toBeVisible();
  await goOn("Life & Relationships");
  await page.getByLabel("Family").fill("A sister in the north");

  // Leaving for another page loads the creator anew, so the text can only come back from a saved
  // draft.
  await openPage(page, "/home.html");
  await openPage(page, "/persona-create.html");
  await named(page, "Resume saved draft").click();
  // Resuming opens the step that the member had reached, not the first one.
  await expect(page.getByLabel("Family")).toHaveValue("A sister in the north");
  await named(page, "Next").click();
  await named(page, "Next").click();
  await named(page, "Review Persona").click();
  // Sections that were skipped are shown as empty in the review, next to the one that was filled
  // in.
  await expect(page.getByText("No details added.").first()).toBeVisible();
  await expect(page.getByText("A sister in the north")).toBeVisible();
  // One save is refused. The second click then succeeds with nothing typed again, so the failure
  // must leave the draft as it was.
  await backend.fault({
    call: "functions/zeduzururizi-core/create_persona",
    member: member.id,
    refuse: { status: 500, error: "Try again later." },
  });
  await named(page, "Save Persona").click();
  await expect(page.getByText("Try again later.")).toBeVisible();
  await named(page, "Save Persona").click();
  await page.waitForURL(/persona-detail/);
  await expect(page.locator("#detail-name")).toHaveText("Aurel");
});

test("a short edit keeps long notes whole, and an abandoned edit leaves the saved persona as it is", async ({
  page,
  member,
  backend,
}) => {
  await openPage(page, "/persona-create.html#simple/0");
  await writeBasics(page, "Mira");
  await page.locator("#spa-file").setInputFiles({ name: "mira.png", mimeType: "image/png", buffer: PICTURE });
  await named(page, "Next").click();
  // A picture that the member has removed again is never sent.
  await page.goBack();
  // Going back one entry in the history returns from the third step to the second, where the
  // chosen picture is still shown. That no picture was sent is checked at the end, where no stored
  // persona may mention the storage.
  await named(page, "Remove image").click();
  await named(page, "Next").click();
  await page.getByRole("button", { name: "Create Persona" }).click();
  await page.waitForURL(/persona-detail/);
  await waitUntilShown(page);

  // The sentence with its space has 31 characters. 97 times that is 3007, and the cut leaves
  // exactly 3000, ending in the middle of a sentence.
  const notes = "She counts the ships at night. ".repeat(97).slice(0, 3000);
  await named(page, "Notes").click();
  await page.getByLabel("Personal notes").fill(notes);
  await named(page, "Save notes").click();
  await expect(page.getByText("Notes saved on this device.")).toBeVisible();
  const id = new URL(page.url()).searchParams.get("id");

  await openPage(page, `/persona-create.html?id=${id}#simple/0`);
  // Only the name changes. The notes pass through the last step of the short form, and must come
  // out of both the form and the save in full length.
  await page.getByLabel("Name").fill("Mira Vale");
  await named(page, "Next").click();
  await named(page, "Next").click();
  await expect(page.getByLabel("Additional Notes")).toHaveValue(notes);
  await page.getByRole("button", { name: "Save Persona" }).click();
  await page.waitForURL(/persona-detail/);
  await waitUntilShown(page);
  await expect(page.getByLabel("Personal notes")).toHaveValue(notes);

  // From here on the edit is left unsaved: the name is typed over, and the creator is then opened
  // without an id.
  await openPage(page, `/persona-create.html?id=${id}#simple/0`);
  await page.getByLabel("Name").fill("Somebody else");
  await openPage(page, "/persona-create.html");
  await page.getByRole("button", { name: "Simple Creation" }).click();
  // The new persona takes over the changed name but not the description, which belongs to the
  // saved persona and wasn't touched in the edit.
  await expect(page.getByLabel("Name")).toHaveValue("Somebody else");
  await expect(page.getByLabel("Short Description")).toHaveValue("");
  await writeBasics(page, "Somebody else");
  await named(page, "Next").click();
  await page.getByRole("button", { name: "Create Persona" }).click();
  await page.waitForURL(/persona-detail/);
  await openPage(page, "/personas.html");
  // The first name is still the saved one. Had the abandoned edit reached that persona, "Somebody
  // else" would be listed twice.
  await expect(page.locator(".persona-card .name a")).toHaveText(["Mira Vale", "Somebody else"]);
  const answer = await backend.edge<{ items: unknown[] }>(member, "zeduzururizi-core", "list_personas");
  expect(answer.items).toHaveLength(2);
  expect(JSON.stringify(answer.items)).not.toContain("/storage/");
});

test("a sample can be edited into a persona of one's own, and a failed save loses no text", async ({
  page,
  member,
  backend,
}) => {
  await openPage(page, "/personas.html");
  // The options button may be hidden while the pointer is elsewhere. includeHidden lets the
  // locator find it, and a dispatched event doesn't wait for it to be visible, as a click would.
  await page
    .locator(".persona-card")
    .nth(1)
    .getByRole("button", { name: /^Options for/, includeHidden: true })
    .dispatchEvent("click");
  await page.getByRole("button", { name: "Set as default" }).click();
  await expect(page.locator(".persona-card.is-default .name a")).toHaveText("Tamsin");

  // The address leads straight to the third step of the simple form, with the sample of this id as
  // the starting point.
  await openPage(page, "/persona-create.html?id=1#simple/2");
  await page.getByLabel("Backstory").fill("Born on a ferry.");
  // Saving an edited sample calls create_persona, so that is the call to refuse. The second save
  // sends the backstory without it being typed again.
  await backend.fault({
    call: "functions/zeduzururizi-core/create_persona",
    member: member.id,
    refuse: { status: 500, error: "Try again later." },
  });
  await page.getByRole("button", { name: "Save Persona" }).click();
  await expect(page.getByText("Try again later.")).toBeVisible();
  await page.getByRole("button", { name: "Save Persona" }).click();
  await page.waitForURL(/persona-detail/);
  // The sample was the default one before, and the persona made from it takes over that place.
  await expect(page.locator("#detail-status")).toHaveText("Main Persona");
  await openPage(page, "/personas.html");
  await expect(page.locator(".persona-card")).toHaveCount(5);
});

// Playwright sets up a fixture only when a test names it. The member is therefore asked for here
// although the body has no use for the value.
test("Edit asks which way to use, and Back leads through the creator's steps", async ({ page, member: _signedIn }) => {
  await openPage(page, "/personas.html");
  await page.getByRole("link", { name: "Tamsin", exact: true }).click();
  await page.waitForURL(/persona-detail/);
  await waitUntilShown(page);
  await page.locator("#detail-edit").click();
  await named(page, "Advanced").click();
  // The address carries the id, the chosen way and the step, and so the choice in the dialog can
  // be seen in it.
  await page.waitForURL(/persona-create\.html\?id=1#advanced\/0/);
  await waitUntilShown(page);
  await expect(page.getByLabel("Persona Name")).toHaveValue("Tamsin");
  await page.locator(".creator-stage-actions button").first().click();
  await expect(page.getByRole("button", { name: "Simple Creation" })).toBeVisible();
  await page.getByRole("button", { name: "Simple Creation" }).click();
  // Switching to the other way of writing keeps the persona that is being edited, instead of
  // starting an empty one.
  await expect(page.locator("#spbi-name")).toHaveValue("Tamsin");

  // The other address for editing leads to the creator, and has to hand on both the query and the
  // part after the hash.
  await page.goto("/persona-edit.html?id=1#advanced/1");
  await page.waitForURL(/persona-create\.html\?id=1#advanced\/1/);
});

test("a half-written persona stays while another one is edited, and can be written in two tabs", async ({
  page,
  member: _signedIn,
  context,
}) => {
  await openPage(page, "/persona-create.html#simple/0");
  await page.getByLabel("Name").fill("Mira");
  await openPage(page, "/personas.html");
  await page.getByRole("link", { name: "Tamsin", exact: true }).click();
  await page.waitForURL(/persona-detail/);
  // An edit starts while the new persona is still unfinished. The two drafts have to be kept
  // apart.
  await openPage(page, "/persona-create.html?id=1#simple/0");
  await page.getByLabel("Short Description").fill("Restless.");
  await openPage(page, "/persona-create.html");
  const waiting = page.locator(".creator-resume > div");
  // Both drafts are offered, the one written last first. The exact list also excludes any further
  // draft.
  await expect(waiting).toHaveText([/Editing: Tamsin/, /New persona: Mira/]);
  await waiting.filter({ hasText: "Tamsin" }).getByRole("button").click();
  await expect(page.locator("#spbi-name")).toHaveValue("Tamsin");
  // Returns from the resumed form to the choice of drafts, so that the other one can be opened
  // from there.
  await page.goBack();
  await waiting.filter({ hasText: "Mira" }).getByRole("button").click();
  await expect(page.locator("#spbi-name")).toHaveValue("Mira");

  // Pages of one context share their storage, as two tabs of a browser do.
  const second = await context.newPage();
  await openPage(second, "/persona-create.html#simple/0");
  await second.getByLabel("Short Description").fill("A lighthouse keeper.");
  await expect(page.getByLabel("Short Description")).toHaveValue("A lighthouse keeper.");
  // Now the change goes the other way. The second tab saves the persona, and must do so under the
  // name that was typed in the first.
  await page.getByLabel("Name").fill("Mira Vale");
  await named(second, "Next").click();
  await named(second, "Next").click();
  await second.getByRole("button", { name: "Create Persona" }).click();
  await second.waitForURL(/persona-detail/);
  await expect(second.locator("#detail-name")).toHaveText("Mira Vale");
  // Once the draft has become a persona, the form in the other tab is emptied too, so the same
  // persona can't be created from there again.
  await expect(page.locator("#spbi-name")).toHaveValue("");
});

test("a persona whose answer got lost is found again, and the next one doesn't replace them", async ({
  page,
  member,
  backend,
}) => {
  await openPage(page, "/personas.html");
  await page.locator("#new-persona").click();
  await page.waitForURL(/persona-create/);
  await page.getByRole("button", { name: "Simple Creation" }).click();
  await writeBasics(page, "Mira");
  await named(page, "Next").click();
  // The backend carries out the call and only its answer is lost. The page can't know whether the
  // persona exists, so it reports that nothing was confirmed.
  await loseNextAnswer(page, "**/zeduzururizi-core");
  await page.getByRole("button", { name: "Create Persona" }).click();
  await expect(page.getByText("The server did not confirm your Persona.").first()).toBeVisible();

  await openPage(page, "/personas.html");
  await page.locator("#new-persona").click();
  await page.waitForURL(/persona-create/);
  await page.getByRole("button", { name: "Simple Creation" }).click();
  // The form has to start empty. If it resumed the unconfirmed persona, the next save could
  // overwrite that one or repeat it.
  await expect(page.getByLabel("Name")).toHaveValue("");
  await writeBasics(page, "Bruno");
  await named(page, "Next").click();
  await page.getByRole("button", { name: "Create Persona" }).click();
  await page.waitForURL(/persona-detail/);
  await waitUntilShown(page);
  const { items } = await backend.edge<{ items: { name: string }[] }>(member, "zeduzururizi-core", "list_personas");
  // Both are stored, and each of them once. Sorting leaves the order of the answer out of the
  // comparison.
  expect(items.map(({ name }) => name).sort()).toEqual(["Bruno", "Mira"]);

  // Back skips the creator's steps.
  await page.goBack();
  // The filter picks out the two personas of this test, since the page can list others as well.
  await expect(page.locator(".persona-card .name a", { hasText: /Mira|Bruno/ })).toHaveText(["Mira", "Bruno"]);
});

const PICTURE = Buffer.from(
  "iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNkYPhfDwAChwGA60e6kgAAAABJRU5ErkJggg==",
  "base64",
);

test("a newcomer who first needs an account and a persona still gets to the story that they chose", async ({
  page,
  backend,
}) => {
  test.slow();
  // The password is set here because this test signs in through the form, unlike those that ask
  // for the member fixture.
  const newcomer = await backend.newMember({ password: "a long enough password" });
  await openPage(page, "/home.html");
  await page.locator(".story-card").first().getByRole("button", { name: "Start" }).click();
  // A locator is looked up anew at each use, so this one also finds the dialog when it opens again
  // on a later page.
  const startDialog = page.getByRole("dialog", { name: /^Start / });
  // The test takes whichever story comes first, and remembers its title to recognise the same
  // story after the detours.
  const title = (await startDialog.getByRole("heading").textContent()) ?? "";
  await startDialog.getByRole("link", { name: "Create account" }).click();
  await page.getByLabel("Email").fill(newcomer.email);
  // They already have an account.
  await page.getByRole("link", { name: "Log In" }).click();
  // The sign-up form is replaced a moment later, and has the same fields.
  await expect(page.getByRole("button", { name: "Log in" })).toBeVisible();
  // The address typed for signing up is carried over to the login form.
  await expect(page.getByLabel("Email")).toHaveValue(newcomer.email);
  await page.getByRole("textbox", { name: "Password" }).fill("a long enough password");
  await page.getByRole("button", { name: "Log in" }).click();

  // After the login, the dialog opens by itself for the chosen story.
  await expect(startDialog.getByRole("heading")).toHaveText(title);
  // They can look at an example first.
  await openPage(page, "/persona-detail.html?id=1");
  // A count of 0 would be met at once on a page that is still loading. Waiting for the network to
  // settle first gives an unwanted dialog the time to appear.
  await page.waitForLoadState("networkidle");
  await expect(startDialog).toHaveCount(0);
  await page.goBack();
  await startDialog.getByRole("link", { name: "Create Persona" }).click();
  await page.getByRole("button", { name: "Simple Creation" }).click();
  await writeBasics(page, "Mira");
  await page.getByLabel("Age", { exact: true }).fill("25");
  await named(page, "Next").click();
  await page.getByRole("button", { name: "Create Persona" }).click();
  await page.waitForURL(/persona-detail/);

  // Creating the persona leads back to the same story a second time, now ready to be started.
  await expect(startDialog.getByRole("heading")).toHaveText(title);
  await startDialog.getByLabel("Story start date").fill("1893-10-02");
  await startDialog.getByRole("button", { name: "Start RP" }).click();
  await page.waitForURL(/rp-chat-v2/);
  await openPage(page, "/home.html");
  // Waiting for this button shows that the page has loaded before the absence of a dialog is
  // checked. The story has been started, so it must not be offered again.
  await expect(page.getByRole("button", { name: "Continue RP" })).toBeVisible();
  await expect(page.getByRole("dialog")).toHaveCount(0);
});
