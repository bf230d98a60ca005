/*
 * Holds the written legal texts to their structure rather than their wording. The English and
 * Portuguese text of each catalogue entry is parsed into blocks; formOf reduces a block to what
 * translation must not change, and the two lists are compared in order. outlineOf sums up the
 * English blocks for comparison with a fixed string, so when a section or list item is added to a
 * document listed in OUTLINES, its entry has to change too.
 */
import { describe, expect, it, test } from "vitest";
import { legalTexts } from "../../build/written-texts";
import { type Block, blocksOf, runsOf } from "./blocks";
import { CATALOGUE } from "./catalogue";

const english = legalTexts("en");
const portuguese = legalTexts("pt");

/** What both languages of a text must have in common: the kind of each block, its numbers and its addresses. */
const formOf = (block: Block): string => {
  const lines = linesOf(block);
  const marks = lines.map((line) => {
    // Takes "14A." from "14A. Title", "3.2" from "3.2 Text" and "(b)" from "(b) text". Without a
    // number it stays empty and is filtered out below.
    const number = /^(\d+[A-Z]?(?:\.\d+[A-Z]?)?\.?|\([a-z]\)) /.exec(line)?.[1] ?? "";
    const bold = line.replace(/^[\d.A-Z]+ /, "").startsWith("**") ? "bold" : "";
    const addresses = runsOf(line).flatMap((run) => (run.kind === "link" ? [run.target] : []));
    return [number, bold, ...addresses].filter(Boolean).join(" ");
  });
  const rows = block.kind === "table" ? `${block.rows.length}×${block.rows[0]?.length}` : lines.length;
  // A level 2 heading "3. Fees" becomes "heading2 1: 3.".
  return `${block.kind}${block.kind === "heading" ? block.level : ""} ${rows}: ${marks.join(" | ")}`;
};

function linesOf(block: Block): string[] {
  if (block.kind === "list") return block.items;
  if (block.kind === "quote") return block.lines;
  return block.kind === "table" ? block.rows.flat() : [block.text];
}

/** A text's section numbers, how many numbered paragraphs it has, and the sizes of its lists, tables and quotes. */
const outlineOf = (blocks: readonly Block[]): string => {
  const sections: string[] = [];
  for (const block of blocks) {
    // The lookahead leaves out the dot: "8A. Title" gives "8A". A heading without a number gives
    // "·", so it still counts.
    if (block.kind === "heading" && block.level === 2) sections.push(/^\d+[A-Z]?(?=\. )/.exec(block.text)?.[0] ?? "·");
  }
  const numbered = blocks.filter((block) => block.kind === "paragraph" && /^\d+[A-Z]?\.\d+[A-Z]? /.test(block.text));
  const items = blocks.flatMap((block) => (block.kind === "list" ? [block.items.length] : []));
  const tables = blocks.flatMap((block) =>
    block.kind === "table" ? [`${block.rows.length}×${block.rows[0]?.length}`] : [],
  );
  const quotes = blocks.flatMap((block) => (block.kind === "quote" ? [`>${block.lines.length}`] : []));
  // Without lists the third part is empty but keeps its place, hence the two spaces in "/ 0 /  /
  // 5×5". Tables and quotes add parts only if there are any.
  return [sections.join(" "), numbered.length, items.join(" "), ...tables, ...quotes].join(" / ");
};

/**
 * ones(3) gives "1 1 1", which stands for three lists of one item each.
 */
const ones = (count: number) => Array.from({ length: count }, () => 1).join(" ");

/** The outline of each long document. It stays the same when only the wording changes. */
const OUTLINES: Record<string, string> = {
  aup: "1 2 3 4 5 6 7 8 9 10 11 / 23 / 11 6 8",
  "direct-terms": ` / 0 / ${ones(10)}`,
  "play-terms": ` / 0 / ${ones(12)}`,
  privacy: "1 2 3 4 5 6 7 8 9 10 11 12 13 14 14A 15 / 52 / 4 9 / 6×2 / 10×2",
  refunds: "1 2 3 4 5 6 7 8 8A 9 / 22 / 3 3 2 3 / >13",
  safety: `· / 0 / ${ones(12)}`,
  terms: "1 2 3 4 5 6 7 8 9 10 11 12 13 14 15 16 17 / 87 / 4 15 5 11 5 4 5 3",
  "01_Legal_Notice_Imprint": " / 0 / 6",
  "08_Credits_Allowances_and_Terms_of_Sale": "· · · · · / 0 /  / 5×5",
  "13_Subprocessors_and_Service_Providers": "· · · / 0 /  / 8×2",
};

describe.each(Object.entries(CATALOGUE))("%s", (key, { title, category }) => {
  // A missing text counts as empty, and then fails the check of its first line below.
  const [en, pt] = [english[key]?.text ?? "", portuguese[key]?.text ?? ""];
  const blocks = blocksOf(en);

  it("has the same blocks in both languages", () => {
    expect(blocksOf(pt).map(formOf)).toEqual(blocks.map(formOf));
  });

  it("keeps its outline", () => {
    const [first = ""] = en.split("\n");
    if (category === "notice") expect(first).toBe(`# ${title}`);
    else expect(first).toMatch(/^# ZeduzuruRizi /);
    expect(blocks.filter((block) => block.kind === "heading" && block.level !== 2)).toHaveLength(1);
    if (OUTLINES[key] !== undefined) expect(outlineOf(blocks)).toBe(OUTLINES[key]);
    for (const text of [en, pt]) {
      // Without the `m` flag this covers the whole text: no carriage return or tab anywhere, and a
      // line feed at the end.
      expect(text).toMatch(/^[^\r\t]+\n$/);
      // Punctuation right after a web address would become part of it.
      expect(text).not.toMatch(/https?:\/\/[^\s<>*]*[.,;:)](?=[\s*]|$)/m);
      expect(text).not.toMatch(/\]\(|\{\{/);
    }
  });
});

test("the catalogue lists every text, and every document has one", () => {
  expect(Object.keys(english).sort()).toEqual(Object.keys(CATALOGUE).sort());
  expect(Object.keys(portuguese).sort()).toEqual(Object.keys(CATALOGUE).sort());
});
