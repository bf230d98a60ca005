/*
 * Checks blocksOf and runsOf against small hand-written texts. The block cases go through
 * shortForms, which squeezes the blocks into strings, so a case reads as a list of lines. The
 * inline test compares whole run objects, since kind, key and target matter there.
 */
import { expect, it, test } from "vitest";
import { blocksOf, runsOf } from "./blocks";

/** A short form of each block, to keep the table of cases readable. */
const shortForms = (text: string): string[] =>
  blocksOf(text).map((block) => {
    if (block.kind === "heading") return `h${block.level} ${block.text}`;
    if (block.kind === "paragraph") return `p ${block.text}`;
    // An unordered list shows "-" in place of its start, so "- a, b" stands for two unordered
    // items and "3 Three" for a numbered list that starts at 3.
    if (block.kind === "list") return `${block.ordered ? block.start : "-"} ${block.items.join(", ")}`;
    if (block.kind === "quote") return `> ${block.lines.join("/")}`;
    // Cells are joined by "+" and rows by "/": "a+b/1+" is two rows, the second with an empty last
    // cell.
    return `t ${block.rows.map((row) => row.join("+")).join("/")}`;
  });

test.each([
  [
    "headings need a space after their signs",
    "# One\n###### Six\n####### Seven\n#None",
    ["h1 One", "h6 Six", "p ####### Seven", "p #None"],
  ],
  [
    "clauses are paragraphs, items are lists",
    "1.1 Scope\n1. One\n5. Two\n\n3. Three",
    ["p 1.1 Scope", "1 One, Two", "3 Three"],
  ],
  ["list marks count only at the start of a line", "- a\n* b\n - c\n2. d", ["- a, b", "p  - c", "2 d"]],
  ["quotes, with and without a space", "> a\n>\n>b\nc", ["> a//b", "p c"]],
  ["tables and their separator", "| a | b |\n| --- |:-: |\n|1||\n\n|c|\n|", ["t a+b/1+", "t c/"]],
  ["a table doesn't end a list", "- a\n|b|\n- c", ["- a, c", "t b"]],
  ["lines that end as in Windows", "a\r\n\r\nb\r\n", ["p a", "p b"]],
])("%s", (_name, text, blocks) => expect(shortForms(text)).toEqual(blocks));

it("finds what is marked within a line, and leaves the rest as written", () => {
  const runs = runsOf(
    "a **b c** *d* [e](../x/terms.md#1) [f](https://g.example) https://h.example, i@j.example **k@l.example** [m] ** n",
  );
  // The single spaces between two marked pieces are text runs too. They are left out here to keep
  // the list short.
  expect(runs.filter(({ text }) => text.trim() !== "")).toEqual([
    { kind: "text", text: "a " },
    { kind: "bold", text: "b c" },
    { kind: "italic", text: "d" },
    { kind: "document", text: "e", key: "terms" },
    { kind: "link", text: "f", target: "https://g.example" },
    { kind: "link", text: "https://h.example,", target: "https://h.example," },
    { kind: "link", text: "i@j.example", target: "mailto:i@j.example" },
    { kind: "bold", text: "k@l.example" },
    { kind: "text", text: " [m] ** n" },
  ]);
});
