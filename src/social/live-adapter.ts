/*
 * Answers the social layer's operations from two transports, one for profiles, follows, likes and
 * comments, the other for conversations and blocks. An operation awaits the transport calls it
 * needs, side by side where they don't depend on each other, and turns the rows into the layer's
 * records. After a follow, a like or a profile change, the new state is read back from the
 * service. The one thing kept between calls is an inbox request that is still under way. What
 * can't be served is either absent from `impl` or throws AWAITING_INTEGRATION.
 */
import { isUuid } from "../kit/ids";
import { partner } from "../kit/publish";
import { messageOf, recordOf } from "../kit/read";
import { checkHandle, loadProfile, type PublicProfile, saveProfile } from "../service/account";
import { SocialError } from "./contracts";
import type { ConversationRef, HostsOperations, SocialAdapter, SocialOperations } from "./data";
import { conversationOf, eventOf, messageFrom, personOf, summaryOf } from "./live-records";
import type { Comment, Conversation, FollowRelationship, Page, PublicUserProfile } from "./records";
import type { RerozoraMessagingApi } from "./transport/messaging-api";
import type { RerozoraSocialApi } from "./transport/social-api";

export interface Transports {
  social: RerozoraSocialApi;
  messaging: Omit<RerozoraMessagingApi, Later> & Partial<Pick<RerozoraMessagingApi, Later>>;
}
/** What a host's own transport may not have yet. */
type Later = "blocks" | "waiting" | "directWith";

/**
 * Both the number of messages asked for and the test for a full page in `listMessages`, so the two
 * can't drift apart.
 */
const PAGE = 50;

