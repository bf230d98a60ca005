/*
 * Fills one story with bulk data, opens it and times the main thread's work while two of its
 * modules are used. measureModule takes both through the same sequence and hands the timed steps
 * to measure, which adds a line to the figures for each. The order matters, because each step
 * starts from the view that the last one left: saving needs the open editor, for example. The
 * figures are printed at the end and no limit is asserted.
 */
import type { Page } from "@playwright/test";
import { expect, openPage, test } from "../journeys/fixtures";
import { mainThread } from "./measure";

const EVENT_TEXT =
  "Nobody spoke until the tide had turned. Then she said that she had known all along, and that it had never been about the money. They agreed to meet again under the arch, whatever the harbour master said.";

/** How long the page is busy with a story of 400 memories and sixteen World Bible categories of 100 entries each. */
test("a year's story opens, and can be searched, browsed and corrected at once", async ({ page, backend, member }) => {
  const rp = await backend.newRp(member);
  await backend.sql(
    `insert into rp_memories (rp_id, title, what_happened, memory_type, importance, who_remembers, story_when, authorship)
     select $1, 'Crossing ' || n, $2 || ' ' || n, 'Conversation', 'Important', '["Robin"]', '2024-05-01', 'automatic'
       from generate_series(1, 400) as n`,
    [rp, EVENT_TEXT],
  );
  // This only updates, so the new story must already have its world_bible document. The new
  // payload keeps just the keys that held an array.
  await backend.sql(
    `update rp_documents set payload = (
       select jsonb_object_agg(key, (
         select jsonb_agg(jsonb_build_object('id', key || n, 'name', key || ' ' || n, 'title', key || ' ' || n, 'description', $2::text, 'authorship', 'automatic'))
           from generate_series(1, 100) as n))
         from jsonb_object_keys(payload) as key
        where jsonb_typeof(payload -> key) = 'array')
      where rp_id = $1 and doc_type = 'world_bible'`,
    [rp, EVENT_TEXT],
  );
  await openPage(page, `/rp-chat-v2/index.html?rp=${rp}#/control`);
  const thread = await mainThread(page);
  const figures: string[] = [];
  const measure = async (what: string, act: () => Promise<unknown>) => {
    // Work left over from the previous step can finish here, or it would count towards this one.
    await page.waitForTimeout(500);
    figures.push(
      await thread.during(what, async () => {
        await act();
        // The callback runs before the frame is drawn and the timeout after it, so the step's
        // style and layout work is included.
        await page.evaluate(() => new Promise<void>((done) => requestAnimationFrame(() => setTimeout(done))));
      }),
    );
  };
  const measureModule = async (route: string, card: string, search: string) => {
    const open = () => page.evaluate((to) => location.assign(`#/${to}`), route);
    const waitForCard = () => expect(page.locator(card).first()).toBeVisible();
    await measure(`${route}: opened for the first time`, async () => {
      await open();
      await waitForCard();
    });
    // Assigning the address that is already open would navigate nowhere, so the second opening has
    // to start from another one.
    await page.goBack();
    await measure(`${route}: opened again`, open);
    await measure(`${route}: a letter in the search`, () => page.locator(search).press("c"));
    await measure(`${route}: the next page`, () => press(page, "Next page"));
    await measure(`${route}: the editor`, () => press(page, "Edit"));
    // The edit is typed outside the measured steps, so that "saved" covers only the submission and
    // the closing of the dialog.
    await page.getByRole("dialog").locator("textarea").first().press("x");
    await measure(`${route}: saved`, async () => {
      await page.getByRole("dialog").locator("[type=submit]:enabled").click();
      await expect(page.getByRole("dialog")).toHaveCount(0);
    });
  };
  await measureModule("memories", ".smm-card", "#smm-search");
  await measureModule("bible/6", ".swb-card", "[data-field=search]");
  console.log(figures.join("\n"));
});

/**
 * Clicks within the page, so Playwright's own scrolling and pointer movements don't add to the
 * measured work.
 */
const press = (page: Page, name: string) =>
  page
    .getByRole("button", { name, exact: true })
    .first()
    .evaluate((button: HTMLElement) => button.click());
