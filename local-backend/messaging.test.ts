/*
 * Checks the messaging rules from outside: several signed-in members send real requests, and each
 * answer is compared with what that member may do or read. Every test starts with new members,
 * each with a table client that carries the member's own token. Refusals come back as plain values
 * and not as exceptions, so one comparison covers a result or an error text. The steps of a test
 * build on each other, because who has accepted, declined, blocked or left decides how the next
 * call ends. One test also listens on websockets for the same changes.
 */
import { PostgrestClient } from "@supabase/postgrest-js";
import { RealtimeClient } from "@supabase/realtime-js";
import { expect, test } from "vitest";
import { WebSocket } from "ws";
import { origin } from "./shared";
import { localBackendAt, type TestMember } from "./testing";

/** Tests members' conversations as an attacker would: through the same addresses as the client. */

const backend = localBackendAt(origin);

const tablesOf = (member: TestMember) =>
  new PostgrestClient(`${origin}/rest/v1`, {
    headers: { Authorization: `Bearer ${member.session.access_token}` },
  });

async function newMembers(count: number) {
  const members = await Promise.all(Array.from({ length: count }, () => backend.newMember()));
  return members.map((member) => {
    const tables = tablesOf(member);
    // Folds both outcomes of a procedure into one value: the error's message if it was refused,
    // otherwise its data. A procedure that returns nothing gives null, so success can appear below
    // as toBeNull.
    const call = async (name: string, given: Record<string, unknown>) => {
      const { data, error } = await tables.rpc(`sc_social_${name}`, given);
      return error ? error.message : data;
    };
    // Oldest first. A failed query has no data and gives undefined, so an expected empty list also
    // proves that the query itself went through.
    const messages = async (thread: string) =>
      (
        await tables.from("zeduzururizi_social_messages").select("body").eq("thread_id", thread).order("created_at")
      ).data?.map(({ body }) => body);
    // Gives undefined once the row is stored, otherwise the error's message. Passing another
    // sender lets a test write in someone else's name.
    const say = async (thread: string, body: string, sender = member.id) =>
      (await tables.from("zeduzururizi_social_messages").insert({ thread_id: thread, sender_user_id: sender, body }))
        .error?.message;
    return { ...member, tables, call, messages, say };
  });
}

test("two members can talk once both agree, and nobody else can read it", async () => {
  const [ana, ben, eve] = await newMembers(3);
  if (!ana || !ben || !eve) throw new Error("Three members are needed.");
  const thread = await ana.call("create_direct", { p_other: ben.id });
  // Both directions lead to the same conversation. Ben's own request doesn't count as his consent:
  // Ana's message and his mark_read are still refused until he calls accept_invite.
  expect(await ben.call("create_direct", { p_other: ana.id })).toBe(thread);
  expect(await ana.say(thread, "Hello?")).toBe("Conversation is not available for sending");
  expect(await eve.call("accept_invite", { p_thread: thread })).toBe("Invitation not pending");
  expect(await ben.call("mark_read", { p_thread: thread })).toBe("Not a participant");
  expect(await ben.call("accept_invite", { p_thread: thread })).toBeNull();
  expect(await ana.say(thread, "Hello.")).toBeUndefined();
  expect(await ben.messages(thread)).toEqual(["Hello."]);

  expect(await eve.messages(thread)).toEqual([]);
  expect((await eve.tables.from("zeduzururizi_social_threads").select("id")).data).toEqual([]);
  expect((await eve.tables.from("zeduzururizi_social_members").select("user_id").eq("thread_id", thread)).data).toEqual(
    [],
  );
  expect(await eve.say(thread, "Let me in.")).toBe("Conversation is not available for sending");
  expect(await ben.say(thread, "I am Ana.", ana.id)).toBe("Conversation is not available for sending");
  const own = await ana.tables.from("zeduzururizi_social_messages").select("id").single();
  expect(await ben.call("delete_message", { p_message: own.data?.id })).toBe("Not allowed to delete message");
  for (const change of [
    ben.tables.from("zeduzururizi_social_messages").update({ body: "Changed." }).eq("thread_id", thread),
    ben.tables.from("zeduzururizi_social_threads").update({ owner_user_id: ben.id }).eq("id", thread),
    eve.tables.from("zeduzururizi_social_members").insert({ thread_id: thread, user_id: eve.id }),
  ]) {
    // These queries are sent when they are awaited, so they run one after another here. 42501 is
    // PostgreSQL's code for insufficient privilege: the change is refused outright and doesn't
    // merely match no rows.
    expect((await change).error?.code).toBe("42501");
  }

  // A block affects the two sides differently: Ben no longer sees the old message, while Ana still
  // reads it but can't send. She gets no row from the blocks table either, so it doesn't tell her
  // about the block.
  await ben.tables.from("zeduzururizi_social_blocks").insert({ blocker_user_id: ben.id, blocked_user_id: ana.id });
  expect([await ana.messages(thread), await ben.messages(thread)]).toEqual([["Hello."], []]);
  expect(await ana.say(thread, "Are you there?")).toBe("Conversation is not available for sending");
  expect((await ana.tables.from("zeduzururizi_social_blocks").select("*")).data).toEqual([]);
});

