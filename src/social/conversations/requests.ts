/*
 * Fills the page of waiting requests with one card for each conversation in the requests folder,
 * or with a note when there are none. Accepting leads to the thread of that conversation, while
 * declining refreshes the hub.
 */
import { elementOf, html } from "../../kit/html";
import { socialLayer } from "../data";
import type { SocialView } from "../hub/view";
import { empty } from "../kit/controls";
import { fill } from "../kit/states";
import { requestCard } from "./request-card";

/** The message requests and group invitations that wait for the member's answer. */
export const requests: SocialView = async (place, _params, hub) => {
  hub.setTitle("Message requests");
  const { items } = await socialLayer().listConversations({ folder: "requests" });
  if (items.length === 0) {
    const when = "Requests from people who can’t message you directly appear here.";
    fill(place, empty("No message requests", when));
    return undefined;
  }
  const list = elementOf(
    html`<div class="request-list">
      <p class="social-note">They won’t know you’ve seen their request until you respond.</p>
    </div>`,
  );
  for (const conversation of items) {
    const accepted = () => hub.nav.go("thread", { id: conversation.id });
    list.append(requestCard(conversation, hub.session.userId, { accepted, declined: hub.refresh }));
  }
  // The list goes into the page once it holds all its cards, so the page doesn't grow card by
  // card.
  fill(place, list);
  return undefined;
};
