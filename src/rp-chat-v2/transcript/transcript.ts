import "./transcript.css";
import { btn } from "../../conversation/ui-components";
import { draw, elementOf, html, type Markup } from "../../kit/html";
import type { RpChatApp } from "../app/app-types";
import { keepFocus } from "../app/focus";
import { drawnPiece, generatingBubble, memberBubble, renderAi } from "./bubbles";
import { writesNextTurn } from "./candidates";
import { type Piece, piecesOf, sameUntil } from "./pieces";
import { steadyFoot } from "./scroll-anchor";

/** The story on the page. It keeps every element that still says what the story says. */
export interface Transcript {
  /** Brings the page in line with the story; `full` after the transcript's own element was drawn anew. */
  updateChat(full?: boolean): void;
  /** Scrolls to where the member was, or to the end. */
  showFrom(top: number | null): void;
  /**
   * Shows the end of the story, or the beginning of the last message when that is longer than the view: at once, and
   * again when the reply is there, unless the member has scrolled back meanwhile. Answers what the reply comes to.
   */
  follow(reply: Promise<boolean>): Promise<boolean>;
}

export function transcriptOf(app: Pick<RpChatApp, "root" | "model" | "state">): Transcript {
  const { root, model, state } = app;
  let shown: Piece[] = [];
  let latestMarkup = "";
  let nextMarkup = "";
  let errorShown: string | null = null;
  const find = () => (state.route === "chat" ? root.querySelector<HTMLElement>(".transcript") : null);

  const foot = steadyFoot();

  function updateStory(transcript: HTMLElement, pieces: Piece[]): void {
    const kept = sameUntil(shown, pieces);
    const latest = pieces.at(-1);
    if (kept < pieces.length || kept < shown.length) {
      while (transcript.children.length > kept) transcript.lastElementChild?.remove();
      const fresh = pieces.slice(kept).map((piece) => drawnPiece(model, piece, piece === latest));
      append(transcript, fresh);
      nextMarkup = "";
    }
    shown = pieces;
    const slot = transcript.children[pieces.length - 1];
    if (latest?.kind !== "reply" || !slot) return;
    const markup = renderAi(model, latest.turn, true);
    if (kept === pieces.length && String(markup) !== latestMarkup) draw(slot, markup);
    latestMarkup = String(markup);
  }

  /** What stands after the story while it is being written: the member's words on their way, and the reply to them. */
  function updateNext(transcript: HTMLElement): void {
    const markup = writesNextTurn(model.controller.state)
      ? html`<div class="near-end" data-next-typing="true">${message(model.controller.active?.message)}${generatingBubble(model, "Generating continuation")}</div>`
      : null;
    if (String(markup ?? "") === nextMarkup) return;
    nextMarkup = String(markup ?? "");
    transcript.querySelector(":scope > [data-next-typing]")?.remove();
    if (markup) transcript.append(elementOf(markup));
  }

  const message = (text: string | undefined): Markup | null => (text ? memberBubble(model, text) : null);

  function updateError(): void {
    const line = root.querySelector("#generation-error");
    const { error } = model.controller.state;
    if (!line || error === errorShown) return;
    errorShown = error;
    const restoreFocus = keepFocus(line, () => root.querySelector("#message-input"));
    draw(line, html`${error && html`<div role="alert">${error} ${btn("retry", "Retry", "text-link")}</div>`}`);
    restoreFocus();
  }

  return {
    updateChat(full = false) {
      const transcript = find();
      const { bundle } = model.controller.state;
      if (!transcript || !bundle) return;
      if (full) {
        foot.follow(transcript);
        shown = [];
        errorShown = null;
        nextMarkup = "";
      }
      const { scrollTop } = transcript;
      // Whoever was on a button that is gone or held now, stays on its message.
      const restoreFocus = keepFocus(
        transcript,
        () => [...transcript.querySelectorAll<HTMLElement>(".bubble")].at(-1) ?? null,
      );
      updateStory(transcript, piecesOf(bundle.turns));
      updateNext(transcript);
      restoreFocus();
      if (transcript.scrollTop !== scrollTop) transcript.scrollTop = scrollTop;
      foot.scrolled();
      updateError();
    },
    showFrom(top) {
      const transcript = find();
      if (transcript) transcript.scrollTop = top ?? transcript.scrollHeight;
      foot.scrolled();
    },
    async follow(reply) {
      scrollToLatest(find());
      foot.scrolled();
      const shownAt = find()?.scrollTop ?? 0;
      const isThere = await reply;
      const transcript = find();
      if (isThere && transcript && transcript.scrollTop >= shownAt - 40) {
        scrollToLatest(transcript);
        foot.scrolled();
      }
      return isThere;
    },
  };
}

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
  // The end is where the story opens: there, heights must be true and not guessed.
  for (const element of [...transcript.children].slice(-Math.min(12, pieces.length))) {
    element.classList.add("near-end");
  }
}
