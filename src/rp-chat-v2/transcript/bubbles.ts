import { btn, icon, lineDrawing, rpBubbleHTML, rpProse } from "../../chat-ui/ui-components";
import { html, type Markup } from "../../kit/html";
import { speakerOf } from "../model/names";
import { portraitOf } from "../model/portraits";
import type { ConnectedRpModel, RpTurn } from "../model/types";
import { memberProse } from "./member-prose";
import { isAwaitingReply, repliesOf, shownReply } from "./replies";
import { storyTimeIcon } from "./story-time-icon";
import type { TranscriptItem } from "./transcript-items";

const ACTIONS_HINT = "Long press, right click, or Shift F10 for actions.";

export function itemMarkup(model: ConnectedRpModel, item: TranscriptItem, isLatest: boolean): Markup {
  if (item.kind === "message") return memberBubble(model, item.text, item.id, item.sentAs);
  if (item.kind === "next")
    return html`<div class="turn-slot" data-next-typing="true">
      ${generatingBubble(model, "Generating continuation")}
    </div>`;
  if (item.kind === "reply")
    return html`<div class="turn-slot" data-turn-id="${item.id}">${replyBubble(model, item.turn, isLatest)}</div>`;
  return html`<div class="time-separator">
    <span class="chat-time-pill">${storyTimeIcon(item.text)}${item.text}</span>
  </div>`;
}

/** A message that is being sent has no id yet, and so no actions. */
function memberBubble({ data }: ConnectedRpModel, text: string, id: string, sentAs = ""): Markup {
  const speaker = speakerOf(data, sentAs);
  return rpBubbleHTML({
    direction: "outgoing",
    name: speaker.name,
    portrait: speaker.id === undefined ? undefined : data.portraits[speaker.id],
    id,
    label: id ? `Your message. ${ACTIONS_HINT}` : "Your message, being sent",
    contentHTML: memberProse(text),
  });
}

function replyBubble(model: ConnectedRpModel, turn: RpTurn, isLatest: boolean): Markup {
  // Another device may have continued the story during a request: then its latest turn isn't the one that waits.
  if (isLatest && isAwaitingReply(model.controller, turn)) return generatingBubble(model);
  const shown = shownReply(turn, isLatest);
  const speaker = replySpeaker(model);
  return rpBubbleHTML({
    direction: "incoming",
    ...speaker,
    extra: { "aria-description": speaker.name },
    id: shown?.id,
    label: `AI message. ${ACTIONS_HINT}`,
    contentHTML: shown
      ? rpProse(shown.content)
      : html`<p class="muted">Generate a fresh reply for the current prompt.</p>`,
    actionsHTML: isLatest ? replyActions(model, turn) : undefined,
  });
}

const generatingBubble = (model: ConnectedRpModel, label = "Generating reply"): Markup =>
  rpBubbleHTML({
    direction: "incoming",
    ...replySpeaker(model),
    label,
    contentHTML: html`<div class="typing" role="status" aria-label="${label}" data-testid="typing">
      <span class="visually-hidden">${label}</span>
      <i aria-hidden="true"></i>
      <i aria-hidden="true"></i>
      <i aria-hidden="true"></i>
    </div>`,
  });

function replySpeaker({ data }: ConnectedRpModel): { name: string; portrait: string | undefined } {
  const [first] = data.cast;
  return { name: first?.name || "Cast", portrait: first && portraitOf(data, first.id) };
}

function replyActions({ controller }: ConnectedRpModel, turn: RpTurn): Markup {
  const busy = controller.active !== null;
  const committed = turn.committedVariantId !== null;
  const replies = repliesOf(turn);
  const place = replies.findIndex(({ id }) => id === turn.displayedVariantId);
  const canChange = !busy && !committed;
  return html`<div class="reply-actions" aria-live="off">
    ${btn("continue-ai", html`${CONTINUE} Continue`, "reply-action", {
      disabled: busy || place < 0,
    })}
    ${btn("regenerate", html`${REROLL} Regenerate`, "reply-action", { disabled: !canChange })}
    ${
      replies.length > 1 &&
      html`<span class="variants">
        ${btn("prev", icon("back"), "variant-arrow", {
          "aria-label": "Previous saved response",
          disabled: !canChange || place <= 0,
        })}
        <span class="variant-place" role="status" aria-label="Saved response position">
          ${place + 1} / ${replies.length}
        </span>
        ${btn("next", icon("arrow"), "variant-arrow", {
          "aria-label": "Next saved response",
          disabled: !canChange || place === replies.length - 1,
        })}
      </span>`
    }
    <span class="visually-hidden">${committed ? "Committed story" : "Preview · commits when you continue"}</span>
  </div>`;
}

const CONTINUE = lineDrawing("M8 6.7v10.6a1.2 1.2 0 0 0 1.8 1l8.7-5.3a1.2 1.2 0 0 0 0-2L9.8 5.7a1.2 1.2 0 0 0-1.8 1z", {
  class: "rp-play-icon",
  "stroke-width": 1.7,
});
const REROLL = lineDrawing(
  "M19.5 10.5a7.7 7.7 0 0 0-13.7-3.2L4 9.5M4 5v4.5h4.5M4.5 13.5a7.7 7.7 0 0 0 13.7 3.2L20 14.5M20 19v-4.5h-4.5",
  { class: "rp-reroll-icon", "stroke-width": 1.7 },
);
