/*
 * Checks the rules of going back with plain values, without drawing a page: which labels mean
 * Back, where a press leads, how the trail of pages grows, which address is remembered, where
 * leaving an RP ends and which swipe counts. Most tables pair an input with its result, and their
 * first column names the case.
 */
import { describe, expect, test } from "vitest";
import { saysBack } from "../controls/back-label";
import { type BackPress, backDecision } from "./back-decision";
import { exitAddress } from "./rp-exit";
import { isSwipeBack } from "./swipe";
import { type NavigationTrailEntry, visit } from "./trail";
import { withoutSecrets } from "./without-secrets";

const SITE = "https://app.example/web/";

test("recognises labels that mean Back, and not others that contain the word", () => {
  // Signs before the first letter are dropped, so "← Back" is read as "Back". More words may
  // follow only "back to" and "go back", which rules out "Back up this RP"; "Previous" may be
  // followed by "step" but not by "page".
  const back = ["Back", "← Back", "‹ back to Library", "Go back", "Go back home", "Previous", "Previous step", "Prev"];
  const other = [
    "Background Image",
    "Backstory",
    "Back up this RP",
    "Previously in this RP",
    "Previous page",
    "Bring back",
    "",
  ];
  // Comparing with an empty list makes a failure show the very labels that were misjudged.
  expect(back.filter((label) => !saysBack(label))).toEqual([]);
  expect(other.filter(saysBack)).toEqual([]);
});

/**
 * Each row changes only what matters to it. The history length is 2 because "previous-page" needs
 * more than 1: with a depth of 1 and a length of 1, the decision falls through to "own-way".
 */
const PRESS: BackPress = { isInRp: false, rpDepth: 0, appDepth: 0, historyLength: 2, hash: "" };
test.each<[string, Partial<BackPress>, string]>([
  ["the first page of a tab", {}, "own-way"],
  ["a page opened from another one", { appDepth: 1 }, "previous-page"],
  ["a page whose history the browser has dropped", { appDepth: 1, historyLength: 1 }, "own-way"],
  ["a creator's step, opened from another page", { appDepth: 3, isStep: true }, "own-way"],
  ["an RP's second screen", { isInRp: true, rpDepth: 1, appDepth: 1 }, "previous-screen"],
  ["the screen with which an RP was opened from a page", { isInRp: true, appDepth: 1 }, "previous-page"],
  ["a tool of an RP that was opened directly", { isInRp: true, hash: "#/control" }, "chat"],
  ["the chat of an RP that was opened directly", { isInRp: true, hash: "#/chat" }, "my-rps"],
  ["leaving an RP after many screens", { isInRp: true, rpDepth: 5, leavesRp: true }, "leave-rp"],
])("Back on %s", (_, press, decision) => {
  // Some rows fix the order of the checks: a step wins over a depth of 3, and leaving the RP wins
  // over five earlier screens.
  expect(backDecision({ ...PRESS, ...press })).toBe(decision);
});

describe("the trail", () => {
  const walk = (...pages: string[]) =>
    pages.reduce<readonly NavigationTrailEntry[]>((trail, page) => visit(trail, SITE + page, null).trail, []);

  test("adds each new page, one deeper than the last", () => {
    // Four addresses give three entries: the query is part of a page, but `#top` only points into
    // the page that is already last.
    const trail = walk("home.html", "library.html?kind=all", "library.html?kind=all#top", "rps.html");
    expect(trail.map(({ page, depth }) => [page, depth])).toEqual([
      ["/web/home.html", 0],
      ["/web/library.html?kind=all", 1],
      ["/web/rps.html", 2],
    ]);
  });

  test("a page that the member returns to keeps its depth", () => {
    expect(visit(walk("home.html", "rps.html"), `${SITE}home.html`, 0).depth).toBe(0);
  });

  test("keeps the last eighty pages", () => {
    // The pages are numbered 0 to 80, one too many, so number 0 drops out and the trail starts at
    // 1.
    const trail = walk(...Array.from({ length: 81 }, (_, at) => `home.html?${at}`));
    expect([trail.length, trail[0]?.page]).toEqual([80, "/web/home.html?1"]);
  });
});

// Only the sign-in parts go. `creatorReturn` stays in the query, and so does a hash that names a
// creator's step.
test.each([
  ["index.html?auth_callback=1&code=abc&creatorReturn=cast", "index.html?creatorReturn=cast"],
  ["home.html#access_token=abc&refresh_token=def", "home.html"],
  ["persona-create.html?id=4#advanced/2", "persona-create.html?id=4#advanced/2"],
])("%s is remembered without anything that could sign someone in", (address, remembered) => {
  expect(withoutSecrets(SITE + address)).toBe(SITE + remembered);
});

// The candidates in `from` are tried in order, and `rps.html` is the fallback. `/web/../x.html`
// resolves to a page above the app's folder, and `./index.html` to the RP itself, so neither is
// taken.
test.each([
  ["the page named in the address", [`${SITE}library.html`, `${SITE}home.html`], "library.html"],
  [
    "the remembered page, when the address names another site",
    ["https://evil.example/web/", `${SITE}home.html`],
    "home.html",
  ],
  ["a page outside the app's folder never", ["https://app.example/other.html", "/web/../x.html"], "rps.html"],
  ["an RP never", [`${SITE}rp-chat-v2/index.html?rp=2`, "./index.html"], "rps.html"],
  ["a script never", ["javascript:alert(1)", "data:text/html,x", "blob:https://app.example/web/1"], "rps.html"],
  ["nobody signs in by leaving", [`${SITE}index.html?auth_callback=1&code=theirs`], "index.html"],
  ["nothing known", [null, "", "http://"], "rps.html"],
  ["the page on which the member has just signed in", [`${SITE}account-sign-in.html?from=rp-chat-v2/`], "rps.html"],
])("leaving an RP: %s", (_, from, page) => {
  const way = { page: `${SITE}rp-chat-v2/index.html?rp=1#/chat`, root: SITE, from, otherwise: `${SITE}rps.html` };
  expect(exitAddress(way)).toBe(SITE + page);
});

// The rows sit on the limits: 90 to the right counts and 89 doesn't. A drift of 61 down fails even
// with 200 to the right, so the limit doesn't grow with the swipe.
test.each([
  [90, 60, true],
  [89, 0, false],
  [200, 61, false],
  [-200, 0, false],
])("a swipe of %i to the right and %i down", (right, down, counts) => {
  expect(isSwipeBack({ clientX: 10, clientY: 300 }, { clientX: 10 + right, clientY: 300 + down })).toBe(counts);
});
