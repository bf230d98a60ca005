/*
 * Lists the mentions of the member and marks one as read when it is opened. The inbox has to come
 * first, because its actor ids are what the profiles are asked for, and both are there before the
 * panel is drawn. One click listener on the section serves all entries: it marks the mention as
 * read and then hands the comment's id to `onComment`.
 */
import { timeElement } from "../../account/time-element";
import { closestTo } from "../../kit/closest-to";
import { attributes, contentOf, html } from "../../kit/html";
import { partOf } from "../../kit/part-of";
import { panel, runPanelAction, type SocialMountOptions, type Unmount } from "./panel";

/** The comments in which others have mentioned the member. */
export async function mountMentionNotifications({ root, api, onComment }: SocialMountOptions): Promise<Unmount> {
  const mentions = await api.mentionsInbox();
  const people = await api.profiles(mentions.map(({ actor_user_id }) => actor_user_id));
  const { section, unmount } = panel(root, "Mentions");
  section.append(
    contentOf(
      mentions.length === 0
        ? html`<p class="social-note">No mentions yet.</p>`
        : html`
          ${mentions.map(
            ({ id, actor_user_id, comment_id, created_at, read_at }) =>
              html`<article class="social-panel-entry" ${attributes({ "data-unread": !read_at })}>
                <button type="button" class="social-name" data-mention="${id}" data-comment="${comment_id}">
                  @${people.get(actor_user_id)?.handle ?? "someone"} mentioned you in a comment
                </button>
                <small>${timeElement(created_at)}</small>
              </article>`,
          )}
          <p class="status-line" role="status"></p>
        `,
    ),
  );
  section.addEventListener("click", async (event) => {
    const control = closestTo<HTMLButtonElement>(event, "[data-mention]");
    if (!control) return;
    const { mention = "", comment = "" } = control.dataset;
    // Looked up on a click and not at the start, because an empty inbox is drawn without a status
    // line.
    const status = partOf(section, ".status-line");
    const read = await runPanelAction(control, status, () => api.markMentionRead(mention));
    // If marking fails, the entry keeps its unread look and the member stays here, where the
    // status line tells why.
    if (!read.done) return;
    control.parentElement?.removeAttribute("data-unread");
    onComment?.(comment);
  });
  return unmount;
}
