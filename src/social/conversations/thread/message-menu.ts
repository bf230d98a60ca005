/*
 * Opens the menu of one message, with actions that depend on whose message it is and on what the
 * service supports. Editing and deleting wait for the service and then pass a changed copy to
 * `changed`; the message that was given is never altered.
 */
import { isolateBidi } from "../../../kit/bidi";
import { socialLayer } from "../../data";
import { copy } from "../../kit/copy";
import { report } from "../../kit/report";
import { confirm, menu, prompt } from "../../kit/sheet";
import type { Message } from "../../records";
import { messageBody } from "../../safety";

/** `author` is null for the member's own message. `changed` receives the message after it was edited or deleted. */
export function messageMenu(message: Message, author: string | null, changed: (now: Message) => void): void {
  const layer = socialLayer();
  const { id, conversationId, body } = message;
  const isOwn = author === null;

  async function edit(): Promise<void> {
    const text = await prompt({
      title: "Edit message",
      label: "Message",
      value: body,
      max: 4000,
      multiline: true,
      // Unchanged text counts as saved without a call to the service.
      save: async (text) => text === body || layer.editMessage(conversationId, id, text),
    });
    // An empty result or the same text leaves the message as it was. Otherwise the copy is made
    // here, with the time of this device as `editedAt`.
    if (text && text !== body) changed({ ...message, body: text, editedAt: new Date().toISOString() });
  }

  async function remove(): Promise<void> {
    const isSure = await confirm({
      title: "Delete this message?",
      body: "It will show as deleted for everyone in this conversation.",
      confirmLabel: "Delete",
      danger: true,
    });
    if (!isSure) return;
    // If this fails, `changed` isn't reached, so the message isn't marked as deleted while the
    // service still has it.
    await layer.deleteMessage(conversationId, id);
    changed({ ...message, deletedAt: new Date().toISOString() });
  }

  // A condition that doesn't hold puts false in the list instead of an action.
  void menu(isOwn ? "Your message" : `Message from ${isolateBidi(author)}`, [
    { label: "Copy text", run: () => copy(messageBody(message)) },
    isOwn && layer.supports("editMessage") && { label: "Edit message", run: edit },
    isOwn && layer.supports("deleteMessage") && { label: "Delete message", danger: true, run: remove },
    !isOwn &&
      layer.supports("report", "message") && {
        label: "Report message",
        danger: true,
        run: () => report("message", id, "message"),
      },
  ]);
}
