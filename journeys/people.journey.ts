/*
 * Follows members through the social side of the site: profile, likes, comments, following,
 * blocking and messages. The tests prepare other members and their content directly in the local
 * backend, act through the page, and then check what is shown after a reload or what the database
 * holds. Some calls are refused, delayed or robbed of their answer on purpose, to see that the
 * page recovers.
 */
import type { TestMember } from "../local-backend/testing";
import { expect, type Fixtures, loseNextAnswer, openPage, signInOn, test, toastIn } from "./fixtures";

type Backend = Fixtures["backend"];

/**
 * Inserts the row by SQL, so that a test gets a public, published character of another member
 * without going through the creator's pages. The returned id is what the content address needs.
 */
async function publish(backend: Backend, { id }: TestMember, title: string): Promise<string> {
  const [row] = await backend.sql<{ id: string }>(
    `insert into zeduzururizi_creator_content (creator_user_id, item_type, title, visibility, status)
     values ($1, 'character', $2, 'Public', 'Published') returning id`,
    [id, title],
  );
  return row?.id ?? "";
}

test("a member's profile, comments and likes are saved", async ({ page, backend, member }) => {
  test.slow();
  const ben = await backend.newMember({ name: "Ben Okafor" });
  const odile = await publish(backend, ben, "Odile of the Marsh");
  const words = { bio: "Writes about wells.", website: "https://wells.example" };
  // The profile starts with a biography and a website, so that the form has stored values to show
  // and to keep.
  await backend.edge(member, "zeduzururizi-account-sync", "update_profile", words);

  await openPage(page, "/social.html?view=edit-profile");
  await expect(page.getByText(words.bio)).toBeVisible();
  await page.getByLabel("Display name").fill("Robin of the Wells");
  await page.getByLabel("Biography").fill("Writes about wells, and lamps.");
  await page.getByRole("button", { name: "Save profile" }).click();
  await expect(toastIn(page)).toHaveText("Profile saved.");
  await expect(page.getByRole("heading", { name: "Robin of the Wells" })).toBeVisible();
  const stored = "select display_name, bio, website from zeduzururizi_profiles where user_id = $1";
  // The later bio replaces the one from the spread, while the website stays. The form below
  // doesn't touch the website, so this row also proves that saving the profile doesn't clear it.
  const now = { ...words, display_name: "Robin of the Wells", bio: "Writes about wells, and lamps." };
  expect(await backend.sql(stored, [member.id])).toEqual([now]);

  await openPage(page, `/community.html?content=${odile}`);
  const like = page.getByRole("button", { name: "Like" });
  await expect(page.getByText("0 likes")).toBeVisible();
  const likes = { call: "tables/zeduzururizi_social_likes", member: member.email };
  // The refusal applies to one call: the first click fails and the second one gets through. In
  // between, the count must read 0 again, whatever the page showed while it waited.
  await backend.fault({ ...likes, refuse: { status: 403, error: "Not now." } });
  await like.click();
  await expect(page.getByText("Not now.")).toBeVisible();
  await expect(page.getByText("0 likes")).toBeVisible();
  await like.click();
  await expect(page.getByRole("button", { name: "Liked" })).toBeVisible();

  // Text typed while a comment is being sent isn't part of that comment.
  const field = page.getByLabel("Comment", { exact: true });
  const post = page.getByRole("button", { name: "Post comment" });
  // The hold has to be in place before the click. arrived resolves once the request has come in,
  // which makes sure that the typing below happens while the comment is on its way.
  const held = await backend.hold({ call: "tables/zeduzururizi_social_comments", member: member.email });
  await field.fill("She waits.");
  await post.click();
  await held.arrived();
  // fill would replace the text in the field. Moving to the end and typing key by key adds to it,
  // giving "She waits. So do I." while only "She waits." was sent.
  await field.press("End");
  await field.pressSequentially(" So do I.");
  await held.release();
  await expect(page.getByText("Comment posted")).toBeVisible();
  await page.reload();
  // What was typed in the meantime outlives the reload, without the sent part and without the
  // space before it.
  await expect(field).toHaveValue("So do I.");

  // The service has the comment, although its answer got lost. It must appear once.
  await loseNextAnswer(page, "**/rest/v1/zeduzururizi_social_comments*");
  // The field still holds "So do I." from before the reload, so this posts it without typing it
  // again.
  await post.click();
  await expect(field).toHaveValue("");
  await page.reload();
  // An array asks for exactly these texts in this order, the newest first. A comment that was
  // stored twice would make a third entry and fail.
  await expect(page.locator("article .social-text")).toHaveText(["So do I.", "She waits."]);
  await expect(page.getByRole("button", { name: "Liked" })).toBeVisible();
});

