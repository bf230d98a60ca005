/*
 * Draws the controls for story time and sends the member's change to the service. `change` lets
 * one change run at a time, `sendChange` makes sure that there is a presence, and `requestOf`
 * builds the request from its session. The request names the clock revision that the scenario was
 * read with, so `change` ends by having the scenario read again if the screen is still shown.
 */
import { attributes, html, type Markup } from "../../../kit/html";
import { recordOf } from "../../../kit/read";
import { callTexting } from "../../client";
import type { TextingScenario } from "../../core/records";
import type { Texting } from "../shell";
import { storyTime } from "../times";
import { toast } from "../toast";

/**
 * The label, the kind that is sent, and the minutes where the kind needs them. Two entries share
 * the kind "minutes", so the label serves as the key. It also forms the test id: "2 hours" gives
 * "story-skip-2-hours".
 */
const SKIPS = [
  ["30 min", "minutes", 30],
  ["2 hours", "minutes", 120],
  ["Next morning", "next_morning"],
  ["Next evening", "next_evening"],
  ["Next day", "next_day"],
] as const;

export interface ClockPanel {
  draw(): Markup;
  change(kind: string, minutes?: string): Promise<void>;
}

/** The story's clock, which only the member changes. `reload` reads the scenario again, even after a failure. */
export function clockPanel(
  texting: Texting,
  scenario: TextingScenario,
  typed: { clock: string },
  reload: () => void,
): ClockPanel {
  let isChanging = false;

  // Reads the session at the time of the call, so a second request after a new entry carries the
  // new session's id. A missing session or an unusable date throws before anything is sent.
  function requestOf(kind: string, minutes?: string): Record<string, unknown> {
    const { session } = texting.presence;
    if (!session) throw new Error("Open this Texting RP to change its story time.");
    const request = {
      scenario_id: scenario.id,
      session_id: session.id,
      expected_revision: scenario.story_clock_revision ?? 0,
      kind,
    };
    if (kind !== "set") return { ...request, ...(minutes && { minutes: Number(minutes) }) };
    if (!typed.clock) throw new Error("Choose a story date and time first.");
    // The field's value has no time zone, so it is read as device time. On a device two hours
    // ahead of UTC, 09:00 is sent as 07:00 UTC.
    const at = new Date(typed.clock);
    if (Number.isNaN(at.getTime())) throw new Error("Invalid date and time.");
    const { timeZone } = new Intl.DateTimeFormat().resolvedOptions();
    return { ...request, story_datetime: at.toISOString(), timezone: timeZone || "UTC" };
  }

  async function sendChange(kind: string, minutes?: string) {
    const { presence } = texting;
    // The presence that the screen began with may have ended: by lost heartbeats, or because another tab has opened a
    // scenario.
    await presence.enter(scenario.id);
    try {
      return await callTexting("change_story_clock", requestOf(kind, minutes));
    } catch (failure) {
      // Here the service has ended a session that the presence still holds. `enter` alone would
      // return early for the same scenario, so `leave` has to clear it first. The change is tried
      // once more, and a second failure goes to the caller.
      if ((failure as { code?: unknown }).code !== "SESSION_INACTIVE") throw failure;
      await presence.leave();
      await presence.enter(scenario.id);
      return callTexting("change_story_clock", requestOf(kind, minutes));
    }
  }

  return {
    draw: () => html`<section class="tile tx-card" data-testid="story-clock-panel">
      <h2>Story time</h2>
      <p class="tx-now" data-testid="story-clock-value"><strong>${storyTime(scenario)}</strong></p>
      <p class="muted">
        Story time is separate from phone time. Skipping advances the story only and sends no messages.
      </p>
      <label class="field">
        <span>Set an explicit date &amp; time (your device time zone)</span>
        <input type="datetime-local" name="clock" aria-label="Set canonical story date and time"
          data-testid="story-clock-input" ${attributes({ value: typed.clock })}>
      </label>
      <div class="tx-actions">
        <button type="button" class="btn" data-act="clock" data-name="set" data-testid="story-clock-set"
          ${attributes({ disabled: isChanging })}>Set story time</button>
      </div>
      <div class="tx-actions">
        ${SKIPS.map(
          ([label, kind, minutes]) =>
            html`<button type="button" class="btn" data-act="clock" data-name="${kind}" data-key="${label}"
              ${attributes({
                "data-minutes": minutes,
                "data-testid": `story-skip-${label.toLowerCase().replace(/ +/g, "-")}`,
                disabled: isChanging || !scenario.story_clock,
              })}>${label}</button>`,
        )}
      </div>
    </section>`,
    async change(kind, minutes) {
      if (isChanging) return;
      isChanging = true;
      texting.draw();
      try {
        const { clock } = await sendChange(kind, minutes);
        // An answer without a whole number as its revision is treated as a failure, so no success
        // is announced.
        if (!Number.isSafeInteger(recordOf(clock).story_clock_revision)) {
          throw new Error("Server did not confirm the story clock.");
        }
        if (texting.isHere()) {
          toast(kind === "set" ? "Story clock set." : "Story time advanced. No messages were generated.");
        }
      } catch (failure) {
        texting.fail(failure);
      }
      // Failures get here too, because they have been handled above. Otherwise the buttons would
      // stay disabled.
      isChanging = false;
      if (texting.isHere()) reload();
    },
  };
}
