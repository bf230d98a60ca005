/*
 * Checks how an attempt is judged once the story has been read again. Each case builds the story
 * before and after from short row names, makes an attempt from the first and compares it with the
 * second. The attempt must also survive being stored as JSON and read back.
 */
import { expect, test } from "vitest";
import { jsonCopy } from "../../kit/json";
import { newAttempt, outcomeOf, readAttempt } from "./attempts";
import { savedTurns } from "./turns";
import type { TurnKind } from "./types";

/** `a>b` is the reply b to a, and `a>b!` one that isn't selected. Anything else is a message with its name as text. */
const story = (...rows: string[]) =>
  savedTurns(
    rows.map((row) => {
      // Reversing puts the id first: `a>r!` gives r with the parent a, and `hi` gives hi with no
      // parent. `>s` has an empty parent, which becomes null below: a reply without a message.
      const [id = "", parent] = row.replace("!", "").split(">").reverse();
      if (parent === undefined) return { id, role: "user", content: id.replace(/\d/, "") };
      return { id, role: "assistant", parent_message_id: parent || null, is_selected: !row.endsWith("!") };
    }),
  );

// Messages are recognised here by their text, as the rows have no request id. Turns known before
// don't count, so an earlier "hi" leaves the attempt open.
test.each<[string, TurnKind, string[], string[], "saved" | "begun" | "open"]>([
  ["a message with its reply", "user", ["a", "a>r"], ["a", "a>r", "hi", "hi>s"], "saved"],
  ["a message without one", "user", ["a", "a>r"], ["a", "a>r", "hi"], "begun"],
  ["the same words, but said earlier", "user", ["hi", "hi>r"], ["hi", "hi>r"], "open"],
  ["after another tab took back the turn before it", "user", ["a", "a>r", "b"], ["a", "a>r", "hi", "hi>s"], "saved"],
  ["another message", "user", ["a", "a>r"], ["a", "a>r", "b", "b>s"], "open"],
  ["a further reply, chosen", "regenerate", ["a", "a>r"], ["a", "a>r!", "a>s"], "saved"],
  ["a further reply, not yet chosen", "regenerate", ["a", "a>r"], ["a", "a>r", "a>s!"], "begun"],
  ["the first reply to a message", "ai", ["a"], ["a", "a>r"], "saved"],
  ["a continuation", "ai", ["a", "a>r"], ["a", "a>r", ">s"], "saved"],
  ["no continuation", "ai", ["a", "a>r"], ["a", "a>r"], "open"],
])("%s", (_case, kind, before, after, outcome) => {
  const attempt = newAttempt(kind, "hi", "1", story(...before));
  expect(outcomeOf(attempt, story(...after))).toBe(outcome);
  expect(readAttempt(jsonCopy(attempt))).toEqual(attempt);
});

test("a message that another device has edited since it arrived isn't sent again", () => {
  const edited = { id: "m", role: "user", content: "hi there", client_request_id: "1" };
  // The text "hi there" no longer equals "hi", so only the request id 1 can connect this message
  // with the attempt.
  const turns = savedTurns([edited, { id: "r", role: "assistant", parent_message_id: "m" }]);
  expect(outcomeOf(newAttempt("user", "hi", "1", []), turns)).toBe("saved");
});
