import { readdirSync, readFileSync } from "node:fs";
import { createRequire } from "node:module";
import type { Page } from "@playwright/test";
import type { AxeResults, RunOptions } from "axe-core";
import { expect, test } from "./lived";

/** Every page that there is. */
const PAGES = readdirSync("pages", { recursive: true, encoding: "utf8" }).filter((name) => name.endsWith(".html"));

/** Screens that an address opens inside a page. */
const SCREENS = [
  "global-search.html?q=nothing-like-this",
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

/** What somebody sees who isn't signed in. */
const FOR_VISITORS = [
  ...["login", "signup", "reset"].map((view) => `auth.html?view=${view}`),
  ...["login", "register", "recover"].map((screen) => `account-sign-in.html#/auth/${screen}`),
  ...["home.html", "rps.html", "profile.html"],
];

for (const address of [...PAGES, ...SCREENS]) {
  test(`${address} is open to everyone`, async ({ page, member }) => {
    expect(member.id).toBeTruthy();
    await expectOpenToEveryone(page, `/${address}`);
  });
}

for (const address of FOR_VISITORS) {
  test(`a visitor's ${address} is open to everyone`, ({ page }) => expectOpenToEveryone(page, `/${address}`));
}

test("a story and its tools are open to everyone", async ({ page, backend, member }) => {
  test.slow();
  const rp = await backend.newRp(member);
  for (const screen of STORY) await expectOpenToEveryone(page, `/rp-chat-v2/index.html?rp=${rp}#/${screen}`);
});

/** In the dark room on a phone, then in the light one on a desk with the largest text. */
async function expectOpenToEveryone(page: Page, address: string): Promise<void> {
  await page.setViewportSize({ width: 390, height: 844 });
  await page.goto(address);
  await page.waitForLoadState("networkidle");
  await page.waitForFunction(() => !document.documentElement.classList.contains("sor-starting"));
  expect.soft(await barriersOf(page), `${address} on a dark phone`).toEqual([]);

  await page.setViewportSize({ width: 1280, height: 800 });
  await prefer(page, { theme: "light", textSize: "larger", reduceMotion: true });
  expect.soft(await barriersOf(page), `${address} on a light desk`).toEqual([]);
  await prefer(page, {});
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
    // Buttons that are pictures with a few words have names which say more than these words.
    "label-content-name-mismatch": { enabled: false },
    // Takes for small what lies half under the tabs at this moment.
    "target-size": { enabled: false },
  },
};

/** Contrast can't be told on pictures and gradients, so what has the same lightness below them is laid bare. */
const PLAIN_GROUND = `
  :root { --sheen: none !important; }
  body, .card { background-image: none !important; }
  main.app::before, main.app::after { display: none !important; }`;

/** What keeps somebody out: serious faults and worse, each with the elements that have it. */
async function barriersOf(page: Page): Promise<string[]> {
  const style = await page.addStyleTag({ content: PLAIN_GROUND });
  // As a text that the browser's own tools run, since the pages refuse scripts made from strings.
  const { violations } = await page.evaluate<AxeResults>(`${AXE}; axe.run(document, ${JSON.stringify(OPTIONS)})`);
  await style.evaluate((element) => (element as Element).remove());
  return violations
    .filter(({ impact }) => impact === "serious" || impact === "critical")
    .flatMap(({ help, nodes }) => nodes.map(({ html, any }) => `${help}: ${html} ${any[0]?.message ?? ""}`));
}
