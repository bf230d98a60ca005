/*
 * Runs the live adapter with its real transports against the local backend, so the rules of the
 * database are tested along with the code. Each test creates its own members, acts through the
 * operations of one and checks what another sees. The steps of a test build on each other and
 * can't be reordered. Where the operations can't produce a situation, a fault loses or refuses a
 * call, or SQL writes the rows directly.
 */
import { PostgrestClient } from "@supabase/postgrest-js";
import { expect, test } from "vitest";
import { origin } from "../../../local-backend/shared";
import { localBackendAt } from "../../../local-backend/testing";
import type { SocialOperations } from "../data";
import { RerozoraMessagingApi } from "../transport/messaging-api";
import { RerozoraSocialApi } from "../transport/social-api";
import { createLiveAdapter } from "./adapter";

const backend = localBackendAt(origin);

async function member(name: string) {
  const { id, email, handle, session } = await backend.newMember({ name });
  // Requests carry this member's own token, so the backend treats each member of a test as a
  // separate person.
  const tables = new PostgrestClient(`${origin}/rest/v1`, {
    headers: { Authorization: `Bearer ${session.access_token}` },
  });
  // The little of a client that the transports get here: tables, functions and the signed-in user.
  // The methods are bound because they would lose their `this` when taken off `tables`.
  const client = {
    from: tables.from.bind(tables),
    rpc: tables.rpc.bind(tables),
    auth: { getUser: async () => ({ data: { user: { id } }, error: null }) },
  };
  const social = new RerozoraSocialApi(client);
  const { impl } = createLiveAdapter({ social, messaging: new RerozoraMessagingApi(client) });
  // `impl` has some operations as optional, and the cast lets the tests call them without a check.
  // `social` is passed on too, for a call with a sender, which the adapter's `addComment` doesn't
  // take.
  return { id, email, handle, social, does: impl as SocialOperations };
}

test("a conversation from the request to the block, as each side sees it", async () => {
  const [ana, ben] = [await member("Ana"), await member("Ben")];
  const canMessage = async () => (await ana.does.getProfile(ben.id)).relationship.canMessage;
  expect(await canMessage()).toBe("request");
  const { conversationId } = await ana.does.startDirect(ben.id);
  expect(await canMessage()).toBe("direct");
  const states = async () =>
    Promise.all([ana, ben].map(async ({ does }) => (await does.getConversation(conversationId)).state));
  // The same conversation has a different state for each side: Ana, who began it, comes first.
  expect(await states()).toEqual(["request_outgoing", "request_incoming"]);
  expect((await ben.does.listConversations({ folder: "requests" })).items).toMatchObject([{ title: "Ana" }]);
  await ben.does.respondRequest(conversationId, true);
  await ana.does.sendMessage(conversationId, "Hello.", "c1");
  expect(await states()).toEqual(["active", "active"]);
  // Without a folder the accepted conversation is listed, since it is no longer a request.
  // `toMatchObject` also compares the length of an array, so a second conversation would fail
  // here.
  expect((await ben.does.listConversations()).items).toMatchObject([
    { unreadCount: 1, lastMessage: { body: "Hello." } },
  ]);
  await ben.does.markRead(conversationId);
  // Read from Ana's side: the status of her message shows that Ben has seen it.
  expect((await ana.does.listMessages(conversationId)).items).toMatchObject([{ body: "Hello.", status: "read" }]);

  // The answer to c2 is lost, and the member sends c2 again: it is posted once. c3 is a new message with the same text.
  await backend.fault({ call: "tables/zeduzururizi_social_messages", member: ana.email, drop: "after" });
  await expect(ana.does.sendMessage(conversationId, "Still there?", "c2")).rejects.toBeTruthy();
  // c2 was stored although its call failed. Sending it again must succeed without a second row,
  // while c3 must add one.
  for (const clientId of ["c2", "c3"]) await ana.does.sendMessage(conversationId, "Still there?", clientId);
  const listed = async ({ does }: typeof ana) =>
    (await does.listMessages(conversationId)).items.map(({ body, clientId }) => `${body} ${clientId}`);
  expect(await listed(ana)).toEqual(["Hello. c1", "Still there? c2", "Still there? c3"]);
  // Only the sender can see the client ids of their messages.
  expect(await listed(ben)).toEqual(["Hello. null", "Still there? null", "Still there? null"]);
  // Ana has used "c2" as well. Ben's message must still be posted, so client ids only need to
  // differ among the messages of one sender.
  await ben.does.sendMessage(conversationId, "Yes.", "c2");
  // On a shared device a message may have waited until somebody else signed in.
  await expect(ben.does.sendMessage(conversationId, "It’s me, Ana.", "c9", ana.id)).rejects.toBeTruthy();
  // Ana's three messages and Ben's "Yes." make four. The message in Ana's name has left nothing
  // behind.
  expect(await listed(ben)).toHaveLength(4);

  // An older installation has no client ids.
  for (const code of ["PGRST204", "42703"]) {
    const refuse = { status: 400, error: "There is no column 'client_id'", code };
    await backend.fault({ call: "tables/zeduzururizi_social_messages", member: ana.email, refuse });
    // Sending must get through although the column was refused. The "c4" in the answer comes from
    // the adapter, which adds the caller's id to the row.
    expect(await ana.does.sendMessage(conversationId, "Good.", "c4")).toMatchObject({ body: "Good.", clientId: "c4" });
  }

  await ben.does.block(ana.id);
  expect((await ben.does.getConversation(conversationId)).blocked).toBe(true);
  // Looks the profile up by handle, which takes the other path through `memberId` than the ids
  // used so far.
  expect((await ben.does.getProfile(ana.handle)).relationship.blockedByMe).toBe(true);
  await expect(ana.does.sendMessage(conversationId, "Ben?", "c4")).rejects.toMatchObject({
    message: "Conversation is not available for sending",
  });
});

