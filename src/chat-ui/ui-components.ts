import "./ui-components.css";
import type { IconKey } from "../chrome/icons/keys";
import { isIconKey } from "../chrome/icons/picture";
import { icon as approvedIcon } from "../chrome/icons/registry";
import { attributes, html, type Markup, type MarkupValue } from "../kit/html";
import { ICON_DRAWINGS, type IconName } from "./icon-drawings";
import { cssStoryPicture, storyPicture } from "./story-picture";

/**
 * The controls and messages of the RP chat and of conversations between members. `html` escapes their texts. For a
 * label with an icon or other markup, pass the whole label as `html`.
 */
export type Attributes = Parameters<typeof attributes>[0];

/**
 * An icon by its name: a line drawing from `icon-drawings.ts` (`"moon"`) or an approved picture (`"date_timeline"`).
 */
export const icon = (name: string = "spark", large = false): Markup => {
  const key = PICTURES.get(name) ?? name;
  if (!isDrawn(key) && isIconKey(key)) return approvedIcon(key, large);
  return lineDrawing(ICON_DRAWINGS[isDrawn(name) ? name : "spark"], { "data-icon-name": name });
};

/** For lists that name their icons: a misspelt name doesn't compile. */
export type StoryIcon = IconName | IconKey;

/** Approved pictures that have a shorter name here. */
const PICTURES = new Map([
  ["plus", "plus_add"],
  ["send", "rp_chat_send"],
]);

const isDrawn = (name: string): name is IconName => Object.hasOwn(ICON_DRAWINGS, name);

/** A drawing on a square of 24 units, in the colour of the text around it. */
export const lineDrawing = (path: string, extra: Attributes = {}): Markup =>
  html`<svg viewBox="0 0 24 24" fill="none" stroke="currentColor" stroke-linecap="round" stroke-linejoin="round"
    aria-hidden="true" ${attributes({ "stroke-width": 1.5, ...extra })}><path d="${path}"/></svg>`;

export const btn = (action: string, label: MarkupValue, kind = "secondary", extra: Attributes = {}): Markup =>
  html`<button type="button" class="btn ${kind}" data-action="${action}" ${attributes(extra)}>${label}</button>`;

/** A row that leads to another screen. */
export const link = (route: string, label: MarkupValue, iconName = "arrow", description: MarkupValue = ""): Markup =>
  html`<button type="button" class="tile nav-row" data-route="${route}">
    <span class="nav-icon">${icon(iconName)}</span>
    <span class="nav-text"><strong>${label}</strong>${description && html`<small>${description}</small>`}</span>
    ${icon("arrow")}
  </button>`;

export const input = (
  name: string,
  label: MarkupValue,
  value: string | number | null = "",
  type = "text",
  extra: Attributes = {},
): Markup =>
  html`<label class="field">
    <span>${label}</span>
    <input name="${name}" id="field-${name}" type="${type}" value="${value}" ${attributes(extra)}>
  </label>`;

export const area = (name: string, label: MarkupValue, value: string | null = "", extra: Attributes = {}): Markup =>
  html`<label class="field">
    <span>${label}</span>
    <textarea name="${name}" id="field-${name}" rows="3" ${attributes(extra)}>${value}</textarea>
  </label>`;

export type SelectOption = string | number | { value: string | number; label: string };

export const select = (
  name: string,
  label: MarkupValue,
  options: readonly SelectOption[],
  value: string | number | null = null,
): Markup =>
  html`<label class="field">
    <span>${label}</span>
    <select name="${name}" id="field-${name}">
      ${options.map((option) => {
        const each = typeof option === "object" ? option : { value: option, label: option };
        return html`<option ${attributes({ value: each.value, selected: each.value === value })}>
          ${each.label}
        </option>`;
      })}
    </select>
  </label>`;

export const submitButton = (label: MarkupValue, kind = "primary", extra: Attributes = {}): Markup =>
  html`<button type="submit" class="btn ${kind}" ${attributes(extra)}>${label}</button>`;

export const savebar = (label: MarkupValue = "Save changes"): Markup =>
  html`<div class="savebar">${submitButton(html`${icon("check")}${label}`)}</div>`;

/** Shown where there is nothing yet. `control` is a button or link that leads on from there. */
export const empty = (text: MarkupValue, control?: Markup): Markup =>
  html`<div class="empty">${icon("night")}<p>${text}</p>${control}</div>`;

