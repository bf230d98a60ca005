import { expect, test } from "vitest";
import { closeBidiMarks } from "./bidi";

test.each([
  ["a name without such signs", "Robin \u05d0", "Robin \u05d0"],
  ["a turn that is never ended", "Robin\u202e", "Robin\u202e\u202c"],
  ["what would end the turn around it", "Ro\u2069bin\u202c", "Robin"],
  ["turns inside one another", "\u202e\u2067Robin\u202a", "\u202e\u2067Robin\u202a\u202c\u2069\u202c"],
  ["a place that ends with a turn still open in it", "\u2068a\u202eb\u2069c", "\u2068a\u202eb\u2069c"],
])("%s doesn't change the direction of the text around it", (_, text, kept) => {
  expect(closeBidiMarks(text)).toBe(kept);
});
