/*
 * Checks what a page keeps of a message whose reply request fails, and that an unconfirmed
 * deletion rejects. In the first test a stub throws the listed statuses for "generate" and returns
 * an empty story otherwise; a second model on the same tab then shows what a reload finds.
 */
import { expect, it } from "vitest";
import { memoryStore } from "../../kit/memory-store";
import { testBackend, testModel } from "./test-model";

const RP = "11111111-1111-4111-8111-111111111111";

it.each([
  ["refused at once", [400], null],
  ["refused twice", [400, 400], null],
  ["refused after a first try without an answer", [503, 409], "A reply may still finish saving."],
])("a message %s: the next page only waits for a reply that may still come", async (_case, answers, said) => {
  const tab = { storage: memoryStore(), device: memoryStore() };
  const edge = async (_name: string, action: string | null) => {
    // Each request takes one status off the list, so [503, 409] fails the first try with 503 and
    // its repeat with 409.
    if (action === "generate") throw Object.assign(new Error("No."), { status: answers.shift() });
    return { conversation: { id: RP }, messages: [], memories: [], state: {} };
  };
  const opened = () => testModel(testBackend("m", { edge, rpc: async () => ({}) }), RP, tab).init();
  const model = await opened();
  model.data.draft = "Hello";
  while (answers.length > 0) expect(await model.run("user", "Hello")).toBe(false);
  // Words added below a blank line still count as the same message; "Hello there" and an empty
  // draft don't.
  const changed = ["Hello", "Hello\n\nIs anybody", "Hello there", ""].map((draft) => {
    model.data.draft = draft;
    return model.isReworded;
  });
  expect(changed).toEqual([false, false, true, true]);
  model.data.draft = "Hello";
  model.persist();
  const { controller, data } = await opened();
  expect([controller.state.error?.slice(0, 32) ?? null, data.draft]).toEqual([said, "Hello"]);
});

it("a deletion that the service doesn't confirm isn't reported as done", async () => {
  const messages = [{ id: "u1", role: "user", content: "Hello" }];
  // The stub keeps returning u1, so no read ever shows the deletion.
  const edge = async () => ({ conversation: { id: RP }, messages, memories: [], state: {} });
  const model = await testModel(testBackend("m", { edge, rpc: async () => ({}) }), RP).init();
  await expect(model.deleteFrom("u1")).rejects.toThrow("The server did not confirm deletion.");
});
