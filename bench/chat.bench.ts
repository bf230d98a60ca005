/*
 * Measures the chat page in a real browser with stories of different lengths: how soon a reply
 * appears, how long the main thread is busy, and how much memory a long session keeps. Long
 * stories are written straight into the database, and further turns are then played through the
 * page itself. The figures are printed, while the expectations mainly make sure that the page has
 * reached the right state before a reading.
 */
import type { Page } from "@playwright/test";
import { expect, type Fixtures, openPage, test, waitUntilDrawn } from "../journeys/fixtures";
import type { TestMember } from "../local-backend/testing";
import { mainThread, showPlainly } from "./measure";

const MESSAGE =
  "“You kept the lamp lit.” I lower my hood and let the rain run off it before I answer.\nNobody else does.";
const REPLY =
  "Ysolde does not turn from the window at once. The glass holds two of her: the woman in the room, and a paler one standing out in the weather.\n“Lit?” *she says at last.* “I forgot to put it out. There is a difference.”\nOutside, the harbour bell counts the hour and loses its place.";

const composer = (page: Page) => page.locator("#message-input");

/** Sends a message and waits until the page has read the story again, as it does after each reply. */
async function say(page: Page, text: string): Promise<void> {
  // Counted before sending, because the story may already hold any number of messages.
  const bubbles = await page.locator(".user-bubble").count();
  await composer(page).fill(text);
  await composer(page).press("Enter");
  await expect(page.locator(".user-bubble")).toHaveCount(bubbles + 1);
  await expect(page.locator('[data-action="continue-ai"]')).toBeEnabled({ timeout: 20_000 });
  await waitUntilDrawn(page);
}

/** Creates a story with an opening and this many exchanges. */
async function longStory(backend: Fixtures["backend"], member: TestMember, exchanges: number): Promise<string> {
  const rp = await backend.newRp(member);
  // Even n gives the member's message and odd n the reply, so 10 exchanges become 20 rows at
  // positions 10 to 29.
  await backend.sql(
    `insert into rp_messages (rp_id, user_id, role, content, position)
     select $1, $2, case when n % 2 = 0 then 'user' else 'assistant' end, case when n % 2 = 0 then $3 else $4 end, n + 10
       from generate_series(0, $5::int - 1) as n`,
    [rp, member.id, MESSAGE, REPLY, exchanges * 2],
  );
  return rp;
}

/** Measures the time from the last byte of the service's answer to the frame that shows it. */
test("a reply shows soon after its answer, whatever the story's length", async ({ page, backend, member }) => {
  for (const exchanges of [10, 300, 2000]) {
    const rp = await longStory(backend, member, exchanges);
    await openPage(page, `/rp-chat-v2/index.html?rp=${rp}`);
    await expect(page.locator(".user-bubble")).toHaveCount(exchanges);
    // Left without await on purpose: the observer has to be watching before the message is sent,
    // and the promise settles only when the number of finished turns changes.
    const shown = page.evaluate(() => {
      const transcript = document.querySelector(".transcript");
      const replies = () => transcript?.querySelectorAll(".turn-slot:not([data-next-typing])").length;
      const before = replies();
      return new Promise<number>((done) => {
        new MutationObserver((_changes, observer) => {
          if (replies() === before) return;
          observer.disconnect();
          // The timeout set within the frame callback runs after that callback, so the clock is
          // read once the browser has had its chance to draw the frame.
          requestAnimationFrame(() => setTimeout(() => done(performance.now())));
        }).observe(document.body, { childList: true, subtree: true });
      });
    });
    await say(page, "I wait.");
    // The latest matching request is the one for this message. Its responseEnd and
    // performance.now() count from the same origin, so they can be subtracted.
    const answered = await page.evaluate(
      () =>
        performance.getEntriesByType("resource").findLast(({ name }) => name.endsWith("zeduzururizi-chat")) as
          | PerformanceResourceTiming
          | undefined,
    );
    console.log(`${Math.round((await shown) - (answered?.responseEnd ?? 0))} ms  after ${exchanges} exchanges`);
  }
});

/** Measures how long the main thread works on a story of 2,000 exchanges, next to a plain page with the same markup. */
test("a long story opens, takes a letter and continues at once", async ({ page, backend, member }) => {
  const rp = await longStory(backend, member, 2000);
  // Opening at the scene view leaves the drawing of the story to the button, whose click falls
  // inside the measured step.
  await openPage(page, `/rp-chat-v2/index.html?rp=${rp}#/scene`);
  await expect(page.getByRole("button", { name: "Return to RP" })).toBeVisible();
  const thread = await mainThread(page);
  // The order matters: the plain page copies the transcript, which the first step must have drawn.
  const figures = [
    await thread.during("the app draws the story", async () => {
      await page.getByRole("button", { name: "Return to RP" }).click();
      await page.evaluate(() => new Promise<void>((done) => requestAnimationFrame(() => setTimeout(done))));
    }),
    await thread.during("a plain page of the same markup", await showPlainly(page, ".transcript")),
    await thread.during("one letter typed", () => composer(page).press("a")),
  ];
  // A handle keeps the counter alive in the page, so its total can be read after the reply. Only
  // direct children of the transcript are counted.
  const redrawn = await page.evaluateHandle(() => {
    const counted = { elements: 0 };
    const transcript = document.querySelector(".transcript");
    if (transcript) {
      new MutationObserver((changes) => {
        for (const { addedNodes } of changes) counted.elements += addedNodes.length;
      }).observe(transcript, { childList: true });
    }
    return counted;
  });
  figures.push(await thread.during("a reply, the whole story read again", () => say(page, "I wait.")));
  console.log(figures.join("\n"));
  console.log(`${(await redrawn.jsonValue()).elements} elements of the transcript drawn for the reply`);
});

test("two hundred exchanges in a row don't fill the memory", async ({ page, backend, member }) => {
  // Two hundred turns need more than the two minutes that the configuration allows.
  test.setTimeout(600_000);
  const rp = await backend.newRp(member);
  const open = () => openPage(page, `/rp-chat-v2/index.html?rp=${rp}`);
  await open();
  for (let turn = 1; turn <= 200; turn += 1) await say(page, `The ${turn}th thing I say.`);
  // Read before the reload, which throws away whatever the session has gathered; the fresh page
  // then gives the figure to compare with.
  const played = await heap(page);
  await page.reload();
  await expect(page.locator(".user-bubble")).toHaveCount(200);
  console.log(`after 200 exchanges: ${played}\nthe same story opened afresh: ${await heap(page)}`);
});

async function heap(page: Page): Promise<string> {
  const devtools = await page.context().newCDPSession(page);
  // Without this, memory that is merely waiting to be collected would count as used.
  await devtools.send("HeapProfiler.collectGarbage");
  await devtools.send("Performance.enable");
  const { metrics } = await devtools.send("Performance.getMetrics");
  const read = (name: string) => metrics.find((metric) => metric.name === name)?.value ?? 0;
  return `${(read("JSHeapUsedSize") / 1e6).toFixed(1)} MB, ${read("Nodes")} nodes, ${read("JSEventListeners")} listeners`;
}
