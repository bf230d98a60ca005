import { closeMark } from "../../kit/control-art";
import "./app-dialog.css";
import { btn } from "../../chat-ui/ui-components";
import { preventAccidentalAnswer } from "../../kit/dialog";
import { draw, html, type Markup, type MarkupValue } from "../../kit/html";
import { markFieldsSaved } from "../../kit/mark-fields-saved";
import type { DialogSubmit, RpChatApp } from "./app-types";
import { keepFocus } from "./focus";

/** By the app's root: returns the focus to where it was before the dialog opened. */
const returnFocus = new WeakMap<HTMLElement, () => void>();

/** The app's own dialog. Modules may have others. */
export const dialogOf = ({ root }: Pick<RpChatApp, "root">): HTMLDialogElement | null =>
  root.querySelector<HTMLDialogElement>(":scope > dialog");

/**
 * Opens the app's one dialog, or replaces what it shows. The body is wrapped in a form: submitting it calls `submit`
 * with the values of its named fields, once at a time. `submit` has to close the dialog.
 */
export function openAppDialog(app: RpChatApp, title: string, body: Markup, submit?: DialogSubmit): void {
  const dialog = dialogOf(app);
  if (!dialog) return;
  if (!dialog.open) returnFocus.set(app.root, keepFocus(app.root));
  markFieldsSaved(dialog);
  for (const name of ["class", "style", "aria-describedby"]) dialog.removeAttribute(name);
  draw(
    dialog,
    html`
      <form id="dialog-form">
        <div class="dialog-heading">
          <h2>${title}</h2>
          ${btn("close-dialog", closeMark(), "icon-button", { "aria-label": "Close dialog" })}
        </div>
        ${body}
      </form>
      <p class="toast" role="status"></p>
    `,
  );
  app.state.dialog = submit ?? null;
  if (!dialog.open) dialog.showModal();
  const first =
    dialog.querySelector<HTMLElement>(":is(input, textarea, select):not([hidden], [type=hidden])") ??
    dialog.querySelector<HTMLElement>('button:not([data-action="close-dialog"])') ??
    dialog.querySelector<HTMLElement>("button");
  first?.focus();
}

export function closeDialog(app: RpChatApp): void {
  const dialog = dialogOf(app);
  if (dialog?.open) dialog.close();
  clearClosedDialog(app);
}

/** Clears up after the dialog has closed, even when the browser has closed it (Escape). */
export function clearClosedDialog(app: RpChatApp): void {
  const dialog = dialogOf(app);
  if (dialog) markFieldsSaved(dialog);
  dialog?.replaceChildren();
  app.state.dialog = null;
  // A member who has already gone on to another field keeps the focus there.
  if (document.activeElement === document.body) returnFocus.get(app.root)?.();
  returnFocus.delete(app.root);
}

/**
 * Asks the member to confirm a lasting change. `answer` is the button that confirms: red, unless nothing is lost. The
 * dialog closes before `confirmed` runs; if that fails, a toast says why.
 */
export function confirmFirst(
  app: RpChatApp,
  title: string,
  text: string,
  confirmed: () => void | Promise<void>,
  answer: Markup,
): void {
  openAppDialog(app, title, html`<p>${text}</p>${dialogActions(btn("close-dialog", "Cancel"), answer)}`, async () => {
    closeDialog(app);
    await confirmed();
  });
  const question = dialogOf(app)?.querySelector("form");
  if (question)
    preventAccidentalAnswer(question, question.querySelector('.dialog-actions [data-action="close-dialog"]'));
}

export const dialogActions = (...buttons: MarkupValue[]): Markup => html`<div class="dialog-actions">${buttons}</div>`;

/** The button of a dialog that only shows something. */
export const doneButton = (label = "Done"): Markup => dialogActions(btn("close-dialog", label, "primary"));
