import "./community.css";
import { pageAddress } from "../../kit/address";
import { elementOf, html, type Markup } from "../../kit/html";
import { partner } from "../../kit/publish";
import type { Connected } from "../host";
import { avatar, button } from "../kit/controls";
import { onPress } from "../kit/press";

/** What the page's address asks for: a published item, the item of a comment, or a member. */
export async function communityContent({ social, messaging }: Connected): Promise<Markup | HTMLElement> {
  const asked = new URLSearchParams(location.search);
  const comment = asked.get("comment");
  const contentId = comment ? (await social.commentContent(comment)).content_id : asked.get("content");
  if (contentId) return published(await social.publicContent(contentId), await social.me());
  const user = asked.get("user");
  if (user) return member(user, { social, messaging });
  return html`<p class="empty-state">Open a published item or creator profile to view community activity.</p>`;
}

type Published = Awaited<ReturnType<Connected["social"]["publicContent"]>>;

function published({ id, title, item_type: kind, creator_user_id }: Published, me: string): HTMLElement {
  const card = elementOf(html`<article class="card community-card"><h2>${title}</h2></article>`);
  partner("RerozoraContentReporting")?.attach(card, {
    id,
    title,
    kind,
    visibility: "public",
    ownedByUser: creator_user_id === me,
  });
  return card;
}

const MEMBER_ID = /^[0-9a-f-]{36}$/i;

async function member(user: string, { social, messaging }: Connected): Promise<Markup | HTMLElement> {
  const found = MEMBER_ID.test(user) ? (await social.profiles([user])).get(user) : await social.lookupHandle(user);
  if (!found) return html`<p class="empty-state">Profile not found</p>`;
  const { user_id: id, handle, display_name: displayName, avatar_url: avatarUrl } = found;
  const isSelf = id === (await social.me());
  const card = elementOf(html`<article class="card community-card community-member">
    ${avatar({ handle, displayName, avatarUrl }, "lg")}
    <h2>${displayName || `@${handle}`}</h2>
    ${!isSelf && button("Message", { look: "primary", action: "message" })}</article>`);
  onPress(card, {
    async message() {
      location.assign(pageAddress("social", { view: "thread", id: await messaging.createDirect(id) }));
    },
  });
  return card;
}
