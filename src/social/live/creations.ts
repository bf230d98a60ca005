/*
 * Reads and changes activity, likes and comments through the social transport and reshapes the
 * rows into records. Lists come back as a single page, so callers never get a cursor. Activity
 * takes two steps, because the actors' profiles are fetched by the ids found in the rows.
 */
import { SocialError } from "../contracts";
import type { SocialOperations } from "../data";
import type { Comment, LikeSummary } from "../records";
import type { RerozoraSocialApi } from "../transport/social-api";
import { done, singlePage } from "./answers";
import { eventOf, personOf } from "./records";

/** Published creations, with their likes and comments. */
export function liveCreations(social: RerozoraSocialApi) {
  // The count is the number of rows, and the member's own like is found by looking for their id
  // among them.
  async function getLikes(contentId: string): Promise<LikeSummary> {
    const me = await social.me();
    const rows = await social.likes(contentId);
    return { contentId, count: rows.length, likedByMe: rows.some(({ user_id }) => user_id === me) };
  }

  return {
    async listActivity({ userId, scope }) {
      // A `userId` takes precedence over `scope`. Without one, only the "following" scope can be
      // answered.
      if (!userId && scope !== "following") {
        throw new SocialError("AWAITING_INTEGRATION", undefined, { op: "listActivity(following)" });
      }
      const rows = userId ? await social.activity(userId) : await social.followingActivity(30);
      const people = await social.profiles(rows.map((row) => row.actor_user_id));
      return singlePage(rows.map((row) => eventOf(row, people)));
    },
    getLikes,
    async setLike(contentId, liked) {
      // The likes are read again after the write, so the returned count also includes what other
      // members did meanwhile.
      await social.setLike(contentId, liked);
      return getLikes(contentId);
    },
    // Members may delete their own comments and report those of others, so exactly one of the two
    // permissions is true.
    async listComments(contentId) {
      const me = await social.me();
      const rows = await social.comments(contentId);
      return singlePage(
        rows.map(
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
  } satisfies Partial<SocialOperations>;
}
