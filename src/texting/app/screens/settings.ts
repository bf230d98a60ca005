/*
 * Opens the settings of one scenario: background messaging, the clock, a way to the edit form, and
 * deletion. The scenario is read once on opening. After that, each saved change replaces it with
 * the copy in the service's answer, and the screen is drawn again from that copy. Presses and
 * typed values arrive from the shell, and the promises returned to it let it show that work is
 * going on.
 */
import { rowArrow } from "../../../chrome/icons/registry";
import { attributes, html } from "../../../kit/html";
import { pluralize } from "../../../kit/pluralize";
import { callTexting } from "../../client";
import type { TextingScenario } from "../../core/records";
import { idPath, switchRow } from "../controls";
import { head } from "../head";
import { readScenario } from "../scenarios";
import type { OpenScreen } from "../shell";
import { toast } from "../toast";
import { clockPanel } from "./clock-panel";

export const scenarioSettings: OpenScreen = async (texting, [id = ""]) => {
  const open = await readScenario(id);
  void texting.presence.enter(id);
  let { scenario } = open;
  // The shell opens the screen again when the member returns to the tab. `keep` then hands back
  // the same object, so a half-typed clock value survives.
  const typed = texting.keep(() => ({ clock: "" }));
  const clock = clockPanel(texting, scenario, typed, texting.reload);

  // Resolves to false after reporting a failure instead of rejecting, so a caller can tell whether
  // to confirm. `scenario` is replaced only on success, so a failed change leaves the last known
  // values in place.
  async function change(given: object): Promise<boolean> {
    try {
      const answer = await callTexting<{ scenario: TextingScenario }>("update_settings", { scenario_id: id, ...given });
      scenario = answer.scenario;
      texting.draw();
      return true;
    } catch (failure) {
      texting.fail(failure);
      return false;
    }
  }

  async function remove(): Promise<void> {
    // The first press only asks for another and ends here.
    if (!texting.isConfirmed("del-s")) return;
    try {
      await callTexting("delete_scenario", { scenario_id: id });
      void texting.presence.leave();
      // A member who has gone elsewhere during the request must not be pulled back to the first
      // screen.
      if (!texting.isHere()) return;
      toast("Scenario deleted.");
      texting.go("/");
    } catch (failure) {
      texting.fail(failure);
    }
  }

  return {
    draw() {
      const { background_enabled, background_limit, rating, imported_from_rp, title } = scenario;
      return html`
        ${head({ back: idPath("s", id), title: "Scenario settings", sub: title })}
        ${clock.draw()}
        <section class="tx-section">
          <h2>Background messaging</h2>
          ${switchRow("background", "Characters text in other chats", background_enabled, "settings-background-toggle")}
          ${
            background_enabled &&
            html`<p class="muted">
              Background messages count toward your message allowance and stop when your limit is reached. They only
              happen while this Texting RP is open.
            </p>`
          }
          <label class="field">
            <span>Max background turns per visit</span>
            <input type="number" name="limit" min="0" max="20" data-testid="settings-background-limit"
              ${attributes({ value: background_limit })}>
          </label>
        </section>
        <section class="tx-section">
          <h2>Scenario</h2>
          <p>
            ${rating} · ${pluralize(open.participants.length, "character")}
            ${imported_from_rp && " · imported copy (independent of the Story RP)"}
          </p>
          <button type="button" class="tile tx-row" data-go="${idPath("create", id)}" data-testid="edit-scenario">
            <span>Edit details &amp; characters</span>
            ${rowArrow()}
          </button>
          <button type="button" class="tile tx-row danger" data-act="delete" data-testid="delete-scenario">
            Delete scenario
          </button>
        </section>
      `;
    },
    pressed(act, { name = "", minutes }) {
      if (act === "clock") return clock.change(name, minutes);
      if (act === "delete") return remove();
      // Every other act flips the switch, starting from the value in the latest answer.
      return change({ background_enabled: !scenario.background_enabled });
    },
    typed({ name, value }, isDone) {
      // Stored at each keystroke, whereas the limit below waits until the field is left, so typing
      // "12" saves 12 once and not 1 first.
      if (name === "clock") typed.clock = value;
      else if (name === "limit" && isDone) {
        // An emptied field counts as 0.
        return change({ background_limit: Number(value) || 0 }).then((isSaved) => isSaved && toast("Saved."));
      }
    },
  };
};
