/*
 * Plays through finding, starting and reopening stories on Home, in the library, in the search and
 * in My RPs, as a visitor and as a member. The journeys prepare data through `backend`, act on the
 * page, and compare what it shows with what is expected or what the backend reports. Several make
 * an answer late, lost or incomplete on purpose, on the backend with `fault` and `hold`, or in the
 * browser with routes and `loseNextAnswer`. They then check that a repeated start makes no second
 * story and that one member's list doesn't reach another.
 */
import type { Locator, Page, Request } from "@playwright/test";
import { recordOf } from "../src/kit/read";
import { choose, expect, loseNextAnswer, openFully, openPage, test, waitUntilDrawn, waitUntilShown } from "./fixtures";

/**
 * `hasText` matches a part of the card's text in upper or lower case. A title that another card
 * mentions as well finds both, and a click on it then fails as ambiguous.
 */
const card = (page: Page, title: string) => page.locator(".story-card", { hasText: title });
const status = (page: Page) => page.locator(".library-status");

test("a visitor reads the featured stories and learns how to play one", async ({ page }) => {
  await openPage(page, "/home.html");
  await expect(page.locator(".story-card")).toHaveCount(20);
  await expect(page.getByRole("heading", { name: "Welcome, storyteller." })).toBeVisible();
  await expect(page.locator("#continue-rp")).toBeHidden();
  // The title comes from the page, so the journey holds for whichever story is first. The
  // `Preview` buttons share a name, and their description has to tell which story each belongs to.
  const title = (await page.locator(".story-card h4").first().textContent()) ?? "";
  await expect(page.getByRole("heading", { name: title, exact: true })).toBeVisible();
  const preview = page.locator(".story-card").first().getByRole("button", { name: "Preview" });
  await expect(preview).toHaveAccessibleDescription(title);
  await preview.click();
  await page.getByRole("button", { name: "Start RP" }).click();
  await expect(page.getByRole("status").filter({ hasText: "Sign in to continue." })).toBeVisible();
  await expect(page.getByRole("dialog").getByRole("link", { name: "Sign in" })).toBeVisible();
});

test("a member searches and filters the library, also after a lost connection", async ({ page, backend, member }) => {
  // The fault is bound to this member and stays until `cut.clear()`, so the list is still missing
  // while the member types.
  const cut = await backend.fault({
    call: "functions/zeduzururizi-core/list_public_content",
    member: member.email,
    drop: "before",
    lasting: true,
  });
  await openPage(page, "/library.html");
  await expect(page.getByText("The Library could not be loaded.")).toBeVisible();
  const search = page.getByRole("searchbox", { name: "Search library" });
  // Typing and deleting before anything has loaded leaves an empty search, so the retry has to
  // bring the full list.
  await search.fill("typed all the same");
  await search.fill("");
  await cut.clear();
  await page.getByRole("button", { name: "Try again" }).click();
  // Other journeys may publish something at the same time.
  await expect.poll(async () => Number.parseInt(await status(page).innerText(), 10)).toBeGreaterThanOrEqual(25);
  // The total isn't fixed, so its text is kept here and has to come back once the search and the
  // filters are cleared.
  const all = await status(page).innerText();

  await search.fill("found family");
  await expect(status(page)).toHaveText("3 results");
  await search.fill("no such story");
  await expect(page.getByText("No creations match your search.")).toBeVisible();
  await search.fill("");

  await page.getByRole("button", { name: "Filters" }).click();
  const panel = page.getByRole("region", { name: "Library filters" });
  await panel.getByText("Mystery", { exact: true }).click();
  await panel.getByText("Tone", { exact: true }).click();
  await panel.getByText("Quiet", { exact: true }).click();
  await choose(panel, "Canon", "Full AU");
  // `Tone` is a heading and doesn't count: Mystery, Quiet and Full AU make the three.
  await expect(page.getByRole("button", { name: "Filters · 3" })).toBeVisible();
  await expect(card(page, "The Light at Skerry Vor")).toBeVisible();
  await expect(card(page, "Nine Seats")).toHaveCount(0);
  await panel.getByRole("button", { name: "Clear filters" }).click();
  await expect(status(page)).toHaveText(all);

  await openPage(page, "/global-search.html?q=lighthouse");
  await expect(page.getByRole("searchbox", { name: "Search published content" })).toBeFocused();
  await expect(status(page)).toHaveText("2 results");
  await expect(card(page, "Last Song at the Velvet Moth")).toHaveCount(0);
});

