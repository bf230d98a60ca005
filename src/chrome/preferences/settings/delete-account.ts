import { openDialog } from "../../../kit/dialog";
import { html } from "../../../kit/html";

/** Tells what deleting an account means. The service that would do it isn't connected, so nothing can be sent. */
export function explainDeletion(): void {
  openDialog({
    label: "Delete account",
    className: "account-delete-dialog",
    body: html`<h2>Delete account</h2>
      <p>Ordinary account deletion includes a 30-day recovery period where eligible. GDPR erasure remains independent.
        Approved public creations may remain as Deleted Creator; lawful retention exceptions apply. The account-deletion
        service is not connected, so no request is submitted.</p>
      <div class="app-dialog-actions">
        <button type="button" class="button danger account-delete-button" disabled>Delete account</button>
        <button type="button" class="button quiet" data-close autofocus>Cancel</button></div>`,
  });
}
