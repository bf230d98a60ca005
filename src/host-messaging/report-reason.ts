/*
 * Wraps a dialog with a form in a promise, so that a caller can simply await the reason. The
 * promise is settled in one place, when the dialog has closed, whether by sending or cancelling.
 */
import { openDialog } from "../kit/dialog";
import { html } from "../kit/html";
import { partOf } from "../kit/part-of";

/** Asks what happened. Returns null if the member cancels. `written` is the text of a report that couldn't be sent. */
export function askReportReason(about?: { kind: string; id: string; written?: string }): Promise<string | null> {
  return new Promise((answer) => {
    // Stays null unless the form is submitted, which is how cancelling is told apart.
    let reason: string | null = null;
    const { element, close } = openDialog({
      label: "Report conversation",
      closed: () => answer(reason),
      body: html`<form>
        <h2>Report conversation</h2>
        <label class="field">
          <span class="field-label">What happened?</span>
          <textarea name="reason" rows="4" required minlength="8" maxlength="1000">${about?.written}</textarea>
        </label>
        <div class="app-dialog-actions">
          <button type="button" class="button quiet" data-close>Cancel</button>
          <button type="submit" class="button">Submit report</button>
        </div>
      </form>`,
    });
    const field = partOf<HTMLTextAreaElement>(element, "textarea");
    partOf(element, "form").addEventListener("submit", (event) => {
      // Otherwise the browser would send the form itself and leave the page.
      event.preventDefault();
      // Must come before `close`, because `closed` reads it.
      reason = field.value;
      close();
    });
    field.focus();
  });
}
