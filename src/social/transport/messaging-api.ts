import { newId } from "../../kit/ids";
import {
  answer,
  everyRow,
  type ProfileRow,
  profileByHandle,
  profilesByPrefix,
  profilesOf,
  requireClient,
  requireIds,
  rowsFor,
  type SocialClient,
  whoIsSignedIn,
} from "./client";
import { sharedChannels } from "./shared-channels";

/** Members' conversations as the service keeps them. Nothing here ever touches an RP. */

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
}

export interface InboxThread extends ThreadRow {
  participants: MemberRow[];
  pending: boolean;
  other: string | null;
  displayName: string;
  latest: Omit<MessageRow, "thread_id"> | null;
  hasUnread: boolean;
}

/** The oldest message already shown. Its time is the service's own text: a date would lose the microseconds. */
export interface MessageCursor {
  at: string;
  id: string;
}

type Listening = () => void;

const [THREADS, MEMBERS, MESSAGES, BLOCKS] = ["threads", "members", "messages", "blocks"].map(
  (name) => `zeduzururizi_social_${name}`,
) as [string, string, string, string];
const THREAD = "id,kind,title,owner_user_id,created_at,updated_at";
const MEMBER = "user_id,joined_at,declined_at,last_read_at";
const MESSAGE = "id,thread_id,sender_user_id,body,created_at,deleted_at";
const TIME = /^\d{4}-\d\d-\d\dT\d\d:\d\d:\d\d(\.\d{1,6})?(Z|[+-]\d\d:\d\d)$/;
const MOST = 100;

const checked = (...ids: readonly string[]): void => requireIds(ids, "Invalid user or conversation ID");

export class RerozoraMessagingApi {
  readonly #client: SocialClient;
  readonly #watch: ReturnType<typeof sharedChannels>;

  constructor(client: unknown) {
    requireClient(client, "from", "rpc");
    this.#client = client;
    this.#watch = sharedChannels(client);
  }

