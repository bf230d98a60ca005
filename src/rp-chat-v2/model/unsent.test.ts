/*
 * Checks how the leftovers of several closed pages become one draft, one set of forms, one command
 * list and at most one request to wait for. Small builders make pages that only hold typed words,
 * or that also have a message on its way. Each expectation then depends on which turns the story
 * holds when the pages are joined.
 */
import { expect, test } from "vitest";
import { newAttempt } from "./attempts";
import { turnsOf } from "./sample-turns";
import { joinUnsent, type Unsent } from "./unsent";

const [before, after] = [turnsOf({ says: "Hi" }), turnsOf({ says: "Hi" }, { says: "I knock." })];
const command = (id: string) => ({ id, text: "Slower.", kind: "ooc" as const });
const typed = (draft: string, ...commands: string[]): Unsent => ({
  draft,
  forms: {},
  commands: commands.map(command),
  attempt: null,
});
const sent = (content: string, draft = content): Unsent => ({
  ...typed(draft, content),
  attempt: { ...newAttempt("user", content, content, before), commands: [content] },
});

test.each<[string, Unsent[], string, string[]]>([
  ["nothing", [], "", []],
  ["half-written words of two pages", [typed("One", "a"), typed("Two", "b")], "One\n\nTwo", ["a", "b"]],
  ["the same words twice", [typed("One", "a"), typed("One", "a")], "One", ["a"]],
  ["what may be on its way, for the page to wait for", [typed("One"), sent("I wait.")], "I wait.\n\nOne", ["I wait."]],
  [
    "what has arrived from a second page",
    [sent("I wait."), sent("I knock.", "I knock.\n\nAnd")],
    "I wait.\n\nAnd",
    ["I wait."],
  ],
  ["what hasn't, behind what has", [sent("I knock."), sent("I wait.")], "I wait.", ["I wait."]],
])("closed pages left %s", (_case, left, draft, commands) => {
  const { attempt, forms: _forms, ...unsent } = joinUnsent(left, after);
  expect(unsent).toEqual({ draft, commands: commands.map(command) });
  // `toBe` asks for the very same attempt object, not a rebuilt one.
  expect(attempt).toBe(left.find((each) => each.attempt?.content === "I wait.")?.attempt ?? null);
});

test("of two closed pages' messages, the one that may still arrive keeps its request", () => {
  // The message is in the story but has no reply yet, so its words leave the draft while the other
  // request is kept.
  const unanswered = turnsOf({ says: "Hi" }, { says: "I knock.", replies: [] });
  expect(joinUnsent([sent("I knock."), sent("I wait.")], unanswered)).toMatchObject({
    draft: "I wait.",
    attempt: { content: "I wait." },
  });
});

test("a closed page's message keeps its request, even if another page had asked for a reply", () => {
  // This request comes first in the list, so taking simply the first open one would lose the
  // message.
  const asked: Unsent = { ...typed(""), attempt: newAttempt("regenerate", "", "again", before) };
  expect(joinUnsent([asked, sent("I wait.")], before).attempt).toMatchObject({ content: "I wait." });
});

test("the forms of several pages come back as one, or one after the other if their texts differ", () => {
  const left: Unsent["forms"][] = [
    { scene: { location: "The mill" }, "event/": { title: "The storm" } },
    { scene: { threads: "Find the key" }, "event/": { title: "The wedding", text: "In May." } },
  ];
  const next = (forms: Unsent["forms"][]) =>
    joinUnsent(
      forms.map((each) => ({ ...typed(""), forms: each })),
      after,
    ).forms;
  // The two titles differ, so the second form waits under "event/" plus a line break and ends up
  // in `waiting`. The scenes share no field and merge.
  const { scene, "event/": storm, ...waiting } = next(left);
  expect([scene, storm]).toEqual([{ location: "The mill", threads: "Find the key" }, { title: "The storm" }]);
  // With no rival left, the line break is stripped and the form gets its plain name back.
  expect(next([waiting])).toEqual({ "event/": { title: "The wedding", text: "In May." } });
});
