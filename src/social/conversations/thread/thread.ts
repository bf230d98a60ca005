/*
 * Opens one conversation: loads it, draws its header, and below that shows either a request to
 * answer or the messages. The current conversation is held in one variable, which
 * `conversationChanged` replaces before it redraws the header; the messages and the options menu
 * both report changes through it. A conversation that can't be found gives way to the member's
 * undelivered text, if there is some. Only the view with messages returns a function to end it.
 */
import "./thread.css";
import { elementOf, html } from "../../../kit/html";
import { partOf } from "../../../kit/part-of";
import { redraw } from "../../../kit/redraw";
import { normalizeError } from "../../contracts";
import { socialLayer } from "../../data";
import { hubQuery } from "../../hub/address";
import type { HubContext, SocialView } from "../../hub/view";
import { iconButton } from "../../kit/controls";
import { onPress } from "../../kit/press";
import { menu } from "../../kit/sheet";
import { fill } from "../../kit/states";
import type { Conversation } from "../../records";
import {
  blockMember,
  leaveGroup,
  mayLeave,
  reportConversation,
  reportLabel,
  toggleMuted,
  unblockMember,
} from "../actions";
import { otherIn, subtitleOf } from "../conversation-text";
import { conversationPicture } from "../picture";
import { requestCard } from "../request-card";
import { showMessages } from "./messages-view";
import { showUnsentText } from "./unsent-text";

/** One conversation, which has the screen to itself. */
export const thread: SocialView = async (place, { id = "" }, hub) => {
  const layer = socialLayer();
  // Requested before the conversation is known, so that the two calls run side by side.
  const newest = layer.listMessages(id);
  // The promise may never be awaited, as with a request or a failed opening, and its rejection
  // would then be reported as unhandled. Whoever awaits `newest` itself still gets the failure.
  newest.catch(() => {});
  const opened = await layer.getConversation(id).catch(async (failure) => {
    const isGone = normalizeError(failure).code === "NOT_FOUND";
    // Null means that the unsent text has taken the place. Without such text nothing was drawn,
    // and the failure goes on to the caller.
    if (isGone && (await showUnsentText(place, id, hub))) return null;
    throw failure;
  });
  if (!opened) return undefined;
  let conversation = opened;

  const screen = elementOf(html`<section class="talk"><header class="talk-head"></header></section>`);
  const drawHead = () => redraw(partOf(screen, "header"), headOf(conversation, hub.session.userId));
  const conversationChanged = (now: Conversation) => {
    conversation = now;
    drawHead();
  };
  drawHead();
  fill(place, screen);
  onPress(partOf(screen, "header"), {
    close: hub.nav.back,
    // Reads the variable at the moment of the press, so the menu starts from the latest
    // conversation and not from the one first loaded.
    options: () => conversationMenu(conversation, hub, conversationChanged),
  });

  // Returns before `showMessages`, so the messages aren't shown until the member has answered.
  if (conversation.state === "request_incoming" || conversation.state === "invited") {
    const title = conversation.kind === "group" ? "Group invitation" : "Message request";
    const section = elementOf(html`<section class="talk-request"><h2>${title}</h2></section>`);
    const answers = { accepted: hub.refresh, declined: hub.nav.back };
    section.append(requestCard(conversation, hub.session.userId, answers));
    screen.append(section);
    hub.setChrome("chat");
    return undefined;
  }
  // Waits until the messages are there. If this fails, the chrome isn't switched on the next line.
  const leave = await showMessages({ screen, conversation, newest, hub, conversationChanged });
  hub.setChrome("chat");
  return leave;
};

/**
 * The title button leads to the profile of the other member, or to "group-info" for a group. A
 * direct conversation in which nobody else is listed also goes there, labelled "Conversation
 * information".
 */
const headOf = (conversation: Conversation, me: string) => {
  const { id, kind, title } = conversation;
  const other = otherIn(conversation, me)?.userId;
  const [label, opens] =
    kind === "group" || !other
      ? [`${kind === "group" ? "Group" : "Conversation"} information`, hubQuery("group-info", { id })]
      : [`Open profile of ${title}`, hubQuery("profile", { user: other })];
  // The label of the button replaces its content for screen readers, so the title is also given as
  // a hidden heading.
  return html`
    <h1 class="visually-hidden">${title}</h1>
    ${iconButton("back", "Close conversation", { action: "close" })}
    <button type="button" class="talk-title" data-opens="${opens}" aria-label="${label}">
      ${conversationPicture(conversation, "sm")}
      <span><strong>${title}</strong><small>${subtitleOf(conversation, me)}</small></span>
    </button>
    ${iconButton("three_dots_menu", "Conversation options", { action: "options" })}
  `;
};

function conversationMenu(
  conversation: Conversation,
  hub: HubContext,
  conversationChanged: (now: Conversation) => void,
): void {
  const { id, kind, title, muted, blocked } = conversation;
  const isGroup = kind === "group";
  const layer = socialLayer();
  const reports = reportLabel(conversation);
  // Undefined in a group, which leaves out both blocking and unblocking.
  const other = otherIn(conversation, hub.session.userId)?.profile;
  const meaning = "They won’t be able to message you, follow you or add you to groups.";
  // An entry that doesn't apply becomes a value such as false or undefined in the list instead of
  // an object.
  void menu(title, [
    {
      label: isGroup ? "Group information" : "Conversation information",
      run: () => hub.nav.go("group-info", { id }),
    },
    layer.supports("setMuted") && {
      label: muted ? "Unmute" : "Mute",
      // Passes on a copy with the new `muted`, so the next opening of the menu offers the
      // opposite.
      run: async () => conversationChanged({ ...conversation, muted: await toggleMuted(conversation) }),
    },
    other &&
      (blocked
        ? { label: `Unblock @${other.handle}`, run: () => unblockMember(other).then(hub.refresh) }
        : {
            label: `Block @${other.handle}`,
            danger: true,
            // The hub is refreshed only if `blockMember` resolves with something truthy.
            run: async () => (await blockMember(other, meaning)) && hub.refresh(),
          }),
    reports !== null && { label: reports, danger: true, run: () => reportConversation(conversation) },
    mayLeave(conversation) && { label: "Leave group", danger: true, run: () => leaveGroup(conversation, hub.nav) },
  ]);
}