test("messages after the last one that was shown stay unread", async () => {
  const [ana, ben] = [await member("Ana"), await member("Ben")];
  const { conversationId } = await ana.does.startDirect(ben.id);
  await ben.does.respondRequest(conversationId, true);
  const shown = await ana.does.sendMessage(conversationId, "Shown.", "c1");
  await ana.does.sendMessage(conversationId, "On its way.", "c2");
  const read = async () => (await ana.does.listMessages(conversationId)).items.map(({ status }) => status);
  const unread = async () => (await ben.does.unreadCounts()).messages;
  // The time of the first message is the limit: the second is already stored but hasn't been on
  // Ben's screen.
  await ben.does.markRead(conversationId, shown.createdAt);
  // The 1 is a number of conversations, not of messages.
  expect([await read(), await unread()]).toEqual([["read", "sent"], 1]);
  // An older installation can't mark messages up to a certain time.
  const refuse = { status: 404, error: "Could not find the function", code: "PGRST202" };
  await backend.fault({ call: "rpc/sc_social_mark_read", member: ben.email, refuse });
  // With the function refused, marking falls back to the whole conversation, so the second message
  // counts as read too.
  await ben.does.markRead(conversationId, shown.createdAt);
  expect([await read(), await unread()]).toEqual([["read", "read"], 0]);
});

test("messages from before somebody joined a group don't count as read by them", async () => {
  const [ana, ben] = [await member("Ana"), await member("Ben")];
  const { conversationId } = await ana.does.createGroup({ title: "Lamps", memberIds: [ben.id] });
  await ana.does.sendMessage(conversationId, "Before.", "c1");
  await ben.does.respondGroupInvite(conversationId, true);
  await ana.does.sendMessage(conversationId, "After.", "c2");
  // No time is given, so the mark covers everything. "Before." still stays "sent", because Ben was
  // only invited when it was written.
  await ben.does.markRead(conversationId);
  const { items } = await ana.does.listMessages(conversationId);
  expect(items.map(({ body, status }) => `${body} ${status}`)).toEqual(["Before. sent", "After. read"]);
});

