import { expect, test } from "vitest";
import { newAttempt } from "./attempts";
import { turnsOf } from "./turns-double";
import { together, type Unsent } from "./unsent";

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
  ["what hasn't", [sent("I knock."), sent("I wait.")], "I knock.\n\nI wait.", ["I knock.", "I wait."]],
])("closed pages left %s", (_case, left, draft, commands) => {
  const { attempt, forms: _forms, ...unsent } = together(left, after);
  expect(unsent).toEqual({ draft, commands: commands.map(command) });
  expect(attempt).toBe(left.find((each) => each.attempt)?.attempt ?? null);
});

test("of the forms that several pages left, each field comes back, and the first page's words in it", () => {
  const left: Unsent["forms"][] = [
    { scene: { location: "The mill" } },
    { scene: { location: "The tower", threads: "Find the key" }, pov: {} },
  ];
  const { forms } = together(
    left.map((each) => ({ ...typed(""), forms: each })),
    after,
  );
  expect(forms).toEqual({ scene: { location: "The mill", threads: "Find the key" }, pov: {} });
});
