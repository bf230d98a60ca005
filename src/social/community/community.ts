/*
 * Turns the query of the page's address into the activity view of one published item or one
 * member. communityContent picks the target, and the chosen function fetches its record, builds a
 * detached element and fills its empty data-marked places with the mounts. The element is returned
 * after those mounts have resolved, so a rejected one rejects the whole content. Without a usable
 * parameter, the result is a plain hint with a link to the Library.
 */
import "./community.css";
import { pageAddress } from "../../kit/address";
import { elementOf, html, type Markup } from "../../kit/html";
import { partOf } from "../../kit/part-of";
import { findPublished } from "../../kit/publish";
import type { SocialApis } from "../connected";
import { confirmMessageRequest } from "../conversations/confirm-request";
import { avatar, button } from "../kit/controls";
import { onPress } from "../kit/press";
import { mountProfileActivity } from "../mounts/activity";
import { mountContentSocial } from "../mounts/content";
import { mountFollowProfile } from "../mounts/follow";
import { PANEL_NAVIGATION } from "../mounts/panel-navigation";

/** What the page's address asks for: a published item, the item of a comment, or a member. */
export async function communityContent({ social, messaging }: SocialApis): Promise<Markup | HTMLElement> {
  const asked = new URLSearchParams(location.search);
  const comment = asked.get("comment");
  // A comment takes precedence: with `?comment=c1&content=x`, the item shown is the one c1 belongs
  // to. An empty `comment=` counts as absent, so `content` is read instead.
  const contentId = comment ? (await social.commentContent(comment)).content_id : asked.get("content");
  if (contentId) return showPublished(await social.publicContent(contentId), social);
  const user = asked.get("user");
  if (user) return showMember(user, { social, messaging });
  return html`<div class="empty-state"><p>Open a published item or creator profile to view community activity.</p>
    <a class="button" href="${pageAddress("library")}">Open the Library</a></div>`;
}

type Published = Awaited<ReturnType<SocialApis["social"]["publicContent"]>>;

async function showPublished(
  { id, title, item_type: kind, creator_user_id }: Published,
  api: SocialApis["social"],
): Promise<HTMLElement> {
  const place = elementOf(
    html`<div>
      <article class="card community-card">
        <h2>${title}</h2>
        <a class="button quiet"
            href="${pageAddress("library", { kind: kind === "character" ? kind : "scenario", q: title })}">
          Open in Library
        </a>
      </article>
      <div data-talk></div>
    </div>`,
  );
  const card = partOf(place, ".community-card");
  // The optional call also skips its arguments: if no reporting module is published, `api.me()`
  // isn't asked here and the card stays as it is.
  findPublished("RerozoraContentReporting")?.attach(card, {
    id,
    title,
    kind,
    visibility: "public",
    ownedByUser: creator_user_id === (await api.me()),
  });
  await mountContentSocial({
    root: partOf(place, "[data-talk]"),
    api,
    contentId: id,
    ...PANEL_NAVIGATION,
  });
  return place;
}

/**
 * Checks length and characters, not where the hyphens stand. A handle that fits `HANDLE` has at
 * most 24 characters, so it can't be mistaken for an id.
 */
const MEMBER_ID = /^[0-9a-f-]{36}$/i;

async function showMember(user: string, { social, messaging }: SocialApis): Promise<Markup | HTMLElement> {
  // `profiles` answers with a map, from which the one requested member is taken. A text that isn't
  // shaped like an id is looked up as a handle.
  const found = MEMBER_ID.test(user) ? (await social.profiles([user])).get(user) : await social.lookupHandle(user);
  if (!found) return html`<p class="empty-state">Profile not found</p>`;
  const { user_id: id, handle, display_name: displayName, avatar_url: avatarUrl } = found;
  const isSelf = id === (await social.me());
  const place = elementOf(html`<div>
    <article class="card community-card community-member">
      ${avatar({ handle, displayName, avatarUrl }, "lg")}
      <h2>${displayName || `@${handle}`}</h2>
      ${!isSelf && button("Message", { look: "primary", action: "message" })}
    </article>
    <div data-follow></div>
    <div data-activity></div>
  </div>`);
  onPress(place, {
    async message() {
      // Somebody the member already has a direct conversation with is written to without a
      // question. Otherwise a refusal ends here, before `createDirect` is called.
      if (!(await messaging.directWith(id)) && !(await confirmMessageRequest(handle))) return;
      location.assign(pageAddress("social", { view: "thread", id: await messaging.createDirect(id) }));
    },
  });
  const mount = { api: social, userId: id, ...PANEL_NAVIGATION };
  // Both mounts start together, as neither needs the other's result.
  await Promise.all([
    mountFollowProfile({ root: partOf(place, "[data-follow]"), ...mount }),
    mountProfileActivity({ root: partOf(place, "[data-activity]"), ...mount }),
  ]);
  return place;
}
