import { type BrowserContext, test as base, expect, type Locator, type Page, type Request } from "@playwright/test";
import { localBackendAt, type TestMember } from "../local-backend/testing";
// The pages' own interfaces, for what journeys ask of `window`.
import type {} from "../src/page/standard-page";

export { expect };

/**
 * What every journey can use: the backend's test functions, new members, and a page on which every error fails the
 * test.
 */
export interface Fixtures {
  backend: ReturnType<typeof localBackendAt>;
  /** A new member, who is signed in on this test's page before it opens anything. */
  member: TestMember;
}

export const test = base.extend<Fixtures>({
  backend: async ({ baseURL }, use) => {
    if (!baseURL) throw new Error("Journeys need the site's address.");
    await use(localBackendAt(baseURL));
  },
  member: async ({ backend, context }, use) => {
    const member = await backend.newMember();
    await signInOn(context, member);
    await use(member);
  },
  page: async ({ page }, use) => {
    const faults = faultsOf(page);
    await use(page);
    expect(faults, "the page reported faults").toEqual([]);
  },
});

/** Signs the member in before this browser opens its first page. */
export async function signInOn(context: BrowserContext, { session }: TestMember): Promise<void> {
  await context.addInitScript((text) => {
    if (sessionStorage.getItem("journey.signed-in")) return;
    sessionStorage.setItem("journey.signed-in", "yes");
    localStorage.setItem("rerozora.auth.2", text);
  }, JSON.stringify(session));
}

/** Opens a page and waits until it is shown. */
export async function openPage(page: Page, address: string): Promise<void> {
  await page.goto(address);
  await waitUntilShown(page);
}

export const waitUntilShown = (page: Page): Promise<unknown> =>
  page.waitForFunction(() => performance.getEntriesByName("rerozora-ui-ready").length > 0);

/**
 * A select as members use it. The page puts its own button over each select a moment later, and a click that has found
 * the select itself would then never end.
 */
export const selectNamed = (place: Page | Locator, name: string): Locator =>
  place.getByRole("combobox", { name }).and(place.locator("button"));

/** The page's short messages. Their text stays in the element after they disappear, so a busy machine misses none. */
export const toastIn = (page: Page): Locator => page.locator(".toast-line");

export async function choose(place: Page | Locator, list: string, option: string): Promise<void> {
  await selectNamed(place, list).click();
  await place.getByRole("option", { name: option, exact: true }).click();
}

/**
 * Waits until the page has received and drawn all answers so far. Use it before checking that something hasn't changed.
 * The request made here is answered after all earlier ones, even those of a page that was left.
 */
export const waitUntilDrawn = (page: Page): Promise<void> =>
  page.evaluate(async () => {
    await fetch("/auth/v1/settings");
    await new Promise((done) => requestAnimationFrame(() => requestAnimationFrame(done)));
  });

/** Opens a page, or another screen inside it, and waits until all of its requests are answered. */
export async function openFully(page: Page, address: string): Promise<void> {
  await page.goto(address);
  await page.waitForFunction(() => !document.documentElement.classList.contains("sor-starting"));
  await page.waitForLoadState("networkidle");
  await waitUntilDrawn(page);
  await expect(page.locator('[aria-busy="true"]')).toHaveCount(0);
}

/**
 * Lets the page's clock run ahead, for requests that it makes every few seconds. The clock waits for each answer, or
 * the page would give up on it.
 */
export async function clockAhead(page: Page): Promise<(until: () => Promise<void>) => Promise<void>> {
  const asked = new Set<Request>();
  page.on("request", (request) => asked.add(request));
  page.on("requestfinished", (request) => asked.delete(request));
  page.on("requestfailed", (request) => asked.delete(request));
  await page.clock.install();
  return (until) =>
    expect(async () => {
      if (asked.size === 0) await page.clock.fastForward(3000);
      await until();
    }).toPass({ intervals: [0] });
}

/** Uncaught errors, and markup that reached the page without having been escaped. */
function faultsOf(page: Page): string[] {
  const faults: string[] = [];
  page.on("pageerror", (failure) => faults.push(String(failure.stack ?? failure)));
  page.on("console", (message) => {
    if (message.type() === "error" && /Trusted(HTML|Script)|Content Security Policy/.test(message.text())) {
      faults.push(message.text());
    }
  });
  return faults;
}

/**
 * Loses the answer to the next such call after the server has done the work: the connection breaks, or a gateway
 * answers with `status`. Later calls pass. The route stays in place, since a request made while a route is being
 * removed would never be sent.
 */
export async function loseNextAnswer(page: Page, address: string, status?: number): Promise<void> {
  let isLost = false;
  await page.route(address, async (route) => {
    if (isLost) return route.continue();
    isLost = true;
    await route.fetch();
    await (status ? route.fulfill({ status, body: "<h1>Gateway Timeout</h1>" }) : route.abort());
  });
}
