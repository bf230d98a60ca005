/*
 * Builds the card for a conversation that waits for an answer, and carries out the answer that is
 * pressed. `kind` decides the wording and the service call behind `respond`. Declining and
 * blocking can be called off before anything is sent. If accepting or declining fails, the
 * conversation is fetched again to learn whether the answer took effect after all, and the failure
 * is thrown only if it didn't. The caller's callbacks come last.
 */
import "./request-card.css";
import { isolateBidi } from "../../kit/bidi";
import { elementOf, html } from "../../kit/html";
import { normalizeError } from "../contracts";
import { socialLayer } from "../data";
import { button } from "../kit/controls";
import { onPress } from "../kit/press";
import { confirm } from "../kit/sheet";
import { toast } from "../kit/toast";
import type { Conversation } from "../records";
import { messagePreview } from "../safety";
import { blockMember, reportConversation, reportLabel } from "./actions";
import { handleIn, otherIn } from "./conversation-text";
import { conversationPicture } from "./picture";

/** What happens after each answer. */
interface Answers {
  accepted: () => unknown;
  /**
   * Also called after the other member was blocked from this card.
   */
  declined: () => unknown;
}

/** A message request or a group invitation, with the possible answers. */
export function requestCard(conversation: Conversation, me: string, { accepted, declined }: Answers): HTMLElement {
  const layer = socialLayer();
  const { id, kind, title, participants, lastMessage } = conversation;
  // Undefined if there is no such participant; the card then has no Block button.
  const other = otherIn(conversation, me)?.profile;
  const handle = handleIn(conversation, me);
  // Used only in the line for a group, which leaves out "from @…" when no owner is among the
  // participants.
  const owner = participants.find(({ role }) => role === "owner")?.profile;
  const respond = (accept: boolean) =>
    kind === "group" ? layer.respondGroupInvite(id, accept) : layer.respondRequest(id, accept);

  const card = elementOf(
    html`<article class="card request-card" aria-label="${title}">
      <header>
        ${conversationPicture(conversation)}
        <div>
          <strong>${title}</strong>
          <small>${kind === "group" ? `Group invitation${owner ? ` from @${owner.handle}` : ""}` : handle}</small>
        </div>
      </header>
      ${lastMessage && html`<p class="request-words">${messagePreview(lastMessage)}</p>`}
      <footer>
        ${button("Accept", { look: "primary", action: "accept" })}
        ${button("Decline", { action: "decline" })}
        ${other && button("Block", { look: "danger", action: "block" })}
        ${reportLabel(conversation) && button("Report", { action: "report" })}
      </footer>
    </article>`,
  );
  // The title is isolated because right-to-left characters in it could otherwise reorder the words
  // of the question around it.
  const declining = {
    title:
      kind === "group" ? `Decline the invitation to ${isolateBidi(title)}?` : `Decline the request from ${handle}?`,
    body:
      kind === "group"
        ? "This can’t be undone: nobody will be able to invite you to this group again."
        : "This can’t be undone: you won’t be able to message each other later. They’ll see that you declined.",
    confirmLabel: "Decline",
    danger: true,
  };
  onPress(card, {
    async accept() {
      try {
        await respond(true);
      } catch (failure) {
        // The request may have been accepted, and only the service's answer lost.
        const now = await layer.getConversation(id).catch(() => conversation);
        // The same state as on the card means that the answer had no effect. If the second request
        // fails too, its catch yields the old conversation, the states are equal and the first
        // failure is thrown.
        if (now.state === conversation.state) throw failure;
      }
      toast("Accepted.");
      await accepted();
    },
    async decline() {
      if (!(await confirm(declining))) return;
      try {
        await respond(false);
      } catch (failure) {
        // A declined conversation can no longer be found. So it was declined, either by this call, whose answer was
        // lost, or in another tab.
        const isGone = await layer.getConversation(id).then(
          () => false,
          (why) => normalizeError(why).code === "NOT_FOUND",
        );
        // Only NOT_FOUND counts as declined. If the conversation is still there, or the lookup
        // fails for another reason such as a lost connection, the member gets the failure of their
        // own call.
        if (!isGone) throw failure;
      }
      toast("Declined.");
      await declined();
    },
    async block() {
      const meaning =
        "They won’t be able to message you or send new requests. " +
        "Their request will be declined permanently, even if you unblock them later. They’ll see that you declined.";
      // If the block isn't carried out, the request stays unanswered and the card stays as it was.
      if (!other || !(await blockMember(other, meaning))) return;
      await layer.respondRequest(id, false).catch(() => {});
      await declined();
    },
    report: () => reportConversation(conversation),
  });
  return card;
}
