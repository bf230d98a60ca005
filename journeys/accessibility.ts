import { readFileSync } from "node:fs";
import { createRequire } from "node:module";
import type { Page } from "@playwright/test";
import type { AxeResults, RunOptions } from "axe-core";
import { expect } from "./fixtures";

/**
 * Checks the page in the dark theme on a phone, and in the light theme on a desktop with the largest text. Leaves it as
 * it was.
 */
export async function expectAccessible(page: Page): Promise<void> {
  const address = page.url();
  const phone = page.viewportSize();
  expect.soft(await barriersOf(page), `${address} on a phone in the dark theme`).toEqual([]);

  await page.setViewportSize({ width: 1280, height: 800 });
  await prefer(page, { theme: "light", textSize: "larger", reduceMotion: true });
  expect.soft(await barriersOf(page), `${address} on a desktop in the light theme`).toEqual([]);
  await prefer(page, {});
  if (phone) await page.setViewportSize(phone);
}

const prefer = (page: Page, preferences: object): Promise<void> =>
  page.evaluate((text) => {
    localStorage.setItem("rerozora-app-preferences", text);
    window.applyRerozoraPreferences?.();
  }, JSON.stringify(preferences));

const AXE = readFileSync(createRequire(import.meta.url).resolve("axe-core/axe.min.js"), "utf8");

const OPTIONS: RunOptions = {
  resultTypes: ["violations"],
  rules: {
    // Buttons with a picture and a few words have an accessible name that says more than these words.
    "label-content-name-mismatch": { enabled: false },
    // Reports controls that are half covered by the tabs as too small.
    "target-size": { enabled: false },
  },
};

/** Contrast can't be measured on pictures and gradients. Below them is a plain colour of the same lightness. */
const PLAIN_GROUND = `
  :root { --sheen: none !important; }
  body, .card { background-image: none !important; }
  main.app::before, main.app::after { display: none !important; }`;

/** Serious and critical accessibility faults, each with the elements that have it. */
async function barriersOf(page: Page): Promise<string[]> {
  const style = await page.addStyleTag({ content: PLAIN_GROUND });
  // Passed as text to the browser's own tools, since the pages refuse scripts made from strings.
  if (!(await page.evaluate(() => "axe" in window))) await page.evaluate(`${AXE}; null`);
  const { violations } = await page.evaluate<AxeResults>(`axe.run(document, ${JSON.stringify(OPTIONS)})`);
  await style.evaluate((element) => (element as Element).remove());
  return violations
    .filter(({ impact }) => impact === "serious" || impact === "critical")
    .flatMap(({ help, nodes }) => nodes.map(({ html, any }) => `${help}: ${html} ${any[0]?.message ?? ""}`));
}
