/*
 * Puts one object between the screens and whichever backend serves them. Each name in `OPS`
 * becomes a function that hands its arguments to `run`, which looks the name up in the current
 * adapter at the moment of the call. The only state is that adapter and the listeners: `use` swaps
 * the adapter and then tells the listeners, so that screens can load again. Until `use` has been
 * given an adapter, every operation fails with `NOT_CONNECTED`. `socialData` publishes the object,
 * so it has to run before `socialLayer` can find it.
 */
import { findPublished, publish } from "../kit/publish";
import { normalizeError, SocialError } from "./contracts";
import { listeners } from "./kit/listeners";
import { createLiveAdapter } from "./live/adapter";
import type {
  ActivityEvent,
  Comment,
  Conversation,
  ConversationState,
  CreationKind,
  FollowRelationship,
  FollowRequest,
  GroupRole,
  LikeSummary,
  Message,
  NotificationPreferences,
  Page,
  PrivacyPreferences,
  ProfileSummary,
  PublicCreation,
  PublicUserProfile,
  ReportRequest,
  SocialNotification,
} from "./records";

/**
 * What `startDirect` and `createGroup` resolve to: the id for opening the conversation, not the
 * conversation itself. `state` may be missing, so callers need a case for undefined.
 */
export interface ConversationRef {
  conversationId: string;
  state?: ConversationState;
}

/**
 * Null is accepted for `bio`, `website` and `avatarUrl` only. A patch can leave out `displayName`
 * or `handle`, but the types don't let it set them to null.
 */
export interface ProfilePatch {
  displayName?: string;
  handle?: string;
  bio?: string | null;
  website?: string | null;
  avatarUrl?: string | null;
}

/** Operations that the service doesn't offer yet. Screens use them where a host's own adapter provides them. */
export interface HostsOperations {
  getPrivacy(): Promise<PrivacyPreferences>;
  updatePrivacy(patch: Partial<PrivacyPreferences>): Promise<Partial<PrivacyPreferences>>;
  listFollowers(memberId: string, page?: { cursor?: string | null }): Promise<Page<ProfileSummary>>;
  listFollowing(memberId: string, page?: { cursor?: string | null }): Promise<Page<ProfileSummary>>;
  listFollowRequests(): Promise<Page<FollowRequest>>;
  respondFollowRequest(requestId: string, accept: boolean): Promise<unknown>;
  removeFollower(memberId: string): Promise<unknown>;
  searchCreations(query: string, filter: { type: CreationKind }): Promise<Page<PublicCreation>>;
  listCreations(memberId: string, type: CreationKind): Promise<PublicCreation[]>;
  getCreation(id: string): Promise<PublicCreation>;
  editComment(commentId: string, body: string): Promise<unknown>;
  editMessage(conversationId: string, messageId: string, body: string): Promise<unknown>;
  setMuted(conversationId: string, muted: boolean): Promise<unknown>;
  hideConversation(conversationId: string): Promise<unknown>;
  setTyping(conversationId: string): Promise<unknown>;
  setGroupAvatar(conversationId: string, address: string): Promise<unknown>;
  listGroupInvites(conversationId: string): Promise<unknown>;
  listNotifications(of: object): Promise<Page<SocialNotification>>;
  markNotificationRead(id: string): Promise<unknown>;
  markAllNotificationsRead(): Promise<unknown>;
  getNotificationPrefs(): Promise<NotificationPreferences>;
  updateNotificationPrefs(patch: Partial<NotificationPreferences>): Promise<unknown>;
  registerPushDevice(device: Record<"token" | "platform" | "distribution" | "appVersion", string>): Promise<unknown>;
  unregisterPushDevice(device: { token: string }): Promise<unknown>;
}

