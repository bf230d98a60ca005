/*
 * Puts an eighty-letter word into a member's names, titles, texts and tags, and checks on a list
 * of pages that no text sticks out of the window. The word gets there in three ways: through rows
 * in the database, through a changed answer for the shared library, and through entries in the
 * browser's local storage. `outsideOf` then measures the texts of each page, and the journey
 * gathers the failures of all pages before it ends.
 */
import type { Page } from "@playwright/test";
import { expect, openFully, test } from "./fixtures";

/** Eighty letters without a place to break, as a name, a title and a tag. */
const WORD = "Llanfairpwllgwyngyllgogerychwyrndrobwllllantysiliogogogoch".padEnd(80, "ogo");

/**
 * `RP` in capitals is replaced with the new story's id when the address is opened. The ids 7 and 1
 * belong to the entries that the journey puts into local storage, and have to match them.
 */
const PAGES = [
  "home.html",
  "library.html",
  "global-search.html",
  "rps.html",
  "profile.html",
  "notifications.html",
  "personas.html",
  "persona-detail.html?id=7",
  "drafts.html",
  "submissions.html",
  "favorites-page.html",
  "rp-detail.html?id=1",
  "rp-history.html?id=1",
  "settings.html?view=account",
  "support.html?view=tickets",
  "social.html?view=profile",
  "social.html?view=discover",
  ...["chat", "control", "cast", "relationships", "scene", "persona", "pictures", "memories", "management"].map(
    (screen) => `rp-chat-v2/index.html?rp=RP#/${screen}`,
  ),
];

test("however long a word is, it stays within its place", async ({ page, backend, member }) => {
  // Opens all the addresses in one journey, so it gets three times the usual time.
  test.slow();
  const rp = await backend.newRp(member, { persona: WORD });
  // The member's id is `$1` in each statement, so the values passed here begin at `$2`.
  const change = (statement: string, ...values: string[]) => backend.sql(statement, [member.id, ...values]);
  await change(
    "update zeduzururizi_profiles set display_name = $2, bio = $2, website = $3 where user_id = $1",
    WORD,
    `https://${WORD}.example`,
  );
  await change("update rps set title = $2, scenario_name = $2 where user_id = $1", WORD);
  await change("insert into notifications (user_id, title, body) values ($1, $2, $2)", WORD);
  await change(
    "insert into support_cases (user_id, reference, subject, category) values ($1, 'RZ-' || gen_random_uuid(), $2, 'Other')",
    WORD,
  );
  await change(
    `insert into zeduzururizi_creator_content (creator_user_id, item_type, title, summary, tags, taxonomy, visibility, status)
     values ($1, 'story', $2, $2, array[$2], json_build_object('genres', array[$2]), 'Public', 'Published')`,
    WORD,
  );
  // All journeys share the library, so only this member gets an answer with the long word.
  const taxonomy = { genres: [WORD] };
  await backend.fault({
    call: "functions/zeduzururizi-core/list_public_content",
    member: member.id,
    lasting: true,
    set: { "0.title": WORD, "0.summary": WORD, "0.tags": [WORD], "0.taxonomy": taxonomy, "0.creator_name": WORD },
  });
  // The script runs in each new document before the page's own scripts, so each address finds
  // these entries. It can't see variables of this file, so the word and the id are handed over.
  await page.addInitScript(
    ([word, id]) => {
      const persona = { id: 7, name: word, description: word, tags: [word], traits: [word], role: word, recent: [] };
      const recentRPs = [{ title: word, updated: "2027-01-01" }];
      localStorage.setItem(
        "rerozora-personas",
        JSON.stringify({ personas: [{ ...persona, recentRPs }], defaultId: 7 }),
      );
      localStorage.setItem("rerozora-rps", JSON.stringify([{ id: 1, title: word, character: word, synopsis: word }]));
      const messages = [{ role: "user", speaker: word, content: word }];
      localStorage.setItem("rerozora-saved-chats", JSON.stringify([{ id: 1, rpId: 1, imported: true, messages }]));
      localStorage.setItem("rerozora-favorites", JSON.stringify([`rp:${word?.toLowerCase()}`]));
      localStorage.setItem("rerozora-profile", JSON.stringify({ name: word, handle: word, id }));
    },
    [WORD, member.id],
  );
  for (const address of PAGES) {
    await openFully(page, address.replace("RP", rp));
    // A soft check notes the failure and goes on, and the address tells which page it belongs to.
    expect.soft(await outsideOf(page), address).toEqual([]);
  }
});

/** Texts that reach beyond the window, unless an element around them cuts or scrolls them. */
const outsideOf = (page: Page): Promise<string[]> =>
  page.evaluate(() => {
    const outside: string[] = [];
    const texts = document.createTreeWalker(document.body, NodeFilter.SHOW_TEXT);
    const range = document.createRange();
    while (texts.nextNode()) {
      // A range measures the text itself; the box of its element can be narrower than a word that
      // overflows it.
      range.selectNodeContents(texts.currentNode);
      // One pixel is allowed for rounding: in a window 1000 wide, a right edge at 1001 passes and
      // 1001.5 does not. Hidden text has an empty box at zero and passes too.
      if (range.getBoundingClientRect().right <= innerWidth + 1) continue;
      let place = texts.currentNode.parentElement;
      // `.page-content` cuts a story's screens off at the window, where the end of a text would be missing.
      const isOpen = (each: Element) => each.matches(".page-content") || getComputedStyle(each).overflowX === "visible";
      // Climbs to the nearest element that cuts or scrolls its content sideways. Reaching the root
      // means that nothing holds the text in, so it is reported.
      while (place && isOpen(place)) place = place.parentElement;
      if (!place || place === document.documentElement) outside.push(texts.currentNode.textContent ?? "");
    }
    return outside;
  });
