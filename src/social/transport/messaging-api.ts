import { newId } from "../../kit/ids";
import { recordOf } from "../../kit/read";
import {
  answer,
  DUPLICATE_ROW,
  everyRow,
  inPortions,
  type ProfileRow,
  profileByHandle,
  profilesByWords,
  profilesOf,
  readMemberId,
  requireClient,
  requireIds,
  rowsFor,
  type SocialClient,
} from "./client";
import { sharedChannels } from "./shared-channels";

/** Reads and changes members' conversations in the service. Nothing here touches roleplays. */

export interface ThreadRow {
  id: string;
  kind: "direct" | "group";
  title: string;
  owner_user_id: string;
  created_at: string;
  updated_at: string;
}

export interface MemberRow {
  user_id: string;
  joined_at: string | null;
  declined_at: string | null;
  last_read_at: string | null;
  profile?: ProfileRow;
}

export interface MessageRow {
  id: string;
  thread_id: string;
  sender_user_id: string;
  body: string;
  created_at: string;
  deleted_at: string | null;
  /** The id that the sender's device gave the message. An older installation doesn't have this column. */
  client_id?: string | null;
}

/** One of the caller's conversations, with what is new in it. */
export interface OwnThread extends ThreadRow {
  /** Whether the caller still has to answer the invitation. */
  pending: boolean;
  /** Missing if it wasn't read, because the conversation is an old one. */
  latest?: Omit<MessageRow, "thread_id"> | null;
  hasUnread: boolean;
}

export interface InboxThread extends OwnThread {
  participants: MemberRow[];
  other: string | null;
  displayName: string;
}

/**
 * The oldest message that is already shown. `at` is the service's own text, because a `Date` would lose the
 * microseconds.
 */
export interface MessageCursor {
  at: string;
  id: string;
}

type Unsubscribe = () => void;

const [THREADS, MEMBERS, MESSAGES, BLOCKS] = ["threads", "members", "messages", "blocks"].map(
  (name) => `zeduzururizi_social_${name}`,
) as [string, string, string, string];
const THREAD_COLUMNS = "id,kind,title,owner_user_id,created_at,updated_at";
const MEMBER_COLUMNS = "user_id,joined_at,declined_at,last_read_at";
const TIME = /^\d{4}-\d\d-\d\dT\d\d:\d\d:\d\d(\.\d{1,6})?(Z|[+-]\d\d:\d\d)$/;
const MAX_ROWS = 100;
/** The error codes for a column that doesn't exist. Older versions of the service pass on the database's code. */
const NO_SUCH_COLUMN = new Set<unknown>(["PGRST204", "42703"]);
/** The parameters of calls that are texts or times. All other texts are ids. */
const OTHER_TEXTS = new Set(["p_title", "p_reason", "p_seen"]);
const FOR_GOOD = "This can’t be undone, so you can’t message each other.";

const checkIds = (...ids: readonly string[]): void => requireIds(ids, "Invalid user or conversation ID");

export class RerozoraMessagingApi {
  readonly #client: SocialClient;
  readonly #watch: ReturnType<typeof sharedChannels>;

  constructor(client: unknown) {
    requireClient(client, "from", "rpc");
    this.#client = client;
    this.#watch = sharedChannels(client);
  }