test("a message whose answer was lost isn't posted twice, even if its writer has left and rejoined", async () => {
  const [ana, ben] = [await member("Ana"), await member("Ben")];
  const { conversationId } = await ana.does.createGroup({ title: "Lamps", memberIds: [ben.id] });
  await ben.does.respondGroupInvite(conversationId, true);
  // The message is stored and only the answer is lost, so the call fails for Ben.
  await backend.fault({ call: "tables/zeduzururizi_social_messages", member: ben.email, drop: "after" });
  await expect(ben.does.sendMessage(conversationId, "Here.", "c1")).rejects.toBeTruthy();
  await ana.does.removeMember(conversationId, ben.id);
  await ana.does.addMembers(conversationId, [ben.id]);
  // Being added again is a new invitation. Until Ben accepts it he has no role, though his earlier
  // message is still there.
  expect(await ben.does.getConversation(conversationId)).toMatchObject({ state: "invited", myRole: null });
  await ben.does.respondGroupInvite(conversationId, true);
  // The repeated id must lead to the stored message instead of an error about a duplicate.
  expect(await ben.does.sendMessage(conversationId, "Here.", "c1")).toMatchObject({ body: "Here.", clientId: "c1" });
  expect((await ana.does.listMessages(conversationId)).items).toMatchObject([{ body: "Here." }]);
});

test("a member who has blocked a group's owner can't write there, and a refused invitation is explained", async () => {
  const [ana, ben, cleo] = [await member("Ana"), await member("Ben"), await member("Cleo")];
  const { conversationId } = await ana.does.createGroup({ title: "Lamps", memberIds: [ben.id] });
  await ben.does.respondGroupInvite(conversationId, true);
  await ben.does.block(ana.id);
  // The block is against the owner, and it is enough to mark the whole group as blocked for Ben.
  expect((await ben.does.getConversation(conversationId)).blocked).toBe(true);
  await expect(ben.does.sendMessage(conversationId, "Ana?", "c1")).rejects.toBeTruthy();
  await expect(ana.does.createGroup({ title: "Wells", memberIds: [cleo.id, ben.id] })).rejects.toThrow(
    "Someone you chose can’t be invited.",
  );
});

test("a message may have thousands of blanks around its text, but not any number", async () => {
  const [ana, ben] = [await member("Ana"), await member("Ben")];
  const { conversationId } = await ana.does.startDirect(ben.id);
  await ben.does.respondRequest(conversationId, true);
  // Writes straight to the table, so it is the database that has to refuse. "Hello." has 6
  // characters, so the two bodies are 4006 and 8006 long.
  const send = (blanks: number) =>
    backend.sql("insert into zeduzururizi_social_messages (thread_id, sender_user_id, body) values ($1, $2, $3)", [
      conversationId,
      ana.id,
      `Hello.${" ".repeat(blanks)}`,
    ]);
  await send(4000);
  await expect(send(8000)).rejects.toThrow("Message too long");
});

test("older messages are loaded page by page, each exactly once", async () => {
  const [ana, ben] = [await member("Ana"), await member("Ben")];
  const { conversationId } = await ana.does.startDirect(ben.id);
  await ben.does.respondRequest(conversationId, true);
  // `n / 3` divides whole numbers, so 3, 4 and 5 share one time and the next three come a
  // microsecond later. The newest 50 messages end inside such a group, so a cursor needs the id as
  // well as the time. Rounding the time to milliseconds would lose the differences altogether.
  await backend.sql(
    `insert into zeduzururizi_social_messages (thread_id, sender_user_id, body, created_at)
     select $1, $2, n::text, now() - interval '1 hour' + (n / 3) * interval '1 microsecond' from generate_series(1, 120) n`,
    [conversationId, ana.id],
  );
  const bodies: string[] = [];
  let before: string | null | undefined;
  do {
    const { items, nextCursor } = await ben.does.listMessages(conversationId, { before: before ?? null });
    // Pages come newest first, but each is in order from old to new, so an older page goes in
    // front.
    bodies.unshift(...items.map(({ body }) => body));
    before = nextCursor;
  } while (before);
  expect(bodies).toHaveLength(120);
  // 120 in all and 120 different ones: none was skipped at a page's edge, and none came twice.
  expect(new Set(bodies).size).toBe(120);
});

