/**
 * The records that screens get from the social layer, whichever adapter supplies them. They are about real members,
 * never about roleplays.
 */

export type ProfileVisibility = "public" | "followers" | "private";
export type GroupRole = "owner" | "admin" | "member";
export type ParticipantState = "active" | "invited" | "requested" | "left" | "removed";
export type FollowState = "none" | "following" | "requested";
export type CreationKind = "character" | "scenario";
export type ActivityType = `${"published" | "updated"}_${CreationKind}`;
export type ConversationState = "active" | "request_incoming" | "request_outgoing" | "invited";

export interface ProfileSummary {
  id: string;
  handle: string;
  displayName: string;
  avatarUrl: string | null;
  isCreator: boolean;
  following?: FollowState;
}

export interface Relationship {
  isSelf: boolean;
  following: FollowState;
  followsYou: boolean;
  blockedByMe: boolean;
  blockedMe: boolean;
  canMessage: "direct" | "request" | "none";
  canViewContent: boolean;
}

export interface PublicUserProfile extends ProfileSummary {
  bio: string | null;
  /** Whether the biography may be shown in the app store's version. */
  bioPlayEligible?: boolean;
  website: string | null;
  /** True if only the member can read their biography and link. */
  isBioPrivate?: boolean;
  visibility: ProfileVisibility;
  counts: Record<"followers" | "following" | "characters" | "scenarios", number | null>;
  relationship: Relationship;
  showFollowLists?: boolean;
}

export interface FollowRelationship {
  followerId: string;
  followedId: string;
  status: FollowState;
  createdAt: string | null;
}

export interface FollowRequest {
  id: string;
  from: ProfileSummary;
  createdAt: string;
}

export interface ConversationParticipant {
  userId: string;
  profile: ProfileSummary;
  role: GroupRole;
  state: ParticipantState;
  joinedAt: string | null;
  lastReadAt: string | null;
}

export interface Conversation {
  id: string;
  kind: "direct" | "group";
  title: string;
  avatarUrl: string | null;
  participants: ConversationParticipant[];
  memberCount: number;
  lastMessage: Message | null;
  /** False if `lastMessage` wasn't read, because the conversation is an old one. */
  isLastMessageKnown?: boolean;
  lastActivityAt: string;
  unreadCount: number;
  /** False where the count only tells whether anything is unread. */
  unreadExact?: boolean;
  muted: boolean;
  /** The viewer has blocked the other member, or the group’s owner: neither can write to the other there. */
  blocked?: boolean;
  state: ConversationState;
  myRole: GroupRole | null;
  permissions: Record<"rename" | "changeAvatar" | "addMembers" | "removeMembers" | "manageInvites", boolean>;
  typingUserIds: string[];
}

export interface Message {
  id: string;
  conversationId: string;
  senderId: string;
  body: string;
  createdAt: string;
  editedAt: string | null;
  deletedAt: string | null;
  status: "sending" | "sent" | "delivered" | "read" | "failed";
  clientId: string | null;
  restricted?: boolean;
}

export interface PublicCreation {
  id: string;
  type: CreationKind;
  title: string;
  artworkUrl: string | null;
  summary: string | null;
  creatorId: string;
  visibility: "public" | "unlisted" | "private";
  status: "published" | "approved" | "pending" | "rejected" | "draft";
  playEligible: boolean;
  rating: "general" | "teen" | "mature";
  detailUrl: string | null;
  creator?: ProfileSummary;
}

export interface LikeSummary {
  contentId: string;
  count: number;
  likedByMe: boolean;
}

export interface ActivityEvent {
  id: string;
  type: ActivityType;
  actor: ProfileSummary;
  creation: PublicCreation;
  createdAt: string;
  likes: LikeSummary | null;
  commentCount: number | null;
}

export interface Comment {
  id: string;
  contentId: string;
  author: ProfileSummary;
  body: string;
  createdAt: string;
  editedAt: string | null;
  permissions: Record<"edit" | "delete" | "report", boolean>;
}

/** The kinds of notifications, by the preference that turns them off. */
interface NotificationKinds {
  messages: "new_message";
  groupMessages: "new_group_message";
  messageRequests: "message_request" | "group_invite";
  followers: "new_follower" | "follow_request";
  comments: "new_comment";
  likes: "new_like";
  followedCreations: "new_creation";
}

export type NotificationPreferences = Record<keyof NotificationKinds, boolean>;

export interface SocialNotification {
  id: string;
  type: NotificationKinds[keyof NotificationKinds];
  actor: ProfileSummary | null;
  text: string;
  target: { kind: "conversation" | "profile" | "creation" | "requests" | "follow_requests"; id: string | null };
  createdAt: string;
  readAt: string | null;
}

export interface PrivacyPreferences {
  profileVisibility: ProfileVisibility;
  whoCanMessage: "everyone" | "followers" | "nobody";
  allowMessageRequests: boolean;
  requireFollowApproval: boolean;
  showFollowLists: boolean;
  showActivity: boolean;
}

export interface Page<Item> {
  items: Item[];
  /** For the next page; null at the end. */
  nextCursor: string | null;
}

export interface ReportRequest {
  targetType: "user" | "message" | "comment" | "group" | "conversation";
  targetId: string;
  reason: string;
  details: string;
}
