/*
 * Loads a member's events, lists them in a panel and hands back the panel's unmount function. The
 * request comes first, so if it fails the promise rejects before a panel is created.
 */
import { timeElement } from "../../account/time-element";
import { closestTo } from "../../kit/closest-to";
import { contentOf, html } from "../../kit/html";
import { panel, type SocialMountOptions, type Unmount } from "./panel";

/** What a member has published. */
export async function mountProfileActivity({
  root,
  api,
  userId,
  onContent,
}: SocialMountOptions & { userId: string }): Promise<Unmount> {
  const events = await api.activity(userId);
  const { section, unmount } = panel(root, "Activity");
  section.append(
    contentOf(
      events.length === 0
        ? html`<p class="social-note">No public activity yet.</p>`
        : html`${events.map(
            ({ content_id, event_type, item_type, title, created_at }) =>
              html`<article class="social-panel-entry">
                <button type="button" class="social-name" data-content="${content_id}" data-type="${item_type}">
                  ${event_type === "published" ? "Published" : "Updated"} ${item_type}: <bdi>${title}</bdi>
                </button>
                <small>${timeElement(created_at)}</small>
              </article>`,
          )}`,
    ),
  );
  // One listener on the section serves all entries. The button carries the id and type in its data
  // attributes, and a press outside such a button finds no `content` and does nothing.
  section.addEventListener("click", (event) => {
    const { content, type = "" } = closestTo(event, "[data-content]")?.dataset ?? {};
    if (content) onContent?.(content, type);
  });
  return unmount;
}
