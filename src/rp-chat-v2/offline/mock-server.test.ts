/*
 * Runs the mock server through the transport a client would use, and checks what it refuses as
 * well as what it stores. The server replaces a story's entry on each change, so the tests read
 * the story anew through a function. Revisions, request ids and operation ids decide whether a
 * call is applied, answered again or refused. The last test follows one reply from generation
 * through commit and analysis to deletion.
 */
import { expect, test } from "vitest";
import type { CandidateProvider } from "./generation";
import { MockServer } from "./mock-server";
import { OWNER, seedRp } from "./sample-story";
import type { PendingContinuation } from "./transport";

const { signal } = new AbortController();
const TURN = { rpId: "rp", turnId: "rp:turn:2", promptRevision: 0 };
const ask = (requestId: string) => ({ ...TURN, requestId, signal });
/**
 * A commit that is valid for the unchanged sample. What is passed in comes last and overrides it,
 * so a case can break a single field.
 */
const commit = (more: Partial<PendingContinuation> = {}): PendingContinuation => ({
  operationId: "op",
  ...TURN,
  expectedRevision: 0,
  variantId: "rp:reply:2",
  kind: "user",
  content: "Hello.",
  ...more,
});

function serverWith(provider?: CandidateProvider) {
  const server = new MockServer([seedRp("rp")], provider);
  return { server, transport: server.transport(OWNER, "client"), story: () => server.owned(OWNER, "rp") };
}

// The rows follow the order of the server's checks, and each one passes all checks before its own.
test.each([
  ["somebody else's story", { rpId: "none" }, "RP not accessible"],
  ["a story that has gone on", { expectedRevision: 3 }, "Revision conflict; authoritative reload required"],
  ["an earlier turn", { turnId: "rp:turn:1" }, "Only latest turn is eligible"],
  ["a reworded message", { promptRevision: 1 }, "Cannot commit stale or finalized turn"],
  ["a reply that isn't there", { variantId: "none" }, "Candidate missing or stale"],
  ["no words", { content: " " }, "Invalid continuation"],
])("committing to %s is refused and changes nothing", async (_what, wrong, refusal) => {
  const { transport, story } = serverWith();
  const before = story();
  await expect(transport.continueStory(commit(wrong))).rejects.toThrow(refusal);
  expect(story()).toEqual(before);
});

test("a repeated request gets the same reply, unless that has been deleted", async () => {
  const { server, transport, story } = serverWith();
  const reply = await transport.generate(ask("a"));
  expect(await transport.generate(ask("a"))).toEqual(reply);
  // Two requests added one reply and used one new id. Generating leaves the revision at 0, which
  // the deletion below relies on.
  expect([story().turns.at(-1)?.variants.length, story().revision, server.serial]).toEqual([3, 0, 1]);
  await transport.deleteFrom({ rpId: "rp", messageId: reply.id, expectedRevision: 0, operationId: "cut" });
  await expect(transport.generate(ask("a"))).rejects.toThrow("Generation receipt invalidated");
});

test("only one reply is written at a time, and none is added to a story that has changed since", async () => {
  let write = (_reply: { content: string; events: [] }) => {};
  // The provider is called before generate first waits, so write already holds the promise's
  // resolver when the call returns. The reply stays pending until the test calls it.
  const { transport, story } = serverWith(() => new Promise((done) => (write = done)));
  const asked = transport.generate(ask("a"));
  await expect(transport.generate(ask("b"))).rejects.toThrow("Generation already active for turn");
  // This raises the revision from 0 to 1. The turn is still open, so the revision alone makes the
  // late reply stale.
  await transport.editLatestAi({ ...TURN, content: "Mine.", expectedRevision: 0 });
  write({ content: "Late.", events: [] });
  await expect(asked).rejects.toThrow("Stale generation result");
  expect(
    story()
      .turns.at(-1)
      ?.variants.map(({ content }) => content),
  ).not.toContain("Late.");
});

test("only committed replies with certain evidence become facts, and the member's corrections override them", async () => {
  const events = [
    { key: "presence:a", value: true, evidence: "explicit" },
    { key: "presence:b", value: true, evidence: "suspicion" },
  ];
  const { server, transport, story } = serverWith(async () => ({ content: "Somebody comes.", events }));
  const { id: variantId } = await transport.generate(ask("a"));
  await expect(server.analyzeTurn(OWNER, "rp", variantId)).rejects.toThrow(/Provisional/);
  await transport.continueStory(commit({ variantId }));
  // The operation id is the same but the content differs. Receipts are looked up before the
  // revision is compared, so the refusal is about the reused key and not about the outdated
  // revision 0.
  await expect(transport.continueStory(commit({ variantId, content: "Else." }))).rejects.toThrow(
    /Idempotency key reused/,
  );
  const keys = () => story().derived.map(({ key, value }) => [key, value]);
  const evening = ["time:phase", "Evening"];

  // A failed analysis leaves the job pending, so the next drain tries it again. The drain after
  // that finds nothing pending and logs nothing more.
  server.failDerivation = true;
  expect((await server.drainOutbox(OWNER, "rp")).derivationStatus).toBe("pending");
  expect(keys()).toEqual([evening]);
  server.failDerivation = false;
  await server.drainOutbox(OWNER, "rp");
  await server.drainOutbox(OWNER, "rp");
  expect(keys()).toEqual([evening, ["presence:a", true]]);
  expect(story().activity.filter(({ type }) => type === "derive")).toHaveLength(1);

  // The correction contradicts the fact from the reply. It has to outlast the deletion of that
  // reply, which expects revision 1 because the commit raised it from 0.
  server.rps.set("rp", { ...story(), manualFacts: [{ key: "presence:a", value: false }] });
  const cut = await transport.deleteFrom({ rpId: "rp", messageId: variantId, expectedRevision: 1, operationId: "cut" });
  expect(cut.derived.at(-1)).toEqual({ key: "presence:a", value: false, source: "user" });
  expect(cut.turns.at(-1)).toMatchObject({ id: TURN.turnId, variants: [], committedVariantId: null });
  expect(cut.outbox.map(({ status }) => status)).toEqual(["invalidated"]);
  expect(cut.activity.map(({ status }) => status)).toEqual(["source-removed", "source-removed", undefined]);
});
