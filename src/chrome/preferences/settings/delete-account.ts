import { pageAddress } from "../../../kit/address";
import { openDialog } from "../../../kit/dialog";
import { html } from "../../../kit/html";

/** Tells what deleting an account means, and who does it as long as the service can't. */
export function explainDeletion(): void {
  openDialog({
    label: "Delete account",
    className: "account-delete-dialog",
    body: html`<h2>Delete account</h2>
      <p>Ordinary account deletion includes a 30-day recovery period where eligible. GDPR erasure remains independent.
        Approved public creations may remain as Deleted Creator; lawful retention exceptions apply.</p>
      <p>Accounts can’t be deleted here yet. Write to Support, and it is done for you.</p>
      <div class="app-dialog-actions">
        <a class="button" href="${pageAddress("support", { view: "contact" })}">Write to Support</a>
        <button type="button" class="button quiet" data-close autofocus>Cancel</button></div>`,
  });
}
