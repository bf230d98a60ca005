/*
 * Drives pages through their service worker: one journey checks what still opens once the network
 * is gone, the other what the caches hold afterwards. Both open Home first and wait until a worker
 * controls the page. Both then change the network with routes on the browser context, which also
 * reach the worker's own requests, and lift them with `unrouteAll` to get real answers again.
 */
import { expect, openPage, test } from "./fixtures";

test.use({ serviceWorkers: "allow", viewport: { width: 1280, height: 800 } });

test("without a connection, pages that were seen before open, and others say that the member is offline", async ({
  page,
}) => {
  await openPage(page, "home.html");
  await page.waitForFunction(() => navigator.serviceWorker.controller !== null);
  await expect(page.getByRole("navigation", { name: "Pages" }).getByRole("link", { name: "Home" })).toHaveAttribute(
    "aria-current",
    "page",
  );
  // The later offline visit asks for `q=lighthouse`, an address that was not opened while online,
  // so the stored page has to be found whatever its query is.
  await openPage(page, "global-search.html?q=secret#access_token=secret");
  // Setting a browser offline doesn't stop the service worker's own requests.
  await page.context().route("**", (route) => route.abort("internetdisconnected"));
  await openPage(page, "home.html");
  await page.getByRole("navigation", { name: "Pages" }).getByRole("link", { name: "Library" }).click();
  await expect(page.getByRole("heading", { name: "Library", level: 1 })).toBeVisible();
  await openPage(page, "global-search.html?q=lighthouse");
  await expect(page.getByRole("searchbox", { name: "Search published content" })).toHaveValue("lighthouse");
  for (const address of ["rps.html", "creators/character/life.html"]) {
    // The navigation itself may fail without a connection. Its rejection is dropped, because the
    // heading below decides.
    await page.goto(address).catch(() => {});
    await expect(page.getByRole("heading", { name: "You're offline" })).toBeVisible();
  }
  await page.context().unrouteAll();
  await page.getByRole("link", { name: "Try again" }).click();
  await expect(page.getByRole("heading", { name: /Welcome/ })).toBeVisible();
});

test("the device stores neither search words, nor an error page in place of a file", async ({ page }) => {
  await openPage(page, "home.html");
  await page.waitForFunction(() => navigator.serviceWorker.controller !== null);
  await openPage(page, "global-search.html?q=secret");
  const picture = "assets/rerozora-wordmark-supplied.svg";
  // `fulfill` answers with status 200 by default, so the wrong file can't be told by its status,
  // just by its type.
  await page.context().route(`**/${picture}`, (route) => route.fulfill({ contentType: "text/html", body: "Not here" }));
  const ask = () => page.evaluate(async (address) => (await fetch(address)).headers.get("content-type"), picture);
  expect(await ask()).toContain("text/html");
  await page.context().unrouteAll();
  expect(await ask()).toContain("image/svg");
  // Lists the addresses of the requests and of the responses, since a response's `url` can differ
  // from the request it is stored under.
  const kept = () =>
    page.evaluate(async () => {
      const caching = await Promise.all((await caches.keys()).map((name) => caches.open(name)));
      const requests = await Promise.all(caching.map((cache) => cache.keys()));
      const answers = await Promise.all(caching.map((cache) => cache.matchAll()));
      return [...requests, ...answers].flat().map(({ url }) => url);
    });
  // Storing may end after the page has opened, hence the poll. It also gives the next check its
  // meaning: the search page is in a cache, under an address without its query.
  await expect.poll(kept).toContainEqual(expect.stringMatching(/global-search\.html$/));
  expect((await kept()).filter((address) => address.includes("secret"))).toEqual([]);
});
