/*
 * Answers conversation calls by fetching the member's id, the rows and the block list side by
 * side, then handing them to `conversationOf` and `messageFrom` for shaping. A transport without
 * `blocks` counts as having an empty block list, while one without `ownThreads` leaves
 * `unreadCounts` out of the result altogether. The one piece of state kept between calls is the
 * inbox request in progress. Transport failures pass through unchanged except where a helper at
 * the end turns them into a `SocialError`.
 */
import { messageOf, recordOf } from "../../kit/read";
import { SocialError } from "../contracts";
import type { SocialOperations } from "../data";
import type { Conversation } from "../records";
import type { RerozoraMessagingApi } from "../transport/messaging-api";
import { done, singlePage } from "./answers";
import { conversationOf, messageFrom } from "./records";

export type Messaging = Omit<RerozoraMessagingApi, OptionalMethod> &
  Partial<Pick<RerozoraMessagingApi, OptionalMethod>>;
/** Methods that a host's own transport may not have yet. */
type OptionalMethod = "blocks" | "ownThreads" | "directWith";

const PAGE = 50;

/** Conversations, their messages and groups. */
export function liveConversations(messaging: Messaging) {
  const readBlocks = async (): Promise<ReadonlySet<string>> => (await messaging.blocks?.()) ?? new Set();

  /** Screens ask for both folders at the same time. The service has a single list, so the calls share one request. */
  let asked: ReturnType<typeof messaging.inbox> | null = null;
  // Shares a request only while it runs. `finally` clears `asked` after success and failure alike,
  // so a later call reads fresh data and a failed request isn't handed out again.
  function inbox() {
    asked ??= messaging.inbox().finally(() => {
      asked = null;
    });
    return asked;
  }

  // Serves both direct requests and group invitations, since the same two transport calls settle
  // either kind.
  const answerRequest = (id: string, accept: boolean) => done(accept ? messaging.accept(id) : messaging.decline(id));

  // `messages` counts threads with something unread, not single messages: two threads with five
  // unread messages each give 2. Requests from blocked owners are left out, as they are in
  // `listConversations`.
  async function unreadCounts() {
    const [threads, hidden] = await Promise.all([messaging.ownThreads?.() ?? [], readBlocks()]);
    const requests = threads.filter(({ pending, owner_user_id }) => pending && !hidden.has(owner_user_id));
    return {
      messages: threads.filter(({ hasUnread }) => hasUnread).length,
      requests: requests.length,
      notifications: 0,
    };
  }

  return {
    async listConversations({ folder } = {}) {
      const [me, threads, blocks] = await Promise.all([messaging.me(), inbox(), readBlocks()]);
      const isRequest = ({ state }: Conversation) => state === "request_incoming" || state === "invited";
      // Hides requests from people who were blocked since: they can no longer be accepted.
      const isWanted = (each: Conversation) =>
        !isRequest(each) || !each.participants.some(({ userId, role }) => role === "owner" && blocks.has(userId));
      // The filter runs on finished records because it needs the roles and states that
      // `conversationOf` works out. A conversation that was already accepted stays in the list
      // even if its owner is blocked.
      const all = threads.map((thread) => conversationOf(thread, me, blocks)).filter(isWanted);
      // Splits the list in two: "requests" keeps the requests and invitations, while another
      // folder or none keeps the rest. No conversation can appear in both.
      return singlePage(all.filter((each) => isRequest(each) === (folder === "requests")));
    },
    async getConversation(id) {
      // The `catch` belongs to `thread` alone, so a failure of the other three calls keeps its
      // original form.
      const [me, thread, participants, blocks] = await Promise.all([
        messaging.me(),
        messaging.thread(id).catch(explainMissing),
        messaging.members(id),
        readBlocks(),
      ]);
      return conversationOf({ ...thread, participants }, me, blocks);
    },
    async listMessages(id, { before } = {}) {
      // The cursor is the JSON text that `nextCursor` below produced, so callers must hand it back
      // untouched.
      const cursor = before ? { before: JSON.parse(before) } : {};
      const [me, readers, rows] = await Promise.all([
        messaging.me(),
        messaging.members(id),
        messaging.messages(id, { limit: PAGE, ...cursor }),
      ]);
      // Relies on the rows arriving oldest first, since the first one becomes the starting point
      // for the page before it. A page of 50 rows yields a cursor and one of 49 ends the list. A
      // conversation with exactly 50 messages therefore still offers one more page.
      const [oldest] = rows;
      return {
        items: rows.map((row) => messageFrom(row, me, readers)),
        nextCursor: oldest && rows.length === PAGE ? JSON.stringify({ at: oldest.created_at, id: oldest.id }) : null,
      };
    },
    async sendMessage(id, body, clientId, sender) {
      // The same id goes to `send` and to `messageFrom`, so the row is judged against the member
      // it was sent for. The caller's `clientId` then replaces the one in the row, which lets a
      // screen match the answer to its own draft.
      const me = sender ?? (await messaging.me());
      return { ...messageFrom(await messaging.send(id, body, clientId, me), me), clientId };
    },
    deleteMessage: (_id, messageId) => done(messaging.deleteMessage(messageId)),
    markRead: (id, seen) => done(messaging.markRead(id, seen)),
    subscribe: async (id, listener, joined) => messaging.watchMessages(id, listener, joined),
    startDirect: async (id) => ({ conversationId: await messaging.createDirect(id) }),
    respondRequest: answerRequest,
    respondGroupInvite: answerRequest,
    createGroup: async ({ title, memberIds }) => ({
      conversationId: await messaging.createGroup(title, memberIds).catch(explainRefusedGroup),
    }),
    renameGroup: (id, title) => done(messaging.rename(id, title)),
    // Invites one person at a time and stops at the first failure. The call then rejects, although
    // the people before that one have already been invited.
    async addMembers(id, memberIds) {
      for (const member of memberIds) await messaging.invite(id, member);
      return true;
    },
    removeMember: (id, member) => done(messaging.removeMember(id, member)),
    leaveGroup: async (id) => done(messaging.removeMember(id, await messaging.me())),
    // Only a handover of ownership is possible, which agrees with the `setMemberRole` entry in the
    // adapter's `only` table.
    async setMemberRole(id, member, role) {
      if (role !== "owner") throw new SocialError("AWAITING_INTEGRATION", undefined, { op: "setMemberRole(admin)" });
      return done(messaging.transferOwner(id, member));
    },
    async report({ targetType, targetId, reason, details }) {
      if (targetType !== "conversation" && targetType !== "group") {
        throw new SocialError("AWAITING_INTEGRATION", undefined, { op: `report(${targetType})` });
      }
      // Pads the text to at least eight characters. Reason "spam" with empty details becomes
      // "[spam] ", is trimmed to the six characters "[spam]" and ends as "[spam]..".
      return done(messaging.reportThread(targetId, `[${reason}] ${details}`.trim().padEnd(8, ".")));
    },
    ...(messaging.ownThreads && { unreadCounts }),
  } satisfies Partial<SocialOperations>;
}

/** The service returns no row for a conversation that the member isn't in. */
function explainMissing(failure: unknown): never {
  throw recordOf(failure).code === "PGRST116" ? new SocialError("NOT_FOUND") : failure;
}

/** The service refuses the whole group if one person can't be invited, and doesn't say who it is. */
function explainRefusedGroup(failure: unknown): never {
  // The refusal is recognised by its exact text. If that wording differs, the original failure is
  // thrown and the advice isn't shown.
  if (messageOf(failure, "") !== "Participant unavailable") throw failure;
  const advice = "Someone you chose can’t be invited. Start with fewer people and add the others later.";
  throw new SocialError("VALIDATION", advice);
}
