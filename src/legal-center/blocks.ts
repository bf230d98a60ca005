/**
 * Reads the small part of Markdown that the legal texts use, line by line. Everything else stays as written. Numbered
 * clauses such as "1.1" are paragraphs. A single numbered item between blank lines keeps its number.
 */
export type Block =
  | { kind: "heading"; level: number; text: string }
  | { kind: "paragraph"; text: string }
  | { kind: "list"; ordered: boolean; start: number; items: string[] }
  | { kind: "quote"; lines: string[] }
  | { kind: "table"; rows: string[][] };

/**
 * The block of one kind that still takes lines, or null when the next such line has to begin a new
 * one.
 */
type Open<Kind extends Block["kind"]> = Extract<Block, { kind: Kind }> | null;

/**
 * Walks the lines once. A line either joins the open block of its kind or begins one. A block is
 * pushed when it begins and filled through the same reference afterwards, so blocks stand in the
 * order of their first lines.
 */
export function blocksOf(text: string): Block[] {
  const blocks: Block[] = [];
  const begin = <Begun extends Block>(block: Begun): Begun => {
    blocks.push(block);
    return block;
  };
  let table = null as Open<"table">;
  let list = null as Open<"list">;
  let quote = null as Open<"quote">;

  for (const line of text.split(/\r?\n/)) {
    if (line.trim() === "") {
      // A blank line closes all three, which is why "1. One", a blank line and "3. Three" give two
      // lists, the second with start 3.
      table = list = quote = null;
      continue;
    }
    // Comes before the list and quote checks and closes neither, so items on both sides of a table
    // row end up in one list.
    if (line.trimStart().startsWith("|")) {
      // The separator row has no content to keep. The pattern needs something after the first bar,
      // so a lone "|" is a row with one empty cell.
      if (/^\s*\|[\s:|-]+$/.test(line)) continue;
      table ??= begin({ kind: "table", rows: [] });
      table.rows.push(cellsOf(line));
      continue;
    }
    table = null;

    // The mark must open the line and be followed by a space and text. "1.1 Scope" fails, as a
    // digit follows "1.".
    const [, mark = "", item = ""] = /^([-*]|\d+\.)\s+(.+)$/.exec(line) ?? [];
    if (mark) {
      const ordered = mark.endsWith(".");
      // Also true when no list is open. The numbers of later items are dropped: "1. One" and "5.
      // Two" make one list with start 1.
      if (list?.ordered !== ordered) {
        list = begin({ kind: "list", ordered, start: ordered ? Number.parseInt(mark, 10) : 1, items: [] });
      }
      list?.items.push(item);
      continue;
    }
    list = null;

    if (line.startsWith(">")) {
      quote ??= begin({ kind: "quote", lines: [] });
      quote.lines.push(line.replace(/^>\s?/, ""));
      continue;
    }
    quote = null;

    // Seven signs don't match, because a space must follow the sixth at the latest. Whatever is
    // left is a paragraph of its own for each line.
    const [, signs = "", heading = ""] = /^(#{1,6})\s+(.+)$/.exec(line) ?? [];
    begin(signs ? { kind: "heading", level: signs.length, text: heading } : { kind: "paragraph", text: line });
  }
  return blocks;
}

/**
 * Takes off one outer bar at each end, so "|1||" becomes "1|" and then the cells "1" and "".
 */
const cellsOf = (line: string): string[] =>
  line
    .trim()
    .replace(/^\|/, "")
    .replace(/\|$/, "")
    .split("|")
    .map((cell) => cell.trim());

/** A piece of text within a block. Pieces are never nested. */
export type Run =
  | { kind: "text" | "bold" | "italic"; text: string }
  | { kind: "link"; text: string; target: string }
  /** A link to another of the documents. */
  | { kind: "document"; text: string; key: string };

/**
 * The order counts: bold is tried before italic. The `g` flag is required by `matchAll`, which
 * works on a copy, so this shared pattern keeps no position between calls.
 */
const MARKED =
  /\[([^\]]+)\]\(([^)]+)\)|\*\*([^*]+)\*\*|\*([^*]+)\*|(https?:\/\/[^\s<>]+)|([a-z0-9_.+-]+@[a-z0-9_.-]+\.[a-z]{2,})/gi;

export function runsOf(text: string): Run[] {
  const runs: Run[] = [];
  // Adds the unmarked text between two matches, or up to the end without `to`. Nothing is added
  // when matches touch.
  const plain = (from: number, to?: number) => {
    if (from < (to ?? text.length)) runs.push({ kind: "text", text: text.slice(from, to) });
  };
  let at = 0;
  for (const match of text.matchAll(MARKED)) {
    plain(at, match.index);
    at = match.index + match[0].length;
    // One alternative matched, so the groups of the others are undefined, and the first filled one
    // tells the kind.
    const [, label, target = "", bold, italic, address, mail] = match;
    if (label) runs.push(linkTo(label, target));
    else if (bold) runs.push({ kind: "bold", text: bold });
    else if (italic) runs.push({ kind: "italic", text: italic });
    else if (address) runs.push({ kind: "link", text: address, target: address });
    else if (mail) runs.push({ kind: "link", text: mail, target: `mailto:${mail}` });
  }
  plain(at);
  return runs;
}

/**
 * A target without a scheme names a document by its last path segment: "../x/terms.md#1" gives the
 * key "terms".
 */
const linkTo = (text: string, target: string): Run =>
  /^(https?|mailto):/i.test(target)
    ? { kind: "link", text, target }
    : { kind: "document", text, key: (target.split("/").at(-1) ?? "").replace(/\.md(#.*)?$/, "") };
