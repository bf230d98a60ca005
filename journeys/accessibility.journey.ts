/*
 * Opens screens as a member or a visitor and hands them to `expectAccessible` and
 * `expectSameLookInAnyOrder`. The loops make one test per address, while the story's screens share
 * one test and one story. The last two tests choose their own window sizes and look at scrolling,
 * and at whether `expectInSight` finds a field's last line uncovered.
 */
import type { Locator } from "@playwright/test";
import { expectAccessible } from "./accessibility";
import { expect, openFully, test } from "./fixtures";
import { expectSameLookInAnyOrder } from "./order-of-styles";

/** Screens that an address opens inside a page. The pages themselves are checked in `every-page.journey.ts`. */
const SCREENS = [
  "global-search.html?q=nothing-like-this",
  "profile.html?edit=1",
  ...["simple/0", "simple/1", "advanced/1", "advanced/2", "advanced/5"].map((step) => `persona-create.html#${step}`),
  ...["cast", "timeline", "scene"].map((step) => `creators/scenario/${step}.html?demo`),
  ...["account", "appearance", "accessibility", "privacy", "about"].map((view) => `settings.html?view=${view}`),
  ...["messages", "group-new", "profile", "edit-profile", "discover&cat=people&q=ro"].map(
    (view) => `social.html?view=${view}`,
  ),
  ...["tickets", "contact", "help"].map((view) => `support.html?view=${view}`),
  ...["doc=privacy&lang=pt", "request=copyright", "request=tickets", "view=privacy", "view=cookies"].map(
    (asked) => `legal-center/index.html?${asked}`,
  ),
];

/** Screens of a story. */
const STORY = [
  "chat",
  "control",
  "scene",
  "cast",
  "relationships",
  "persona",
  "pictures",
  "bible",
  "memories",
  "ai",
  "management",
].concat(["date", "timeline", "timeline/new", "persona/edit", "group/story", "group/vesk", "ref/person"]);

/** Pages as visitors see them. */
const FOR_VISITORS = [
  ...["login", "signup", "reset"].map((view) => `auth.html?view=${view}`),
  ...["login", "register", "recover"].map((screen) => `account-sign-in.html#/auth/${screen}`),
  ...["home.html", "rps.html", "profile.html"],
];

for (const address of SCREENS) {
  // Playwright sets up `member` because the test asks for it, so it must stay here although its
  // value isn't used.
  test(`${address} is accessible`, async ({ page, member: _signedIn }) => {
    await openFully(page, `/${address}`);
    // Its expectations are soft: a barrier fails the test but doesn't end it, so the next check
    // still runs.
    await expectAccessible(page);
    await expectSameLookInAnyOrder(page);
  });
}

for (const address of FOR_VISITORS) {
  test(`a visitor's ${address} is accessible`, async ({ page }) => {
    await openFully(page, `/${address}`);
    await expectAccessible(page);
    await expectSameLookInAnyOrder(page);
  });
}

test("a story and its tools are accessible", async ({ page, backend, member }) => {
  // Triples the time limit, since 18 screens are opened in turn and examined in two themes.
  test.slow();
  const rp = await backend.newRp(member);
  for (const screen of STORY) {
    await openFully(page, `/rp-chat-v2/index.html?rp=${rp}#/${screen}`);
    await expectAccessible(page);
    await expectSameLookInAnyOrder(page);
  }
});

test("at 400% zoom nothing covers the text being typed, and a tool's head stays in view", async ({
  page,
  backend,
  member,
}) => {
  // A window of 1280 by 1024 at 400% has room for 320 by 256 CSS pixels.
  await page.setViewportSize({ width: 320, height: 256 });
  await openFully(page, "/profile.html?edit=1");
  await expectInSight(page.getByLabel("Bio"));

  const rp = await backend.newRp(member);
  await openFully(page, `/rp-chat-v2/index.html?rp=${rp}#/chat`);
  await page.locator(".bubble").last().click({ button: "right" });
  await page.getByRole("button", { name: "Edit latest message" }).click();
  await expectInSight(page.getByRole("textbox", { name: "Message" }));

  // Only the tool's content scrolls. Its head, with the way out, stays in view.
  await openFully(page, `/rp-chat-v2/index.html?rp=${rp}#/date`);
  // If the document were 40 pixels taller than the window, this would be 40, and the head could
  // scroll away.
  expect(await page.evaluate(() => document.documentElement.scrollHeight - innerHeight)).toBe(0);
});

test("on a desktop, the mouse wheel scrolls to the end of the column beside a list", async ({
  page,
  backend,
  member,
}) => {
  await page.setViewportSize({ width: 1280, height: 640 });
  await openFully(page, `/rp-chat-v2/index.html?rp=${await backend.newRp(member)}#/cast`);
  // The wheel scrolls what is under the pointer, so the pointer must be in this column first.
  await page.getByRole("heading", { name: "Quick Actions" }).hover();
  // `wheel` doesn't wait for the scrolling to end. The short timeout lets a failed look lead
  // quickly to another turn.
  await expect(async () => {
    await page.mouse.wheel(0, 2000);
    await expect(page.getByRole("button", { name: "View All" })).toBeInViewport({ ratio: 1, timeout: 500 });
  }).toPass();
});

/** The last line of a long text must be visible while it is typed. */
async function expectInSight(field: Locator): Promise<void> {
  // The text ends with a line break, so the words typed below form a thirteenth line. They are
  // typed key by key, as a person would.
  await field.fill("One line\n".repeat(12));
  await field.press("End");
  await field.pressSequentially("The last");
  const isSeen = () =>
    field.evaluate((area) => {
      // Takes the topmost element near the field's lower left corner. With a bottom of 300 in a
      // window 256 high, the point is at 285, outside the window, and the result is null. So a
      // field that is out of view fails just like a covered one.
      const { left, bottom } = area.getBoundingClientRect();
      return document.elementFromPoint(left + 20, bottom - 15) === area;
    });
  await expect.poll(isSeen).toBe(true);
}
