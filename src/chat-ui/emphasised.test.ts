/*
 * Compares the whole markup, so it also shows that emphasised runs lose their asterisks and others
 * keep them.
 */
import { expect, test } from "vitest";
import { emphasise } from "./emphasised";

// In the last row, the blank line stops the first asterisk from matching, so the later pair still
// does.
test.each([
  ["*She waits,\nand waits.* “No.”", "<em>She waits,\nand waits.</em> “No.”"],
  ["“*waves*” Hello!*she waves*", "“<em>waves</em>” Hello!<em>she waves</em>"],
  ["D*mn this t*me, *he* says", "D*mn this t*me, <em>he</em> says"],
  ["彼女は*笑って*言った", "彼女は<em>笑って</em>言った"],
  ["3 * 4\n2 * 5, 2*3*4", "3 * 4\n2 * 5, 2*3*4"],
  ["*Left open\n\n*I* go", "*Left open\n\n<em>I</em> go"],
])("%j is drawn as %j", (text, drawn) => expect(String(emphasise(text))).toBe(drawn));
