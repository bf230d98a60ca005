import "./transcript.css";
import { scrollAnchor } from "../../chat-ui/scroll-anchor";
import { btn } from "../../chat-ui/ui-components";
import { draw, elementOf, html, type Markup } from "../../kit/html";
import { drawElement, forgetMarkup, redrawElement } from "../../kit/redraw";
import type { RpChatApp } from "../app/app-types";
import { keepFocus } from "../app/focus";
import { focusMessageField } from "../app/focus-message-field";
import type { RpTurn, RunningRequest } from "../model/types";
import { itemMarkup } from "./bubbles";
import { isAwaitingReply, writesNextTurn } from "./replies";
import { countUnchanged, pendingItems, type TranscriptItem, transcriptItems } from "./transcript-items";

/** The story on the page. An update keeps all elements that haven't changed. */
export interface Transcript {
  /** Updates the page from the story. `full` is needed after the transcript's own element was drawn anew. */
  updateChat(full?: boolean): void;
  /** Updates the line about the last failure. Its Retry also depends on what is typed in the composer. */
  updateError(): void;
  /** How far the member has scrolled, or null at the end: the end may be further down when they come back. */
  scrollPosition(): number | null;
  /**
   * Scrolls to `top`. If that is null, it scrolls to the end, or to the first line if the member hasn't written yet.
   */
  showFrom(top: number | null): void;
  /**
   * Scrolls to the end of the story, or to the beginning of the last message if that is longer than the view. It does
   * so at once, and again when the reply has come, unless the member has scrolled back in the meantime. Resolves or
   * fails as `reply` does.
   */
  follow(reply: Promise<boolean>): Promise<boolean>;
}

