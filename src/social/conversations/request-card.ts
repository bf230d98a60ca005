import { counted } from "../../kit/counted";
import "./request-card.css";
import { elementOf, html } from "../../kit/html";
import { socialLayer } from "../data";
import { button } from "../kit/controls";
import { onPress } from "../kit/press";
import { toast } from "../kit/toast";
import type { Conversation } from "../records";
import { messagePreview } from "../safety";
import { blockMember, reportConversation } from "./actions";
import { conversationPicture } from "./picture";
import { handleIn, otherIn } from "./words";

/** Where each answer leads. */
interface Answers {
  accepted: () => unknown;
  declined: () => unknown;
}

/** Somebody asks to talk, or invites to a group. */
export function requestCard(conversation: Conversation, me: string, { accepted, declined }: Answers): HTMLElement {
  const layer = socialLayer();
  const { id, kind, title, memberCount, lastMessage } = conversation;
  const other = otherIn(conversation, me)?.profile;
  const handle = handleIn(conversation, me);
  const respond = (accept: boolean) =>
    kind === "group" ? layer.respondGroupInvite(id, accept) : layer.respondRequest(id, accept);

  const card = elementOf(
    html`<article class="card request-card" aria-label="${title}"><header>${conversationPicture(conversation)}
        <div><strong>${title}</strong><small>${kind === "group" ? `Group invitation · ${counted(memberCount, "member")}` : handle}</small></div></header>
      ${lastMessage && html`<p class="request-words">${messagePreview(lastMessage)}</p>`}
      <footer>${button("Accept", { look: "primary", action: "accept" })}${button("Decline", { action: "decline" })}
        ${other && button("Block", { look: "danger", action: "block" })}${button("Report", { action: "report" })}</footer></article>`,
  );
  onPress(card, {
    async accept() {
      try {
        await respond(true);
      } catch (failure) {
        // Perhaps only the answer was lost.
        const now = await layer.getConversation(id).catch(() => conversation);
        if (now.state === conversation.state) throw failure;
      }
      toast("Accepted.");
      await accepted();
    },
    async decline() {
      await respond(false);
      toast("Declined.");
      await declined();
    },
    async block() {
      const meaning = "They won’t be able to message you or send new requests.";
      if (!other || !(await blockMember(other, meaning))) return;
      await layer.respondRequest(id, false).catch(() => {});
      await declined();
    },
    report: () => reportConversation(conversation, other),
  });
  return card;
}
