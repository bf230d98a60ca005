/*
 * Opens the menu of one message and carries out its actions: copying, editing and deleting. The
 * menu stores the message's id in `app.state.selected`, and the actions read it from there, as
 * they receive only the app. Copying works for any message found in the turns, while editing and
 * deleting first refuse to run during a reply. Because the story can change while a dialog or an
 * editor is open, both check again at the moment of saving or deleting.
 */
import { area, btn, icon, submitButton } from "../../chat-ui/ui-components";
import { html } from "../../kit/html";
import { viewSize } from "../../kit/place-menu";
import { closeDialog, confirmFirst, dialogActions, dialogOf, doneButton, openAppDialog } from "../app/app-dialog";
import type { RpChatApp } from "../app/app-types";
import { beginSlowAction } from "../app/slow-action";
import { toast } from "../app/toast";
import type { Action, Actions } from "../app/tool";
import { openEditor } from "../editors/open-editor";
import { latestTurnIds } from "../model/attempts";
import type { RpTurn } from "../model/types";
import { repliesOf } from "../transcript/replies";
import { countDeletedFrom } from "./count-deleted";
import { menuPlace } from "./menu-place";

/**
 * The selection is set before the dialog opens, since its rows carry only an action name and no
 * id.
 */
export function messageMenu(app: RpChatApp, id: string): void {
  app.state.selected = id;
  const { controller, data } = app.model;
  // If the story has gone on since the member began to edit, they can still read and copy what they wrote.
  const unsavedEdit = data.formDrafts[draftKeyOf(id)] && "Show unsaved edit";
  // An editable message gets the usual label even if it has a draft. With neither, the value is
  // falsy and the row is left out.
  const editButton = isEditable(controller.latest(), id) ? "Edit latest message" : unsavedEdit;
  openAppDialog(
    app,
    "Message actions",
    html`
      <div class="action-list">
        ${btn("copy-message", html`${icon("copy")}Copy message`, "action-row")}
        ${editButton && btn("edit-message", html`${icon("edit")}${editButton}`, "action-row")}
        ${btn("delete-message", html`${icon("trash")}Delete From Here`, "action-row danger")}
      </div>
      <small class="action-note">
        Older messages cannot be edited. Deletion removes this message and everything after it.
      </small>
    `,
  );
  // This has to follow the opening, because the place depends on the height of the dialog that is
  // now on the page.
  placeBeside(app, id);
}

/**
 * The menu looks for a draft under the same key that the editor stores it under, so both must use
 * this function.
 */
const draftKeyOf = (id: string): string => `message ${id}`;

function placeBeside(app: RpChatApp, id: string): void {
  const dialog = dialogOf(app);
  if (!dialog) return;
  dialog.classList.add("message-options-popup");
  // The id is escaped because it goes into a selector. If the message isn't drawn, null makes
  // `menuPlace` use the right edge and half the window's height.
  const message = app.root.querySelector(`.transcript [data-mid="${CSS.escape(id)}"]`)?.getBoundingClientRect() ?? null;
  const { width, left, top } = menuPlace(message, dialog.offsetHeight, viewSize());
  Object.assign(dialog.style, { inlineSize: `${width}px`, left: `${left}px`, top: `${top}px` });
}

/**
 * Only the latest turn qualifies, and only until one of its variants is committed. Its message and
 * its replies can both be edited.
 */
const isEditable = (latest: RpTurn | undefined, id: string): boolean =>
  latest !== undefined &&
  latest.committedVariantId === null &&
  (latest.prompt?.id === id || repliesOf(latest).some((reply) => reply.id === id));

/**
 * Searches messages and all variants, including replies that aren't displayed. An unknown id or
 * null gives an empty text.
 */
function messageText({ model }: RpChatApp, id: string | null): string {
  for (const { prompt, variants } of model.rp.turns) {
    if (prompt?.id === id) return prompt?.content ?? "";
    const variant = variants.find((each) => each.id === id);
    if (variant) return variant.content;
  }
  return "";
}

const copyMessage: Action = async (app) => {
  const text = messageText(app, app.state.selected);
  try {
    // A refused permission and a browser without `navigator.clipboard` both end in the catch,
    // where the member gets the text to copy by hand.
    await navigator.clipboard.writeText(text);
  } catch {
    openAppDialog(
      app,
      "Copy message",
      html`${area("copy", "Select and copy", text, { readonly: true })}${doneButton()}`,
    );
    // Without this return, the dialog just opened would be closed again and success reported.
    return;
  }
  closeDialog(app);
  toast(app, "Message copied");
};

/** Editing and deleting remove what follows the message, and so would also remove the message that is being sent. */
function refuseDuringReply({ model }: RpChatApp): void {
  if (model.controller.active)
    throw new Error("A reply is still being written. Wait for it to finish, then try again.");
}

/**
 * Also opens for a message that can no longer be edited, so that its draft can be read; saving
 * then fails at the check in `save`.
 */
const editMessage: Action = (app) => {
  refuseDuringReply(app);
  const { model, state } = app;
  const id = state.selected ?? "";
  const body = () =>
    html`
      ${area("content", "Message", messageText(app, id), { required: true })}
      ${dialogActions(submitButton(model.texts.saveEdit))}
    `;
  openEditor(app, {
    title: isEditable(model.controller.latest(), id) ? "Edit latest message" : "Unsaved edit",
    draftKey: draftKeyOf(id),
    body: body(),
    // An empty text is also what `messageText` gives for a message that has gone, so there is no
    // body in that case.
    currentBody: () => (messageText(app, id) ? body() : undefined),
    async save({ content }) {
      if (content === undefined) return;
      const latest = model.controller.latest();
      // Looked up at saving time, not when the editor opened. A reply passes only while it is the
      // displayed variant of the latest turn.
      const isPrompt = latest?.prompt?.id === id;
      // `editLatest` changes the latest message, which may be another one by now.
      if (!isPrompt && latest?.displayedVariantId !== id) {
        throw new Error("The story has continued since then, and you can only edit its latest message.");
      }
      // A falsy result means that nothing was edited, so the error is thrown before `save` can
      // run.
      const edited = await model.editLatest(isPrompt ? "user" : "ai", content);
      if (!edited) throw new Error(model.controller.state.error ?? "The message could not be edited.");
      await model.save();
      return isPrompt ? "Prompt updated. Regenerate to replace stale alternatives." : model.texts.replyEdited;
    },
  });
};

const deleteMessage: Action = (app) => {
  refuseDuringReply(app);
  const { model, state } = app;
  const id = state.selected;
  // Null, an empty id and a message that has left the story all end in the error below, before any
  // question is asked.
  const deleted = id && countDeletedFrom(model.rp.turns, id);
  if (!deleted) throw new Error("This message is no longer part of the story.");
  // Taken together with the count, before the member answers. Read inside the callback, the ids
  // would include turns that arrived while the question stood open.
  const turnIds = latestTurnIds(model.rp.turns);
  confirmFirst(
    app,
    "Delete From Here?",
    model.texts.deletionQuestion(deleted),
    async () => {
      const started = beginSlowAction(app);
      toast(app, "Deleting…");
      // Fails if the story has gone on elsewhere: nothing is deleted that the question didn't count.
      await model.deleteFrom(id, turnIds);
      started.finish(model.texts.deleted);
    },
    submitButton("Delete from here", "danger"),
  );
};

/**
 * The keys must match the names given to `btn` in `messageMenu`.
 */
export const MESSAGE_ACTIONS: Actions = {
  "copy-message": copyMessage,
  "edit-message": editMessage,
  "delete-message": deleteMessage,
};