test("blocking somebody works at once and everywhere", async ({ page, backend, member, browser }) => {
  test.slow();
  const ben = await backend.newMember({ name: "Ben Okafor" });
  await publish(backend, ben, "Odile of the Marsh");
  await openPage(page, `/social.html?view=profile&user=${ben.handle}`);
  await page.getByRole("button", { name: "Follow", exact: true }).click();
  await expect(page.getByRole("button", { name: "Following", exact: true })).toBeVisible();
  await openPage(page, "/home.html");
  await expect(page.getByRole("link", { name: "New character Odile of the Marsh by Ben Okafor" })).toBeVisible();
  await page.getByRole("link", { name: "See all" }).first().click();
  await expect(page.getByRole("link", { name: "Open Odile of the Marsh" })).toBeVisible();

  // A context has its own cookies and storage, so both members can be signed in at the same time.
  const bensBrowser = await browser.newContext();
  await signInOn(bensBrowser, ben);
  const bensPage = await bensBrowser.newPage();
  await openPage(bensPage, `/social.html?view=profile&user=${member.handle}`);
  await bensPage.getByRole("button", { name: "More options" }).click();
  await bensPage.getByRole("button", { name: `Block @${member.handle}` }).click();
  await bensPage.getByRole("button", { name: "Block", exact: true }).click();
  await expect(bensPage.getByRole("heading", { name: `You blocked @${member.handle}` })).toBeVisible();
  await bensBrowser.close();

  // The test doesn't reload this page after the block. Going to the feed from here must already
  // leave out the character that was visible a moment ago.
  await page.getByRole("tab", { name: "Feed" }).click();
  await expect(page.getByRole("link", { name: "Open Odile of the Marsh" })).toBeHidden();
  await page.goto(`/social.html?view=profile&user=${ben.handle}`);
  await expect(page.getByRole("heading", { name: "No public activity yet" })).toBeVisible();
  // Follow is offered again although the member followed this profile before, so the block has
  // ended that. The new attempt is refused, and the page has to say so.
  await page.getByRole("button", { name: "Follow", exact: true }).click();
  await expect(toastIn(page)).toHaveText("You don’t have permission to do that.");
});

test("every view that the Social page leads to opens, or says that it isn't available yet", async ({
  page,
  backend,
  member,
}) => {
  test.slow();
  const [ben, cleo] = [
    await backend.newMember({ name: "Ben Okafor" }),
    await backend.newMember({ name: "Cleo Marsh" }),
  ];
  await publish(backend, ben, "Odile of the Marsh");
  // A direct conversation and a group invitation give the message views something to open, next to
  // the request that the member sends below.
  await backend.rpc(cleo, "sc_social_create_direct", { p_other: member.id });
  await backend.rpc(ben, "sc_social_create_group", { p_title: "Night readers", p_invitees: [member.id, cleo.id] });
  await openPage(page, `/social.html?view=profile&user=${ben.handle}`);
  await page.getByRole("button", { name: "Follow", exact: true }).click();
  await page.getByRole("button", { name: "Message request" }).click();
  await page.getByRole("button", { name: "Send request" }).click();
  await expect(page.getByText(`Waiting for @${ben.handle}`)).toBeVisible();

  const toCome = new Set<string>();
  // Iterating a Set also visits entries that are added during the loop, and ignores repeated ones.
  // The walk thus starts at the feed, follows each address that a view offers, opens each once,
  // and ends when nothing new turns up.
  const seen = new Set(["?view=feed"]);
  const comingSoon = page.locator('.social-stage > [data-code="AWAITING_INTEGRATION"]');
  for (const query of seen) {
    await openPage(page, `/social.html${query}`);
    await expect(page.locator(".social-view").or(comingSoon)).toBeAttached();
    // The addresses are collected further down, so the view must have finished loading. Otherwise
    // those that appear late would be left out of the walk.
    await expect(page.locator(".social-spinner")).toHaveCount(0);
    // The query serves as the message, so that a failure tells which view it was.
    await expect(page.getByRole("heading", { name: /Not available|went wrong/ }), query).toHaveCount(0);
    if (await comingSoon.count()) toCome.add(new URLSearchParams(query).get("view") ?? "");
    const further = await page
      .locator("[data-opens]")
      .evaluateAll((all) => all.map((each) => each.dataset.opens ?? ""));
    for (const each of further) seen.add(each);
  }
  // Guards the walk itself: if the views stopped offering addresses, the loop would end early and
  // find nothing to object to.
  expect(seen.size).toBeGreaterThan(12);
  // The list is exact in both directions. It has to change when another view is announced as not
  // available yet, and also when one of these three becomes available. Sorting makes it
  // independent of the order of the walk.
  expect([...toCome].sort()).toEqual(["follow-requests", "notification-prefs", "notifications"]);

  await openPage(page, "/social.html?view=feed");
  // The label and the number beside it are read as one text, hence no space.
  await expect(page.getByRole("tab", { name: "Messages" })).toHaveText("Messages2");
  await page.getByRole("link", { name: "Open Odile of the Marsh" }).click();
  await expect(page.getByRole("heading", { name: "Odile of the Marsh" })).toBeVisible();
});
