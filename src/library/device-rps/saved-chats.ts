/*
 * Shows the stored conversations of a story in a dialog, where each can be opened for reading or
 * cloned. Both dialogs use the same `PageDialog`, so opening a conversation shows it in place of
 * the list. A clone is written to the device first, and then the list is built again from storage
 * so that it includes the copy.
 */
import { accountStore } from "../../backend/account-store";
import { closestTo } from "../../kit/closest-to";
import { html, type Markup } from "../../kit/html";
import { localTime } from "../../kit/local-time";
import type { PageDialog } from "../../kit/page-dialog";
import { pluralize } from "../../kit/pluralize";
import { recordOf, textOf } from "../../kit/read";
import { changeJson, type Store } from "../../kit/storage";
import { hasId, SAVED_CHATS_KEY, type SavedChat, savedChatsOf, storedRows } from "./device-rps";
import { messageList, shownMessage } from "./message-list";

/** Shows the whole conversation in a dialog: the RP chat opens only stories that are saved to the account. */
export function openSavedChat(dialog: PageDialog, { title, messages }: SavedChat): void {
  // The arrow function passes the message alone. With `map(shownMessage)` the index would arrive
  // as `maxLength`, and the second message would be cut to one character.
  const shown = messages.map((message) => shownMessage(message));
  dialog.show(title, shown.length > 0 ? messageList(shown) : html`<p>This conversation has no messages.</p>`);
}

/** Lists the conversations of a story. Each can be read, or copied to continue it differently. */
export function savedChatsDialog(dialog: PageDialog, rpId: string): void {
  const chats = savedChatsOf(rpId);
  const element = dialog.show(
    "Saved Chats",
    html`
      <p class="field-hint">
        Saved conversations for this RP. Clone creates an independent local copy of the saved conversation data.
      </p>
      ${
        chats.length > 0
          ? html`<ul class="saved-chats">${chats.map(chatRow)}</ul>`
          : html`<p>No saved chats for this RP yet.</p>`
      }
    `,
  );
  element.addEventListener("click", (event) => {
    const control = closestTo(event, "[data-chat]");
    // A click outside the buttons gives no control, hence no id and no chat, and the next line
    // ends there.
    const chat = chats.find(({ id }) => id === control?.closest<HTMLElement>("li")?.dataset.id);
    if (!control || !chat) return;
    if (control.dataset.chat === "open") openSavedChat(dialog, chat);
    else if (cloneChat(accountStore, chat.id)) savedChatsDialog(dialog, rpId);
    else dialog.refuse("Storage unavailable", "Changes could not be saved on this device.");
  });
}

/**
 * The handler in `savedChatsDialog` depends on this markup: it reads the action from `data-chat`
 * and the id from the surrounding `li`.
 */
const chatRow = ({ id, title, demo, messages, updated }: SavedChat): Markup => html`<li data-id="${id}">
    <strong>${title}</strong>
    <span>${demo && "Demo · "}${pluralize(messages.length, "stored message")} · ${localTime(updated)}</span>
    <div><button type="button" class="button quiet" data-chat="open">Open</button>
      <button type="button" class="button quiet" data-chat="clone">Clone conversation</button></div></li>`;

/** False when the device had no room for the copy. */
function cloneChat(device: Store, id: string): boolean {
  // One moment serves both the new id and `updated`. As the copy gets the current time,
  // `newestChat` will normally pick it over its original.
  const now = new Date();
  const isOriginal = hasId(id);
  // Works on the stored rows, so the copy keeps `rpId`, the messages and fields that `SavedChat`
  // doesn't name. If several rows share the id, the first is copied; if none has it, nothing is
  // added.
  const clones = (chats: unknown[]) =>
    chats
      .filter(isOriginal)
      .slice(0, 1)
      .map((chat) => {
        const original = recordOf(chat);
        const title = `${textOf(original.title)} (Copy)`;
        return { ...original, id: `chat-${now.getTime()}`, title, clonedFrom: id, updated: now.toISOString() };
      });
  return changeJson(device, SAVED_CHATS_KEY, storedRows, (chats) => [...chats, ...clones(chats)]) !== null;
}
