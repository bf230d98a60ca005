/*
 * Bundles the roleplay chat's components into one object that the member conversation screens draw
 * with. A host may hand in its own object instead, and `validateRpUiAdapter` compares that with
 * this one by member name. The mounting functions take the place to fill from the caller.
 */
import { mountRpComposer } from "../chat-ui/members/composer";
import { notice } from "../chat-ui/members/notice";
import { mountRpChatSurface } from "../chat-ui/members/surface";
import { avatar } from "../chat-ui/ui-components";
import { image } from "../chrome/icons/registry";
import { backArrow } from "../kit/control-art";
import { elementOf } from "../kit/html";
import { renderRpBubbles } from "./bubbles";
import { askReportReason } from "./report-reason";

/** The person or group that a picture shows. */
export interface PictureSubject {
  /**
   * An empty name counts as missing: the picture falls back to the handle and then to "Group".
   */
  display_name?: string | null;
  handle?: string | null;
  avatar_url?: string | null;
}

const ICONS: Readonly<Record<string, string>> = {
  "new-message": "notification_comments",
  "new-group": "plus_add",
  members: "cast_characters",
};

function icon(role: string): Element {
  // "back" is drawn in code, the other roles are images. `Object.hasOwn` keeps inherited names
  // such as "constructor" from passing as roles.
  const picture = role === "back" ? elementOf(backArrow()) : Object.hasOwn(ICONS, role) && image(ICONS[role] ?? "");
  if (!picture) throw new Error(`No approved icon mapping for ${role}`);
  return picture;
}

/**
 * Makes conversations between members look like the roleplay chat. It is given data and actions, and stores neither.
 */
export const rerozoraRpUiAdapter = {
  icon,
  mountRpChatSurface,
  renderRpBubbles,
  mountRpComposer,
  mountRpAvatar({ root, user }: { root: Element; user: PictureSubject }): () => void {
    const face = elementOf(avatar(user.display_name || user.handle || "Group", user.avatar_url ?? ""));
    root.append(face);
    // The caller must run this to take the picture away again; nothing else here does.
    return () => face.remove();
  },
  askReportReason,
  notice,
  // An icon button gets neither `btn` nor a colour class. Any role other than "icon" and "primary"
  // looks secondary.
  styleControl(control: Element, role: string): void {
    control.classList.add(
      ...(role === "icon" ? ["icon-button"] : ["btn", role === "primary" ? "primary" : "secondary"]),
    );
  },
  styleInput: (field: Element, variant: string): void => field.classList.add(`${variant}-input`),
};

export type RpUiAdapter = typeof rerozoraRpUiAdapter;

export function validateRpUiAdapter(adapter: unknown): RpUiAdapter {
  const given = adapter as Record<string, unknown> | null | undefined;
  // Only checks that the members are functions, not what they accept. With null every name is
  // missing, so the error lists them all.
  const missing = Object.keys(rerozoraRpUiAdapter).filter((name) => typeof given?.[name] !== "function");
  if (missing.length > 0) {
    throw new Error(`REROZORA RP UI adapter missing exact original components: ${missing.join(", ")}`);
  }
  return adapter as RpUiAdapter;
}
