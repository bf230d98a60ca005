/*
 * Builds a composer and a paged list of comments in an element that the caller places and then
 * fills with `load`. Pages go through `ask`, which files the comments in `shown` by id; the
 * options menu finds its comment there, and posting takes the known ids from it. After a post, an
 * edit or a deletion, `reload` loads a second list out of sight and swaps it in when it is ready.
 */
import { elementOf, html, type Markup } from "../../kit/html";
import { latest } from "../../kit/latest";
import { partOf } from "../../kit/part-of";
import { fits } from "../../kit/text-limits";
import { socialLayer } from "../data";
import { hubQuery } from "../hub/address";
import { avatar, button, iconButton, textBlock } from "../kit/controls";
import { rel } from "../kit/format";
import { pagedList } from "../kit/paged-list";
import { onPress } from "../kit/press";
import { createSendOnce } from "../kit/sent-once";
import { toast } from "../kit/toast";
import { unsentComment } from "../kit/unsent-comment";
import type { Comment, Page } from "../records";
import { commentMenu, hasCommentMenu, MAX_COMMENT_LENGTH } from "./comment-menu";

/** The comments on a creation, with a field to write one. */
export interface CommentThread {
  element: HTMLElement;
  field: HTMLTextAreaElement;
  /**
   * For the owner of the thread to call, as `commentThread` itself asks for no comments.
   */
  load(): Promise<void>;
}

export async function commentThread(contentId: string): Promise<CommentThread> {
  const keepIn = await unsentComment(contentId);
  const element = elementOf(html`<section class="social-thread">
    <h2>Comments</h2>
    <form class="social-composer">
      <textarea rows="2" data-draft maxlength="${MAX_COMMENT_LENGTH}" placeholder="Write a comment…"
          aria-label="Write a comment"></textarea>
      <footer>
        <span class="social-note" data-typed></span>
        ${button("Post", { look: "primary", action: "post", testid: "comment-post" })}
      </footer>
    </form>
    <div data-comments></div>
  </section>`);
  const field = partOf<HTMLTextAreaElement>(element, "textarea");
  // The counter shows the length of the text as typed, so "Hello" gives 5/2000. Spaces at the ends
  // count here, although `post` trims them.
  const comment = keepIn(field, () => {
    partOf(element, "[data-typed]").textContent = `${field.value.length}/${MAX_COMMENT_LENGTH}`;
  });
  let list = partOf(element, "[data-comments]");
  const reloads = latest();
  /** The loaded comments by id, for their menus. */
  const shown = new Map<string, Comment>();
  // Tells a thread without comments from one that hasn't loaded, as `shown` is empty in both
  // cases. The first gives `sendOnce` an empty set of known ids, the second gives it null.
  let hasLoaded = false;

  const ask = async (cursor: string | null): Promise<Page<Comment>> => {
    const page = await socialLayer().listComments(contentId, { cursor });
    // A comment that is loaded again replaces its earlier copy, so after an edit the menu starts
    // from the new text.
    for (const comment of page.items) shown.set(comment.id, comment);
    hasLoaded = true;
    return page;
  };
  const load = (place = list) =>
    pagedList(place, {
      ask,
      row: commentRow,
      none: html`<p class="social-note">No comments yet. Be the first to share your thoughts.</p>`,
      more: "Load more comments",
    });

  /** Keeps the old comments until the new ones have loaded. */
  async function reload(): Promise<void> {
    const current = reloads.start();
    const next = elementOf(html`<div></div>`);
    await load(next);
    // Of several reloads at once, the latest alone may swap its list in. An earlier one that ends
    // late stops here, and its element isn't put on the page.
    if (!current()) return;
    list.replaceWith(next);
    // `list` has to follow the swap, or the next reload would try to replace an element that is no
    // longer in the thread.
    list = next;
  }

  const sendOnce = createSendOnce(async (text) => {
    // Asks the server and doesn't look in `shown`, because a comment whose answer got lost would
    // be missing there.
    const [{ items }, { userId }] = await Promise.all([socialLayer().listComments(contentId), socialLayer().session()]);
    return items.filter(({ author, body }) => author.id === userId && body === text).map(({ id }) => id);
  });

  async function post(control: HTMLElement): Promise<void> {
    const sent = field.value;
    const body = sent.trim();
    if (!body || !fits(field)) return;
    const button = control as HTMLButtonElement;
    button.disabled = true;
    try {
      await sendOnce(body, hasLoaded ? shown.keys() : null, () => socialLayer().addComment(contentId, body));
      comment.removePosted(sent);
    } finally {
      button.disabled = false;
      // Disabling the focused button can drop the focus to the body. The field gets it in that
      // case alone, so a member who has moved on to another control isn't pulled back.
      if (document.activeElement === document.body) field.focus({ preventScroll: true });
    }
    // Stands after the `try`, so the button works again while the list loads, and a failed post
    // neither reloads nor shows the toast.
    await reload();
    toast("Comment posted.");
  }

  // Posting runs through the press handler. A native submit would navigate and lose the thread.
  element.addEventListener("submit", (event) => event.preventDefault());
  onPress(element, {
    post,
    "comment-options"({ dataset }) {
      const chosen = shown.get(dataset.value ?? "");
      if (chosen) commentMenu(chosen, reload);
    },
  });
  return {
    element,
    field,
    async load() {
      // This is the outer `load` and not a recursive call, because a method's name isn't in scope
      // inside its own body.
      await load();
      const left = comment.leftText();
      // Text that is left in the field may already stand in the thread. The session is asked for
      // only when a loaded comment has the same body, and the text is dropped only when the member
      // wrote that comment.
      const same = [...shown.values()].filter(({ body }) => left !== "" && body === left);
      if (same.length === 0) return;
      const { userId } = await socialLayer().session();
      if (same.some(({ author }) => author.id === userId)) comment.removePosted(left);
    },
  };
}

function commentRow(comment: Comment): Markup {
  const { id, author, body, createdAt, editedAt } = comment;
  return html`<article class="social-comment" data-key="${id}">
    <button type="button" class="social-face" aria-label="Open profile of ${author.displayName}"
      data-opens="${hubQuery("profile", { user: author.id })}">${avatar(author, "sm")}</button>
    <div>
      <strong>${author.displayName}</strong>
      ${" "}
      <small>@${author.handle} · ${rel(createdAt)}${editedAt && " · edited"}</small>
      ${textBlock(body)}
    </div>
    ${
      hasCommentMenu(comment) &&
      iconButton("three_dots_menu", "Comment options", { action: "comment-options", value: id })
    }
  </article>`;
}
