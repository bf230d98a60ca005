/*
 * Checks how savedTurns groups flat message rows into turns, and which reply of each turn is shown
 * and committed. Rows are built by two small helpers, and the expected turns are written in a
 * compact notation, so that a case reads as input and outcome on one line.
 */
import { expect, test } from "vitest";
import type { Fields } from "../../kit/read";
import { savedTurns } from "./turns";

const user = (id: string, more: Fields = {}): Fields => ({ id, role: "user", content: `says ${id}`, ...more });
/**
 * By default a reply is selected and has no parent, so cases spell out only what departs from
 * that.
 */
const reply = (id: string, parent_message_id: string | null = null, is_selected = true, more: Fields = {}): Fields => ({
  id,
  role: "assistant",
  content: id,
  parent_message_id,
  is_selected,
  ...more,
});

/** `a: b c*` is a turn of the message a with the replies b and c, of which c is shown; `-` stands for no message. */
const outline = (rows: Fields[]) =>
  savedTurns(rows).map(({ prompt, variants, displayedVariantId }) =>
    [`${prompt?.id ?? "-"}:`, ...variants.map(({ id }) => (id === displayedVariantId ? `${id}*` : id))].join(" "),
  );

// Without a parent, a selected reply starts a turn of its own, while an unselected one joins the
// turn before it, unless a selected reply descends from it. Where none is selected, the first is
// shown.
test.each<[string, Fields[], string[]]>([
  ["replies to a message", [user("a"), reply("b", "a", false), reply("c", "a"), user("d")], ["a: b c*", "d:"]],
  ["two replies by themselves", [reply("a"), reply("b")], ["-: a*", "-: b*"]],
  ["a second one that isn't chosen", [reply("a"), reply("b", null, false)], ["-: a* b"]],
  ["none chosen", [user("a"), reply("b", "a", false), reply("c", "a", false)], ["a: b* c"]],
  ["a reply to a reply", [reply("a", null, false), reply("b", "a")], ["-: a b*"]],
  [
    "a shared key in place of a parent",
    [user("a", { turn_group: "1" }), user("b", { turn_group: "2" }), reply("c", "gone", true, { turn_group: "1" })],
    ["a: c*", "b:"],
  ],
  ["a first reply without links after a message", [user("a"), reply("b")], ["a: b*"]],
  [
    "a continuation that was written anew keeps the reply before it in sight",
    [user("a"), reply("b", "a"), reply("c", null, false), reply("d", "c"), user("e")],
    ["a: b*", "-: c d*", "e:"],
  ],
  [
    "so does one whose newest reply descends from it over another",
    [reply("a"), reply("b", null, false), reply("c", "b", false), reply("d", "c")],
    ["-: a*", "-: b c d*"],
  ],
  ["other rows", [{ id: "x", role: "system" }, user("a"), { role: "tool" }], ["a:"]],
])("%s", (_case, rows, turns) => expect(outline(rows)).toEqual(turns));

test("the shown reply of every turn but the latest is committed", () => {
  const turns = savedTurns([user("a"), reply("b", "a"), user("c"), user("d"), reply("e", "d")]);
  // The turns are a with b, c without a reply, and d with e. So c has nothing to commit, and e is
  // still open as the latest.
  expect(turns.map(({ committedVariantId }) => committedVariantId)).toEqual(["b", null, null]);
  expect(savedTurns([])).toEqual([]);
});

test("the time to read a story grows with its length, not with the square: then this test would never end", () => {
  // This makes 100,000 rows in 50,000 pairs, enough for a scan of all rows per turn to be noticed.
  const rows = Array.from({ length: 50_000 }, (_, at) => [user(`u${at}`), reply(`r${at}`, `u${at}`)]).flat();
  expect(savedTurns(rows)).toHaveLength(50_000);
});
