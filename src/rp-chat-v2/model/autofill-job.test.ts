/*
 * Checks which requests an autofill category turns into, and how a job is followed to its end.
 * `follow` runs the real job against a scripted service and records its status sentences and its
 * calls, including the final reading of the RP. The order and number of those calls show whether
 * the job asked again, stopped or finished.
 */
import { expect, test } from "vitest";
import type { Fields } from "../../kit/read";
import { requestAutofill } from "./autofill-job";
import { autofillRequest } from "./autofill-target";

test.each([
  [["bible", "7"], { category: "secrets" }],
  [["bible", "relationships"], { category: "relationship_history" }],
  [["bible", null], { category: "all" }],
  [["cast"], { category: "characters" }],
  [["physical"], { scope: "physical" }],
  [["timeline"], null],
  [["bible", "16"], null],
] as const)("a request for %j", ([target, category], request) => {
  // An unknown category must throw, and not fall back to a wider one such as "all".
  const refused = "This autofill scope is not supported. No wider processing was requested.";
  if (request) expect(autofillRequest(target, category)).toEqual(request);
  else expect(() => autofillRequest(target, category)).toThrow(refused);
});

/** Follows a job. The service gives these answers in turn, and then repeats the last one. */
async function follow(category: string, answers: (Fields | Error)[], isOpen = () => true) {
  const received: string[] = [];
  const calls: string[] = [];
  const job = requestAutofill({
    backend: {
      edge: async (name, action) => {
        // Keeps the second part of the function's name and the action, if there is one, as in
        // "world status".
        calls.push(`${name.split("-")[1]} ${action ?? ""}`.trim());
        // The call is recorded first, so its number picks the answer: the first call gets answer
        // 0. Past the end, the last one repeats.
        const answer = answers[calls.length - 1] ?? answers.at(-1);
        if (answer instanceof Error) throw answer;
        // The answer is spread last, so that a case can override `ok` with false.
        return { ok: true, ...answer };
      },
      rpc: async () => null,
    },
    rpId: "rp",
    category,
    // Waiting takes no time, so forty rounds of polling finish at once.
    sleep: async () => {},
    onStatus: (message) => received.push(message),
    isOpen,
    reread: async () => void calls.push("read"),
  });
  // A failure becomes its message, so `result` is either the job's result or a string.
  const result = await job.catch((failure: Error) => failure.message);
  return { result, received, calls };
}

test("a job is followed until it is done, unless it is done at once", async () => {
  const progress = [{}, { status: "queued" }, { status: "processing", progress: 40 }, { status: "completed" }];
  const world = await follow("overview", progress);
  expect(world.calls).toEqual(["world plan", "world status", "world status", "world status", "read"]);
  // The first two sentences, about requesting and waiting, come before any status and are skipped.
  expect(world.received.slice(2, 4)).toEqual(["Autofill queued…", "Autofill processing · 40%…"]);
  expect((await follow("memories", [{}])).calls).toEqual(["memory", "read"]);
  const background = await follow("memories", [{ background: true }, { status: "completed" }, {}]);
  // A memory job in the background needs a second memory call to close it before the RP is read.
  expect(background.calls).toEqual(["memory", "world status", "memory", "read"]);
});

test("a question that got no answer is asked again", async () => {
  const lost = new TypeError("Failed to fetch");
  const { result, calls } = await follow("overview", [{}, lost, { status: "processing" }, { status: "completed" }]);
  expect(result).toEqual({ completed: true, message: "Autofill completed." });
  // One plan, three status questions, of which the first was lost, and one reading.
  expect(calls).toHaveLength(5);
  // Here the starting request itself is lost. That happens outside the polling, so it isn't
  // repeated and the job fails.
  expect((await follow("overview", [lost])).result).toBe("Autofill failed.");
});

test("a job that takes too long, or whose RP was closed, goes on in the background", async () => {
  const { result, received, calls } = await follow("all", [{ status: "queued" }]);
  expect(result).toEqual({ pending: true, message: "Autofill is still processing." });
  // One call starts the job and forty ask for its status. Nothing is read, as it never completed.
  expect(calls).toHaveLength(41);
  expect(received.at(-1)).toBe("Autofill is still processing. You can continue the story and return later.");
  // A closed RP ends the polling before its first question.
  expect((await follow("all", [{}], () => false)).result).toMatchObject({ pending: true });
});

// The first two cases are refused at the start, the others only when the status is read.
test.each<[Fields[], string]>([
  [[{ accepted: false, message: "Not now." }], "Not now."],
  [[{ ok: false }], "The server did not accept autofill."],
  [[{}, { status: "review_required" }], "Autofill could not finish."],
  [[{}, { status: "none" }], "The server could not find this autofill job."],
])("the answers %j end in a failure, which is also the last status", async (answers, message) => {
  const { result, received } = await follow("all", answers);
  expect([result, received.at(-1)]).toEqual([message, message]);
});