test("what a followed creator publishes appears in the feed, and can be liked and commented on", async () => {
  const [ana, ben] = [await member("Ana"), await member("Ben")];
  expect((await ana.does.follow(ben.id)).status).toBe("following");
  expect((await ana.does.getProfile(ben.id)).counts).toMatchObject({ followers: 1, following: 0 });
  const [item] = await backend.sql<{ id: string }>(
    `insert into zeduzururizi_creator_content (creator_user_id, item_type, title, visibility, status)
     values ($1, 'character', 'Odile', 'Public', 'Published'), ($1, 'character', 'Secret', 'Private', 'Draft') returning id`,
    [ben.id],
  );
  const news = await ana.does.listActivity({ scope: "following" });
  // Exactly one entry: the private draft must not reach a follower.
  expect(news.items).toMatchObject([{ type: "published_character", creation: { title: "Odile" } }]);
  const id = item?.id ?? "";
  expect(await ana.does.setLike(id, true)).toMatchObject({ count: 1, likedByMe: true });
  // Liking twice leaves one like, so a repeated press or call does no harm.
  expect(await ana.does.setLike(id, true)).toMatchObject({ count: 1 });
  await ana.does.addComment(id, `Well met, @${ben.handle}!`);
  // On a shared device somebody else may have signed in since it was written.
  await expect(ben.social.addComment(id, "It’s me, Ana.", ana.id)).rejects.toBeTruthy();
  const [comment] = (await ben.does.listComments(id)).items;
  // Ben created the character, but the permissions go by who wrote the comment, so he can report
  // it and not delete it.
  expect(comment).toMatchObject({ author: { displayName: "Ana" }, permissions: { delete: false, report: true } });
  // Ben has been followed, liked twice and named in a comment by now, and exactly one notification
  // is stored for him.
  expect(
    await backend.sql("select 1 from zeduzururizi_social_notifications where recipient_user_id = $1", [ben.id]),
  ).toHaveLength(1);
  await ana.does.deleteComment(comment?.id ?? "");
  expect((await ben.does.listComments(id)).items).toEqual([]);
});

test("a block removes follows and requests in both directions, and prevents new ones until it is lifted", async () => {
  const [ana, ben] = [await member("Ana"), await member("Ben")];
  await ana.does.follow(ben.id);
  await ben.does.follow(ana.id);
  const [odile] = await backend.sql<{ id: string }>(
    `insert into zeduzururizi_creator_content (creator_user_id, item_type, title, visibility, status)
     values ($1, 'character', 'Odile', 'Public', 'Published') returning id`,
    [ana.id],
  );
  // What Ben sees of Ana's activity. It falls from 1 to 0 with the block, though her character
  // stays published.
  const seen = async () => (await ben.does.listActivity({ userId: ana.id })).items.length;
  expect(await seen()).toBe(1);
  await ana.does.block(ben.id);
  // Both counts are 0: Ana's follow of Ben is gone, and so is his of her.
  expect((await ana.does.getProfile(ana.id)).counts).toMatchObject({ followers: 0, following: 0 });
  expect(await seen()).toBe(0);
  await expect(ben.does.follow(ana.id)).rejects.toBeTruthy();
  // The block works against the one who set it as well: Ana can't follow Ben until she lifts it.
  await expect(ana.does.follow(ben.id)).rejects.toBeTruthy();
  // Everybody except Ana would be able to read this comment.
  await expect(ben.does.addComment(odile?.id ?? "", "Don’t trust her.")).rejects.toBeTruthy();
  await expect(ben.does.setLike(odile?.id ?? "", true)).rejects.toBeTruthy();
  await ana.does.unblock(ben.id);
  // Leaves a request open, so that the second block has one to remove.
  await ben.does.startDirect(ana.id);
  const requests = async () => (await ana.does.listConversations({ folder: "requests" })).items.length;
  expect(await requests()).toBe(1);
  await ana.does.block(ben.id);
  expect(await requests()).toBe(0);
  await ana.does.unblock(ben.id);
  expect((await ben.does.follow(ana.id)).status).toBe("following");
});

