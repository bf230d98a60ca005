/*
 * Draws a conversation as roleplay bubbles and lets members delete their own messages. Holding a
 * bubble opens its options, which lead to a dialog, which calls the `onDelete` that the caller
 * gave. Nothing is removed from the screen here: the caller draws again with new messages. Each
 * place has one set of listeners, kept in `lifetimes` and replaced with each drawing.
 */
import { notice } from "../chat-ui/members/notice";
import { listenForMenu } from "../chat-ui/open-menu";
import { rpBubbleHTML, rpProse } from "../chat-ui/ui-components";
import { openDialog, preventAccidentalAnswer } from "../kit/dialog";
import { html, type Markup } from "../kit/html";
import { timeFormatter } from "../kit/local-time";
import { partOf } from "../kit/part-of";
import { messageOf } from "../kit/read";
import { redraw } from "../kit/redraw";
import type { RpBubbleData } from "../social/transport/messaging-api";

/**
 * The result is awaited, so a rejected promise keeps the dialog open and shows a notice.
 */
type Remove = (messageId: string) => unknown;

export interface BubblesOptions {
  root: HTMLElement;
  messages: readonly RpBubbleData[];
  /** Without it no message has options. */
  onDelete?: Remove;
}

/** Draws the messages and scrolls to the end. Returns a function that empties the place. */
export function renderRpBubbles({ root, messages, onDelete }: BubblesOptions): () => void {
  // Removes the listeners of the last drawing. Otherwise one press would open several dialogs.
  lifetimes.get(root)?.abort();
  const lifetime = new AbortController();
  lifetimes.set(root, lifetime);
  redraw(root, html`${messages.map((message) => bubble(message, onDelete !== undefined))}`);
  if (onDelete) listenForMenu(root, (id) => askToDelete(id, onDelete), lifetime.signal, "data-hold-options");
  // Must follow the drawing, because the height has to include the new messages.
  root.scrollTop = root.scrollHeight;
  // Empties the place whatever it shows by then, so a caller that draws repeatedly should keep the
  // function from the latest call.
  return () => {
    lifetime.abort();
    redraw(root, html``);
  };
}

/**
 * Keyed weakly, so a place that has left the page isn't kept in memory by its entry.
 */
const lifetimes = new WeakMap<Element, AbortController>();

const clockOf = timeFormatter({ hour: "2-digit", minute: "2-digit" });
const OPTIONS = "Press and hold, right click, or press Shift F10 for message options.";

function bubble(message: RpBubbleData, canDelete: boolean): Markup {
  const { id, direction, authorName, avatarUrl, text, timestamp, seen, deleted } = message;
  const isOwn = direction === "outgoing";
  // The attribute set from this is what the menu listens for. Messages from others and deleted
  // ones therefore don't react.
  const hasOptions = canDelete && isOwn && !deleted;
  // An incoming message yields `false` as its second part, which the filter removes: it shows just
  // the time, while an own message shows the time, a dot and "Read" or "Sent".
  const details = [clockOf(Date.parse(timestamp)), isOwn && (seen ? "Read" : "Sent")].filter(Boolean).join(" · ");
  const withText = rpBubbleHTML({
    direction,
    name: authorName,
    portrait: avatarUrl,
    id,
    label: isOwn ? "Your message" : `Message from ${authorName}`,
    contentHTML: rpProse(text),
    actionsHTML: html`<small class="talk-meta">${details}</small>`,
    extra: hasOptions ? { "data-hold-options": id, "aria-description": OPTIONS } : {},
  });
  return html`<div data-key="${id}">${withText}</div>`;
}

function askToDelete(id: string, remove: Remove): void {
  // Keeps the dialog from being dismissed while the deletion is under way, so its outcome can
  // still be shown there.
  let isWorking = false;
  const { element, close } = openDialog({
    label: "Delete your message?",
    mayClose: () => !isWorking,
    body: html`
      <h2>Delete your message?</h2>
      <p>The message will be marked as deleted in this conversation.</p>
      <div class="app-dialog-actions">
        <button type="button" class="button quiet" data-close>Cancel</button>
        <button type="button" class="button danger" data-confirm>Delete message</button>
      </div>
    `,
  });
  const confirm = partOf<HTMLButtonElement>(element, "[data-confirm]");
  preventAccidentalAnswer(element, partOf(element, "[data-close]"));
  confirm.addEventListener("click", async () => {
    // Stops a second press from sending the deletion twice.
    confirm.disabled = true;
    isWorking = true;
    try {
      await remove(id);
      close();
    } catch (failure) {
      // The dialog stays open and the button works again, so the member can retry.
      notice(messageOf(failure, "The message could not be deleted."));
      confirm.disabled = false;
    } finally {
      isWorking = false;
    }
  });
}