/** All that screens can ask of the social layer. Not every backend offers all of it: ask `supports` first. */
export interface SocialOperations extends HostsOperations {
  session(): Promise<{ userId: string; profile: ProfileSummary }>;
  getProfile(idOrHandle: string): Promise<PublicUserProfile>;
  updateMyProfile(patch: ProfilePatch): Promise<PublicUserProfile>;
  checkHandle(handle: string): Promise<{ available: boolean; reason?: string }>;
  follow(memberId: string): Promise<FollowRelationship>;
  unfollow(memberId: string): Promise<FollowRelationship>;
  searchPeople(query: string): Promise<Page<ProfileSummary>>;
  listActivity(of: { userId?: string; scope?: "following" }, cursor?: string | null): Promise<Page<ActivityEvent>>;
  getLikes(contentId: string): Promise<LikeSummary>;
  setLike(contentId: string, liked: boolean): Promise<LikeSummary>;
  listComments(contentId: string, page?: { cursor?: string | null }): Promise<Page<Comment>>;
  /**
   * Resolves to `true` and not to the new comment, so a screen that needs the comment's id has to
   * ask `listComments` again.
   */
  addComment(contentId: string, body: string): Promise<true>;
  deleteComment(commentId: string): Promise<true>;
  listConversations(of?: { folder?: "inbox" | "requests" }): Promise<Page<Conversation>>;
  getConversation(id: string): Promise<Conversation>;
  listMessages(conversationId: string, page?: { before?: string | null }): Promise<Page<Message>>;
  /**
   * Sending again with the same client id posts the message only once. The member's own messages are listed with that
   * id. The call fails if `sender` is no longer signed in: the message may have waited while somebody else signed in.
   */
  sendMessage(conversationId: string, body: string, clientId: string, sender?: string): Promise<Message>;
  deleteMessage(conversationId: string, messageId: string): Promise<true>;
  /** `seen` is the time of the last message that was shown. */
  markRead(conversationId: string, seen?: string): Promise<true>;
  /** `listener` isn't called for messages from before `joined` was called. */
  subscribe(conversationId: string, listener: () => void, joined?: () => void): Promise<() => void>;
  startDirect(memberId: string): Promise<ConversationRef>;
  respondRequest(conversationId: string, accept: boolean): Promise<true>;
  createGroup(group: {
    title: string;
    memberIds: readonly string[];
    avatarUrl?: string | null;
  }): Promise<ConversationRef>;
  renameGroup(conversationId: string, title: string): Promise<true>;
  addMembers(conversationId: string, memberIds: readonly string[]): Promise<true>;
  removeMember(conversationId: string, memberId: string): Promise<true>;
  setMemberRole(conversationId: string, memberId: string, role: GroupRole): Promise<true>;
  leaveGroup(conversationId: string): Promise<true>;
  respondGroupInvite(conversationId: string, accept: boolean): Promise<true>;
  block(memberId: string): Promise<true>;
  unblock(memberId: string): Promise<true>;
  listBlocked(): Promise<Page<ProfileSummary>>;
  report(request: ReportRequest): Promise<true>;
  unreadCounts(): Promise<Record<"messages" | "requests" | "notifications", number>>;
}

export type SocialOperation = keyof SocialOperations;

/**
 * `createSocialData` builds its functions from this list, and `supports` answers false for names
 * outside it. The element type rejects a misspelled name but not a missing one: an operation added
 * to `SocialOperations` alone still compiles, because of the cast in `createSocialData`, but
 * calling it throws a `TypeError`.
 */
export const OPS: readonly SocialOperation[] = [
  "session",
  "getProfile",
  "updateMyProfile",
  "checkHandle",
  "getPrivacy",
  "updatePrivacy",
  "follow",
  "unfollow",
  "listFollowers",
  "listFollowing",
  "listFollowRequests",
  "respondFollowRequest",
  "removeFollower",
  "searchPeople",
  "searchCreations",
  "listCreations",
  "getCreation",
  "listActivity",
  "getLikes",
  "setLike",
  "listComments",
  "addComment",
  "editComment",
  "deleteComment",
  "listConversations",
  "getConversation",
  "listMessages",
  "sendMessage",
  "editMessage",
  "deleteMessage",
  "markRead",
  "setMuted",
  "hideConversation",
  "subscribe",
  "setTyping",
  "startDirect",
  "respondRequest",
  "createGroup",
  "renameGroup",
  "setGroupAvatar",
  "addMembers",
  "removeMember",
  "setMemberRole",
  "leaveGroup",
  "respondGroupInvite",
  "listGroupInvites",
  "block",
  "unblock",
  "listBlocked",
  "report",
  "listNotifications",
  "markNotificationRead",
  "markAllNotificationsRead",
  "unreadCounts",
  "getNotificationPrefs",
  "updateNotificationPrefs",
  "registerPushDevice",
  "unregisterPushDevice",
];

