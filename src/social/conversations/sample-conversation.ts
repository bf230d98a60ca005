/*
 * Makes complete records for tests: a direct conversation between two members, and a message in
 * it. The fields that a test gives are spread last and win over the defaults. The defaults fit
 * together: the message belongs to "talk" and comes from "ben", who is one of the participants.
 */
import type { Conversation, ConversationParticipant, Message } from "../records";

/** Ana's conversation with Ben, for tests. */
export function aConversation(given: Partial<Conversation>): Conversation {
  // The spread is shallow: a test that gives `permissions` has to give the whole object.
  return {
    id: "talk",
    kind: "direct",
    title: "Ben Vale",
    avatarUrl: null,
    participants: [participant("ana", "Ana Moor", "ana"), participant("ben", "Ben Vale", "ben_v")],
    memberCount: 2,
    lastMessage: null,
    lastActivityAt: "2026-05-01T10:00:00Z",
    unreadCount: 0,
    muted: false,
    state: "active",
    myRole: "member",
    permissions: { rename: false, changeAvatar: false, addMembers: false, removeMembers: false, manageInvites: false },
    typingUserIds: [],
    ...given,
  };
}

const participant = (userId: string, displayName: string, handle: string): ConversationParticipant => ({
  userId,
  profile: { id: userId, displayName, handle, avatarUrl: null, isCreator: false },
  role: "member",
  state: "active",
  joinedAt: "2026-05-01T09:00:00Z",
  lastReadAt: null,
});

/**
 * Messages made without `createdAt` all share one time, so only their place in a list orders them.
 */
export const aMessage = (given: Partial<Message>): Message => ({
  id: "m1",
  conversationId: "talk",
  senderId: "ben",
  body: "Hello",
  createdAt: "2026-05-01T10:00:00Z",
  editedAt: null,
  deletedAt: null,
  status: "sent",
  clientId: null,
  ...given,
});
