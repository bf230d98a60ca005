/*
 * Checks the built help content against fixed totals and searches it as a reader would. The tests
 * share one `content`, built once when the module loads, so a source that can't be read fails them
 * together. The first test guards the shape of the content, the others the results of `helpFor`.
 */
import { expect, it, test } from "vitest";
import { helpContent } from "../../build/written-texts";
import { helpFor } from "./search";

const content = helpContent();

it("the help centre has the guides and questions that its catalogue promises", () => {
  const counts = content.categories.map(({ id, article_ids }) => [
    id,
    article_ids.length,
    content.faqs.filter(({ category }) => category === id).length,
  ]);
  // Compared by position, so the order of the categories counts too. The last column adds up to
  // the 77 unique question ids expected below.
  expect(counts).toEqual([
    ["getting-started", 3, 6],
    ["characters-scenarios", 5, 10],
    ["rp-command-center", 5, 9],
    ["world-bible", 5, 10],
    ["imports", 3, 6],
    ["direct-play", 2, 4],
    ["account", 2, 9],
    ["billing", 2, 9],
    ["troubleshooting", 2, 5],
    ["safety", 1, 4],
    ["support", 1, 5],
  ]);
  for (const guide of content.articles) {
    // The set drops repeats: three ids with one named twice would give 2 and fail.
    expect(new Set(guide.faq_ids).size, guide.id).toBe(3);
    expect(guide.advanced.length, guide.id).toBeGreaterThanOrEqual(5);
    expect(
      [guide.title, guide.summary, ...guide.walkthrough, guide.exercise, guide.help_tip].join(),
      guide.id,
    ).not.toMatch(/\*/);
    // With the `s` flag a dot also crosses line breaks, so one pattern can check the start and the
    // final question.
    expect(guide.body_markdown, guide.id).toMatch(/^# .+\n\n## Beginner guide\n.+\n- .+\?\n$/s);
  }
  expect(new Set(content.faqs.map(({ id }) => id)).size).toBe(77);
  for (const { question, answer } of content.faqs)
    expect([question.endsWith("?"), answer.length > 40]).toEqual([true, true]);
});

// "constructor" is a name that plain objects inherit, so a lookup by key could find something
// where a comparison doesn't.
test.each([
  ["a category alone", "safety", "", 1, 4],
  ["a word that occurs only in ids", null, "faq", 0, 0],
  ["two words that never follow each other", null, "protect commands", 0, 0],
  ["an unknown category", "constructor", "", 0, 0],
])("%s", (_name, category, term, guides, questions) => {
  const found = helpFor(content, category, term);
  expect([found.articles.length, found.faqs.length]).toEqual([guides, questions]);
});

test("every guide and every question is found by its own words", () => {
  // `helpFor` lowers the content but not the term, so the caller has to.
  const found = (words: string) => helpFor(content, null, words.toLocaleLowerCase());
  for (const guide of content.articles) expect(found(guide.title).articles).toContain(guide);
  for (const each of content.faqs) {
    expect(found(each.question).faqs).toContain(each);
    expect(found(each.answer).faqs).toContain(each);
  }
});