test("members are found by handle and by any word of their name, in every alphabet", async () => {
  const ana = await member("Ana");
  // Unique, so that no other member of this server has it in their name.
  const mark = ana.handle.slice(-8);
  // The mark stands at the end of two words, after a Latin and after a Chinese part, so that parts
  // of words can be searched for.
  const zoe = await member(`Зоя Ben-${mark} 王小明${mark}`);
  const found = async (typed: string) => (await ana.does.searchPeople(typed)).items.map(({ id }) => id);
  // Covers the handle with and without @, capitals, two words in either order and the inside of a
  // word.
  for (const typed of [zoe.handle, `@${zoe.handle}`, mark.toUpperCase(), `зоя ${mark}`, `${mark} ЗОЯ`, `小明${mark}`]) {
    // The second argument names the typed text if the check fails.
    expect(await found(typed), typed).toEqual([zoe.id]);
  }
  // With an @ only handles are searched, so a name doesn't match.
  expect(await found("@Зоя")).toEqual([]);
  // Quotes, commas and dots have a meaning in a PostgREST filter. Here they must be taken as plain
  // text, which nobody has in their name.
  expect(await found(`"),display_name.neq."${mark}`)).toEqual([]);
});

test("unread conversations are counted, and all are listed, however many there are", async () => {
  const [ana, ben] = [await member("Ana"), await member("Ben")];
  const { conversationId: oldest } = await ana.does.startDirect(ben.id);
  // A request that hasn't been answered counts under requests only.
  expect(await ben.does.unreadCounts()).toMatchObject({ messages: 0, requests: 1 });
  await ben.does.respondRequest(oldest, true);
  // Group n was last changed n minutes ago, which gives the list a known order. `last_read_at` is
  // set so that none of the groups counts as unread.
  await backend.sql(
    `with groups as (
       insert into zeduzururizi_social_threads (kind, title, owner_user_id, updated_at)
       select 'group', 'Group ' || n, $1::uuid, now() - n * interval '1 minute' from generate_series(1, 120) n returning id
     ) insert into zeduzururizi_social_members (thread_id, user_id, joined_at, last_read_at)
       select id, $1::uuid, now(), now() from groups`,
    [ben.id],
  );
  await ana.does.sendMessage(oldest, "Still there?", "c1");
  expect(await ben.does.unreadCounts()).toMatchObject({ messages: 1, requests: 0 });
  const { items } = await ben.does.listConversations();
  // The 120 groups and the conversation with Ana, all in one answer without a cursor.
  expect(items).toHaveLength(121);
  // Ana's new message has moved the oldest conversation to the top.
  expect(items[0]).toMatchObject({ title: "Ana", unreadCount: 1, lastMessage: { body: "Still there?" } });
  expect(items.at(-1)).toMatchObject({ title: "Group 120", isLastMessageKnown: false });
  await ben.does.sendMessage(oldest, "Yes.", "c2");
  // Answering is enough to make the conversation read. Ben never calls `markRead` here.
  expect(await ben.does.unreadCounts()).toMatchObject({ messages: 0 });

  // A member who has just started too many conversations can still open an old one.
  await backend.sql(
    `insert into zeduzururizi_social_threads (kind, owner_user_id, direct_key)
     select 'direct', $1::uuid, $1::uuid::text || n from generate_series(1, 10) n`,
    [ana.id],
  );
  // The existing conversation is returned, so the limit on new ones must not be checked before
  // looking for it.
  expect(await ana.does.startDirect(ben.id)).toEqual({ conversationId: oldest });
});

test("after a declined request, both members are told why they can't write to each other", async () => {
  const [ana, ben] = [await member("Ana"), await member("Ben")];
  const { conversationId } = await ana.does.startDirect(ben.id);
  await ben.does.respondRequest(conversationId, false);
  // The same refusal is worded for each side: Ben declined, and Ana was declined.
  await expect(ben.does.startDirect(ana.id)).rejects.toThrow("You declined a message request.");
  await expect(ana.does.startDirect(ben.id)).rejects.toThrow("They declined a message request.");
  await ben.does.block(ana.id);
  // A declined request doesn't stand in the way of a block, and the list shows the blocked member
  // by name.
  expect((await ben.does.listBlocked()).items).toMatchObject([{ displayName: "Ana" }]);
});