  me = (): Promise<string> => whoIsSignedIn(this.#client, "Sign in to use messages");

  async profiles(ids: readonly string[]): Promise<Map<string, ProfileRow>> {
    const given = ids.filter(Boolean);
    checked(...given);
    return profilesOf(this.#client, given);
  }

  lookupHandle = (handle: string): Promise<ProfileRow | null> =>
    profileByHandle(this.#client, handle, "Enter a valid @handle");
  searchProfiles = (prefix: string): Promise<ProfileRow[]> => profilesByPrefix(this.#client, prefix, 8);

  async inbox(): Promise<InboxThread[]> {
    const me = await this.me();
    const own = (await answer(
      this.#client
        .from(MEMBERS)
        .select("thread_id,joined_at,last_read_at")
        .eq("user_id", me)
        .is("declined_at", null)
        .order("created_at", { ascending: false })
        .limit(MOST),
    )) as { thread_id: string; joined_at: string | null; last_read_at: string | null }[];
    const ids = own.map(({ thread_id }) => thread_id);
    if (ids.length === 0) return [];
    const threads = await rowsFor<ThreadRow>(ids, (portion) =>
      this.#client.from(THREADS).select(THREAD).in("id", portion).order("updated_at", { ascending: false }),
    );
    const members = await everyRow<MemberRow & { thread_id: string }>((from, to) =>
      this.#client
        .from(MEMBERS)
        .select(`thread_id,${MEMBER}`)
        .in("thread_id", ids)
        .order("thread_id")
        .order("created_at")
        .order("user_id")
        .range(from, to),
    );
    const people = await this.profiles(members.map(({ user_id }) => user_id));
    return Promise.all(
      threads.map(async (thread) => {
        const participants = members
          .filter(({ thread_id }) => thread_id === thread.id)
          .map((row) => ({ ...row, profile: people.get(row.user_id) }));
        const mine = own.find(({ thread_id }) => thread_id === thread.id);
        const pending = !mine?.joined_at;
        const latest = pending ? null : ((await this.messages(thread.id, { limit: 1 }))[0] ?? null);
        const other = participants.find(({ user_id }) => user_id !== me);
        const { display_name, handle } = other?.profile ?? {};
        const isOthers = latest !== null && latest.sender_user_id !== me;
        return {
          ...thread,
          participants,
          pending,
          other: other?.user_id ?? null,
          displayName: thread.kind === "group" ? thread.title : display_name || handle || "Conversation",
          latest,
          hasUnread: isOthers && (!mine?.last_read_at || isAfter(latest.created_at, mine.last_read_at)),
        };
      }),
    );
  }

  /** One page, oldest first; with a cursor, of what was said before it. */
  async messages(
    threadId: string,
    { before, limit = 50 }: { before?: MessageCursor; limit?: number } = {},
  ): Promise<MessageRow[]> {
    checked(threadId);
    let query = this.#client.from(MESSAGES).select(MESSAGE).eq("thread_id", threadId);
    if (before) {
      if (!TIME.test(before.at)) throw new Error("Invalid cursor");
      checked(before.id);
      // Messages of one moment are told apart by their ids.
      query = query.or(`created_at.lt."${before.at}",and(created_at.eq."${before.at}",id.lt.${before.id})`);
    }
    const newest = await answer(
      query
        .order("created_at", { ascending: false })
        .order("id", { ascending: false })
        .limit(Math.min(MOST, Math.max(1, limit))),
    );
    return (newest as MessageRow[]).reverse();
  }

  thread(threadId: string): Promise<ThreadRow> {
    checked(threadId);
    return answer(this.#client.from(THREADS).select(THREAD).eq("id", threadId).single());
  }

  async members(threadId: string): Promise<MemberRow[]> {
    checked(threadId);
    const rows = await answer(
      this.#client.from(MEMBERS).select(MEMBER).eq("thread_id", threadId).order("created_at").order("user_id"),
    );
    const people = await this.profiles((rows as MemberRow[]).map(({ user_id }) => user_id));
    return (rows as MemberRow[]).map((row) => ({ ...row, profile: people.get(row.user_id) }));
  }

  async send(threadId: string, given: string): Promise<MessageRow> {
    checked(threadId);
    const body = given.trim();
    if (!body || body.length > 4000) throw new Error("Message must contain 1–4000 characters");
    const sender = await this.me();
    return answer(
      this.#client
        .from(MESSAGES)
        .insert({ thread_id: threadId, sender_user_id: sender, body })
        .select(MESSAGE)
        .single(),
    );
  }

  async createGroup(given: string, ids: readonly string[]): Promise<string> {
    const title = given.trim();
    if (!title || title.length > 80) throw new Error("Group name must contain 1–80 characters");
    checked(...ids);
    const invitees = [...new Set(ids)];
    if (invitees.length < 1 || invitees.length > 15) throw new Error("Invite 1–15 people");
    return this.#call("create_group", { p_title: title, p_invitees: invitees });
  }

  createDirect = (otherId: string): Promise<string> => this.#call("create_direct", { p_other: otherId });
  accept = (threadId: string): Promise<void> => this.#call("accept_invite", { p_thread: threadId });
  decline = (threadId: string): Promise<void> => this.#call("decline_invite", { p_thread: threadId });
  markRead = (threadId: string): Promise<void> => this.#call("mark_read", { p_thread: threadId });
  deleteMessage = (messageId: string): Promise<void> => this.#call("delete_message", { p_message: messageId });
  invite = (threadId: string, userId: string): Promise<void> =>
    this.#call("add_group_member", { p_thread: threadId, p_user: userId });
  removeMember = (threadId: string, userId: string): Promise<void> =>
    this.#call("remove_group_member", { p_thread: threadId, p_user: userId });
  transferOwner = (threadId: string, userId: string): Promise<void> =>
    this.#call("transfer_group", { p_thread: threadId, p_new_owner: userId });
  rename = (threadId: string, title: string): Promise<void> =>
    this.#call("rename_group", { p_thread: threadId, p_title: title.trim() });

  async reportThread(threadId: string, given: string): Promise<string> {
    const reason = given.trim();
    if (reason.length < 8 || reason.length > 1000) throw new Error("Report reason must be 8–1000 characters");
    return this.#call("report_thread", { p_thread: threadId, p_reason: reason });
  }

  async block(userId: string): Promise<void> {
    checked(userId);
    const pair = { blocker_user_id: await this.me(), blocked_user_id: userId };
    await answer(
      this.#client.from(BLOCKS).upsert(pair, { onConflict: "blocker_user_id,blocked_user_id", ignoreDuplicates: true }),
    );
  }

  async unblock(userId: string): Promise<void> {
    checked(userId);
    const me = await this.me();
    await answer(this.#client.from(BLOCKS).delete().eq("blocker_user_id", me).eq("blocked_user_id", userId));
  }

  /** Whom the caller has blocked. */
  async blocks(): Promise<Set<string>> {
    const rows = await everyRow<{ blocked_user_id: string }>((from, to) =>
      this.#client.from(BLOCKS).select("blocked_user_id").order("blocked_user_id").range(from, to),
    );
    return new Set(rows.map(({ blocked_user_id }) => blocked_user_id));
  }

  watchMessages(threadId: string, hear: () => void): Listening {
    checked(threadId);
    return this.#watch(`sc-social-thread-${threadId}`, [{ table: MESSAGES, filter: `thread_id=eq.${threadId}` }], hear);
  }

  watchInbox = (hear: () => void): Listening =>
    this.#watch(`sc-social-inbox-${newId()}`, [{ table: THREADS }, { table: MEMBERS }], hear);

  async #call<Result>(name: string, given: Readonly<Record<string, unknown>>): Promise<Result> {
    for (const [key, value] of Object.entries(given)) {
      if (key !== "p_title" && key !== "p_reason" && typeof value === "string") checked(value);
    }
    return (await answer(this.#client.rpc(`sc_social_${name}`, given))) as Result;
  }
}

/** Both as the service writes them: two dates alone would make moments within one millisecond the same. */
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

/** Messages as the chat's own bubbles are drawn. `readBy` has the read mark of each member. */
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