/** Supplies the operations. */
export interface SocialAdapter {
  /**
   * More than a label: with "live", `run` refuses calls while the browser is offline, and the
   * host's `disconnect` removes the adapter only if it has this name.
   */
  name: "disconnected" | "live" | "preview";
  label: string;
  /**
   * An operation that is left out fails with `AWAITING_INTEGRATION`. `run` calls these functions
   * without their object, so they can't rely on `this`.
   */
  impl: Partial<SocialOperations>;
  /** For an operation that is only partly supported: the forms that are. */
  only?: Partial<Record<SocialOperation, readonly string[]>>;
}

/**
 * "adapter": the operations come from another adapter, or from none. "session": another member is signed in, or their
 * profile has changed.
 */
export type SocialChange = "adapter" | "session";

export interface SocialData extends SocialOperations {
  OPS: readonly SocialOperation[];
  mode(): SocialAdapter["name"];
  label(): string;
  /** `form`: one use of the operation, for instance what would be reported. */
  supports(operation: SocialOperation, form?: string): boolean;
  use(adapter: SocialAdapter | null): void;
  sessionChanged(): void;
  onChange(listener: (change: SocialChange) => void): () => void;
  createLiveAdapter: typeof createLiveAdapter;
}

declare global {
  interface Window {
    RerozoraSocialData?: SocialData;
  }
}

/** Throws `NOT_CONNECTED` without a social layer, which screens show like any other failure. */
export function socialLayer(): SocialData {
  const data = findPublished("RerozoraSocialData");
  if (!data) throw new SocialError("NOT_CONNECTED");
  return data;
}

/**
 * `run` recognises this very object, not its name, so `use(null)` has to put back this one and not
 * a copy.
 */
const DISCONNECTED: SocialAdapter = { name: "disconnected", label: "Not connected", impl: {} };

export function createSocialData(): SocialData {
  let adapter = DISCONNECTED;
  const changes = listeners<SocialChange>();

  // The order of the checks decides which error a screen gets. An operation that a live adapter
  // lacks is reported as `AWAITING_INTEGRATION` even when the device is offline, since a
  // connection wouldn't help.
  async function run(op: SocialOperation, given: readonly unknown[]): Promise<unknown> {
    if (adapter === DISCONNECTED) throw new SocialError("NOT_CONNECTED", undefined, { op });
    // Read anew for each call, so a function that is replaced inside `impl` takes effect without
    // another `use`. A call that has already begun keeps its old function, and its answer still
    // arrives after the adapter has changed: callers must drop it themselves.
    const work = adapter.impl[op] as ((...given: readonly unknown[]) => unknown) | null | undefined;
    if (!work) throw new SocialError("AWAITING_INTEGRATION", undefined, { op });
    if (adapter.name === "live" && !navigator.onLine) throw new SocialError("OFFLINE", undefined, { op });
    try {
      // The `await` is needed here. If the promise were returned as it is, its rejection would
      // pass by the `catch` and reach the screens without `normalizeError`.
      return await work(...given);
    } catch (failure) {
      throw normalizeError(failure);
    }
  }

  // Since `run` is async, even a missing adapter shows up as a rejected promise and never as an
  // exception thrown by the call itself.
  const operations = Object.fromEntries(
    OPS.map((op) => [op, (...given: unknown[]) => run(op, given)]),
  ) as unknown as SocialOperations;

  return {
    ...operations,
    OPS,
    mode: () => adapter.name,
    label: () => adapter.label,
    supports(operation, form) {
      // Checking `OPS` first matters for names that come from outside the types: `impl` is a plain
      // object, so "toString" would otherwise be found on its prototype and count as supported.
      const isThere = OPS.includes(operation) && typeof adapter.impl[operation] === "function";
      // Without an entry in `only`, all forms count as supported. With `only: { report:
      // ["comment"] }`, `supports("report", "comment")` is true and `supports("report",
      // "message")` is false, while `supports("report")` stays true.
      return isThere && (form === undefined || (adapter.only?.[operation]?.includes(form) ?? true));
    },
    use(next) {
      // Set before the listeners are told, because they ask `mode` and `supports` or load again
      // straight away and must reach the new adapter.
      adapter = next ?? DISCONNECTED;
      changes.notify("adapter");
    },
    sessionChanged: () => changes.notify("session"),
    onChange: changes.subscribe,
    createLiveAdapter,
  };
}

export const socialData = (): void => void publish("RerozoraSocialData", createSocialData());
