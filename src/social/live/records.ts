/*
 * Pure conversions from service rows to social records, with no requests and no state. `summaryOf`
 * and `personOf` supply the people used in the other records, and `conversationOf` also calls
 * `messageFrom` for its last message. Much of the result depends on `me`: roles, message status
 * and conversation state are all worked out from that member's point of view.
 */
import type {
  ActivityEvent,
  Conversation,
  ConversationParticipant,
  ConversationState,
  CreationKind,
  Message,
  ProfileSummary,
} from "../records";
import type { ProfileRow } from "../transport/client";
import type { InboxThread, MemberRow, MessageRow, ThreadRow } from "../transport/messaging-api";
import type { SocialActivityRow } from "../transport/social-api";

/* Turns the service's rows into the records of the social layer. */

export function summaryOf({ user_id, handle, display_name, avatar_url }: ProfileRow): ProfileSummary {
  const shownHandle = handle || "user";
  return {
    id: user_id,
    handle: shownHandle,
    displayName: display_name || `@${shownHandle}`,
    avatarUrl: avatar_url || null,
    isCreator: false,
  };
}

/** `row` may be missing, since the service doesn't show every profile. */
export const personOf = (row: ProfileRow | null | undefined, id: string, otherwise: string): ProfileSummary =>
  row ? summaryOf(row) : { id, handle: "user", displayName: otherwise, avatarUrl: null, isCreator: false };

/**
 * Without `readers`, the member's own messages can't get beyond the status "sent".
 */
export function messageFrom(
  row: Omit<MessageRow, "thread_id"> & { thread_id?: string },
  me: string,
  readers: readonly MemberRow[] = [],
): Message {
  // For a message from 10:00, someone who joined at 9:00 and last read at 10:05 counts as a
  // reader, but someone who joined at 10:02 doesn't. An unreadable `created_at` parses to NaN,
  // which fails the `>=` test, so the message isn't marked as read.
  const at = Date.parse(row.created_at);
  // Members can't read what was written before they joined a group.
  const isRead = readers.some(
    ({ user_id, joined_at, last_read_at }) =>
      user_id !== me && last_read_at && Date.parse(last_read_at) >= at && !(joined_at && Date.parse(joined_at) > at),
  );
  // One other reader is enough for "read", even in a group. A deleted message keeps its record but
  // loses its text, and `clientId` is passed on only for the member's own messages.
  return {
    id: row.id,
    conversationId: row.thread_id ?? "",
    senderId: row.sender_user_id,
    body: row.deleted_at ? "" : row.body,
    createdAt: row.created_at,
    editedAt: null,
    deletedAt: row.deleted_at,
    status: row.sender_user_id !== me ? "delivered" : isRead ? "read" : "sent",
    clientId: (row.sender_user_id === me && row.client_id) || null,
  };
}

type Thread = ThreadRow & { participants: MemberRow[] } & Partial<Pick<InboxThread, "latest" | "hasUnread">>;

/**
 * `blocks` holds the ids of people the member has blocked.
 */
export function conversationOf(thread: Thread, me: string, blocks: ReadonlySet<string>): Conversation {
  const isDirect = thread.kind === "direct";
  const isOwner = thread.owner_user_id === me;
  // `declined_at` is tested first, so a row that has both dates counts as "left", not "active".
  const participants = thread.participants.map(
    ({ user_id, profile, joined_at, declined_at, last_read_at }): ConversationParticipant => ({
      userId: user_id,
      profile: personOf(profile, user_id, "Member"),
      role: user_id === thread.owner_user_id ? "owner" : "member",
      state: declined_at ? "left" : joined_at ? "active" : "invited",
      joinedAt: joined_at,
      lastReadAt: last_read_at,
    }),
  );
  const mine = participants.find(({ userId }) => userId === me);
  // In a direct conversation this is the other person. In a group it is merely the first other
  // participant, so the code below uses it for direct conversations only.
  const other = participants.find(({ userId }) => userId !== me);
  // Decides whose block matters: the other person in a direct conversation, the owner in a group.
  // Blocking an ordinary group member doesn't mark the group as blocked.
  const otherOrOwner = isDirect ? other?.userId : thread.owner_user_id;
  // The row is given the thread's id here, as `messageFrom` would otherwise leave `conversationId`
  // empty. An undefined `latest` also makes `isLastMessageKnown` false, whereas null means it is
  // known that there is none.
  const lastMessage = thread.latest ? messageFrom({ ...thread.latest, thread_id: thread.id }, me) : null;
  // `memberCount` takes in active participants only, so an owner with two open invitations gives
  // 1. `unreadCount` is just a flag of 0 or 1, which `unreadExact: false` tells the reader.
  return {
    id: thread.id,
    kind: thread.kind,
    title: isDirect ? (other?.profile.displayName ?? "Conversation") : thread.title,
    avatarUrl: isDirect ? (other?.profile.avatarUrl ?? null) : null,
    participants,
    memberCount: participants.filter(({ state }) => state === "active").length,
    lastMessage,
    isLastMessageKnown: thread.latest !== undefined,
    lastActivityAt: lastMessage?.createdAt ?? thread.updated_at,
    unreadCount: thread.hasUnread ? 1 : 0,
    unreadExact: false,
    muted: false,
    blocked: otherOrOwner !== undefined && blocks.has(otherOrOwner),
    state: stateOf(isDirect, mine, other),
    myRole: isOwner ? "owner" : mine?.state === "active" ? "member" : null,
    permissions: {
      rename: isOwner,
      changeAvatar: false,
      addMembers: isOwner,
      removeMembers: isOwner,
      manageInvites: isOwner,
    },
    typingUserIds: [],
  };
}

/** A declined request also counts as `request_outgoing`, since nothing can be written there either. */
function stateOf(
  isDirect: boolean,
  mine?: ConversationParticipant,
  other?: ConversationParticipant,
): ConversationState {
  // The member's own invitation is checked first, so it wins if the other person isn't active
  // either. In a group, other people's open invitations don't matter: once the member's own is
  // settled, the state is "active".
  if (mine?.state === "invited") return isDirect ? "request_incoming" : "invited";
  return isDirect && other && other.state !== "active" ? "request_outgoing" : "active";
}

export function eventOf(row: SocialActivityRow, people: ReadonlyMap<string, ProfileRow>): ActivityEvent {
  const { id, actor_user_id, content_id, title, created_at } = row;
  // "scenario" and "story" both become "scenario", and any other item type becomes "character". A
  // published story therefore gets the type "published_scenario", and an event that isn't
  // "published" counts as updated.
  const kind: CreationKind = ["scenario", "story"].includes(row.item_type) ? "scenario" : "character";
  return {
    id,
    type: `${row.event_type === "published" ? "published" : "updated"}_${kind}`,
    actor: personOf(people.get(actor_user_id), actor_user_id, "Creator"),
    creation: {
      id: content_id,
      type: kind,
      title,
      artworkUrl: null,
      summary: null,
      creatorId: actor_user_id,
      visibility: "public",
      status: "published",
      playEligible: true,
      rating: "general",
      detailUrl: null,
    },
    createdAt: created_at,
    likes: null,
    commentCount: null,
  };
}