  me = (): Promise<string> => readMemberId(this.#client, "Sign in to use messages");

  async profiles(ids: readonly string[]): Promise<Map<string, ProfileRow>> {
    const given = ids.filter(Boolean);
    checkIds(...given);
    return profilesOf(this.#client, given);
  }

  lookupHandle = (handle: string): Promise<ProfileRow | null> =>
    profileByHandle(this.#client, handle, "Enter a valid @handle");
  searchProfiles = (typed: string): Promise<ProfileRow[]> => profilesByWords(this.#client, typed, 8);

  /** All the caller's conversations, the latest change first. */
  async inbox(): Promise<InboxThread[]> {
    const [me, threads] = await Promise.all([this.me(), this.#readThreads(MAX_ROWS)]);
    const members = await inPortions(
      threads.map(({ id }) => id),
      (portion) =>
        everyRow<MemberRow & { thread_id: string }>((from, to) =>
          this.#client
            .from(MEMBERS)
            .select(`thread_id,${MEMBER_COLUMNS}`)
            .in("thread_id", portion)
            .order("thread_id")
            .order("created_at")
            .order("user_id")
            .range(from, to),
        ),
    );
    const people = await this.profiles(members.map(({ user_id }) => user_id));
    const membersOf = new Map<string, MemberRow[]>(threads.map(({ id }) => [id, []]));
    for (const row of members) membersOf.get(row.thread_id)?.push({ ...row, profile: people.get(row.user_id) });
    return threads.map((thread) => {
      const participants = membersOf.get(thread.id) ?? [];
      const other = participants.find(({ user_id }) => user_id !== me);
      const { display_name, handle } = other?.profile ?? {};
      return {
        ...thread,
        participants,
        other: other?.user_id ?? null,
        displayName: thread.kind === "group" ? thread.title : display_name || handle || "Conversation",
      };
    });
  }

  /** All the caller's conversations without their members, which is enough to count what is unread. */
  ownThreads = (): Promise<OwnThread[]> => this.#readThreads(0);

  /**
   * Reads the newest message only for the first `most` conversations, and for those that have changed since the caller
   * last read them.
   */
  async #readThreads(most: number): Promise<OwnThread[]> {
    const me = await this.me();
    const rows = await everyRow<{ thread_id: string } & Pick<MemberRow, "joined_at" | "last_read_at">>((from, to) =>
      this.#client
        .from(MEMBERS)
        .select("thread_id,joined_at,last_read_at")
        .eq("user_id", me)
        .is("declined_at", null)
        .order("thread_id")
        .range(from, to),
    );
    const own = new Map(rows.map((row) => [row.thread_id, row]));
    const threads = await rowsFor<ThreadRow>([...own.keys()], (portion) =>
      this.#client.from(THREADS).select(THREAD_COLUMNS).in("id", portion),
    );
    threads.sort((one, other) => (isAfter(other.updated_at, one.updated_at) ? 1 : -1));
    return Promise.all(
      threads.map(async (thread, at): Promise<OwnThread> => {
        const { joined_at, last_read_at } = own.get(thread.id) ?? {};
        if (!joined_at) return { ...thread, pending: true, latest: null, hasUnread: false };
        const isNew = (time: string) => !last_read_at || isAfter(time, last_read_at);
        if (at >= most && !isNew(thread.updated_at)) return { ...thread, pending: false, hasUnread: false };
        const latest = (await this.messages(thread.id, { limit: 1 }))[0] ?? null;
        const hasUnread = latest !== null && latest.sender_user_id !== me && isNew(latest.created_at);
        return { ...thread, pending: false, latest, hasUnread };
      }),
    );
  }

  /** One page of messages, oldest first. With a cursor, the messages before it. */
  async messages(
    threadId: string,
    { before, limit = 50 }: { before?: MessageCursor; limit?: number } = {},
  ): Promise<MessageRow[]> {
    checkIds(threadId);
    let query = this.#client.from(MESSAGES).select("*").eq("thread_id", threadId);
    if (before) {
      if (!TIME.test(before.at)) throw new Error("Invalid cursor");
      checkIds(before.id);
      // Messages with the same time are ordered by their ids.
      query = query.or(`created_at.lt."${before.at}",and(created_at.eq."${before.at}",id.lt.${before.id})`);
    }
    const newest = await answer(
      query
        .order("created_at", { ascending: false })
        .order("id", { ascending: false })
        .limit(Math.min(MAX_ROWS, Math.max(1, limit))),
    );
    return (newest as MessageRow[]).reverse();
  }

  thread(threadId: string): Promise<ThreadRow> {
    checkIds(threadId);
    return answer(this.#client.from(THREADS).select(THREAD_COLUMNS).eq("id", threadId).single());
  }

  async members(threadId: string): Promise<MemberRow[]> {
    checkIds(threadId);
    const rows = await answer(
      this.#client.from(MEMBERS).select(MEMBER_COLUMNS).eq("thread_id", threadId).order("created_at").order("user_id"),
    );
    const people = await this.profiles((rows as MemberRow[]).map(({ user_id }) => user_id));
    return (rows as MemberRow[]).map((row) => ({ ...row, profile: people.get(row.user_id) }));
  }

  /**
   * Sending again with the same `clientId` posts the message only once. The service refuses the message if its `writer`
   * is no longer signed in.
   */
  async send(threadId: string, given: string, clientId?: string, writer?: string): Promise<MessageRow> {
    checkIds(threadId);
    const body = given.trim();
    if (!body || body.length > 4000) throw new Error("Message must contain 1–4000 characters");
    const sender = writer ?? (await this.me());
    const message = { thread_id: threadId, sender_user_id: sender, body };
    if (!clientId) return this.#insert(message);
    return this.#insert({ ...message, client_id: clientId }).catch(async (failure) => {
      const { code } = recordOf(failure);
      // An older installation can't recognise a repeated message.
      if (NO_SUCH_COLUMN.has(code)) return this.#insert(message);
      if (code !== DUPLICATE_ROW) throw failure;
      const known = this.#client.from(MESSAGES).select("*").eq("sender_user_id", sender).eq("client_id", clientId);
      // A member who was removed from a group and came back can't read their earlier messages, not even this one.
      const asSent = { ...message, id: clientId, created_at: new Date().toISOString(), deleted_at: null };
      return (await answer(known.maybeSingle())) ?? asSent;
    });
  }

  #insert = (message: object): Promise<MessageRow> =>
    answer(this.#client.from(MESSAGES).insert(message).select("*").single());

  async createGroup(given: string, ids: readonly string[]): Promise<string> {
    const title = given.trim();
    if (!title || title.length > 80) throw new Error("Group name must contain 1–80 characters");
    checkIds(...ids);
    const invitees = [...new Set(ids)];
    if (invitees.length < 1 || invitees.length > 15) throw new Error("Invite 1–15 people");
    return this.#call("create_group", { p_title: title, p_invitees: invitees });
  }

  /** The id of the caller's direct conversation with another member, if there is one. */
  async directWith(otherId: string): Promise<string | null> {
    checkIds(otherId);
    const pair = [await this.me(), otherId.toLowerCase()].sort().join(":");
    const [known] = (await answer(this.#client.from(THREADS).select("id").eq("direct_key", pair))) as { id: string }[];
    return known?.id ?? null;
  }

  /** The same, but starts a conversation if there is none. */
  async createDirect(otherId: string): Promise<string> {
    const me = await this.me();
    const known = await this.directWith(otherId);
    // Otherwise the request would come from a member who has signed in meanwhile.
    if (!known && (await this.me()) !== me) throw new Error("Your account changed. Please sign in again.");
    const id = known ?? (await this.#call<string>("create_direct", { p_other: otherId }));
    const rows = await answer(
      this.#client.from(MEMBERS).select("user_id").eq("thread_id", id).not("declined_at", "is", null),
    );
    const [decliner] = rows as Pick<MemberRow, "user_id">[];
    if (decliner)
      throw new Error(`${decliner.user_id === me ? "You" : "They"} declined a message request. ${FOR_GOOD}`);
    return id;
  }
  accept = (threadId: string): Promise<void> => this.#call("accept_invite", { p_thread: threadId });
  decline = (threadId: string): Promise<void> => this.#call("decline_invite", { p_thread: threadId });
  deleteMessage = (messageId: string): Promise<void> => this.#call("delete_message", { p_message: messageId });
  invite = (threadId: string, userId: string): Promise<void> =>
    this.#call("add_group_member", { p_thread: threadId, p_user: userId });
  removeMember = (threadId: string, userId: string): Promise<void> =>
    this.#call("remove_group_member", { p_thread: threadId, p_user: userId });
  transferOwner = (threadId: string, userId: string): Promise<void> =>
    this.#call("transfer_group", { p_thread: threadId, p_new_owner: userId });
  rename = (threadId: string, title: string): Promise<void> =>
    this.#call("rename_group", { p_thread: threadId, p_title: title.trim() });

  /**
   * Marks the messages up to `seen` as read, which is the time of the last one that was shown. An older installation
   * can only mark all of them.
   */
  async markRead(threadId: string, seen?: string): Promise<void> {
    const all = { p_thread: threadId };
    if (!seen) return this.#call("mark_read", all);
    try {
      await this.#call("mark_read", { ...all, p_seen: seen });
    } catch (failure) {
      if (recordOf(failure).code !== "PGRST202") throw failure;
      await this.#call("mark_read", all);
    }
  }

  async reportThread(threadId: string, given: string): Promise<string> {
    const reason = given.trim();
    if (reason.length < 8 || reason.length > 1000) throw new Error("Report reason must be 8–1000 characters");
    return this.#call("report_thread", { p_thread: threadId, p_reason: reason });
  }

  async block(userId: string): Promise<void> {
    checkIds(userId);
    const pair = { blocker_user_id: await this.me(), blocked_user_id: userId };
    await answer(
      this.#client.from(BLOCKS).upsert(pair, { onConflict: "blocker_user_id,blocked_user_id", ignoreDuplicates: true }),
    );
  }

  async unblock(userId: string): Promise<void> {
    checkIds(userId);
    const me = await this.me();
    await answer(this.#client.from(BLOCKS).delete().eq("blocker_user_id", me).eq("blocked_user_id", userId));
  }

  /** The ids of the members whom the caller has blocked. */
  async blocks(): Promise<Set<string>> {
    const rows = await everyRow<{ blocked_user_id: string }>((from, to) =>
      this.#client.from(BLOCKS).select("blocked_user_id").order("blocked_user_id").range(from, to),
    );
    return new Set(rows.map(({ blocked_user_id }) => blocked_user_id));
  }

  /**
   * `joined` is called once the service watches the conversation. Messages from just before have to be looked for then.
   */
  watchMessages(threadId: string, listener: () => void, joined?: () => void): Unsubscribe {
    checkIds(threadId);
    const tables = [{ table: MESSAGES, filter: `thread_id=eq.${threadId}` }];
    return this.#watch(`sc-social-thread-${threadId}`, tables, listener, joined);
  }

  watchInbox = (listener: () => void): Unsubscribe =>
    this.#watch(`sc-social-inbox-${newId()}`, [{ table: THREADS }, { table: MEMBERS }], listener);

  async #call<Result>(name: string, given: Readonly<Record<string, unknown>>): Promise<Result> {
    for (const [key, value] of Object.entries(given)) {
      if (!OTHER_TEXTS.has(key) && typeof value === "string") checkIds(value);
    }
    return (await answer(this.#client.rpc(`sc_social_${name}`, given))) as Result;
  }
}

/**
 * Compares two times as the service writes them. A `Date` only has milliseconds, so the texts decide within the same
 * one.
 */
function isAfter(one: string, other: string): boolean {
  const [first, second] = [Date.parse(one), Date.parse(other)];
  return first === second ? one > other : first > second;
}

export interface RpBubbleData {
  id: string;
  text: string;
  direction: "outgoing" | "incoming";
  authorId: string;
  authorName: string;
  avatarUrl: string;
  timestamp: string;
  deleted: boolean;
  seen: boolean;
}

/**
 * Turns messages into the data for the roleplay chat's bubbles. `readBy` has the time up to which each member has read.
 */
export const socialToRpBubbles = (
  messages: readonly MessageRow[],
  me: string,
  profiles: ReadonlyMap<string, ProfileRow> = new Map(),
  readBy: ReadonlyMap<string, string | null> = new Map(),
): RpBubbleData[] =>
  messages.map((row) => {
    const author = profiles.get(row.sender_user_id);
    const isOwn = row.sender_user_id === me;
    const readers = [...readBy].filter(([id, at]) => id !== me && at && !isAfter(row.created_at, at));
    return {
      id: row.id,
      text: row.deleted_at ? "[Message deleted]" : row.body,
      direction: isOwn ? "outgoing" : "incoming",
      authorId: row.sender_user_id,
      authorName: author?.display_name || author?.handle || "User",
      avatarUrl: author?.avatar_url || "",
      timestamp: row.created_at,
      deleted: Boolean(row.deleted_at),
      seen: isOwn && readers.length > 0,
    };
  });