test("a member starts a story only once, even if the answer gets lost", async ({ page, backend, member }) => {
  await openPage(page, "/library.html");
  const begin = () => card(page, "The Treaty Supper").getByRole("button", { name: "Start" }).click();
  await begin();
  await expect(page.getByText("Create a Persona before starting your story.")).toBeVisible();
  await expect(page.getByRole("link", { name: "Create Persona" })).toHaveAttribute("href", /persona-create\.html$/);
  await page.getByRole("button", { name: "Close dialog" }).click();

  // The persona is created behind the page's back, without a reload, so the second `begin` has to
  // notice it.
  await backend.edge(member, "zeduzururizi-core", "create_persona", { persona: { name: "Isolde" } });
  await begin();
  const start = page.getByRole("button", { name: "Start RP" });
  // Without a date this press starts nothing; it leads the member to the date field.
  await start.click();
  const date = page.getByLabel("Story start date");
  await expect(date).toBeFocused();
  await date.fill("1812-06-24");

  const call = "functions/zeduzururizi-start-rp";
  // An answer without `rp_id` names no story to open, so the page reports it as unconfirmed and
  // keeps the date for another try.
  await backend.fault({ call, member: member.email, remove: ["rp_id"] });
  await start.click();
  await expect(
    page.getByText("The server did not confirm the new RP. Check My RPs before trying again."),
  ).toBeVisible();
  await expect(date).toHaveValue("1812-06-24");

  // While the call is held, the start stays pending. The message and the disabled button can be
  // checked without a race, and the second click of the double click meets a start in progress.
  const held = await backend.hold({ call, member: member.email });
  await start.dblclick();
  await expect(page.getByText("Starting your saved story…")).toBeVisible();
  await expect(start).toBeDisabled();
  await held.release();
  await page.waitForURL(/rp-chat-v2\/index\.html\?rp=[0-9a-f-]{36}#\/chat$/);

  // After the press without a date, a single and a double click make two calls, not three. The
  // page takes a new key after an incomplete answer, whereas after a lost one the next press has
  // to open the story already begun.
  const keys = (await backend.calls(call, member.email)).map(({ body }) => recordOf(body).idempotency_key);
  expect(keys).toHaveLength(2);
  expect(keys[0]).not.toBe(keys[1]);
  const opened = new URL(page.url()).searchParams.get("rp");
  const [latest] = await backend.edge<{ id: string; title: string }[]>(member, "zeduzururizi-core", "list_rps");
  expect(latest).toMatchObject({ id: opened, title: "The Treaty Supper", persona_name: "Isolde" });
});

test("the library keeps its search, filters and position after a visit to a story", async ({
  page,
  backend,
  member,
}) => {
  await backend.edge(member, "zeduzururizi-core", "create_persona", { persona: { name: "Isolde" } });
  await openPage(page, "/library.html");
  await page.getByRole("searchbox", { name: "Search library" }).fill("light");
  await page.getByRole("button", { name: "Filters" }).click();
  await page.getByRole("region", { name: "Library filters" }).getByText("Mystery", { exact: true }).click();
  await expect(status(page)).toHaveText("1 result");
  const expectAsLeft = async () => {
    await expect(page.getByRole("searchbox", { name: "Search library" })).toHaveValue("light");
    await expect(page.getByRole("button", { name: "Filters · 1" })).toBeVisible();
    await expect(status(page)).toHaveText("1 result");
  };

  await card(page, "The Light at Skerry Vor").getByRole("button", { name: "Start" }).click();
  await page.getByLabel("Story start date").fill("1812-06-24");
  await page.getByRole("button", { name: "Start RP" }).click();
  await page.waitForURL(/rp-chat-v2/);
  await waitUntilShown(page);
  // With `?.`, a missing exit function does nothing, and the wait for the library's address then
  // fails. The story has to be shown before it is left.
  await page.evaluate(() => window.rerozoraExitRP?.());
  await page.waitForURL(/library\.html/);
  await expectAsLeft();

  await page.getByRole("button", { name: "Characters", exact: true }).click();
  await page.getByRole("searchbox", { name: "Search library" }).fill("nobody");
  await expect(page.getByText("No creations match your search.")).toBeVisible();
  await openPage(page, "/rps.html");
  await page.getByRole("button", { name: "Archived" }).click();
  // The member has one active story, so an empty list after the reload shows that the choice of
  // Archived was kept.
  await page.reload();
  await expect(page.getByText("No saved stories match this view.")).toBeVisible();
  // One step back has to reach the library: a reload adds no entry to the history, and choosing
  // Archived must not add one either.
  await page.goBack();
  await expect(page.getByRole("combobox", { name: "Filter library" })).toHaveText("Characters only");
  await expect(page.getByText("No creations match your search.")).toBeVisible();

  // A new visit has to begin without the search for `nobody`, or there would be no 21st card,
  // which is what `nth(20)` finds.
  await openPage(page, "/library.html");
  const far = page.locator(".story-card").nth(20);
  await far.getByRole("button", { name: "Start" }).click();
  await page.getByLabel("Story start date").fill("1812-06-24");
  await page.getByRole("button", { name: "Start RP" }).click();
  await page.waitForURL(/rp-chat-v2/);
  await waitUntilShown(page);
  await page.evaluate(() => window.rerozoraExitRP?.());
  // The locator is looked up again after the return. Nothing scrolls here, so the page itself has
  // to restore the position.
  await expect(far).toBeInViewport();
});

test("covers are loaded as their cards come near, and not all at once when Home opens", async ({
  page,
  member: _signedIn,
}) => {
  const covers = new Set<string>();
  // The listener is set before Home opens, so early requests are counted too. The set holds each
  // address once, however often it is asked for.
  page.on("request", (request) => request.url().includes("/storage/") && covers.add(request.url()));
  await openFully(page, "/home.html");
  const cards = page.locator(".story-card");
  const atFirst = covers.size;
  // With 25 cards, 12 covers would pass and 13 would not.
  expect(atFirst).toBeLessThan((await cards.count()) / 2);
  await cards.last().scrollIntoViewIfNeeded();
  await expect.poll(() => covers.size).toBeGreaterThan(atFirst);
});

test("Home shows its first stories before the rest has loaded, and nothing moves when the rest comes", async ({
  page,
  backend,
  member,
}) => {
  await backend.newRp(member, { scenario: "Nine Seats" });
  await openPage(page, "/home.html");
  await expect(page.locator(".continue-copy")).toContainText("Nine Seats");

  const late: (() => Promise<void>)[] = [];
  await page.route(/zeduzururizi-core/, async (route) => {
    // These calls share an address, so the body tells them apart. Those that name the member's
    // stories, characters or worlds wait in `late`; the others go on at once.
    const isLate = /list_rps|"character"|"world"/.test(route.request().postData() ?? "");
    if (isLate) late.push(() => route.continue());
    else await route.continue();
  });
  await page.reload();
  const first = page.locator(".story-card").first();
  await expect(first).toBeVisible();
  // The member has begun to use the page: nothing may move now.
  await page.keyboard.press("Shift");
  const place = await first.boundingBox();
  // `splice(0)` takes the calls held so far out of the list and sends them in the order in which
  // they came.
  for (const go of late.splice(0)) await go();
  await expect(page.locator(".continue-copy")).toContainText("Nine Seats");
  // Both the position and the size have to be the same, so a shift by a single pixel fails.
  // `first` is looked up again, so a different card in that place is measured too.
  expect(await first.boundingBox()).toEqual(place);
  // Characters were among the answers held back, so this card shows that they were used after all.
  await choose(page, "Library category", "Characters only");
  await expect(card(page, "Tamsin")).toBeVisible();
});

/** Makes all choices for a new story. Returns the button that starts it. */
async function prepareStart(page: Page): Promise<Locator> {
  // The member needs a persona before this is called; otherwise the dialog asks for one and offers
  // no start. The button is returned unpressed, so that a caller can first arrange what happens to
  // the answer.
  await openPage(page, "/library.html");
  await card(page, "The Treaty Supper").getByRole("button", { name: "Start" }).click();
  const start = page.getByRole("button", { name: "Start RP" });
  // The first press brings up the question for the date and sends no start.
  await start.click();
  await page.getByLabel("Story start date").fill("1812-06-24");
  return start;
}

/**
 * The same words appear for an incomplete answer, a lost one and a refused repeat, as in each case
 * a story may already exist.
 */
const NOT_CONFIRMED = "The server did not confirm the new RP. Check My RPs before trying again.";

// The first case has no second entry, so `status` is undefined there and the answer is lost
// without one; the other gives 504. Inside this loop the name hides the `status` helper above.
for (const [loss, status] of [["is cut"], ["ends at a gateway", 504]] as const) {
  test(`a story whose first answer ${loss} opens with the next press`, async ({ page, backend, member }) => {
    await backend.edge(member, "zeduzururizi-core", "create_persona", { persona: { name: "Isolde" } });
    const start = await prepareStart(page);
    await loseNextAnswer(page, "**/zeduzururizi-start-rp", status);
    await start.click();
    await expect(page.getByText(NOT_CONFIRMED, { exact: true })).toBeVisible();
    await start.click();
    await page.waitForURL(/rp-chat-v2/);
    const rps = await backend.edge<{ id: string }[]>(member, "zeduzururizi-core", "list_rps");
    // The list has to hold exactly one story, and it has to be the one that opened. A second story
    // would fail here even if the right one was shown.
    expect(rps.map(({ id }) => id)).toEqual([new URL(page.url()).searchParams.get("rp")]);
  });
}

for (const repeatedKeys of ["ignored", "refused"] as const) {
  test(`a story whose answer got lost is found in My RPs when repeated starts are ${repeatedKeys}`, async ({
    page,
    backend,
    member,
  }) => {
    // The setting is given with the member's email, as other journeys use the same backend.
    await backend.settings({ repeatedKeys }, member.email);
    await backend.edge(member, "zeduzururizi-core", "create_persona", { persona: { name: "Isolde" } });
    const start = await prepareStart(page);
    await loseNextAnswer(page, "**/zeduzururizi-start-rp");
    await start.click();
    await expect(page.getByText(NOT_CONFIRMED)).toBeVisible();
    // Where repeated keys are refused, another press can't open the story: the 409 leaves the same
    // message, and My RPs remains the way to it.
    if (repeatedKeys === "refused") {
      // The wait begins before the press, so that a quick answer isn't missed.
      const again = page.waitForResponse("**/zeduzururizi-start-rp");
      await start.click();
      expect((await again).status()).toBe(409);
      await expect(page.getByText(NOT_CONFIRMED)).toBeVisible();
    }
    await page.getByRole("button", { name: "Close dialog" }).click();
    await page.getByRole("link", { name: "My RPs" }).click();
    // One story means that the first start did reach the server although its answer was lost, and
    // that the refused repeat added nothing.
    await expect(status(page)).toHaveText("1 story");
  });
}

test("a start that arrives late, after the member has pressed again, creates no second story", async ({
  page,
  backend,
  member,
}) => {
  const start = "**/zeduzururizi-start-rp";
  await backend.edge(member, "zeduzururizi-core", "create_persona", { persona: { name: "Isolde" } });
  const begin = async () => (await prepareStart(page)).click();
  // `prepareStart` goes to the library in between, so this wait can't be met by the address of the
  // story opened before.
  const opened = async () => {
    await page.waitForURL(/rp-chat-v2/);
    return new URL(page.url()).searchParams.get("rp");
  };
  await begin();
  const before = await opened();

  const late: Request[] = [];
  await page.route(start, async (route) => {
    // The first start is noted and aborted before the server sees it; later ones pass. The
    // member's second press is thus the first to arrive.
    if (late.length > 0) return route.continue();
    late.push(route.request());
    await route.abort();
  });
  await begin();
  await expect(page.getByText("The server did not confirm the new RP.")).toBeVisible();
  await page.getByRole("button", { name: "Start RP" }).click();
  const begun = await opened();
  // Sends the aborted start again with its own method, headers and body, now that the story is
  // open. The server has to accept it without making another story.
  for (const request of late) await expect(await page.request.fetch(request)).toBeOK();
  const rps = await backend.edge<{ id: string }[]>(member, "zeduzururizi-core", "list_rps");
  // Both lists are sorted, as the order doesn't matter. Two stories are right: one was begun and
  // opened earlier, and starting the same scenario again on purpose must still give a new one.
  expect(rps.map(({ id }) => id).sort()).toEqual([before, begun].sort());
  expect(begun).not.toBe(before);
});

test("a member continues a story from Home, and archives and restores another", async ({ page, backend, member }) => {
  await backend.newRp(member, { scenario: "Nine Seats", persona: "Old Wren" });
  // This story is created last, and it is the one that Home has to offer.
  await backend.newRp(member, { scenario: "The Orchard Ship", persona: "Isolde" });
  await openPage(page, "/home.html");
  await expect(page.getByRole("heading", { name: `Welcome, ${member.name}.` })).toBeVisible();
  await openPage(page, "/home.html");
  await expect(page.getByRole("heading", { name: `Welcome back, ${member.name}.` })).toBeVisible();
  await expect(page.locator(".continue-copy")).toContainText("The Orchard Ship");
  await expect(page.locator(".continue-copy")).toContainText("Playing as Isolde");

  await openPage(page, "/rps.html");
  await expect(status(page)).toHaveText("2 stories");
  await page.getByRole("searchbox", { name: "Search your roleplays" }).fill("wren");
  await expect(status(page)).toHaveText("1 story");

  await page.getByRole("button", { name: "Active" }).click();
  const options = page.getByRole("button", { name: "Options for Nine Seats" });
  await options.click();
  const call = "functions/zeduzururizi-write/update_rp";
  // Without `lasting` the refusal is used up by one call, so the second press in the same open
  // dialog succeeds.
  await backend.fault({ call, member: member.email, refuse: { status: 503, error: "Please try again in a minute." } });
  const archive = page.getByRole("button", { name: "Archive RP" });
  await archive.click();
  await expect(page.getByRole("dialog")).toContainText("Please try again in a minute.");
  await archive.click();
  // The search for `wren` still applies and Nine Seats was its one match, so archiving it empties
  // the active view.
  await expect(page.getByText("No saved stories match this view.")).toBeVisible();

  await page.getByRole("button", { name: "Archived" }).click();
  await options.click();
  await page.getByRole("button", { name: "Restore RP" }).click();
  await expect(status(page)).toHaveText("0 stories");
  await page.getByRole("button", { name: "All", exact: true }).click();
  // With the search still in place, All holds a single row. Two rows would make this click
  // ambiguous.
  await page.locator(".rp-open").click();
  await page.waitForURL(/rp-chat-v2\/index\.html\?rp=/);
});

test("a member's stories are never shown to the next member", async ({ page, backend, member }) => {
  await backend.newRp(member, { scenario: "Nine Seats" });
  const next = await backend.newMember({ name: "Ash Moran" });
  await backend.newRp(next, { scenario: "The Rain Archive" });
  const late = await backend.hold({ call: "functions/zeduzururizi-core/list_rps", member: member.email });
  await openPage(page, "/rps.html");
  // The first member's request has to be under way before the other signs in; otherwise no old
  // answer could come late.
  await late.arrived();
  // Another member signs in before the answer arrives, so the page reloads.
  await page.evaluate(
    ([email, password]) => void window.RerozoraBackend?.sb.auth.signInWithPassword({ email, password }),
    [next.email, next.password] as const,
  );
  await expect(page.locator(".rp-row")).toHaveText(/The Rain Archive/);
  // The old answer is let go while the next member's list is on screen. After another drawing the
  // list must still be the same.
  await late.release();
  await waitUntilDrawn(page);
  await expect(page.locator(".rp-row")).toHaveText(/The Rain Archive/);

  await openPage(page, "/home.html");
  const toContinue = page.getByRole("region", { name: "Continue Playing" });
  await expect(toContinue).toContainText("The Rain Archive");
  const back = await backend.hold({ call: "functions/zeduzururizi-core/list_rps", member: member.email });
  // `void` keeps the evaluation from waiting for the sign-in, as a reload could end the page's
  // context before the result came back.
  await page.evaluate(
    ([email, password]) => void window.RerozoraBackend?.sb.auth.signInWithPassword({ email, password }),
    [member.email, member.password] as const,
  );
  await back.arrived();
  // The new list is still held, so the panel has nothing of this member to show. It has to
  // disappear rather than keep the other member's story.
  await expect(toContinue).toBeHidden();
  await back.release();
});

test("stories have their covers on a new device, including the member's own scenarios", async ({
  page,
  backend,
  member,
}) => {
  const image_url = `${backend.origin}/assets/royal-banquet.webp`;
  const item = { item_type: "scenario", title: "The Glass Harbour", summary: "Fog.", payload: { image_url } };
  const { id } = await backend.edge(member, "zeduzururizi-write", "create_content", { item });
  const persona = await backend.edge(member, "zeduzururizi-core", "create_persona", { persona: { name: "Isolde" } });
  await backend.newRp(member, { scenario: "Nine Seats" });
  await backend.edge(member, "zeduzururizi-start-rp", null, {
    scenario_id: id,
    persona_id: persona.id,
    start_date: "2024-05-01",
    idempotency_key: crypto.randomUUID(),
  });

  // Returns the matchers for the first element found, so each caller picks a check and awaits it.
  const cover = (place: string) => expect(page.locator(place).first());
  await openPage(page, "/home.html");
  await cover(".continue-panel").toHaveCSS("background-image", /royal-banquet/);
  // Without this entry the device is like a new one, and My RPs has to get the pictures anew.
  await page.evaluate(() => localStorage.removeItem("rerozora.scenario-pictures"));
  await openPage(page, "/rps.html");
  await cover(".rp-row:has-text('Glass Harbour')").toHaveAttribute("style", /royal-banquet/);
  await cover(".rp-row:has-text('Nine Seats')").toHaveAttribute("style", /https?:/);
});

test("a member who was signed out on another device sees the library as a visitor", async ({ page, member }) => {
  const { access_token } = member.session;
  const headers = { apikey: "local", Authorization: `Bearer ${access_token}` };
  // The global scope ends the member's sessions everywhere, while this browser still holds its
  // tokens. The page has to cope with a session that the server no longer accepts.
  await expect(await page.request.post("/auth/v1/logout?scope=global", { headers })).toBeOK();
  await openPage(page, "/library.html");
  // A member's library has more cards than this, as the journey that starts from the 21st card
  // shows, so 20 tells that the visitor's view is on screen.
  await expect(page.locator(".story-card")).toHaveCount(20);
});
