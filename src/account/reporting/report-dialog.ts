/*
 * Opens a dialog in which a member gives a reason for reporting content, and passes the report to
 * an adapter. Without an adapter, or for content whose id the service doesn't know, the dialog
 * only explains why nothing can be sent. Otherwise each submit builds a report, waits for a
 * receipt, and either leaves the form filled in for another attempt or turns it into a
 * confirmation. One flag and one request id last as long as the dialog and link these attempts.
 */
import "./reporting.css";
import { currentMemberId } from "../../backend/client";
import { SIGN_IN_FIRST } from "../../backend/transport/session";
import { whileBusy } from "../../kit/busy";
import { openDialog } from "../../kit/dialog";
import { onPageEvent } from "../../kit/events";
import { html, type Markup } from "../../kit/html";
import { newId } from "../../kit/ids";
import { partOf } from "../../kit/part-of";
import { messageOf, recordOf, textOf } from "../../kit/read";
import { say } from "../../kit/status";
import { withTimeout } from "../../kit/wait";
import { typedIn } from "../look/fields";
import {
  type ContentReport,
  type ContentReportAdapter,
  isKnownToService,
  REASONS,
  type ReportableContent,
  titleOf,
} from "./report";

/**
 * In milliseconds. When the time is up, the answer counts as null, which has no receipt and so
 * ends as unconfirmed.
 */
const SEND_TIMEOUT = 15_000;
const UNCONFIRMED = "Could not confirm your report was received. Please try again.";

/**
 * Asks what is wrong with the content and sends the report. The dialog can't be closed while it waits for the answer.
 */
export function openReport(
  content: ReportableContent,
  adapter: ContentReportAdapter | null,
  trigger?: HTMLElement | null,
): void {
  const kind = textOf(content.kind);
  // Made here and not in the submit handler, where a second attempt would get a new id.
  const requestId = newId();
  let isSending = false;
  const dialog = openDialog({
    label: `Report ${kind}`,
    className: "content-report-dialog",
    body: dialogMarkup(kind, titleOf(content)),
    mayClose: () => !isSending,
    // The button that opened the dialog may have been removed from the page in the meantime, so it
    // gets the focus only if it is still there.
    closed() {
      stopListening();
      if (trigger?.isConnected) trigger.focus();
    },
  });
  const writtenBy = currentMemberId();
  // Closes the dialog when another member signs in: they must not see this text, or send it under their name.
  const stopListening = onPageEvent("rerozora:session", () => {
    // Signing out closes the dialog as well. If nobody was signed in when it opened, it stays
    // open, so a visitor who signs in keeps the text.
    if (writtenBy && currentMemberId() !== writtenBy) dialog.close();
  });
  const form = partOf<HTMLFormElement>(dialog.element, "form");
  const fields = partOf<HTMLFieldSetElement>(form, "fieldset");
  const reason = partOf<HTMLSelectElement>(form, "select");
  const explanation = partOf<HTMLTextAreaElement>(form, "textarea");
  const cancel = partOf<HTMLButtonElement>(form, "[data-close]");
  const submit = partOf<HTMLButtonElement>(form, "[type=submit]");
  const status = form.querySelector<HTMLElement>(".status-line");
  reason.focus();
  // Returns before the submit handler is added. A missing adapter decides the message even if the
  // id is unknown too.
  if (!adapter || !isKnownToService(content)) {
    submit.disabled = true;
    say(
      status,
      adapter
        ? "You can’t report this here. Tell us about it in Support › Contact Us."
        : "Reporting is not connected for this preview. No report will be sent.",
    );
    return;
  }

  const check = () => {
    // "  spam  " counts as 4 characters and is too short, while " spam and ads " counts as 12. The
    // empty message for valid input is needed: the browser holds back the submit event as long as
    // a custom message is set.
    const tooShort = reason.value === "other" && explanation.value.trim().length < 8;
    explanation.setCustomValidity(tooShort ? "Please explain the reason (at least 8 characters)." : "");
  };
  form.addEventListener("input", check);
  form.addEventListener("change", check);
  form.addEventListener("submit", async (event) => {
    event.preventDefault();
    const report = {
      contentId: textOf(content.id),
      kind,
      reason: typedIn(form, "reason"),
      explanation: explanation.value.trim(),
      requestId,
    };
    // Must be set before the wait and cleared after a failure too, or the dialog could never be
    // closed again.
    isSending = true;
    const sent = await whileBusy(
      { controls: [submit, cancel, fields], status, running: "Sending report…", failed: whyUnsent },
      () => sendReport(adapter, report),
    );
    isSending = false;
    if (!sent.done) return;
    say(status, "Report received. Thank you for helping us review this content.", "done");
    fields.disabled = true;
    submit.hidden = true;
    // The submit button, which may have had the focus, is hidden now, so the focus moves to the
    // button that is left.
    cancel.textContent = "Done";
    cancel.focus();
  });
}

/** A visitor must not be told to try again: that would never work. */
const whyUnsent = (failure: unknown): string =>
  messageOf(failure, "") === SIGN_IN_FIRST ? "Sign in to report this. Nothing was sent." : UNCONFIRMED;

/**
 * Resolves only if the adapter accepted the report and gave a receipt: { accepted: true } alone
 * throws. The time limit doesn't stop the adapter's call, so a report may still arrive after it,
 * which is why the message says "could not confirm" and not that sending failed.
 */
async function sendReport(adapter: ContentReportAdapter, report: ContentReport): Promise<void> {
  // In `then`, so that an adapter that throws at once is treated like one whose promise fails.
  const answer = Promise.resolve().then(() => adapter.submit(report));
  const { accepted, receiptId } = recordOf(await withTimeout(answer, SEND_TIMEOUT, () => null));
  if (accepted !== true || !textOf(receiptId)) throw new Error(UNCONFIRMED);
}

/**
 * The empty first option together with `required` makes the browser ask for a reason. The buttons
 * are outside the fieldset, so that "Done" still works once the fieldset is disabled.
 */
const dialogMarkup = (kind: string, title: string): Markup => html`
  <form>
    <h2 id="content-report-heading">Report ${kind}</h2>
    <p class="content-report-title">${title}</p>
    <fieldset>
      <div class="field">
        <label for="content-report-reason">Reason</label>
        <select id="content-report-reason" name="reason" required>
          <option value="">Choose a reason</option>
          ${REASONS.map(([value, label]) => html`<option value="${value}">${label}</option>`)}
        </select>
      </div>
      <div class="field">
        <label for="content-report-text">Tell us more (optional)</label>
        <textarea id="content-report-text" name="explanation" rows="4" maxlength="2000"
          placeholder="Explain what should be reviewed. Avoid sharing private information."></textarea>
      </div>
    </fieldset>
    <p class="status-line" role="status"></p>
    <div class="content-report-actions app-dialog-actions">
      <button type="button" class="button quiet" data-close>Cancel</button>
      <button type="submit" class="button">Submit report</button>
    </div>
  </form>
`;