export function transcriptOf(app: Pick<RpChatApp, "root" | "model" | "state">): Transcript {
  const { root, model, state } = app;
  let shown: readonly TranscriptItem[] = [];
  let errorShown = "";
  const find = () => (state.route === "chat" ? root.querySelector<HTMLElement>(".transcript") : null);
  const lastBubble = () => [...root.querySelectorAll<HTMLElement>(".transcript .bubble")].at(-1) ?? null;

  /** Whether the member hasn't written anything yet. Such a story is shown from its first line. */
  const isNew = () => model.rp.turns.length < 2 && !model.rp.turns[0]?.prompt;

  const anchor = scrollAnchor();
  /** How far the transcript was scrolled when the member began to wait for a reply. */
  let topAtRequest = 0;

  /** The running request, and the turn that was the latest one when it began. */
  let begun: { request: RunningRequest | null; latest: RpTurn | undefined } = { request: null, latest: undefined };
  /**
   * The message that is being sent and the place of its reply. The story may be read again before the request has
   * ended: then it holds both already, and nothing is added.
   */
  function itemsOfRequest(turns: readonly RpTurn[]): TranscriptItem[] {
    const { active: request, state: now } = model.controller;
    const latest = turns.at(-1);
    if (!request || !writesNextTurn(now) || (latest && isAwaitingReply(model.controller, latest))) return [];
    if (begun.request !== request) begun = { request, latest };
    const isInStory = latest?.id !== begun.latest?.id && (latest?.prompt?.content ?? "") === request.message;
    return isInStory ? [] : pendingItems(request.message);
  }

  function updateStory(transcript: HTMLElement, items: readonly TranscriptItem[]): void {
    const latest = items.findLastIndex(({ kind }) => kind === "reply");
    const kept = countUnchanged(shown, items);
    shown = items;
    let from = Math.min(kept, latest < 0 ? kept : latest);
    if (kept < items.length - ITEMS_AT_END) {
      from = items.length - ITEMS_AT_END;
      while (transcript.children.length > kept) transcript.lastElementChild?.remove();
      append(
        transcript,
        items.slice(kept, from).map((item) => itemMarkup(model, item, false)),
      );
    }
    items.forEach((item, at) => {
      if (at < from) return;
      const element = transcript.children[at];
      const markup = itemMarkup(model, item, at === latest);
      if (!element) transcript.append(drawAtEnd(markup));
      else if (!redrawElement(element, markup)) element.replaceWith(drawAtEnd(markup));
    });
    while (transcript.children.length > items.length) transcript.lastElementChild?.remove();
    // The items that have just left the end are no longer updated in place.
    const end = items.length - ITEMS_AT_END;
    for (const at of [1, 2, 3, 4]) {
      const element = transcript.children[end - at];
      if (element) forgetMarkup(element);
    }
  }

  function updateError(): void {
    const line = root.querySelector("#generation-error");
    const { error: failure, phase } = model.controller.state;
    const error = failure ?? (phase === "recovery-required" ? UNCONFIRMED : null);
    const retry = !model.isReworded && btn("retry", "Retry", "text-link");
    const markup = html`${error && html`<div role="alert">${error} ${retry}</div>`}`;
    if (!line || String(markup) === errorShown) return;
    errorShown = String(markup);
    const restoreFocus = keepFocus(line, () => (focusMessageField(app) ? null : lastBubble()));
    draw(line, markup);
    restoreFocus();
  }

  return {
    updateError,
    updateChat(full = false) {
      const transcript = find();
      const { bundle } = model.controller.state;
      if (!transcript || !bundle) return;
      if (full) {
        anchor.follow(transcript);
        shown = [];
        errorShown = "";
      }
      const { scrollTop, clientHeight } = transcript;
      const [latest, top] = [shown.at(-1)?.id, lastTop(transcript)];
      // If the button with the focus has gone or is disabled now, the focus goes to the latest message. While replies
      // are compared, it goes to the other arrow.
      const isComparing = document.activeElement?.matches(".variant-arrow");
      const restoreFocus = keepFocus(
        transcript,
        () => (isComparing && transcript.querySelector<HTMLElement>(".variant-arrow:enabled")) || lastBubble(),
      );
      updateStory(transcript, [...transcriptItems(bundle.turns), ...itemsOfRequest(bundle.turns)]);
      restoreFocus();
      // A turn that another device has played comes above the reply that is read here. The view follows the reply.
      const isRead = latest && latest === shown.at(-1)?.id && top < scrollTop + clientHeight;
      const wanted = scrollTop + (isRead ? lastTop(transcript) - top : 0);
      if (transcript.scrollTop !== wanted) transcript.scrollTop = wanted;
      // If the story has become shorter, it has moved up without any scrolling by the member.
      topAtRequest -= scrollTop - transcript.scrollTop;
      anchor.scrolled();
      updateError();
    },
    scrollPosition() {
      const transcript = find();
      if (!transcript) return null;
      const { scrollTop, clientHeight, scrollHeight } = transcript;
      // During a request the end isn't followed, so that the member reads the reply from its first line. In a new
      // story, null would lead back to its beginning.
      if (model.controller.active || isNew()) return scrollTop;
      return scrollTop + clientHeight > scrollHeight - 2 ? null : scrollTop;
    },
    showFrom(top) {
      const transcript = find();
      if (transcript) transcript.scrollTop = top ?? (isNew() ? 0 : transcript.scrollHeight);
      if (transcript && top !== null) topAtRequest -= top - transcript.scrollTop;
      anchor.scrolled({ toBeginning: top === null && isNew() });
    },
    async follow(reply) {
      scrollToLatest(find());
      anchor.scrolled();
      topAtRequest = find()?.scrollTop ?? 0;
      const isThere = await reply;
      const transcript = find();
      if (isThere && transcript && transcript.scrollTop >= topAtRequest - 40) {
        scrollToLatest(transcript);
        anchor.scrolled();
      }
      return isThere;
    },
  };
}

/** Shown if the page opens with a step whose outcome is unknown. A step that failed has a message of its own. */
const UNCONFIRMED = "Your last action hasn’t been confirmed yet.";

const lastTop = (transcript: HTMLElement): number =>
  (transcript.lastElementChild as HTMLElement | null)?.offsetTop ?? 0;

function scrollToLatest(transcript: HTMLElement | null): void {
  const last = transcript?.lastElementChild;
  if (!transcript || !last) return;
  transcript.scrollTop = transcript.scrollHeight;
  const hidden = transcript.getBoundingClientRect().top - last.getBoundingClientRect().top;
  if (hidden > 0) transcript.scrollTop -= hidden + 12;
}

/** Adds all items at once, so that the browser lays them out only once. */
function append(transcript: HTMLElement, items: readonly Markup[]): void {
  if (transcript.childElementCount === 0) draw(transcript, html`${items}`);
  else transcript.append(...elementOf(html`<div>${items}</div>`).children);
}

/**
 * Draws one of the last items, where the story opens and continues. They are always laid out (`near-end`), since
 * scrolling to the end needs their real heights. And they are updated in place, so that a screen reader only announces
 * what is new.
 */
function drawAtEnd(item: Markup): Element {
  const element = drawElement(item);
  element.classList.add("near-end");
  return element;
}
const ITEMS_AT_END = 12;
