/*
 * Wraps the service's tables in calls for the signed-in member, with a variant, fixed at
 * construction, that decides which creations count as available. Reading or adding comments and
 * likes first passes through `publicContent`, which throws for a creation that may not be shown,
 * whereas lists of activity silently drop such creations by the same rule. Likes, follows and
 * blocks are stored as pairs of ids. The first two share a helper that sets a wanted state instead
 * of toggling it.
 */
import { recordOf, recordsOf } from "../../kit/read";
import {
  answer,
  DUPLICATE_ROW,
  everyRow,
  type ProfileRow,
  profileByHandle,
  profilesByPrefix,
  profilesOf,
  readMemberId,
  requireClient,
  requireIds,
  rowsFor,
  type SocialClient,
} from "./client";

/** What members do around published creations: comments, likes, follows, and what is new. */

export interface CreatorContentRow {
  id: string;
  item_type: string;
  title: string;
  visibility: string;
  status: string;
  /**
   * Only looked at in the "play" variant.
   */
  play_eligible: boolean;
  creator_user_id: string;
}

export interface CommentRow {
  id: string;
  content_id: string;
  author_user_id: string;
  body: string;
  created_at: string;
  /**
   * Missing if no profile was found for the author.
   */
  author?: ProfileRow;
}

export interface SocialActivityRow {
  id: string;
  actor_user_id: string;
  content_id: string;
  event_type: string;
  item_type: string;
  title: string;
  created_at: string;
}

export interface MentionRow {
  id: string;
  actor_user_id: string;
  comment_id: string;
  created_at: string;
  /**
   * Null until the mention is marked as read.
   */
  read_at: string | null;
}

export interface HomeAnnouncement {
  id: string;
  /**
   * Counts together with the id when a dismissal is looked up, so a new version is shown again.
   */
  version: number;
  title: string;
  body: string;
  badge?: string | null;
  tone?: string | null;
  cta_label?: string | null;
  cta_path?: string | null;
  dismissible: boolean;
}

export interface FollowCounts {
  followers: number;
  following: number;
  isFollowing: boolean;
}

export type Variant = "direct" | "play";

/**
 * A missing row or a missing field counts as not allowed. A public, approved creation with
 * `play_eligible` false passes for "direct" but not for "play", which needs exactly true.
 */
export function isAllowedContent(row: Partial<CreatorContentRow> | null | undefined, variant: Variant): boolean {
  if (row?.visibility !== "Public" || !["Approved", "Published"].includes(row.status ?? "")) return false;
  return variant !== "play" || row.play_eligible === true;
}

const CONTENT = "zeduzururizi_creator_content";
const COMMENTS = "zeduzururizi_social_comments";
const LIKES = "zeduzururizi_social_likes";
const FOLLOWS = "rerozora_community_follows";
const ACTIVITY = "zeduzururizi_social_activity";
const MENTIONS = "zeduzururizi_social_notifications";
const DISMISSALS = "rerozora_announcement_dismissals";
const ACTIVITY_COLUMNS = "id,actor_user_id,content_id,event_type,item_type,title,created_at";
const MAX_ROWS = 100;
const UNAVAILABLE = "Content is not available in this app";

const checkIds = (...ids: readonly string[]): void => requireIds(ids, "Invalid ID");

export class RerozoraSocialApi {
  readonly #client: SocialClient;
  readonly #variant: Variant;

  constructor(client: unknown, { variant = "direct" }: { variant?: Variant } = {}) {
    requireClient(client, "from");
    this.#client = client;
    this.#variant = variant;
  }

