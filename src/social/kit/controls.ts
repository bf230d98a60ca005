import "./controls.css";
import type { IconKey } from "../../chrome/icons/keys";
import { icon } from "../../chrome/icons/registry";
import { isPictureData, pictureAddress } from "../../kit/address";
import { backArrow } from "../../kit/control-art";
import { attributes, html, type Markup } from "../../kit/html";
import type { ProfileSummary } from "../records";
import { badgeCount } from "./format";

/** `onPress` finds the button's function by its `action`. `value` says what the action is about. */
export interface ButtonOptions {
  action?: string;
  value?: string;
  testid?: string;
  disabled?: boolean;
}

/** `primary` is for the main action. Buttons without a look are quiet. */
export type ButtonLook = "primary" | "danger" | "quiet";

const LOOKS: Record<ButtonLook, string> = { primary: "button", danger: "button danger", quiet: "button quiet" };

const attributesOf = ({ action, value, testid, disabled }: ButtonOptions): Markup =>
  attributes({ "data-action": action, "data-value": value, "data-testid": testid, disabled });

/** `` html`${button("Accept", { action: "accept", value: id, look: "primary" })}` `` */
export const button = (
  label: string,
  {
    look = "quiet",
    icon: key,
    title,
    ...options
  }: ButtonOptions & { look?: ButtonLook; icon?: IconKey; title?: string },
): Markup =>
  html`<button type="button" class="${LOOKS[look]}" ${attributes({ title })} ${attributesOf(options)}>
    ${key && icon(key)}
    <span>${label}</span>
  </button>`;

/** A button with only an icon. Its label is for screen readers and the tooltip. */
export const iconButton = (
  key: IconKey | "back",
  label: string,
  { badge, ...options }: ButtonOptions & { badge?: number },
): Markup =>
  html`<button type="button" class="icon-button social-icon-button" aria-label="${label}" title="${label}"
    ${attributesOf(options)}>${key === "back" ? backArrow() : icon(key)}${badgeMarkup(badgeCount(badge))}</button>`;

export const badgeMarkup = (text: string): Markup | false =>
  text !== "" && html`<span class="social-badge">${text}</span>`;

export type AvatarSize = "sm" | "md" | "lg" | "xl";

/** A member's picture, or the default one. */
export function avatar(
  person: Partial<Pick<ProfileSummary, "displayName" | "handle" | "avatarUrl">>,
  size: AvatarSize = "md",
): Markup {
  const name = person.displayName || person.handle || "User";
  const picture = facePicture(person.avatarUrl);
  return html`<span class="social-avatar" data-size="${size}" role="img" aria-label="${name} avatar">${
    picture
      ? html`<img src="${picture}" alt="" loading="lazy" decoding="async" draggable="false">`
      : icon("default_avatar", size === "xl")
  }</span>`;
}

/**
 * Also allows a picture that was just chosen on this device: its data or blob address can't load anything from another
 * site.
 */
const facePicture = (address: string | null | undefined): string =>
  address && (isPictureData(address) || address.startsWith(`blob:${location.origin}/`))
    ? address
    : pictureAddress(address);

/** Text that a member wrote, with its line breaks and without links. */
export const textBlock = (text: string | null | undefined, className = "social-text"): Markup =>
  html`<p class="${className}">${text}</p>`;

export const loading = (text = "Loading…"): Markup =>
  html`<div class="social-state" role="status">
    <span class="social-spinner" aria-hidden="true"></span>
    <p>${text}</p>
  </div>`;

/** Shown where there is nothing yet, with what the member can do about it. */
export const empty = (title: string, body = "", action: Markup | null = null): Markup =>
  html`<div class="empty-state social-empty"><h2>${title}</h2>${body && html`<p>${body}</p>`}${action}</div>`;