export const note = (text: MarkupValue): Markup => html`<p class="note">${icon("info")}<span>${text}</span></p>`;

export const pill = (text: MarkupValue): Markup => html`<span class="pill">${text}</span>`;

export const initials = (name: string): string =>
  name
    .split(/\s/)
    .flatMap((word) => Array.from(word)[0] ?? [])
    .slice(0, 2)
    .join("");

export function avatar(name: string, address = "", className = ""): Markup {
  const picture = storyPicture(address);
  return html`<span class="${`avatar ${className}`.trim()}">${
    picture
      ? html`<img src="${picture}" alt="${name} portrait" decoding="async">`
      : html`<span>${initials(name)}</span>`
  }</span>`;
}

/** A message's text as paragraphs. Text between single asterisks is emphasised. */
export const rpProse = (text: string): Markup =>
  html`${text
    .split("\n")
    .filter((line) => line !== "")
    .map((line) => html`<p>${line.split(/(\*[^*]+\*)/).map(proseRun)}</p>`)}`;

const proseRun = (run: string): MarkupValue =>
  run.startsWith("*") && run.endsWith("*") ? html`<em>${run.slice(1, -1)}</em>` : run;

export interface Bubble {
  direction: "outgoing" | "incoming";
  name: string;
  portrait?: string;
  /** Empty if this isn't a saved message, such as a reply that is still being written. */
  id?: string;
  contentHTML?: Markup;
  actionsHTML?: Markup;
  label?: string;
  /** Further attributes of the message, such as what a press on it opens. */
  extra?: Attributes;
}

export function rpBubbleHTML(bubble: Bubble): Markup {
  const { direction, name, portrait = "", id = "", contentHTML, actionsHTML, label = "", extra } = bubble;
  const isOutgoing = direction === "outgoing";
  const who = isOutgoing ? "user" : "ai";
  const face = avatar(name, portrait);
  const body = html`<article class="bubble ${who}-bubble" aria-label="${label || "Message"}" data-mid="${id}"
      data-role="${isOutgoing ? "user" : "assistant"}" ${attributes({ tabindex: 0, ...extra })}>
    <div class="bubble-top"><span>${name}</span></div>
    <div class="prose">${contentHTML}</div>
    ${actionsHTML}
  </article>`;
  return html`<div class="message-row ${who}-row" ${attributes({ "data-user-id": isOutgoing && id })}>
    ${isOutgoing ? [body, face] : [face, body]}
  </div>`;
}

export interface ComposerTexts {
  draft?: string;
  placeholder?: string;
  label?: string;
  commands?: boolean;
}

export const rpComposerHTML = ({
  draft = "",
  placeholder = "Your character’s action or dialogue…",
  label = "Your character’s action or dialogue",
  commands = true,
}: ComposerTexts = {}): Markup =>
  html`<form id="composer" class="composer">
    ${commands && btn("commands", icon("plus"), "icon-button", { "aria-label": "Open quick commands" })}
    <label class="visually-hidden" for="message-input">${label}</label>
    <textarea id="message-input" name="message" rows="1" autocomplete="off" placeholder="${placeholder}">
      ${draft}
    </textarea>
    <button type="submit" class="send" aria-label="Send message">${icon("send")}</button>
  </form>`;

/** The attributes of the element that holds the chat and shows its background. */
export const rpChatStageAttributes = ({ background = "Off", sceneArt = "assets/glasshouse.svg" } = {}): Markup =>
  attributes({
    class: "chat-stage",
    "data-background": background,
    style: `--scene-art: ${cssStoryPicture(sceneArt)}`,
  });

/** Shows the saved text of fields in which two devices have written. */
export const savedTextList = (fields: readonly { label: string; text: string }[]): Markup =>
  html`<dl class="saved-text-list">
    ${fields.map(({ label, text }) => html`<div><dt>${label}</dt><dd>${text}</dd></div>`)}
  </dl>`;

/** What each narrative focus means. */
export const povHelp: Readonly<Record<string, string>> = {
  "Other Side POV": "Follow AI-controlled characters, even away from your persona. Their knowledge stays their own.",
  "My POV":
    "Stay with your persona, wherever they are. The AI brings the world to you; your actions, thoughts and dialogue remain yours.",
  "Mixed POV":
    "Stay with your persona and glimpse the thoughts of AI characters in the same room. Reader insight is not your persona’s knowledge.",
};
