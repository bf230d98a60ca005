/*
 * Checks what `typedSince` leaves of several drafts once "Hello" is saved. With the seam, it cuts
 * five letters and two line breaks, so "And then" remains; "Hellos" stays whole.
 */
import { expect, test } from "vitest";
import { joinTexts, typedSince } from "./composer-draft";

test.each([
  ["only what was sent", "Hello ", ""],
  ["what was typed since", joinTexts("Hello", "And then"), "And then"],
  ["more behind it", "Hello and then I sit.", "and then I sit."],
  ["no more than a full stop", "Hello.", ""],
  ["the sent words changed afterwards", "Hellos", "Hellos"],
  ["nothing of it", "Something else", "Something else"],
])("when a message has been saved, a draft with %s keeps only what wasn't sent", (_holds, draft, left) => {
  expect(typedSince(draft, "Hello")).toBe(left);
});
