import { readdirSync, readFileSync } from "node:fs";
import type { Page } from "@playwright/test";
import { expect, listOf, openPage, shown, test } from "./lived";

const focused = (page: Page) => page.locator(":focus");

test("a member gets around by keyboard alone", async ({ page, backend, member }) => {
  await backend.sql("insert into notifications (user_id, title, body) values ($1, 'Hello', 'A new chapter')", [
    member.id,
  ]);
  await openPage(page, "/home.html");
  await expect(page.getByRole("link", { name: "Notifications, 1 unread" })).toHaveText("1");

  await test.step("long pages can be skipped", async () => {
    await page.keyboard.press("Tab");
    await page.keyboard.press("Enter");
    await expect(focused(page)).toHaveRole("heading");
    await page.getByRole("button", { name: "Skip to navigation" }).press("Enter");
    await expect(focused(page)).toHaveText("Home");
  });

  await test.step("so can the sidebar of a wide window", async () => {
    await page.setViewportSize({ width: 1280, height: 800 });
    await openPage(page, "/home.html");
    await page.keyboard.press("Tab");
    await expect(focused(page)).toHaveText("Skip to content");
    await page.setViewportSize({ width: 390, height: 844 });
    await openPage(page, "/home.html");
  });

  await test.step("the options keep the focus and give it back", async () => {
    await page.getByRole("button", { name: "Open options" }).press("Enter");
    await expect(focused(page)).toHaveClass("options-profile");
    await page.keyboard.press("Shift+Tab");
    await expect(focused(page)).toHaveText("Log Out");
    await page.keyboard.press("Escape");
    await expect(focused(page)).toHaveAccessibleName("Open options");
  });

  await test.step("a list of choices is a choice for the page", async () => {
    const kinds = listOf(page, "Library category");
    await kinds.press("ArrowDown");
    await page.keyboard.press("ArrowDown");
    await page.keyboard.press("Enter");
    await expect(kinds).toHaveText("Characters only");
    await expect(kinds).toBeFocused();
  });

  await test.step("Search leads to its page, which can begin in the search field", async () => {
    await page.getByRole("link", { name: "Search", exact: true }).press("Enter");
    await page.waitForURL(/global-search\.html\?kind=all/);
    await openPage(page, "/global-search.html?search=1");
    await expect(focused(page)).toHaveRole("searchbox");
  });

  await test.step("the tabs say where the member is", async () => {
    await page.getByRole("link", { name: "Create", exact: true }).press("Enter");
    await page.waitForURL(/create\.html/);
    await shown(page);
    await expect(page.locator('[aria-current="page"]')).toHaveText("Create");
  });
});

/** Every page with tabs, whoever wrote it. */
const PAGES = readdirSync("pages", { recursive: true, encoding: "utf8" }).filter(
  (name) => name.endsWith(".html") && readFileSync(`pages/${name}`, "utf8").includes('class="bottom-nav"'),
);

/** How much the page changes within a moment. */
const changesOf = (page: Page) =>
  page.evaluate(async () => {
    let seen = 0;
    const observer = new MutationObserver((records) => {
      seen += records.length;
    });
    observer.observe(document, { subtree: true, childList: true });
    await new Promise((done) => setTimeout(done, 700));
    return seen;
  });

for (const name of PAGES) {
  test(`${name} stands in the frame and goes quiet`, async ({ page, member }) => {
    expect(member.id).toBeTruthy();
    await openPage(page, `/${name}`);
    await expect(page.locator(".bottom-nav a")).toHaveCount(5);
    await expect(page.locator(".official-brand")).toHaveCount(1);
    await expect(page.getByText(/^Loading/)).toHaveCount(0);
    // On a busy machine the last answers are drawn late; a page that dresses itself over and over never ends.
    await expect.poll(() => changesOf(page), { message: "changes of the page after it had loaded" }).toBe(0);
    expect(await page.evaluate(() => document.documentElement.scrollWidth - innerWidth)).toBeLessThanOrEqual(0);
  });
}
