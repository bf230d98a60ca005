/*
 * Draws the area below a thread once, for the conversation as it is given: a note with an Unblock
 * button, a note about an open request, or a composer tied to the outbox. It remembers nothing
 * between calls, so each call draws anew, and the caller holds the composer that it gets back.
 */
import { type Composer, mountRpComposer } from "../../../conversation/members/composer";
import { draw, html } from "../../../kit/html";
import { socialLayer } from "../../data";
import { button } from "../../kit/controls";
import type { Conversation } from "../../records";
import { handleIn, isDeclined } from "../words";
import type { Outbox } from "./outbox";

/** What stands below the messages: the composer, or why nothing can be written now. */
export function drawFoot(
  place: HTMLElement,
  conversation: Conversation,
  me: string,
  outbox: Outbox,
  sent: () => void,
): Composer | undefined {
  const { id, kind, title, state, blocked } = conversation;
  const handle = handleIn(conversation, me);
  // Comes first because a conversation can be blocked while its request is still open, and only
  // this note offers a way out.
  if (blocked) {
    const why =
      kind === "group"
        ? "You blocked this group’s owner. Unblock them to write here."
        : `You blocked ${handle}. Unblock to send messages.`;
    draw(place, html`<p class="talk-waits">${why}${button("Unblock", { action: "unblock" })}</p>`);
    // Tells the caller that there is no composer to focus or dispose of.
    return undefined;
  }
  if (state === "request_outgoing") {
    const said = isDeclined(conversation, me)
      ? `${handle} declined your message request.`
      : `Waiting for ${handle} to accept your message request.`;
    draw(place, html`<p class="talk-waits" role="status">${said}</p>`);
    return undefined;
  }
  const layer = socialLayer();
  // Clears a note left by an earlier call before the composer moves in.
  place.replaceChildren();
  return mountRpComposer({
    root: place,
    placeholder: `Message ${kind === "group" ? title : handle}…`,
    commands: false,
    draft: outbox.now().draft,
    onDraft(text, isTyped) {
      if (isTyped && layer.supports("setTyping")) layer.setTyping(id).catch(() => {});
      return outbox.keepDraft(text);
    },
    onSend(text) {
      outbox.send(text);
      sent();
    },
  });
}
