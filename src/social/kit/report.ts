/*
 * Asks a member why something is reported and, in `report`, also sends the answer. The dialog is a
 * form inside a sheet, and its submit action reads the form and waits for the optional `send`.
 * `report` supplies a `send` that calls the social layer, so its thanks appear only after the
 * report was accepted.
 */
import { elementOf, html } from "../../kit/html";
import { REPORT_REASONS } from "../contracts";
import { socialLayer } from "../data";
import type { ReportRequest } from "../records";
import { sheet } from "./sheet";
import { toast } from "./toast";

export interface ReportAnswer {
  reason: string;
  details: string;
}

/** Asks for the reason of a report. Returns null if the member cancels. */
export function reportDialog({
  targetType,
  label = targetType,
  send,
}: {
  targetType: string;
  label?: string;
  /** Sends the report. The dialog closes only once it has arrived, so that a failure loses no text. */
  send?: (reported: ReportAnswer) => Promise<unknown>;
}): Promise<ReportAnswer | null> {
  // Kept as an element, not markup, because `answer` reads the form's fields later. The first
  // reason starts out checked.
  const body = elementOf<HTMLFormElement>(
    html`<form class="social-report">
      <fieldset>
        <legend>Why are you reporting this ${label}?</legend>
        ${REPORT_REASONS.map(
          ([reason, text], at) =>
            html`<label>
              <input type="radio" name="reason" value="${reason}" ${at === 0 && "checked"}>
              <span>${text}</span>
            </label>`,
        )}
      </fieldset>
      <textarea name="details" rows="3" maxlength="980" placeholder="Add details (optional)"
        aria-label="Report details"></textarea>
      <p class="social-note">Reports go to the REROZORA safety team. The person won’t be told who reported them.</p>
    </form>`,
  );
  // The sheet's button does the sending. Without this, a submit by the browser itself would load a
  // new page.
  body.addEventListener("submit", (event) => event.preventDefault());
  async function answer(): Promise<ReportAnswer> {
    // Read at the press, so it holds the current choice. Details of only spaces become an empty
    // text.
    const given = new FormData(body);
    const reported = {
      reason: String(given.get("reason") ?? "other"),
      details: String(given.get("details") ?? "").trim(),
    };
    // A rejection leaves this function before it returns an answer, which keeps the sheet open.
    // Without `send`, the answer goes straight to the caller.
    await send?.(reported);
    return reported;
  }
  return sheet({
    title: `Report ${label}`,
    body,
    testid: "social-report",
    actions: [
      { label: "Cancel", cancel: true },
      { label: "Submit report", look: "danger", testid: "report-submit", run: answer },
    ],
  });
}

/** Asks for the reason, sends the report and thanks the member. */
export async function report(
  targetType: ReportRequest["targetType"],
  targetId: string,
  label?: string,
): Promise<boolean> {
  const send = (reported: ReportAnswer) => socialLayer().report({ targetType, targetId, ...reported });
  // Null means that the member cancelled, so there is no toast.
  if (!(await reportDialog({ targetType, label, send }))) return false;
  toast("Report submitted. Thank you for helping keep REROZORA safe.");
  return true;
}
