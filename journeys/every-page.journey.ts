import { readdirSync, readFileSync } from "node:fs";
import type { Page } from "@playwright/test";
import { PROMISED_NAMES } from "../src/kit/promised-names";
import { expectAccessible } from "./accessibility";
import { expect, openFully, test } from "./fixtures";
import { expectSameLookInAnyOrder } from "./order-of-styles";

/** Checks for every page. They share one visit, since opening the pages takes most of the time. */

const PAGES = readdirSync("pages", { recursive: true, encoding: "utf8" }).filter((name) => name.endsWith(".html"));

for (const address of PAGES) {
  test(`${address} loads fully, has its promised names, and is accessible`, async ({ page, member: _signedIn }) => {
    await openFully(page, `/${address}`);
    if (readFileSync(`pages/${address}`, "utf8").includes('class="bottom-nav"')) await expectLoaded(page);
    await expectPromised(page, address);
    await expectAccessible(page);
    await expectSameLookInAnyOrder(page);
  });
}

test("a story and each of its modules have their promised names", async ({ page, backend, member }) => {
  const rp = await backend.newRp(member);
  for (const address of Object.keys(PROMISED_NAMES).filter(isInStory)) {
    await page.goto(address.replace("index.html", `index.html?rp=${rp}`));
    await expectPromised(page, address);
  }
});

const isInStory = (address: string) => address.startsWith("rp-chat-v2/index.html");

/** The page has its header and tabs, stops changing once it has loaded, and isn't wider than the window. */
async function expectLoaded(page: Page): Promise<void> {
  await expect(page.locator(".bottom-nav a")).toHaveCount(5);
  await expect(page.locator(".official-brand")).toHaveCount(1);
  await expect(page.getByText(/^Loading/)).toHaveCount(0);
  // A busy machine draws the last answers late. A page that redraws itself forever never gets to 0.
  await expect.poll(() => changesOf(page), { message: "changes of the page after it had loaded" }).toBe(0);
  expect(await page.evaluate(() => document.documentElement.scrollWidth - innerWidth)).toBeLessThanOrEqual(0);
}

/** The number of changes that the page makes in 0.7 seconds. */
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

/** The page has every name that was promised to the site's host. */
async function expectPromised(page: Page, address: string): Promise<void> {
  const promised: Record<string, readonly string[]> = PROMISED_NAMES;
  // The site under test is built without the help centre.
  const names = promised[address]?.filter((name) => name !== "RerozoraHelpContent") ?? [];
  const missing = () => page.evaluate((all) => all.filter((name) => !(name in window)), names);
  await expect.poll(missing, { message: `promised names on ${address}` }).toEqual([]);
}
