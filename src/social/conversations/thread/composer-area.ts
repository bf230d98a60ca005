/*
 * Keeps the area below a thread in step with its conversation. Each `show` works out why the
 * member can't write, with null when they can, and rebuilds the area only if that answer has
 * changed. Drafts and sent texts go to the outbox, so a composer that is mounted later starts from
 * the draft kept there.
 */
import { type Composer, mountRpComposer } from "../../../chat-ui/members/composer";
import { draw, html, type Markup } from "../../../kit/html";
import { socialLayer } from "../../data";
import { button } from "../../kit/controls";
import type { Conversation } from "../../records";
import { handleIn, isDeclined } from "../conversation-text";
import type { Outbox } from "./outbox";

/** Below the messages: the composer, or the reason why the member can't write. */
export interface ComposerArea {
  show(conversation: Conversation): void;
  focus(): void;
}

/** `sent` is called when the member sends a message. */
export function createComposerArea(place: HTMLElement, me: string, outbox: Outbox, sent: () => void): ComposerArea {
  let composer: Composer | undefined;
  // Undefined until the first `show`, null while the composer stands there, otherwise the reason
  // on display.
  let shown: string | null | undefined;

  function composerFor(conversation: Conversation): Composer {
    const { id, kind, title } = conversation;
    const layer = socialLayer();
    place.replaceChildren();
    return mountRpComposer({
      root: place,
      placeholder: `Message ${kind === "group" ? title : handleIn(conversation, me)}…`,
      commands: false,
      draft: outbox.now().draft,
      onDraft(text, isTyped) {
        // Only text that the member typed is announced to the others. A failed announcement is
        // ignored, as it mustn't disturb the writing.
        if (isTyped && layer.supports("setTyping")) layer.setTyping(id).catch(() => {});
        return outbox.keepDraft(text);
      },
      onSend(text) {
        outbox.send(text);
        sent();
      },
    });
  }

  return {
    show(conversation) {
      const why = whyNotNow(conversation, me);
      // Without this, each update of the conversation would mount a new composer under the
      // member's hands. When a request is accepted, the reason goes from "Waiting for…" to null,
      // and the composer is mounted once.
      if (why === shown) return;
      shown = why;
      // The old composer is disposed of before anything else is put in its place.
      composer?.dispose();
      composer = why === null ? composerFor(conversation) : undefined;
      if (why !== null) draw(place, conversation.blocked ? blockedNote(why) : waitingNote(why));
    },
    focus: () => composer?.focus(),
  };
}

const blockedNote = (why: string): Markup =>
  html`<p class="talk-waits">${why}${button("Unblock", { action: "unblock" })}</p>`;
const waitingNote = (why: string): Markup => html`<p class="talk-waits" role="status">${why}</p>`;

/**
 * A block is looked at before the state, so a blocked member with an open request gets the note
 * with the Unblock button, not the one about waiting.
 */
function whyNotNow(conversation: Conversation, me: string): string | null {
  const { kind, state, blocked } = conversation;
  const handle = handleIn(conversation, me);
  if (blocked && kind === "group") return "You blocked this group’s owner. Unblock them to send messages.";
  if (blocked) return `You blocked ${handle}. Unblock to send messages.`;
  if (state !== "request_outgoing") return null;
  return isDeclined(conversation, me)
    ? `${handle} declined your message request.`
    : `Waiting for ${handle} to accept your message request.`;
}
