import { icon } from "../../chrome/icons/registry";
import { html, type Markup } from "../../kit/html";
import { type AvatarSize, avatar } from "../kit/controls";
import type { Conversation } from "../records";

/** The other member's picture, a group's own picture, or an icon for a group that has none. */
export const conversationPicture = (
  { kind, title, avatarUrl }: Pick<Conversation, "kind" | "title" | "avatarUrl">,
  size: AvatarSize = "md",
): Markup =>
  kind === "group" && !avatarUrl
    ? html`<span class="social-avatar" data-size="${size}" role="img" aria-label="${title} group">
      ${icon("cast_characters")}
    </span>`
    : avatar({ displayName: title, avatarUrl }, size);
