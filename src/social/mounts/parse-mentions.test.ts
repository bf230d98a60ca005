/*
 * Checks which handles are found in a comment, that its parts join up to the same text again, and
 * when a handle that is being typed can be searched for.
 */
import { expect, test } from "vitest";
import { commentParts, typedMention } from "./parse-mentions";

test.each([
  ["Well met, @Ben_1!", ["Ben_1"]],
  ["@ana,@cy_2", ["ana", "cy_2"]],
  ["mail@example or @al", []],
  [`@${"x".repeat(31)}`, []],
])("%s names %j", (body, named) => {
  const parts = commentParts(body);
  expect(parts.flatMap(({ handle }) => handle ?? [])).toEqual(named);
  expect(parts.map(({ text }) => text).join("")).toBe(body);
});

test("a handle is searched for as soon as two of its letters are typed", () => {
  expect(["Hi @an", "@a", "x@ana", "@ana is"].map(typedMention)).toEqual(["an", null, null, null]);
});