test("a declined request is final, and a group hides older messages from new members", async () => {
  const [ana, ben, cy, dee] = await newMembers(4);
  if (!ana || !ben || !cy || !dee) throw new Error("Four members are needed.");
  const asked = await ana.call("create_direct", { p_other: ben.id });
  await ben.call("decline_invite", { p_thread: asked });
  expect(await ana.call("create_direct", { p_other: ben.id })).toBe("Recipient declined this request");
  expect(await ben.call("create_direct", { p_other: ana.id })).toBe(asked);
  expect(await ben.messages(asked)).toEqual([]);

  expect(await ana.call("create_group", { p_title: " ", p_invitees: [cy.id] })).toBe("Group title required");
  // Cy is named twice and Ana names herself, which must neither fail the call nor add rows: Cy,
  // still only invited, sees two member rows.
  const group = await ana.call("create_group", { p_title: " Lamps ", p_invitees: [cy.id, dee.id, cy.id, ana.id] });
  expect(
    (await cy.tables.from("zeduzururizi_social_members").select("user_id").eq("thread_id", group)).data,
  ).toHaveLength(2);
  await cy.call("accept_invite", { p_thread: group });
  await ana.say(group, "Before.");
  // Dee accepts between the two messages, so Dee reads only the second one, while Cy accepted
  // before both and reads both.
  await dee.call("accept_invite", { p_thread: group });
  await cy.say(group, "After.");
  expect([await cy.messages(group), await dee.messages(group)]).toEqual([["Before.", "After."], ["After."]]);
  expect(await ana.call("remove_group_member", { p_thread: group, p_user: ana.id })).toBe("Not permitted");
  expect(await dee.call("remove_group_member", { p_thread: group, p_user: cy.id })).toBe("Not permitted");
  // This result isn't compared. The empty message list after it shows that members can take
  // themselves out, though Dee couldn't remove Cy.
  await dee.call("remove_group_member", { p_thread: group, p_user: dee.id });
  expect(await dee.messages(group)).toEqual([]);
  expect(await cy.call("rename_group", { p_thread: group, p_title: "Mine" })).toBe("Not group owner");
  expect(await ana.call("transfer_group", { p_thread: group, p_new_owner: dee.id })).toBe("Cannot transfer group");
  await ana.call("transfer_group", { p_thread: group, p_new_owner: cy.id });
  expect(await cy.call("rename_group", { p_thread: group, p_title: "Mine" })).toBeNull();
  expect(await ben.call("report_thread", { p_thread: group, p_reason: "I am not even in it." })).toBe(
    "Cannot submit report",
  );
});

