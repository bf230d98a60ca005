/*
 * Shows a member the policies to accept and sends their acceptance to the service. The panel is
 * appended with a hidden form, which is filled and revealed once a whole set of policies has
 * loaded. Problems with loading and with accepting appear in the same status line. `done` runs
 * only after a confirmed acceptance.
 */
import { whileBusy } from "../../kit/busy";
import { draw, elementOf, html } from "../../kit/html";
import { partOf } from "../../kit/part-of";
import { recordOf } from "../../kit/read";
import { say } from "../../kit/status";
import { accountService } from "../account-service";
import { accountProblem } from "../failure-text";
import { brand } from "../look/brand";
import { isWholeSet, policiesInForce } from "./policies-in-force";

/** Asks a member to accept the policies in force. Until they do, the service refuses all other calls. */
export async function legalGate(root: HTMLElement, done: () => void): Promise<void> {
  const panel = elementOf(html`
    <section class="connected-auth auth-app auth-legal">
      <div class="panel auth-panel">
        ${brand()}
        <h2>Review the current policies</h2>
        <form id="auth-form" hidden></form>
        <p class="notice status-line" role="status"></p>
      </div>
    </section>
  `);
  root.append(panel);
  const form = partOf<HTMLFormElement>(panel, "form");
  const status = panel.querySelector<HTMLElement>(".notice");
  try {
    const backend = await accountService();
    const documents = await backend.legalDocuments();
    // With four rows the form stays empty and hidden, so nothing can be submitted.
    if (!isWholeSet(documents)) {
      return say(status, "The active legal policy set is incomplete. Please contact support.", "failed");
    }
    draw(
      form,
      html`
        ${policiesInForce(documents)}
        <label class="field auth-check">
          <input type="checkbox" name="accepted" required>
          <span>
            I accept the Terms, Acceptable Use and distribution terms, and acknowledge the Privacy and Safety policies,
            including the three-strike rule.
          </span>
        </label>
        <button type="submit" class="primary button wide">Accept and continue</button>
      `,
    );
    form.hidden = false;
    form.addEventListener("submit", async (event) => {
      event.preventDefault();
      const controls = [partOf<HTMLButtonElement>(form, "button")];
      const accepted = await whileBusy({ controls, status, failed: accountProblem }, async () => {
        // Sends back the same rows that were drawn above, so the acceptance covers what the member
        // was shown.
        const answer = recordOf(await backend.acceptLegal(documents));
        // Anything but a literal `true` counts as a failure, so a reply without the field leaves
        // the member on this screen.
        if (answer.accepted !== true) throw new Error("Acceptance could not be confirmed.");
      });
      if (!accepted.done) return;
      // Must come before `done`: the router's reload reads the hash, and with the old one it would
      // open this gate again.
      location.hash = "#/home";
      done();
    });
  } catch (failure) {
    say(status, accountProblem(failure), "failed");
  }
}
