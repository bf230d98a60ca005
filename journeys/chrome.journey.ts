import type { Page } from "@playwright/test";
import { expect, openPage, selectNamed, test, waitUntilShown } from "./fixtures";

const focused = (page: Page) => page.locator(":focus");

test("in a wide window, the page's column stays 1,180 px wide", async ({ page }) => {
  await page.setViewportSize({ width: 1920, height: 1000 });
  await openPage(page, "/library.html");
  expect(await page.locator("main.app").boundingBox()).toMatchObject({ width: 1180 });
});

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

  await test.step("the sidebar of a wide window can be skipped, too", async () => {
    await page.setViewportSize({ width: 1280, height: 800 });
    await openPage(page, "/home.html");
    await page.keyboard.press("Tab");
    await expect(focused(page)).toHaveText("Skip to content");
    await page.setViewportSize({ width: 390, height: 844 });
    await openPage(page, "/home.html");
  });

  await test.step("the options menu keeps the focus, and gives it back when it closes", async () => {
    await page.getByRole("button", { name: "Open options" }).press("Enter");
    await expect(focused(page)).toHaveClass("options-profile");
    await page.keyboard.press("Shift+Tab");
    await expect(focused(page)).toHaveText("Log Out");
    await page.keyboard.press("Escape");
    await expect(focused(page)).toHaveAccessibleName("Open options");
  });

  await test.step("choosing from a select list changes the page", async () => {
    const kinds = selectNamed(page, "Library category");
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
    await waitUntilShown(page);
    await expect(page.locator('[aria-current="page"]')).toHaveText("Create");
  });
});
