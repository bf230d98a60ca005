import "./transcript.css";
import { scrollAnchor } from "../../conversation/scroll-anchor";
import { btn } from "../../conversation/ui-components";
import { draw, elementOf, html, type Markup } from "../../kit/html";
import { drawnElement, neverRedrawn, redrawElement } from "../../kit/redraw";
import type { RpChatApp } from "../app/app-types";
import { keepFocus } from "../app/focus";
import { writeAtOnce } from "../app/write-at-once";
import type { RpTurn, RunningRequest } from "../model/types";
import { drawnPiece } from "./bubbles";
import { isAwaited, writesNextTurn } from "./candidates";
import { nextPieces, type Piece, piecesOf, sameUntil } from "./pieces";

/** The story on the page. It keeps every element that still says what the story says. */
export interface Transcript {
  /** Brings the page in line with the story; `full` after the transcript's own element was drawn anew. */
  updateChat(full?: boolean): void;
  /** Brings what is said of the last failure in line, also with what is typed. */
  updateError(): void;
  /** How far the member has scrolled; null at the end, which may be further down when they come back. */
  place(): number | null;
  /** Scrolls to where the member was, to the end, or to the first line of a story that waits for their first word. */
  showFrom(top: number | null): void;
  /**
   * Shows the end of the story, or the beginning of the last message when that is longer than the view: at once, and
   * again when the reply is there, unless the member has scrolled back meanwhile. Settles as the reply does.
   */
  follow(reply: Promise<boolean>): Promise<boolean>;
}

export function transcriptOf(app: Pick<RpChatApp, "root" | "model" | "state">): Transcript {
  const { root, model, state } = app;
  let shown: readonly Piece[] = [];
  let errorShown = "";
  const find = () => (state.route === "chat" ? root.querySelector<HTMLElement>(".transcript") : null);
  const lastBubble = () => [...root.querySelectorAll<HTMLElement>(".transcript .bubble")].at(-1) ?? null;

  /** A story in which nothing has been said yet begins with its first line. */
  const isNew = () => model.rp.turns.length < 2 && !model.rp.turns[0]?.prompt;

  const anchor = scrollAnchor();
  /** Where the member was shown what they wait for. */
  let shownAt = 0;

  let asked: { request: RunningRequest | null; after: RpTurn | undefined } = { request: null, after: undefined };
  /** The story is read before its request has ended, and then holds already what was on its way. */
  function next(turns: readonly RpTurn[]): Piece[] {
    const { active: request, state: now } = model.controller;
    const latest = turns.at(-1);
    if (!request || !writesNextTurn(now) || (latest && isAwaited(model.controller, latest))) return [];
    if (asked.request !== request) asked = { request, after: latest };
    const isTold = latest?.id !== asked.after?.id && (latest?.prompt?.content ?? "") === request.message;
    return isTold ? [] : nextPieces(request.message);
  }

  function updateStory(transcript: HTMLElement, pieces: readonly Piece[]): void {
    const latest = pieces.findLastIndex(({ kind }) => kind === "reply");
    const kept = sameUntil(shown, pieces);
    shown = pieces;
    let from = Math.min(kept, latest < 0 ? kept : latest);
    if (kept < pieces.length - AT_THE_END) {
      from = pieces.length - AT_THE_END;
      while (transcript.children.length > kept) transcript.lastElementChild?.remove();
      append(
        transcript,
        pieces.slice(kept, from).map((piece) => drawnPiece(model, piece, false)),
      );
    }
    pieces.forEach((piece, at) => {
      if (at < from) return;
      const element = transcript.children[at];
      const markup = drawnPiece(model, piece, at === latest);
      if (!element) transcript.append(atTheEnd(markup));
      else if (!redrawElement(element, markup)) element.replaceWith(atTheEnd(markup));
    });
    while (transcript.children.length > pieces.length) transcript.lastElementChild?.remove();
    const end = pieces.length - AT_THE_END;
    for (const at of [1, 2, 3, 4]) {
      const told = transcript.children[end - at];
      if (told) neverRedrawn(told);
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
    const restoreFocus = keepFocus(line, () => (writeAtOnce(app) ? null : lastBubble()));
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
      // Whoever was on a button that is gone or held now, stays on its message; behind the last reply, on the way back.
      const isComparing = document.activeElement?.matches(".variant-arrow");
      const restoreFocus = keepFocus(
        transcript,
        () => (isComparing && transcript.querySelector<HTMLElement>(".variant-arrow:enabled")) || lastBubble(),
      );
      updateStory(transcript, [...piecesOf(bundle.turns), ...next(bundle.turns)]);
      restoreFocus();
      // What another device has played comes before the reply that is read here, and the view follows the reply.
      const isRead = latest && latest === shown.at(-1)?.id && top < scrollTop + clientHeight;
      const wanted = scrollTop + (isRead ? lastTop(transcript) - top : 0);
      if (transcript.scrollTop !== wanted) transcript.scrollTop = wanted;
      // The end has moved up, and the member with it.
      shownAt -= scrollTop - transcript.scrollTop;
      anchor.scrolled();
      updateError();
    },
    place() {
      const transcript = find();
      if (!transcript) return null;
      const { scrollTop, clientHeight, scrollHeight } = transcript;
      // A reply that comes meanwhile is read from its first line, and a new story would begin again.
      if (model.controller.active || isNew()) return scrollTop;
      return scrollTop + clientHeight > scrollHeight - 2 ? null : scrollTop;
    },
    showFrom(top) {
      const transcript = find();
      if (transcript) transcript.scrollTop = top ?? (isNew() ? 0 : transcript.scrollHeight);
      if (transcript && top !== null) shownAt -= top - transcript.scrollTop;
      anchor.scrolled({ toBeginning: top === null && isNew() });
    },
    async follow(reply) {
      scrollToLatest(find());
      anchor.scrolled();
      shownAt = find()?.scrollTop ?? 0;
      const isThere = await reply;
      const transcript = find();
      if (isThere && transcript && transcript.scrollTop >= shownAt - 40) {
        scrollToLatest(transcript);
        anchor.scrolled();
      }
      return isThere;
    },
  };
}

/** Said on a page that finds such a step; where it failed, its own sentence stands. */
const UNCONFIRMED = "Your last step was not confirmed yet.";

const lastTop = (transcript: HTMLElement): number =>
  (transcript.lastElementChild as HTMLElement | null)?.offsetTop ?? 0;

function scrollToLatest(transcript: HTMLElement | null): void {
  const last = transcript?.lastElementChild;
  if (!transcript || !last) return;
  transcript.scrollTop = transcript.scrollHeight;
  const hidden = transcript.getBoundingClientRect().top - last.getBoundingClientRect().top;
  if (hidden > 0) transcript.scrollTop -= hidden + 12;
}

/** All at once: the browser then lays out once. */
function append(transcript: HTMLElement, pieces: readonly Markup[]): void {
  if (transcript.childElementCount === 0) draw(transcript, html`${pieces}`);
  else transcript.append(...elementOf(html`<div>${pieces}</div>`).children);
}

/**
 * The end is where the story opens and goes on. There, heights must be true and not guessed; and pieces change in
 * place, so that whoever listens to the page hears what is new, and not once more what they have heard or written.
 */
function atTheEnd(piece: Markup): Element {
  const element = drawnElement(piece);
  element.classList.add("near-end");
  return element;
}
const AT_THE_END = 12;