/** The social layer over the service. */
export function createLiveAdapter({ social, messaging }: Transports): SocialAdapter {
  // A transport without `blocks` gives an empty set, so nobody counts as blocked and callers need
  // no check of their own.
  const blocked = async (): Promise<ReadonlySet<string>> => (await messaging.blocks?.()) ?? new Set();

  /** Both folders of a page are asked for at once, and are one to the service. */
  let asked: ReturnType<typeof messaging.inbox> | null = null;
  function inbox() {
    // Calls that overlap share this promise, and its failure too. It is cleared once it settles
    // either way, so a later call asks afresh and never gets an old list.
    asked ??= messaging.inbox().finally(() => {
      asked = null;
    });
    return asked;
  }

  // A UUID is returned without asking the service, so it may belong to nobody. `getProfile` finds
  // that out when the row is missing.
  async function memberId(idOrHandle: string): Promise<string> {
    if (isUuid(idOrHandle)) return idOrHandle;
    // A text of 36 hex digits and hyphens that `isUuid` refused is taken for a malformed id, not
    // for a handle, and ends in NOT_FOUND without a lookup.
    const found = /^[\da-f-]{36}$/i.test(idOrHandle) ? null : await social.lookupHandle(idOrHandle);
    if (!found) throw new SocialError("NOT_FOUND");
    return found.user_id;
  }

  /** The tables that members read of each other have no biographies; one's own is in the account. */
  async function ownWords(me: string): Promise<PublicProfile | null> {
    const backend = partner("RerozoraBackend");
    // The account's connection may be signed in as somebody else than the transports are. Then
    // there are no words at all, rather than those of another member.
    return backend?.user()?.id === me ? loadProfile(backend) : null;
  }

  async function getProfile(idOrHandle: string): Promise<PublicUserProfile> {
    const id = await memberId(idOrHandle);
    const me = await social.me();
    // Both ids must be known before this. One's own words are read only for oneself, and an
    // existing conversation is looked for only with others.
    const [people, follows, blocks, own, conversation] = await Promise.all([
      social.profiles([id]),
      social.followState(id),
      blocked(),
      id === me ? ownWords(me) : null,
      id === me ? null : messaging.directWith?.(id),
    ]);
    const row = people.get(id);
    if (!row) throw new SocialError("NOT_FOUND");
    // `canMessage` is "direct" only if a conversation was found. It stays "request" for oneself
    // and for a transport without `directWith`.
    return {
      ...summaryOf(row),
      bio: own?.bio || null,
      website: own?.site || null,
      hasOwnWordsOnly: true,
      visibility: "public",
      counts: { followers: follows.followers, following: follows.following, characters: null, scenarios: null },
      relationship: {
        isSelf: id === me,
        following: follows.isFollowing ? "following" : "none",
        followsYou: false,
        blockedByMe: blocks.has(id),
        blockedMe: false,
        canMessage: conversation ? "direct" : "request",
        canViewContent: true,
      },
    };
  }

  async function follow(id: string, isWanted: boolean): Promise<FollowRelationship> {
    await social.setFollow(id, isWanted);
    // The status comes from a fresh read, not from `isWanted`, so it shows what the service holds
    // after the change.
    const { isFollowing } = await social.followState(id);
    const status = isFollowing ? "following" : "none";
    return { followerId: await social.me(), followedId: id, status, createdAt: null };
  }

  async function getLikes(contentId: string) {
    const me = await social.me();
    const rows = await social.likes(contentId);
    return { contentId, count: rows.length, likedByMe: rows.some(({ user_id }) => user_id === me) };
  }

  // Message requests and group invitations are both answered by conversation id, so one function
  // serves both operations.
  async function answerRequest(conversationId: string, accept: boolean): Promise<true> {
    await (accept ? messaging.accept(conversationId) : messaging.decline(conversationId));
    return true;
  }

  const impl: Omit<SocialOperations, keyof HostsOperations | "listBlocked" | "unreadCounts"> &
    Partial<SocialOperations> = {
    async session() {
      const userId = await messaging.me();
      const profiles = await messaging.profiles([userId]);
      return { userId, profile: personOf(profiles.get(userId), userId, "You") };
    },
    getProfile,
    async updateMyProfile({ displayName, handle, bio, website }) {
      const backend = partner("RerozoraBackend");
      const me = await social.me();
      // The account's own connection saves it, which may be another member's by now.
      if (!backend || backend.user()?.id !== me) throw new SocialError("NOT_CONNECTED");
      await saveProfile(backend, { name: displayName, handle, bio, site: website });
      return getProfile(me);
    },
    async checkHandle(handle) {
      const backend = partner("RerozoraBackend");
      if (!backend) throw new SocialError("NOT_CONNECTED");
      return checkHandle(backend, handle);
    },
    follow: (id) => follow(id, true),
    unfollow: (id) => follow(id, false),
    searchPeople: async (query) => whole((await messaging.searchProfiles(query)).map(summaryOf)),
    async listActivity({ userId, scope }) {
      if (!userId && scope !== "following") {
        throw new SocialError("AWAITING_INTEGRATION", undefined, { op: "listActivity(following)" });
      }
      // A given `userId` wins over `scope`: the list is then that member's own activity.
      const rows = userId ? await social.activity(userId) : await social.followingActivity(30);
      const people = await social.profiles(rows.map((row) => row.actor_user_id));
      return whole(rows.map((row) => eventOf(row, people)));
    },
    getLikes,
    async setLike(contentId, liked) {
      await social.setLike(contentId, liked);
      return getLikes(contentId);
    },
    async listComments(contentId) {
      // Needed for the permissions: one's own comments can be deleted, those of others reported.
      const me = await social.me();
      return whole(
        (await social.comments(contentId)).map(
          ({ id, author, author_user_id, body, created_at }): Comment => ({
            id,
            contentId,
            author: personOf(author, author_user_id, "User"),
            body,
            createdAt: created_at,
            editedAt: null,
            permissions: { edit: false, delete: author_user_id === me, report: author_user_id !== me },
          }),
        ),
      );
    },
    addComment: (contentId, body) => done(social.addComment(contentId, body)),
    deleteComment: (id) => done(social.deleteComment(id)),
    async listConversations({ folder } = {}) {
      const [me, threads, blocks] = await Promise.all([messaging.me(), inbox(), blocked()]);
      const isRequest = ({ state }: Conversation) => state === "request_incoming" || state === "invited";
      // Of somebody who was blocked since then, none can be accepted any more.
      const isWanted = (each: Conversation) =>
        !isRequest(each) || !each.participants.some(({ userId, role }) => role === "owner" && blocks.has(userId));
      // The rows are converted first, because both filters read the state and the participants of
      // the finished record.
      const all = threads.map((thread) => conversationOf(thread, me, blocks)).filter(isWanted);
      // Everything that isn't a request goes to the main folder. An outgoing request is there too,
      // since only "request_incoming" and "invited" count as requests.
      return whole(all.filter((each) => isRequest(each) === (folder === "requests")));
    },
    async getConversation(id) {
      const [me, thread, participants, blocks] = await Promise.all([
        messaging.me(),
        messaging.thread(id).catch(notFound),
        messaging.members(id),
        blocked(),
      ]);
      return conversationOf({ ...thread, participants }, me, blocks);
    },
    async listMessages(id, { before } = {}) {
      // The cursor is the JSON text that an earlier call returned as `nextCursor`. Without one, no
      // `before` is passed on.
      const cursor = before ? { before: JSON.parse(before) } : {};
      const [me, readers, rows] = await Promise.all([
        messaging.me(),
        messaging.members(id),
        messaging.messages(id, { limit: PAGE, ...cursor }),
      ]);
      // The first row is the oldest of the page. A full page may have more before it, so 120
      // messages come as 50, 50 and 20. With exactly 100, a third, empty page ends the list. The
      // id goes along with the time because several messages can share a time.
      const [oldest] = rows;
      return {
        items: rows.map((row) => messageFrom(row, me, readers)),
        nextCursor: oldest && rows.length === PAGE ? JSON.stringify({ at: oldest.created_at, id: oldest.id }) : null,
      };
    },
    async sendMessage(id, body, clientId, sender) {
      // A message that has waited names its writer, who may not be the member signed in now. The
      // transport is given that id.
      const me = sender ?? (await messaging.me());
      // The caller's `clientId` is put over the row's, so the caller can match the answer to its
      // message even if the row has none.
      return { ...messageFrom(await messaging.send(id, body, clientId, me), me), clientId };
    },
    deleteMessage: (_id, messageId) => done(messaging.deleteMessage(messageId)),
    markRead: (id, seen) => done(messaging.markRead(id, seen)),
    subscribe: async (id, hear) => messaging.watchMessages(id, hear),
    startDirect: async (id): Promise<ConversationRef> => ({ conversationId: await messaging.createDirect(id) }),
    respondRequest: answerRequest,
    respondGroupInvite: answerRequest,
    createGroup: async ({ title, memberIds }) => ({
      conversationId: await messaging.createGroup(title, memberIds).catch(refusedWhole),
    }),
    renameGroup: (id, title) => done(messaging.rename(id, title)),
    async addMembers(id, memberIds) {
      // One after another. The first failure stops the loop, and the invitations before it are not
      // taken back.
      for (const member of memberIds) await messaging.invite(id, member);
      return true;
    },
    removeMember: (id, member) => done(messaging.removeMember(id, member)),
    // Leaving is the same call as removing somebody, with one's own id.
    leaveGroup: async (id) => done(messaging.removeMember(id, await messaging.me())),
    async setMemberRole(id, member, role) {
      if (role !== "owner") throw new SocialError("AWAITING_INTEGRATION", undefined, { op: "setMemberRole(admin)" });
      return done(messaging.transferOwner(id, member));
    },
    block: (id) => done(messaging.block(id)),
    unblock: (id) => done(messaging.unblock(id)),
    async report({ targetType, targetId, reason, details }) {
      if (targetType !== "conversation" && targetType !== "group") {
        throw new SocialError("AWAITING_INTEGRATION", undefined, { op: `report(${targetType})` });
      }
      // Pads short texts to 8 characters: the reason "spam" with empty details becomes "[spam]..".
      return done(messaging.reportThread(targetId, `[${reason}] ${details}`.trim().padEnd(8, ".")));
    },
  };
  const { blocks, waiting } = messaging;
  // The two operations below exist only if the transport can serve them, so their absence from
  // `impl` shows that they aren't available.
  if (blocks) {
    impl.listBlocked = async () => {
      const ids = [...(await blocked())];
      const people = await messaging.profiles(ids);
      return whole(ids.map((id) => personOf(people.get(id), id, "Member")));
    };
  }
  if (waiting) {
    impl.unreadCounts = async () => {
      // `waiting` was taken off its object, so `call` gives it back its `this`.
      const [threads, hidden] = await Promise.all([waiting.call(messaging), blocked()]);
      // Requests from blocked owners are left out, as in `listConversations`. Otherwise the count
      // would promise requests that the folder doesn't show.
      const requests = threads.filter(({ pending, owner_user_id }) => pending && !hidden.has(owner_user_id));
      return {
        messages: threads.filter(({ hasUnread }) => hasUnread).length,
        requests: requests.length,
        notifications: 0,
      };
    };
  }
  // Names the part of an operation that is served. For `report` and `setMemberRole` it must agree
  // with the checks that throw above.
  const only = {
    report: ["conversation", "group"],
    setMemberRole: ["owner"],
    updateMyProfile: ["displayName", "handle", "bio", "website"],
  };
  return { name: "live", label: "Connected account", impl, only };
}

/** The service shows a conversation to those who take part in it; to others there is none. */
function notFound(failure: unknown): never {
  // PGRST116 is PostgREST's code for a result that isn't the single row asked for. Any other
  // failure passes through unchanged.
  throw recordOf(failure).code === "PGRST116" ? new SocialError("NOT_FOUND") : failure;
}

/** One who can't be invited is enough, and the service doesn't say who it is. */
function refusedWhole(failure: unknown): never {
  // The refusal is recognised by its exact message, so a change of that wording would let the raw
  // failure through.
  if (messageOf(failure, "") !== "Participant unavailable") throw failure;
  const wayOn = "Somebody you chose can’t be invited. Begin with fewer people and add the others later.";
  throw new SocialError("VALIDATION", wayOn);
}

/**
 * A null cursor tells the caller that there is nothing more to load.
 */
const whole = <Item>(items: Item[]): Page<Item> => ({ items, nextCursor: null });

async function done(work: Promise<unknown>): Promise<true> {
  await work;
  return true;
}
