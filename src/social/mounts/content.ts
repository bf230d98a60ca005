/*
 * Draws the like button, the comment field and the comment list of one item and keeps them in step
 * with the server. The member, the item and the unsent text are awaited before the panel is made,
 * so a failure there rejects before `root` is touched. A like, a post or a deletion runs through
 * `runPanelAction` and then loads the affected part again instead of patching it. `shown` carries
 * the ids of the last loaded comments to the next post.
 */
import { timeElement } from "../../account/time-element";
import { icon } from "../../chrome/icons/registry";
import { closestTo } from "../../kit/closest-to";
import { ignoreHeldEnter, isMeantForRow, rowsHaveMoved } from "../../kit/double-taps";
import { contentOf, html, type Markup } from "../../kit/html";
import { partOf } from "../../kit/part-of";
import { pluralize } from "../../kit/pluralize";
import { redraw } from "../../kit/redraw";
import { say } from "../../kit/status";
import { fits } from "../../kit/text-limits";
import { createSendOnce } from "../kit/sent-once";
import { unsentComment } from "../kit/unsent-comment";
import type { CommentRow } from "../transport/social-api";
import { suggestMentions } from "./mention-suggestions";
import { panel, runPanelAction, type SocialMountOptions, type Unmount } from "./panel";
import { commentParts } from "./parse-mentions";

/** The likes and comments of a published item. */
export async function mountContentSocial({
  root,
  api,
  contentId,
  onUser,
  heading = "Community",
}: SocialMountOptions & { contentId: string; heading?: string }): Promise<Unmount> {
  const me = await api.me();
  // The answer itself is not used. The call matters because its rejection stops the mount before a
  // panel is drawn.
  await api.publicContent(contentId);
  const keepIn = await unsentComment(contentId);
  const { section, unmount } = panel(root, heading);
  section.append(contentOf(parts()));
  const like = partOf<HTMLButtonElement>(section, "[data-like]");
  const likes = partOf(section, "[data-likes]");
  const field = partOf<HTMLTextAreaElement>(section, "textarea");
  const comment = keepIn(field);
  const post = partOf<HTMLButtonElement>(section, "[data-post]");
  const status = partOf(section, ".status-line");
  const list = partOf(section, "[data-comments]");
  const suggestions = partOf(section, ".social-suggestions");
  // Null until comments have loaded once. That differs from an empty list, which says that the
  // item is known to have no comments.
  let shown: string[] | null = null;

  async function loadLikes(): Promise<void> {
    const rows = await api.likes(contentId);
    const isMine = rows.some(({ user_id }) => user_id === me);
    like.ariaPressed = String(isMine);
    partOf(like, "span").textContent = isMine ? "Liked" : "Like";
    likes.textContent = pluralize(rows.length, "like");
  }
  async function loadComments(): Promise<CommentRow[]> {
    const comments = await api.comments(contentId);
    shown = comments.map(({ id }) => id);
    redraw(
      list,
      comments.length === 0
        ? html`<p class="social-note">No comments yet. Start the conversation!</p>`
        : html`${comments.map((comment) => commentRow(comment, me))}`,
    );
    rowsHaveMoved();
    return comments;
  }

  like.addEventListener("click", () =>
    runPanelAction(like, status, async () => {
      // `aria-pressed` is the state that the click reverses: "true" sends false, and anything else
      // sends true. `loadLikes` then sets it anew from the server's rows.
      await api.setLike(contentId, like.ariaPressed !== "true");
      await loadLikes();
    }),
  );
  const isOwnWith =
    (text: string) =>
    ({ author_user_id, body }: CommentRow) =>
      author_user_id === me && body === text;
  // Looks up the ids of the member's comments with exactly this text as the server has them now.
  // `sendOnce` also gets the ids in `shown`, so an id that is here but not there belongs to a
  // comment that arrived after the last load.
  const sendOnce = createSendOnce(async (text) =>
    (await api.comments(contentId)).filter(isOwnWith(text)).map(({ id }) => id),
  );
  post.addEventListener("click", async () => {
    if (!fits(field)) return;
    const posted = await runPanelAction(post, status, async () => {
      // Read once, because the member can go on typing while the request runs. `removePosted` must
      // get the text that was sent, not what the field holds by then.
      const sent = field.value;
      await sendOnce(sent.trim(), shown, () => api.addComment(contentId, sent, me));
      comment.removePosted(sent);
      suggestions.replaceChildren();
      await loadComments();
    });
    if (posted.done) say(status, "Comment posted", "done");
  });
  list.addEventListener("click", (event) => {
    const user = closestTo(event, "[data-user]")?.dataset.user;
    if (user) onUser?.(user);
    const control = closestTo<HTMLButtonElement>(event, "[data-delete]");
    if (!control || !isMeantForRow(event)) return;
    void runPanelAction(control, status, async () => {
      await api.deleteComment(control.dataset.delete ?? "");
      await loadComments();
    });
  });
  ignoreHeldEnter(list, "[data-delete]");
  suggestMentions(field, suggestions, api);
  // The two loads run side by side, and a failure of either rejects the mount. Later loads run
  // inside `runPanelAction` and show their failures in the status line instead.
  const [comments] = await Promise.all([loadComments(), loadLikes()]);
  const left = comment.leftText();
  // Text that is left from an earlier visit may have been posted after all. If "Nice!" is left and
  // the member already has a comment "Nice!", it is taken out, so that it isn't posted twice.
  if (comments.some(isOwnWith(left))) comment.removePosted(left);
  return unmount;
}

/**
 * `mountContentSocial` finds these parts by their `data-` attributes and classes, so the two have
 * to change together.
 */
const parts = (): Markup => html`
  <div class="social-panel-row">
    <button type="button" class="button quiet" data-like aria-pressed="false">${icon("likes")}<span>Like</span></button>
    <span data-likes></span>
  </div>
  <label class="field">
    <span class="field-label">Comment</span>
    <textarea rows="3" maxlength="2000" placeholder="Leave a comment. Type @ to mention someone…"></textarea>
  </label>
  <div class="social-suggestions" role="group" aria-label="Mention someone"></div>
  <div class="social-panel-row">
    <button type="button" class="button" data-post>Post comment</button>
    <p class="status-line" role="status"></p>
  </div>
  <div data-comments></div>
`;

const commentRow = ({ id, author, author_user_id, created_at, body }: CommentRow, me: string): Markup =>
  html`<article class="social-panel-comment" data-key="${id}">
    <header>
      <button type="button" class="social-name" data-user="${author_user_id}">@${author?.handle ?? "user"}</button>
      <small>${timeElement(created_at)}</small>
      ${
        author_user_id === me &&
        html`<button type="button" class="button quiet" data-delete="${id}">${icon("delete")}Delete</button>`
      }
    </header>
    <p class="social-text">
      ${commentParts(body).map(({ text, handle }) =>
        handle ? html`<button type="button" class="social-name" data-user="${handle}">${text}</button>` : text,
      )}
    </p>
  </article>`;
