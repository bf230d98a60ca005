/*
 * Takes one new member through the texting function of a running local backend: first refused,
 * then let in as a founder, then importing a story, sending a message and changing the policy.
 * Each step uses what earlier ones left behind, so their order matters.
 */
import { expect, test } from "vitest";
import type { Fields } from "./input";
import { origin } from "./shared";
import { localBackendAt } from "./testing";

const backend = localBackendAt(origin);

test("a founder can text with the characters of a saved story, and other members can't", async () => {
  const member = await backend.newMember();
  const ask = <Answer = Fields>(action: string, input: Fields = {}) =>
    backend.edge<Answer>(member, "zeduzururizi-texting", action, input);
  expect(await ask("access")).toEqual({ allowed: false });
  await expect(ask("list_scenarios")).rejects.toMatchObject({ code: "FORBIDDEN" });

  // Only this flag changes between the refusals above and the calls below that succeed.
  await backend.sql("update profiles set founder = true where id = $1", [member.id]);
  const rpId = await backend.newRp(member);
  const copy = await ask("import_story_rp", { rp_id: rpId });
  const { threads } = await ask<{ threads: { id: string }[] }>("get_scenario", copy);
  const sent = await ask<{ reply: { messages: Fields[] } }>("send", {
    thread_id: threads[0]?.id,
    text: "Are you up?",
    idempotency_key: "key-12345",
    reply: true,
  });
  // Both the number and order of the messages must match, while their other fields are ignored.
  expect(sent.reply.messages).toMatchObject([{ body: "got it." }, { body: "tell me more" }]);
  await ask("policy_update", { ai_enabled: false });
  expect(await ask("access")).toMatchObject({ allowed: true, ai_enabled: false, sim_allowance_left: 59 });
  await expect(ask("import_story_rp", { rp_id: "x" })).rejects.toMatchObject({ status: 404, code: "NOT_FOUND" });
});
