/*
 * Draws the form for appealing a strike and handles what is typed and sent in it. Text goes into a
 * map that outlives a redraw of the screen and, where possible, into the device's storage. Both
 * copies are dropped only after the service has returned the appeal. appealForm must be drawn
 * first, since answerAppeal finds its parts in that markup.
 */
import { whileBusy } from "../../kit/busy";
import { html, type Markup } from "../../kit/html";
import { markFieldsSaved } from "../../kit/mark-fields-saved";
import { partOf } from "../../kit/part-of";
import { say } from "../../kit/status";
import { appealStrike } from "../../service/safety";
import { accountService } from "../account-service";
import { accountProblem } from "../failure-text";
import { typedIn } from "../look/fields";
import { wasRefused } from "../refused";
import { keepReply, storedReply } from "../tickets/draft";

const UNCONFIRMED = "The service did not confirm your appeal. Please reload your status before retrying.";
export const RELOAD = "Reload safety status";

/** Appeals that the member has begun to write, by strike. They are also stored on the device, if it has room. */
export type UnsentAppeals = Map<string, string>;

/**
 * The map comes before the stored copy, and `??` keeps an emptied text empty instead of bringing
 * the stored one back.
 */
export const appealForm = (strikeId: string, unsent: UnsentAppeals): Markup => {
  const id = fieldId(strikeId);
  return html`
    <form class="safety-appeal" data-strike="${strikeId}">
      <div class="field">
        <label for="${id}">Why are you appealing this decision?</label>
        <textarea id="${id}" name="reason" rows="4" required minlength="10" maxlength="4000" data-draft>
          ${unsent.get(strikeId) ?? storedReply(id)}
        </textarea>
      </div>
      <button type="submit" class="button">Submit appeal</button>
      <p class="status-line" role="status"></p>
      <button type="button" class="button quiet" data-reload hidden>${RELOAD}</button>
    </form>`;
};

/**
 * Serves as the textarea's id and also as the key of the stored draft, so another format would
 * lose sight of drafts already on a device.
 */
const fieldId = (strikeId: string): string => `appeal-${strikeId}`;

export function answerAppeal(form: HTMLFormElement, unsent: UnsentAppeals, reload: () => void): void {
  const strikeId = form.dataset.strike ?? "";
  const reason = partOf<HTMLTextAreaElement>(form, "textarea");
  const submit = partOf<HTMLButtonElement>(form, "[type=submit]");
  const status = form.querySelector<HTMLElement>(".status-line");
  const reloadButton = partOf(form, "[data-reload]");
  reloadButton.addEventListener("click", reload);
  // Spaces at the start and end don't count, here or in the service.
  const check = () =>
    reason.setCustomValidity(reason.value.trim().length < 10 ? "Please write at least 10 characters." : "");
  // Needed at once for a restored draft, because the browser applies minlength only to text that
  // the user has edited.
  check();
  reason.addEventListener("input", () => {
    check();
    unsent.set(strikeId, reason.value);
    // The text is marked as saved only if the device really stored it.
    if (keepReply(reason.id, reason.value)) markFieldsSaved(form);
  });
  form.addEventListener("submit", async (event) => {
    event.preventDefault();
    reloadButton.hidden = true;
    const running = "Submitting your appeal…";
    // A refusal, such as status 422, means nothing was recorded, so the member may correct the
    // text and resend. After a 502, or an answer without an appeal, it may have been recorded, so
    // the button for reloading the status appears.
    const failed = (failure: unknown) => {
      if (wasRefused(failure)) return accountProblem(failure);
      reloadButton.hidden = false;
      return UNCONFIRMED;
    };
    const sent = await whileBusy({ controls: [submit], status, running, failed }, async () => {
      const appeal = await appealStrike(await accountService(), strikeId, typedIn(form, "reason").trim());
      if (!appeal) throw new Error(UNCONFIRMED);
      return appeal;
    });
    if (!sent.done) return;
    say(status, `Appeal ${sent.result.id} · ${sent.result.status}`, "done");
    submit.textContent = "Appeal submitted";
    submit.disabled = true;
    reason.disabled = true;
    // Reached only after a confirmed appeal; a failed attempt keeps the draft.
    unsent.delete(strikeId);
    keepReply(reason.id, "");
    markFieldsSaved(form);
  });
}
