import { readdirSync, readFileSync } from "node:fs";
import type { Page } from "@playwright/test";
import { PROMISED_NAMES } from "../src/kit/promised-names";
import { expectOpenToEveryone } from "./barriers";
import { expect, openWhole, test } from "./lived";
import { expectSameInAnyOrder } from "./order-of-styles";

/** What holds on every page, whoever wrote it. One visit tells all of it: opening pages is what takes the time. */

const PAGES = readdirSync("pages", { recursive: true, encoding: "utf8" }).filter((name) => name.endsWith(".html"));

for (const address of PAGES) {
  test(`${address} is whole, keeps what was promised, and is open to everyone`, async ({ page, member }) => {
    expect(member.id).toBeTruthy();
    await openWhole(page, `/${address}`);
    if (readFileSync(`pages/${address}`, "utf8").includes('class="bottom-nav"')) await expectInFrame(page);
    await expectPromised(page, address);
    await expectOpenToEveryone(page);
    await expectSameInAnyOrder(page);
  });
}

test("a story has every promised name, and each of its modules too", async ({ page, backend, member }) => {
  const rp = await backend.newRp(member);
  for (const address of Object.keys(PROMISED_NAMES).filter(isInStory)) {
    await page.goto(address.replace("index.html", `index.html?rp=${rp}`));
    await expectPromised(page, address);
  }
});

const isInStory = (address: string) => address.startsWith("rp-chat-v2/index.html");

/** It stands between header and tabs, goes quiet, and fits. */
async function expectInFrame(page: Page): Promise<void> {
  await expect(page.locator(".bottom-nav a")).toHaveCount(5);
  await expect(page.locator(".official-brand")).toHaveCount(1);
  await expect(page.getByText(/^Loading/)).toHaveCount(0);
  // On a busy machine the last answers are drawn late; a page that dresses itself over and over never ends.
  await expect.poll(() => changesOf(page), { message: "changes of the page after it had loaded" }).toBe(0);
  expect(await page.evaluate(() => document.documentElement.scrollWidth - innerWidth)).toBeLessThanOrEqual(0);
}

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

const hasHelpCenter = process.env.VITE_HELP_CENTER === "on";

/** The site's host finds every name that it may use. */
async function expectPromised(page: Page, address: string): Promise<void> {
  const promised: Record<string, readonly string[]> = PROMISED_NAMES;
  const names = promised[address]?.filter((name) => hasHelpCenter || name !== "RerozoraHelpContent") ?? [];
  const missing = () => page.evaluate((all) => all.filter((name) => !(name in window)), names);
  await expect.poll(missing, { message: `promised names on ${address}` }).toEqual([]);
}
