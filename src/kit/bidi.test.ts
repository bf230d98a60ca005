/*
 * Runs `closeBidiMarks` on texts with missing, surplus and nested marks. Open marks are closed
 * innermost first, surplus closing marks are dropped, and text whose marks all have partners comes
 * back unchanged.
 */
import { expect, test } from "vitest";
import { closeBidiMarks } from "./bidi";

test.each([
  ["a name without direction marks", "Robin \u05d0", "Robin \u05d0"],
  ["a mark that is never closed", "Robin\u202e", "Robin\u202e\u202c"],
  ["closing marks that close nothing in it", "Ro\u2069bin\u202c", "Robin"],
  ["marks inside one another", "\u202e\u2067Robin\u202a", "\u202e\u2067Robin\u202a\u202c\u2069\u202c"],
  ["an isolate that closes with a mark still open in it", "\u2068a\u202eb\u2069c", "\u2068a\u202eb\u2069c"],
])("%s doesn't change the direction of the text around it", (_, text, kept) => {
  expect(closeBidiMarks(text)).toBe(kept);
});
