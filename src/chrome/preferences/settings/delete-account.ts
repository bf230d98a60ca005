/*
 * Fills a dialog with fixed text and three controls: a disabled delete button, a link to the
 * contact view of the support page, and Cancel. No handler is attached here and nothing is sent,
 * so opening the dialog leaves the account as it is.
 */
import { pageAddress } from "../../../kit/address";
import { openDialog } from "../../../kit/dialog";
import { html } from "../../../kit/html";

/** Explains what deleting an account means, that it can't be done here yet, and whom to ask until then. */
export function explainDeletion(): void {
  // `autofocus` is on Cancel, so a key pressed right after opening can only close the dialog.
  openDialog({
    label: "Delete account",
    className: "account-delete-dialog",
    body: html`<h2>Delete account</h2>
      <p>Ordinary account deletion includes a 30-day recovery period where eligible. GDPR erasure remains independent.
        Approved public creations may remain as Deleted Creator; lawful retention exceptions apply. The account-deletion
        service is not connected, so no request is submitted.</p>
      <p>Until it is, contact Support and we’ll delete your account for you.</p>
      <div class="app-dialog-actions">
        <button type="button" class="button danger account-delete-button" disabled>Delete account</button>
        <a class="button quiet" href="${pageAddress("support", { view: "contact" })}">Contact Support</a>
        <button type="button" class="button quiet" data-close autofocus>Cancel</button></div>`,
  });
}
