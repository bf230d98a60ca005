/*
 * Measures how busy the main thread is while a member searches, filters and sorts two full lists,
 * the library and their own RPs. The test first fills the database, then works the controls one
 * after another and collects a figure for each. After each list, a plain copy of its cards gives a
 * figure to compare with, and the results are printed together at the end.
 */
import { expect, openPage, test } from "../journeys/fixtures";
import { mainThread, showPlainly } from "./measure";

/**
 * Measures how long the page is busy when a member types or filters, with 1,000 items in the library and 500 RPs. For
 * comparison, a plain page shows the same number of cards.
 */
test("typing and filtering in a full library respond at once", async ({ page, backend, member }) => {
  // Each suitable item is copied up to 26 times. Sorting by n first takes one copy of them all
  // before any second copy, and the limit adds just enough to reach 1,000: with 60 items already
  // there, it adds 940.
  await backend.sql(
    `insert into zeduzururizi_creator_content
       (creator_user_id, item_type, title, summary, payload, image_url, tags, content_rating, canon_mode, taxonomy, visibility, status, play_eligible)
     select creator_user_id, item_type, title || ' ' || n, summary, payload, image_url, tags, content_rating, canon_mode, taxonomy, visibility, status, play_eligible
       from (select *, row_number() over (order by id) as place from zeduzururizi_creator_content
              where visibility = 'Public' and content_rating = 'SFW') as seeds, generate_series(1, 26) as n
      order by n, place limit 1000 - (select count(*) from zeduzururizi_creator_content)`,
  );
  // 25 scenarios times 20 copies make the 500 rows that the test later waits for.
  await backend.sql(
    `insert into rps (user_id, title, scenario_id, scenario_name, persona_name)
     select $1, c.title || ' again ' || n, c.id, c.title, 'Robin'
       from (select * from zeduzururizi_creator_content where item_type = 'scenario' order by created_at limit 25) as c, generate_series(1, 20) as n`,
    [member.id],
  );

  await openPage(page, "/library.html?kind=all");
  const cards = page.locator(".story-card");
  await expect.poll(() => cards.count()).toBeGreaterThan(900);
  const shown = await cards.count();
  const figures: string[] = [];
  const thread = await mainThread(page);
  const measure = async (what: string, selector: string, act: string) => {
    // Lets work left over from the previous step die down, so that it isn't counted in this one.
    await page.waitForTimeout(500);
    figures.push(await thread.during(what, () => page.evaluate(useControl, { selector, act })));
  };
  const measurePlainPage = async (what: string) => {
    figures.push(await thread.during(what, await showPlainly(page, "#story-grid, #rp-list")));
  };

  // Each step starts from the state that the last one left, so changing the order changes what is
  // measured.
  await measure("library: first letter", "#library-search", "type s");
  await measure("library: whole word", "#library-search", "type storm");
  await measure("library: search emptied", "#library-search", "type ");
  await measure("library: another category", "[data-category=character]", "click");
  await measure("library: back to stories", "[data-category=scenario]", "click");
  await measure("library: filters opened", "[aria-controls=discovery-mobile-panel]", "click");
  await measure("library: a genre", "[data-discovery-group-key=genres][value=Mystery]", "click");
  await measure("library: filters cleared", "[data-discovery-clear]", "click");
  await measurePlainPage(`a plain page with ${shown} such cards`);

  await openPage(page, "/rps.html");
  await expect(page.locator(".rp-row")).toHaveCount(500, { timeout: 30_000 });
  await measure("my RPs: first letter", "#rp-search", "type s");
  await measure("my RPs: search emptied", "#rp-search", "type ");
  await measure("my RPs: sorted by title", "#rp-sort", "click");
  await measure("my RPs: archived", "[data-status=archived]", "click");
  await measure("my RPs: all", "[data-status=all]", "click");
  await measurePlainPage("a plain page with 500 such rows");

  console.log(figures.join("\n"));
});

/**
 * Runs inside the page, so it can't use anything from this module beyond its argument.
 */
async function useControl({ selector, act }: { selector: string; act: string }): Promise<void> {
  const control = document.querySelector<HTMLElement>(selector);
  if (!control) throw new Error(`${selector} is missing.`);
  if (control instanceof HTMLInputElement && act.startsWith("type")) {
    // Cuts off the five characters of "type ", so "type storm" enters "storm" and "type " alone
    // empties the field.
    control.value = act.slice(5);
    control.dispatchEvent(new Event("input", { bubbles: true }));
  } else control.click();
  // Holds the measurement open until a frame has come round, so that drawing the result is
  // included.
  await new Promise<void>((done) => requestAnimationFrame(() => setTimeout(done)));
}
