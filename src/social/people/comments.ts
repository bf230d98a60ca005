import { unsentText } from "../../backend/typed-text";
import { elementOf, html, type Markup } from "../../kit/html";
import { latest } from "../../kit/latest";
import { partOf } from "../../kit/part-of";
import { nothingUnsaved } from "../../kit/typed-work";
import { typedSince } from "../../kit/unsent-words";
import { fits } from "../../kit/whole-texts";
import { socialLayer } from "../data";
import { hubQuery } from "../hub/address";
import { avatar, button, iconButton, textBlock } from "../kit/controls";
import { rel } from "../kit/format";
import { pagedList } from "../kit/paged-list";
import { onPress } from "../kit/press";
import { report } from "../kit/report";
import { sendingOnce } from "../kit/sent-once";
import { confirm, menu, prompt } from "../kit/sheet";
import { toast } from "../kit/toast";
import type { Comment, Page } from "../records";

const MOST = 2000;

/** What members say about a creation, and the field to join in. */
export interface Thread {
  element: HTMLElement;
  field: HTMLTextAreaElement;
  load(): Promise<void>;
}

export async function commentThread(contentId: string): Promise<Thread> {
  const unsent = await unsentText(`comment.${contentId}`);
  const before = unsent.read();
  const element = elementOf(html`<section class="social-thread">
    <h2>Comments</h2>
    <form class="social-composer">
      <textarea rows="2" data-draft maxlength="${MOST}" placeholder="Write a comment…" aria-label="Write a comment">
        ${before}
      </textarea>
      <footer>
        <span class="social-note" data-typed>${before.length}/${MOST}</span>
        ${button("Post", { look: "primary", action: "post", testid: "comment-post" })}
      </footer>
    </form>
    <div data-comments></div>
  </section>`);
  const field = partOf<HTMLTextAreaElement>(element, "textarea");
  const typed = partOf(element, "[data-typed]");
  let list = partOf(element, "[data-comments]");
  const reloads = latest();
  /** By their ids, with what is needed to change them. */
  const shown = new Map<string, Comment>();
  let hasCome = false;

  const changed = () => {
    typed.textContent = `${field.value.length}/${MOST}`;
    if (unsent.keep(field.value)) nothingUnsaved(element);
  };
  const ask = async (cursor: string | null): Promise<Page<Comment>> => {
    const page = await socialLayer().listComments(contentId, { cursor });
    for (const comment of page.items) shown.set(comment.id, comment);
    hasCome = true;
    return page;
  };
  const load = (place = list) =>
    pagedList(place, {
      ask,
      row: commentRow,
      none: html`<p class="social-note">No comments yet. Be the first to share your thoughts.</p>`,
      more: "Load more comments",
    });

  /** What stands there stays until the new ones have come. */
  async function reload(): Promise<void> {
    const current = reloads.start();
    const next = elementOf(html`<div></div>`);
    await load(next);
    if (!current()) return;
    list.replaceWith(next);
    list = next;
  }

  const sendOnce = sendingOnce(async (words) => {
    const [{ items }, { userId }] = await Promise.all([socialLayer().listComments(contentId), socialLayer().session()]);
    return items.filter(({ author, body }) => author.id === userId && body === words).map(({ id }) => id);
  });

  async function post(control: HTMLElement): Promise<void> {
    const sent = field.value;
    const body = sent.trim();
    if (!body || !fits(field)) return;
    const button = control as HTMLButtonElement;
    button.disabled = true;
    try {
      await sendOnce(body, hasCome ? shown.keys() : null, () => socialLayer().addComment(contentId, body));
      field.value = typedSince(field.value, sent);
      changed();
    } finally {
      button.disabled = false;
      if (document.activeElement === document.body) field.focus({ preventScroll: true });
    }
    await reload();
    toast("Comment posted.");
  }

  const changing = (work: (comment: Comment) => Promise<unknown>) => async (comment: Comment) => {
    if (await work(comment)) await reload();
  };
  const edit = changing(({ id, body }) =>
    prompt({
      title: "Edit comment",
      label: "Comment",
      value: body,
      max: MOST,
      multiline: true,
      save: (text) => socialLayer().editComment(id, text),
    }),
  );
  const remove = changing(async ({ id }) => {
    const question = { title: "Delete comment?", body: "This can’t be undone.", confirmLabel: "Delete", danger: true };
    if (!(await confirm(question))) return false;
    await socialLayer().deleteComment(id);
    return true;
  });

  field.addEventListener("input", changed);
  element.addEventListener("submit", (event) => event.preventDefault());
  onPress(element, {
    post,
    "comment-options"({ dataset }) {
      const comment = shown.get(dataset.value ?? "");
      if (!comment) return;
      const { edit: mayEdit, delete: mayDelete, report: mayReport } = offered(comment);
      return menu("Comment", [
        mayEdit && { label: "Edit comment", icon: "edit", run: () => edit(comment) },
        mayDelete && { label: "Delete comment", icon: "delete", danger: true, run: () => remove(comment) },
        mayReport && {
          label: "Report comment",
          icon: "privacy_safety",
          danger: true,
          run: () => report("comment", comment.id, "comment"),
        },
      ]);
    },
  });
  return {
    element,
    field,
    async load() {
      await load();
      // It was posted, and the page left before it heard of that.
      const posted = [...shown.values()].filter(({ body }) => before !== "" && body === before.trim());
      if (posted.length === 0 || field.value !== before) return;
      const { userId } = await socialLayer().session();
      if (!posted.some(({ author }) => author.id === userId)) return;
      field.value = "";
      changed();
    },
  };
}

function offered({ permissions }: Comment): Comment["permissions"] {
  const layer = socialLayer();
  return {
    edit: permissions.edit && layer.supports("editComment"),
    delete: permissions.delete && layer.supports("deleteComment"),
    report: permissions.report && layer.supports("report", "comment"),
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
      Object.values(offered(comment)).some(Boolean) &&
      iconButton("three_dots_menu", "Comment options", { action: "comment-options", value: id })
    }
  </article>`;
}