test("a page gets changes at once, but only those that its member may read", async () => {
  const [ana, ben, eve] = await newMembers(3);
  if (!ana || !ben || !eve) throw new Error("Three members are needed.");
  const thread = await ana.call("create_direct", { p_other: ben.id });
  const received: string[] = [];
  // Both clients must have joined before Ana writes, or they could miss the change. Eve uses the
  // same filter as Ben, so only her missing right to read keeps the messages from her.
  const clients = await Promise.all(
    [ben, eve].map(async ({ name, session, id }) => {
      const client = new RealtimeClient(`${origin.replace("http", "ws")}/realtime/v1`, {
        params: { apikey: "local" },
        transport: WebSocket as never,
        accessToken: async () => session.access_token,
      });
      await client.setAuth();
      const onChange = (change: { eventType: string; new: Record<string, unknown> }) =>
        received.push(`${id === ben.id ? "Ben" : "Eve"}: ${change.eventType} ${change.new.body ?? ""}`.trim());
      const changes = { event: "*", schema: "public", table: "zeduzururizi_social_messages" } as const;
      await new Promise((joined) => {
        client
          .channel(`sc-social-thread-${thread}${name}`)
          .on("postgres_changes", { ...changes, filter: `thread_id=eq.${thread}` }, onChange)
          .subscribe((state) => state === "SUBSCRIBED" && joined(state));
      });
      return client;
    }),
  );
  // Ben joined the channel while he was only invited. He still gets the next message, so the right
  // to read has to be judged at the change and not at the subscription.
  await ben.call("accept_invite", { p_thread: thread });
  await ana.say(thread, "The lamp is lit.");
  await expect.poll(() => received).toEqual(["Ben: INSERT The lamp is lit."]);
  const { data } = await ana.tables.from("zeduzururizi_social_messages").select("id").eq("thread_id", thread).single();
  await ana.call("delete_message", { p_message: data?.id });
  // A deletion arrives as an UPDATE because the row stays and its body is replaced. The whole list
  // is compared, so an entry for Eve would make it differ.
  await expect.poll(() => received).toEqual(["Ben: INSERT The lamp is lit.", "Ben: UPDATE [Message deleted]"]);
  for (const client of clients) client.disconnect();
});

test("a member who has declined a group can't be invited to it again", async () => {
  const [ana, ben] = await newMembers(2);
  if (!ana || !ben) throw new Error("Two members are needed.");
  const group = await ana.call("create_group", { p_title: "Lamps", p_invitees: [ben.id] });
  const requests = async () => (await ben.tables.from("zeduzururizi_social_threads").select("title")).data;
  // An invitation that was taken back before it was answered can be sent again.
  for (const call of ["remove_group_member", "add_group_member"]) {
    await ana.call(call, { p_thread: group, p_user: ben.id });
  }
  expect(await requests()).toEqual([{ title: "Lamps" }]);
  await ben.call("decline_invite", { p_thread: group });
  // The same two calls as above, but after Ben's refusal. Their results aren't compared; what
  // counts is that the group no longer appears among his threads.
  for (const call of ["remove_group_member", "add_group_member"]) {
    await ana.call(call, { p_thread: group, p_user: ben.id });
  }
  expect(await requests()).toEqual([]);
});

test("a member can send thirty messages a minute, and no more", async () => {
  const [ana, ben] = await newMembers(2);
  if (!ana || !ben) throw new Error("Two members are needed.");
  const thread = await ana.call("create_direct", { p_other: ben.id });
  await ben.call("accept_invite", { p_thread: thread });
  for (let said = 0; said < 30; said += 1) expect(await ana.say(thread, `${said}`)).toBeUndefined();
  expect(await ana.say(thread, "One more.")).toBe("Message rate limit");
  const { data } = await ben.tables
    .from("zeduzururizi_social_messages")
    .select("id,body,created_at")
    .eq("thread_id", thread)
    .order("created_at", { ascending: false })
    .order("id", { ascending: false })
    .limit(10);
  // The thirty stored messages are 0 to 29. The newest ten are 29 down to 20, so this is message
  // 20, and 0 to 19 are older.
  const last = data?.at(-1);
  // Continues after that row in the same order: an earlier time, or the same time and a lower id.
  // Without the second part, messages that share a time could be skipped between two pages. The
  // quotes keep the timestamp's punctuation from being read as filter syntax.
  const older = await ben.tables
    .from("zeduzururizi_social_messages")
    .select("body", { count: "exact" })
    .eq("thread_id", thread)
    .or(`created_at.lt."${last?.created_at}",and(created_at.eq."${last?.created_at}",id.lt.${last?.id})`);
  expect([older.count, older.data?.length]).toEqual([20, 20]);
});
