import { emphasise } from "../../chat-ui/emphasised";
import { html, type Markup } from "../../kit/html";
import type { TranscriptMessage } from "./device-rps";

export interface ShownMessage {
  speaker: string;
  text: string;
}

/** A message as it is shown. In a plain transcript the text begins with the speaker's name, which isn't shown again. */
export function shownMessage(
  { speaker, content, role }: TranscriptMessage,
  maxLength = Number.POSITIVE_INFINITY,
): ShownMessage {
  const text = content.length > maxLength ? `${content.slice(0, maxLength)}…` : content;
  return { speaker: content.startsWith(`${speaker}:`) ? "" : speaker || (role === "user" ? "You" : ""), text };
}

export const messageList = (messages: readonly ShownMessage[]): Markup =>
  html`<ol class="rp-messages">
    ${messages.map(
      ({ speaker, text }) =>
        html`<li>
          ${speaker && html`<strong><bdi>${speaker}</bdi></strong>`}
          <div class="story-text" dir="auto">${emphasise(text)}</div>
        </li>`,
    )}
  </ol>`;
