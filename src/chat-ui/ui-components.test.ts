/*
 * Compares, as strings, the markup that message texts and a select field turn into.
 */
import { expect, test } from "vitest";
import { initials, rpProse, select } from "./ui-components";

// `**both**` splits into `*`, `*both*` and `*`. A lone asterisk both starts and ends with one,
// hence the empty `em` elements.
test.each([
  ["one\n\n*two*", "<p>one</p><p><em>two</em></p>"],
  ["**both**", "<p><em></em><em>both</em><em></em></p>"],
  ["3 * 4", "<p>3 * 4</p>"],
  ["<b>no</b>", "<p>&lt;b&gt;no&lt;/b&gt;</p>"],
])("a message %j is drawn as %s", (text, drawn) => {
  expect(String(rpProse(text))).toBe(drawn);
});

test("initials keep emoji whole, and an option is selected only by a value of its own type", () => {
  expect([initials("Mira  Vale"), initials("finch"), initials(""), initials("🌙 𝓛una")]).toEqual([
    "MV",
    "f",
    "",
    "🌙𝓛",
  ]);
  expect(String(select("n", "N", [1, 2], "1"))).not.toContain("selected");
});
