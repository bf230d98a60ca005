/*
 * Checks how a page starts: that it shows itself once, restores its member, refuses injected
 * markup and keeps consent choices. The tests ask objects on the page's window for their state,
 * and the member fixture supplies a session without a login form.
 */
import { expect, openPage, test } from "./fixtures";

test("a page starts hidden, shows itself once, and knows its member", async ({ page, member }) => {
  await page.goto("/home.html", { waitUntil: "commit" });
  await openPage(page, "/home.html");
  await expect(page.locator("html")).not.toHaveClass(/sor-starting/);
  // The marks belong to the current document, so a second start in it would count as 2.
  expect(await page.evaluate(() => performance.getEntriesByName("rerozora-ui-ready").length)).toBe(1);
  const restored = () => page.evaluate(async () => (await window.RerozoraBackend?.ready)?.id);
  expect(await restored()).toBe(member.id);
  await page.reload();
  expect(await restored()).toBe(member.id);
});

test("going on before the server has confirmed the member signs nobody out", async ({ page, backend, member }) => {
  // Whether the page moves on during the check depends on timing, so one visit might miss it.
  for (let visit = 1; visit <= 6; visit += 1) {
    // The site's address leads to Home at once, while the server is still checking the session.
    await page.goto("/");
    await page.waitForURL(/home\.html/);
    expect(await page.evaluate(async () => (await window.RerozoraBackend?.ready)?.id)).toBe(member.id);
  }
  expect(await backend.calls("auth/logout", member.id)).toEqual([]);
});

test("unescaped markup can't reach the page, even if its host sends no security policy", async ({ context }) => {
  const page = await context.newPage();
  await page.route("**/home.html", async (route) => {
    const response = await route.fetch();
    // Playwright gives header names in lower case. This one is taken out and the rest are passed
    // on with the original body.
    const { "content-security-policy": _, ...headers } = response.headers();
    await route.fulfill({ response, headers });
  });
  await openPage(page, "/home.html");
  const refused = await page.evaluate(() => {
    try {
      document.body.innerHTML = "<img src=x onerror=alert(1)>";
      // Reached if the markup was accepted, even if its handler never ran.
      return false;
    } catch {
      return true;
    }
  });
  expect(refused).toBe(true);
});

test("consent choices are off until they are made, stored, and known to every tab", async ({ page, context }) => {
  const other = await context.newPage();
  await Promise.all([openPage(page, "/home.html"), openPage(other, "/home.html")]);
  // Not awaited until the choice is saved, because the event could otherwise come before anyone
  // listens.
  const received = other.evaluate(
    () =>
      new Promise((done) =>
        window.addEventListener("rerozora:consent-changed", (event) => done((event as CustomEvent).detail)),
      ),
  );
  expect(await page.evaluate(() => window.RerozoraConsent?.allows("analytics"))).toBe(false);
  // The text "true" isn't the boolean, so marketing must stay off.
  await page.evaluate(() => window.RerozoraConsent?.save({ analytics: true, marketing: "true" }));
  expect(await received).toMatchObject({ analytics: true, marketing: false, necessary: true });
  await page.reload();
  expect(await page.evaluate(() => window.RerozoraConsent?.allows("analytics"))).toBe(true);
});
