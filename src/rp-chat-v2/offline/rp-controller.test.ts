/*
 * Drives controllers against a mock server in memory, and compares what they show with what the
 * server has stored. Each test opens the sample story on a new server. A further controller with
 * the same client name and journal acts as the next page, while one with another name and journal
 * acts as a rival that may hold an outdated story. Several tests build up state step by step, so
 * the order of their calls matters.
 */
import { expect, test } from "vitest";
import type { CandidateProvider } from "./generation";
import { MemoryJournal } from "./journal";
import { MockServer } from "./mock-server";
import { type ControllerOptions, RpController } from "./rp-controller";
import { OWNER, seedRp } from "./sample-story";

/** Opens the sample story on a server of its own. */
async function opened(options: ControllerOptions = {}, provider?: CandidateProvider) {
  const server = new MockServer([seedRp("rp"), seedRp("other")], provider);
  // Uses the options of the first controller unless others are given. A journal in them is then
  // shared, which is how a later controller finds what an earlier one left behind.
  const client = async (name: string, more = options) => {
    const controller = new RpController(server.transport(OWNER, name), more);
    await controller.open("rp");
    return controller;
  };
  const controller = await client("one");
  // Forgets the calls made by opening the story, so that a test sees only its own.
  server.calls.length = 0;
  const story = () => server.owned(OWNER, "rp");
  return { server, client, controller, story };
}

/**
 * Never settles, so a request for a reply can end only by its time limit, by being cancelled, or
 * by opening another story.
 */
const never: CandidateProvider = () => new Promise(() => {});
const [FIRST, SECOND] = ["rp:reply:2", "rp:alternative:quiet"] as const;

test("looking through saved replies sends no request and changes nothing in the story", async () => {
  const { server, client, controller, story } = await opened({ journal: new MemoryJournal() });
  const before = story();
  for (const id of [SECOND, FIRST, SECOND]) {
    const choosing = controller.selectVariant(id);
    // Checked before the promise is awaited: the choice has to show at once.
    expect(controller.latest()?.displayedVariantId).toBe(id);
    await choosing;
  }
  expect([server.calls, story()]).toEqual([[], before]);
  await expect(controller.selectVariant("gone")).rejects.toThrow("Variant missing or stale for current prompt");
  const { journal } = controller;
  // The choice was written to the journal and not to the server, so only a page with this journal
  // can show it.
  const next = await client("one", { journal });
  expect(next.latest()?.displayedVariantId).toBe(SECOND);
  // A new reply shows instead of the chosen one, on the next page as well.
  expect(await next.regenerate()).toBe(true);
  // `regenerate` removed the earlier choice from the journal. If it had stayed there, this page
  // would show SECOND again.
  const after = await client("one", { journal });
  expect(after.latest()?.displayedVariantId).toBe(next.latest()?.displayedVariantId);
});

test("a continuation commits the shown reply and adds a turn for the next one", async () => {
  const phases: string[] = [];
  const { controller, story } = await opened({ onChange: ({ phase }) => phases.push(phase) });
  await controller.selectVariant(SECOND);
  // Opening the story and choosing a reply also report a phase, and would otherwise come first in
  // the list.
  phases.length = 0;
  expect(await controller.continueStory({ kind: "user", content: "Hello." })).toBe(true);
  expect(phases).toEqual(["committing", "generating", "provisional"]);
  // The sample story has two turns. The second is the one that gets committed, and the third is
  // new.
  const [, committed, next] = story().turns;
  expect(committed?.committedVariantId).toBe(SECOND);
  expect(next).toMatchObject({ prompt: { content: "Hello." }, committedVariantId: null });
  // Without arguments the story continues without a message from the member, so the new turn has
  // no prompt.
  expect(await controller.continueStory()).toBe(true);
  expect(story().turns.at(-1)?.prompt).toBeNull();
});

// Each row has a provider, the options, and the error that the member gets to see. Whatever goes
// wrong, the request returns false instead of throwing, and the two saved replies stay.
test.each([
  ["takes too long", never, { timeoutMs: 5 }, "Request timed out"],
  ["is cancelled", never, {}, "Request cancelled"],
  ["fails", async () => Promise.reject(new Error("No.")), {}, "No."],
  ["is blank", async () => ({ content: " ", events: [] }), {}, "Malformed candidate"],
] as const)("a reply that %s leaves the one before", async (_how, provider, options, error) => {
  const { controller, story } = await opened(options, provider);
  // Not awaited yet, so that the next checks meet the request while it is still running.
  const asked = controller.regenerate();
  expect(controller.generationView()).toEqual({ turnId: "rp:turn:2", kind: "typing", showCandidate: false });
  await expect(controller.regenerate()).rejects.toThrow("Request already active");
  if (error === "Request cancelled") controller.cancel();
  expect(await asked).toBe(false);
  expect(controller.state).toMatchObject({ phase: "provisional", error });
  expect(controller.latest()?.displayedVariantId).toBe(FIRST);
  expect(story().turns.at(-1)?.variants).toHaveLength(2);
});