  me = (): Promise<string> => readMemberId(this.#client, "Please sign in");
  profiles = (ids: readonly string[]): Promise<Map<string, ProfileRow>> => profilesOf(this.#client, ids);
  lookupHandle = (handle: string): Promise<ProfileRow | null> =>
    profileByHandle(this.#client, handle, "Invalid handle");
  suggestHandles = (prefix: string): Promise<ProfileRow[]> => profilesByPrefix(this.#client, prefix, 6);

  async publicContent(contentId: string): Promise<CreatorContentRow> {
    checkIds(contentId);
    const row = (await answer(
      this.#client
        .from(CONTENT)
        .select("id,item_type,title,visibility,status,play_eligible,creator_user_id")
        .eq("id", contentId)
        .maybeSingle(),
    )) as CreatorContentRow | null;
    // A creation that doesn't exist and one that isn't allowed give the same error, so the caller
    // can't tell them apart.
    if (!row || !isAllowedContent(row, this.#variant)) throw new Error(UNAVAILABLE);
    return row;
  }

  /**
   * The newest 100 comments, latest first, each joined with its author's profile. Throws before
   * reading any of them if the creation isn't available.
   */
  async comments(contentId: string): Promise<CommentRow[]> {
    await this.publicContent(contentId);
    const rows = (await answer(
      this.#client
        .from(COMMENTS)
        .select("id,content_id,author_user_id,body,created_at")
        .eq("content_id", contentId)
        .is("deleted_at", null)
        .order("created_at", { ascending: false })
        .limit(MAX_ROWS),
    )) as CommentRow[];
    const authors = await this.profiles(rows.map(({ author_user_id }) => author_user_id));
    return rows.map((row) => ({ ...row, author: authors.get(row.author_user_id) }));
  }

  /** The service refuses the comment if its `writer` is no longer signed in. */
  async addComment(contentId: string, given: string, writer?: string): Promise<{ id: string }> {
    // Only the trimmed text is measured and stored, so 2000 characters with a space at each end
    // still pass. The length is checked before anything is requested.
    const body = given.trim();
    if (!body || body.length > 2000) throw new Error("Comment length must be 1–2000");
    const author = writer ?? (await this.me());
    await this.publicContent(contentId);
    return answer(
      this.#client.from(COMMENTS).insert({ content_id: contentId, author_user_id: author, body }).select("id").single(),
    );
  }

  async deleteComment(id: string): Promise<void> {
    checkIds(id);
    // The row stays and only gets a time, which is what `comments` and `commentContent` filter on.
    // The time comes from the device's clock.
    await answer(this.#client.from(COMMENTS).update({ deleted_at: new Date().toISOString() }).eq("id", id));
  }

  async likes(contentId: string): Promise<{ user_id: string }[]> {
    await this.publicContent(contentId);
    // The rows are fetched range by range, which needs a fixed order. Without it, two ranges could
    // repeat a row or miss one.
    return everyRow((from, to) =>
      this.#client.from(LIKES).select("user_id").eq("content_id", contentId).order("user_id").range(from, to),
    );
  }

  async setLike(contentId: string, liked: boolean): Promise<void> {
    const pair = { content_id: contentId, user_id: await this.me() };
    await this.publicContent(contentId);
    await this.#setPair(LIKES, pair, liked);
  }

  async followState(memberId: string): Promise<FollowCounts> {
    checkIds(memberId);
    const me = await this.me();
    // `head` asks for the number without the rows. That number comes beside the data and not in
    // it, so the error is checked here as well.
    const count = async (column: string) => {
      const { count: found, error } = await this.#client
        .from(FOLLOWS)
        .select("*", { count: "exact", head: true })
        .eq(column, memberId);
      if (error) throw error;
      return found ?? 0;
    };
    // The three requests don't depend on each other and run together. If one fails, the whole call
    // fails. For `isFollowing` a single matching row is enough.
    const [followers, following, own] = await Promise.all([
      count("followed_user_id"),
      count("follower_user_id"),
      answer(
        this.#client
          .from(FOLLOWS)
          .select("follower_user_id")
          .eq("follower_user_id", me)
          .eq("followed_user_id", memberId)
          .limit(1),
      ),
    ]);
    return { followers, following, isFollowing: own.length > 0 };
  }

  async setFollow(memberId: string, following: boolean): Promise<void> {
    checkIds(memberId);
    await this.#setPair(FOLLOWS, { follower_user_id: await this.me(), followed_user_id: memberId }, following);
  }

  async blockUser(memberId: string, block = true): Promise<void> {
    checkIds(memberId);
    const pair = { blocker_user_id: await this.me(), blocked_user_id: memberId };
    const blocks = this.#client.from("zeduzururizi_social_blocks");
    await answer(block ? blocks.insert(pair) : blocks.delete().match(pair));
  }

  async activity(memberId: string): Promise<SocialActivityRow[]> {
    checkIds(memberId);
    // The limit applies before the filter, so fewer than 100 events can come back although older
    // ones exist.
    return this.#onlyAllowed(await this.#events([memberId], MAX_ROWS));
  }

  async followingActivity(limit = 30): Promise<SocialActivityRow[]> {
    const me = await this.me();
    // At most 500 followed members are taken into account.
    const followed = (await answer(
      this.#client.from(FOLLOWS).select("followed_user_id").eq("follower_user_id", me).limit(500),
    )) as { followed_user_id: string }[];
    // A limit of 0 or one that isn't a number becomes 30, and 250 becomes 100.
    const newest = await this.#events(
      followed.map(({ followed_user_id }) => followed_user_id),
      Math.min(MAX_ROWS, Number(limit) || 30),
    );
    return this.#onlyAllowed(newest);
  }

  async commentContent(commentId: string): Promise<{ content_id: string }> {
    checkIds(commentId);
    const comments = this.#client.from(COMMENTS).select("content_id").eq("id", commentId).is("deleted_at", null);
    // `maybeSingle` gives null when no row matches, so a deleted comment and an unknown id both
    // end in the error below.
    const comment = (await answer(comments.maybeSingle())) as { content_id: string } | null;
    if (!comment) throw new Error(UNAVAILABLE);
    return comment;
  }

  mentionsInbox = (): Promise<MentionRow[]> =>
    answer(
      this.#client
        .from(MENTIONS)
        .select("id,actor_user_id,comment_id,created_at,read_at")
        .order("created_at", { ascending: false })
        .limit(MAX_ROWS),
    );

  async markMentionRead(id: string): Promise<void> {
    checkIds(id);
    await answer(this.#client.from(MENTIONS).update({ read_at: new Date().toISOString() }).eq("id", id));
  }

  async homeAnnouncements(): Promise<HomeAnnouncement[]> {
    const placement = this.#variant === "play" ? "zeduzururizi_play_home" : "zeduzururizi_home";
    const { data, error } = await this.#client.functions.invoke("zeduzururizi-home-announcements", {
      body: { placement },
    });
    if (error) throw error;
    const me = await this.me();
    // Id and version form one key. If version 1 of an announcement was dismissed, its version 2
    // has another key and still appears.
    const dismissed = recordsOf(
      await answer(this.#client.from(DISMISSALS).select("announcement_id,version").eq("user_id", me)),
    ).map(({ announcement_id, version }) => `${announcement_id}/${version}`);
    const announcements = recordsOf(recordOf(data).announcements) as unknown as HomeAnnouncement[];
    return announcements.filter(({ id, version }) => !dismissed.includes(`${id}/${version}`));
  }

  async dismissAnnouncement({ id, version }: Pick<HomeAnnouncement, "id" | "version">): Promise<void> {
    checkIds(id);
    const dismissal = { announcement_id: id, version, user_id: await this.me() };
    const { error } = await this.#client.from(DISMISSALS).insert(dismissal);
    // It was dismissed already: in another tab, or by a call whose answer was lost.
    if (error && error.code !== DUPLICATE_ROW) throw error;
  }

  /**
   * Adds or removes a row that is identified by all the columns in `pair`. Repeating either is
   * harmless: an existing row is left as it is, and deleting a row that isn't there changes
   * nothing.
   */
  async #setPair(table: string, pair: Record<string, string>, isWanted: boolean): Promise<void> {
    const rows = this.#client.from(table);
    // For a like this gives "content_id,user_id". The database accepts it only if the table has a
    // unique constraint on just these columns, so a pair must not carry further fields.
    const onConflict = Object.keys(pair).join(",");
    await answer(
      isWanted ? rows.upsert(pair as never, { onConflict, ignoreDuplicates: true }) : rows.delete().match(pair),
    );
  }

  /** The newest events of all these creators, who are asked about in portions. */
  async #events(creators: readonly string[], limit: number): Promise<SocialActivityRow[]> {
    // The limit holds for each portion, because all the newest events may belong to creators of a
    // single one. With a limit of 30, two portions can bring 60 rows.
    const rows = await rowsFor<SocialActivityRow>(creators, (portion) =>
      this.#client
        .from(ACTIVITY)
        .select(ACTIVITY_COLUMNS)
        .in("actor_user_id", portion)
        .order("created_at", { ascending: false })
        .limit(limit),
    );
    // Portions are sorted only within themselves, so the joined rows are sorted again before the
    // cut to `limit`.
    return rows.sort((one, other) => Date.parse(other.created_at) - Date.parse(one.created_at)).slice(0, limit);
  }

  /**
   * Judges events by the present state of their creations, so an event disappears once its
   * creation is no longer public or its row is gone. The order of the events is kept, and several
   * events may share one creation.
   */
  async #onlyAllowed(events: readonly SocialActivityRow[]): Promise<SocialActivityRow[]> {
    const items = await rowsFor<Omit<CreatorContentRow, "item_type" | "title" | "creator_user_id">>(
      events.map(({ content_id }) => content_id),
      (portion) => this.#client.from(CONTENT).select("id,visibility,status,play_eligible").in("id", portion),
    );
    const shown = new Set(items.filter((row) => isAllowedContent(row, this.#variant)).map(({ id }) => id));
    return events.filter(({ content_id }) => shown.has(content_id));
  }
}
