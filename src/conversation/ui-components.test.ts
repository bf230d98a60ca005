/*
 * Checks small pieces of how a conversation is drawn: prose, speech, initials, a select and the
 * icon for a time of day.
 */
import { expect, test } from "vitest";
import { spokenAndTold } from "../rp-chat-v2/page/user-message-format";
import { phaseOf } from "../rp-chat-v2/transcript/story-time-icon";
import { initials, rpProse, select } from "./ui-components";

test.each([
  ["one\n\n*two*", "<p>one</p><p><em>two</em></p>"],
  ["**both**", "<p><em></em><em>both</em><em></em></p>"],
  ["3 * 4", "<p>3 * 4</p>"],
  ["<b>no</b>", "<p>&lt;b&gt;no&lt;/b&gt;</p>"],
])("a message %j is drawn as %s", (text, drawn) => {
  expect(String(rpProse(text))).toBe(drawn);
});

test.each([
  ["I nod. “Go,” I say.", ["_I nod. ", "“Go,”", "_ I say."]],
  ['"Never closed, all of it', ['"Never closed, all of it']],
  ['He began: "and never closed', ['_He began: "and never closed']],
])("what the member tells and speaks in %j", (text, runs) => {
  // Narration gets a leading underscore, so one string shows both the words and their kind. An
  // unclosed quote counts as speech only where it opens the text.
  expect(spokenAndTold(text).map((run) => (run.isSpoken ? run.text : `_${run.text}`))).toEqual(runs);
});

test("small pieces", () => {
  expect([initials("Mira  Vale"), initials("finch"), initials("")]).toEqual(["MV", "f", ""]);
  // The options are numbers and the chosen value is the text "1", so none is marked.
  expect(String(select("n", "N", [1, 2], "1"))).not.toContain("selected");
});

test.each([
  ["Early morning", "sunrise"],
  ["Late evening", "moon"],
  ["Afternoon", "sun"],
  ["Twilight", "sunset"],
  ["", "unknown"],
])("the sky of %j is %s", (time, phase) => {
  expect(phaseOf(time)).toBe(phase);
});
