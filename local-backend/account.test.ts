/*
 * Runs the support and appeal actions against a local backend at the shared origin. Two members
 * are created once and used by both tests, so that the second can try to reach what belongs to the
 * first. States that these calls don't produce, such as a closed ticket or a strike, are written
 * by SQL. Refusals are recognised by their HTTP status.
 */
import { beforeAll, expect, test } from "vitest";
import type { Fields } from "./input";
import { origin } from "./shared";
import { localBackendAt, type TestMember } from "./testing";

const backend = localBackendAt(origin);
let member: TestMember;
let other: TestMember;

beforeAll(async () => {
  member = await backend.newMember();
  other = await backend.newMember();
});

/**
 * The default caller is read at each call, after beforeAll has filled it, so a test names a caller
 * only to act as somebody else.
 */
const support = (action: string, input: Fields = {}, caller = member) =>
  backend.edge(caller, "zeduzururizi-support", action, input);

test("a ticket is its member's conversation with the staff, until it is closed", async () => {
  const created = await support("create", { subject: "Lost chapter", category: "Other", body: "It was here." });
  const ticket = created.case as Fields;
  await support("reply", { id: ticket.id, body: "Found it." });
  expect(await support("get", { id: ticket.id })).toMatchObject({
    case: { reference: ticket.reference, status: "open" },
    messages: [{ body: "It was here." }, { body: "Found it." }],
  });
  expect(await support("list_mine", {}, other)).toEqual([]);
  // Another member gets 404, the answer for a ticket that doesn't exist, and not 403.
  for (const action of ["get", "reply"]) {
    await expect(support(action, { id: ticket.id, body: "Mine?" }, other)).rejects.toMatchObject({ status: 404 });
  }
  await backend.sql("update support_cases set status = 'closed' where id = $1", [ticket.id]);
  await expect(support("reply", { id: ticket.id, body: "One more thing." })).rejects.toMatchObject({ status: 409 });
});

test("members can appeal only their own active strikes, with one open appeal for each", async () => {
  const strike = async (status: string) => {
    const [row] = await backend.sql(
      "insert into safety_strikes (user_id, strike_number, status, category) values ($1, 1, $2, 'spam') returning id",
      [member.id, status],
    );
    return row?.id;
  };
  const active = await strike("active");
  const appeal = (p_strike_id: unknown, caller = member, p_reason = "It was a quotation.") =>
    backend.rpc(caller, "zeduzururizi_submit_hard_safety_appeal", { p_strike_id, p_reason });

  await expect(appeal(active, other)).rejects.toMatchObject({ status: 404 });
  // This strike is the member's own, so only its status can cause the 409.
  await expect(appeal(await strike("overturned"))).rejects.toMatchObject({ status: 409 });
  // Untrimmed this reason has 12 characters and would pass; trimmed it has 9, one short of the
  // minimum of 10.
  await expect(appeal(active, member, "  too short ")).rejects.toMatchObject({ status: 400 });
  expect(await appeal(active)).toMatchObject({ ok: true, status: "submitted" });
  await expect(appeal(active)).rejects.toMatchObject({ status: 409 });
  // The member has two strikes by now, but the overturned one doesn't count.
  expect(await backend.rpc(member, "zeduzururizi_my_hard_safety_state")).toMatchObject({
    active_strikes: 1,
    strikes: expect.arrayContaining([expect.objectContaining({ id: active, appeal: expect.anything() })]),
  });
});
