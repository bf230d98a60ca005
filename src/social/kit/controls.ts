import "./controls.css";
import type { IconKey } from "../../chrome/icons/keys";
import { icon } from "../../chrome/icons/registry";
import { isPictureData, pictureAddress } from "../../kit/address";
import { backArrow } from "../../kit/control-art";
import { attributes, html, type Markup } from "../../kit/html";
import type { ProfileSummary } from "../records";
import { badgeCount } from "./format";

/** What a button does (`onPress` names it), with the value that it is about. */
export interface ButtonOptions {
  action?: string;
  value?: string;
  testid?: string;
  disabled?: boolean;
}

/** `primary` is the one that leads on; without a look a button is quiet. */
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

/** A picture alone; its label is heard, and seen where a pointer rests on it. */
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

/** A member's face, or the one that stands for everybody. */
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

/** From the service as every picture; or chosen on this device a moment ago, which no address leads away from. */
const facePicture = (address: string | null | undefined): string =>
  address && (isPictureData(address) || address.startsWith(`blob:${location.origin}/`))
    ? address
    : pictureAddress(address);

/** A member's own words: every line as it was written, and no link among them. */
export const textBlock = (text: string | null | undefined, className = "social-text"): Markup =>
  html`<p class="${className}">${text}</p>`;

export const loading = (text = "Loading…"): Markup =>
  html`<div class="social-state" role="status">
    <span class="social-spinner" aria-hidden="true"></span>
    <p>${text}</p>
  </div>`;

/** What stands where nothing is yet, and what to do about it. */
export const empty = (title: string, body = "", action: Markup | null = null): Markup =>
  html`<div class="empty-state social-empty"><h2>${title}</h2>${body && html`<p>${body}</p>`}${action}</div>`;
