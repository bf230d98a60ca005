/*
 * Draws the bar that shows how far a member is through the six-step creator and lets the page move
 * it. Mounting goes through `setStep` like any later move, so a bad starting step is refused by
 * the same checks. `setStep` validates, remembers the number, relabels the root and has
 * `drawStages` draw all the stages again.
 */
import { type Mountable, mountable } from "../../creators/shared/mounted-step";
import { attributes, draw, html } from "../../kit/html";
import { publish } from "../../kit/publish";
import "./advanced-progress.css";

/** The six steps of the advanced creator, as the bar above them names them. */
const STEPS = Object.freeze(
  [
    ["Basic", "Basic Info"],
    ["Looks", "Appearance"],
    ["Traits", "Personality & Preferences"],
    ["Life", "Life & Relationships"],
    ["RP", "RP Behaviour & Skills"],
    ["Lore", "Lore & Continuity"],
  ].map(([label = "", title = ""]) => Object.freeze({ label, title })),
);

export interface ProgressBar {
  setStep(step: unknown): number;
  getStep(): number;
  getSteps(): { number: number; label: string; title: string }[];
}

declare global {
  interface Window {
    RerozoraPersonaAdvancedProgress?: Mountable<{ step?: unknown }, ProgressBar> & { STEPS: typeof STEPS };
  }
}

export function advancedProgress(): void {
  publish("RerozoraPersonaAdvancedProgress", { mount, STEPS });
}

const mount = mountable<{ step?: unknown }, ProgressBar>({
  rootClass: "spap-root",
  refusal: "Expected an Element mount root.",
  emptiesRoot: true,
  draw(root, { step = 1 }, life) {
    let current = 0;
    const bar: ProgressBar = {
      setStep(value) {
        // `life` is the mount's abort signal; once it has fired, drawing is refused. `getStep`
        // still answers with the last number.
        if (life.aborted) throw new Error("Advanced progress component is destroyed.");
        // Accepts numeric strings, so "3" works. Null becomes 0, 2.5 is not an integer and 7 has
        // no entry, so each of these ends in the RangeError. `current` is set only afterwards,
        // leaving the bar unchanged on refusal.
        const next = Number(value);
        const title = Number.isInteger(next) ? STEPS[next - 1]?.title : undefined;
        if (title === undefined) throw new RangeError("step must be 1–6");
        current = next;
        root.setAttribute("role", "group");
        root.setAttribute("aria-label", `Advanced Creation, step ${current} of 6: ${title}`);
        drawStages(root, current);
        return current;
      },
      getStep: () => current,
      // Spreads each frozen entry into a new object, so callers may change what they get.
      getSteps: () => STEPS.map((each, at) => ({ ...each, number: at + 1 })),
    };
    bar.setStep(step);
    return bar;
  },
});

function drawStages(root: HTMLElement, current: number): void {
  // At step 3, stages 1 and 2 are complete, 3 is active and 4 to 6 are pending.
  const statusOf = (number: number) => (number < current ? "complete" : number === current ? "active" : "pending");
  const stages = STEPS.map(({ label, title }, at) => {
    const number = at + 1;
    const status = statusOf(number);
    return html`<li class="spap-stage spap-stage--${status}" data-status="${status}" aria-label="Step ${number} of 6: ${title}, ${status}"
        ${attributes({ "aria-current": status === "active" ? "step" : null })}>
        <span class="spap-dot step-progress-dot" aria-hidden="true">${status === "complete" ? "✓" : number}</span>
        <span class="spap-label" aria-hidden="true">${label}</span></li>`;
  });
  // Six stages leave five gaps of 20% each: step 1 fills 0%, step 4 fills 60% and step 6 fills
  // 100%. Changing the number of steps means changing this factor and the written "6" in the
  // labels and the error.
  draw(
    root,
    html`<div class="spap-track" aria-hidden="true"><span class="spap-fill" style="inline-size: ${(current - 1) * 20}%"></span></div>
      <ol class="spap-stages" aria-label="Advanced Creation progress">${stages}</ol>`,
  );
}
