import { expect, openPage, test } from "./lived";

test.use({ serviceWorkers: "allow", viewport: { width: 1280, height: 800 } });

test("the site opens without a connection as far as it has been seen, and says so where it hasn't", async ({
  page,
}) => {
  await openPage(page, "home.html");
  await page.waitForFunction(() => navigator.serviceWorker.controller !== null);
  await expect(page.getByRole("navigation", { name: "Pages" }).getByRole("link", { name: "Home" })).toHaveAttribute(
    "aria-current",
    "page",
  );
  await page.goto("settings.html?code=secret");
  // The worker's own requests know nothing of a browser that is set offline.
  await page.context().route("**", (route) => route.abort("internetdisconnected"));
  await openPage(page, "home.html");
  await page.getByRole("navigation", { name: "Pages" }).getByRole("link", { name: "Library" }).click();
  await expect(page.getByRole("heading", { name: "Library", level: 1 })).toBeVisible();
  for (const address of ["rps.html", "settings.html?code=secret", "creators/character/life.html"]) {
    await page.goto(address).catch(() => {});
    await expect(page.getByRole("heading", { name: "You're offline" })).toBeVisible();
  }
  await page.context().unrouteAll();
  await page.getByRole("link", { name: "Try again" }).click();
  await expect(page.getByRole("heading", { name: /Welcome/ })).toBeVisible();
});