test("an answer for a story that was closed is ignored", async () => {
  const { controller } = await opened({}, never);
  const asked = controller.regenerate();
  // Opening cancels the running request and counts up the epoch. The old request then finds
  // another epoch than its own and leaves its error out of the new story's state, so `error` is
  // null below.
  expect(await controller.open("other")).toBe(true);
  expect(await asked).toBe(false);
  expect(controller.state).toMatchObject({ phase: "provisional", error: null, bundle: { id: "other" } });
});

test("a step whose answer was lost is repeated unchanged, also by the next page", async () => {
  const journal = new MemoryJournal();
  const { server, client, controller, story } = await opened({ journal });
  // The first attempt ends without an answer, so the controller can't know whether the step was
  // done. It keeps the step in the journal and blocks other changes.
  server.loseContinuationAck = true;
  const words = { kind: "user", content: "Hello." } as const;
  expect(await controller.continueStory(words)).toBe(false);
  expect(controller.state.phase).toBe("recovery-required");
  await expect(controller.regenerate()).rejects.toThrow("Reconcile accepted continuation first");

  const next = await client("one", { journal });
  expect(next.pendingContinuation).toEqual(controller.pendingContinuation);
  // The pending step has its own operation id, so other words must not be sent in its place.
  await expect(next.continueStory({ kind: "user", content: "Other." })).rejects.toThrow(/unchanged/);
  expect(await next.continueStory(words)).toBe(true);
  expect(story().turns).toHaveLength(3);
  // The step was sent twice, but there is only one commit: the server recognised the repeated
  // step.
  expect(story().activity.map(({ type }) => type)).toEqual(["canon-commit"]);

  server.loseDeletionAck = true;
  const sent = story().turns.at(-1)?.prompt?.id ?? "";
  // Without the confirmation it throws before a deletion is put in the journal, so nothing is left
  // to be repeated.
  await expect(next.deleteFrom(sent)).rejects.toThrow("Delete-from-here requires explicit confirmation");
  expect(await next.deleteFrom(sent, { confirmed: true })).toBe(false);
  const last = await client("one", { journal });
  expect(last.state.phase).toBe("recovery-required");
  expect(await last.deleteFrom(sent, { confirmed: true })).toBe(true);
  expect(story().activity.filter(({ type }) => type === "rollback")).toHaveLength(1);
  expect(last.state.phase).toBe("provisional");
});

test("a refused step is given up, and the story is read again", async () => {
  const { client, controller, story } = await opened();
  // Both open the story before the first controller continues it, so the revision that they send
  // with their steps is outdated by then.
  const late = await client("two", { journal: new MemoryJournal() });
  const gone = await client("three", { journal: new MemoryJournal() });
  expect(await controller.continueStory({ kind: "user", content: "First." })).toBe(true);
  const error = "Revision conflict; authoritative reload required";
  expect(await late.continueStory({ kind: "user", content: "Late." })).toBe(false);
  expect(await gone.deleteFrom(FIRST, { confirmed: true })).toBe(false);
  for (const client of [late, gone]) {
    // A refusal is an answer: nothing was done, so the phase is "provisional" and not
    // "recovery-required".
    expect(client.state).toMatchObject({ phase: "provisional", error });
    expect(client.state.bundle).toEqual(story());
  }
  // The same words go through now, as a new step with the revision that was just read.
  expect(await late.continueStory({ kind: "user", content: "Late." })).toBe(true);
  expect(
    story()
      .turns.map(({ prompt }) => prompt?.content)
      .slice(2),
  ).toEqual(["First.", "Late."]);
});

test("after the last message was edited, the story can't continue from its old replies", async () => {
  const { controller } = await opened();
  expect(await controller.editLatestUser("Otherwise.")).toBe(true);
  // The saved replies answer the message as it was before the edit, so they can be neither chosen
  // nor continued from until there is a new one.
  await expect(controller.selectVariant(FIRST)).rejects.toThrow("Variant missing or stale");
  await expect(controller.continueStory()).rejects.toThrow("Choose a valid current candidate");
  expect(await controller.regenerate()).toBe(true);
  expect(await controller.editLatestAi("My own ending.")).toBe(true);
  expect(controller.latest()?.variants.at(-1)).toMatchObject({ content: "My own ending.", editedBy: OWNER });
  expect(await controller.continueStory()).toBe(true);
});
