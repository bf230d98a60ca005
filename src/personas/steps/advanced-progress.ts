/*
 * Shows how far the member is in the six advanced steps and lets the host move the bar. Mounting
 * goes through the same setStep that the host calls later, so the first step is checked and drawn
 * like any other.
 */
import { type Mountable, mountable } from "../../creators/shared/mounted-step";
import { stepProgress } from "../../creators/shared/step-progress";
import { draw } from "../../kit/html";
import { publish } from "../../kit/publish";
import "./advanced-progress.css";

/** The six steps of the advanced creator, with their names in the bar. */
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
  draw(root, { step = 1 }, signal) {
    let current = 0;
    const bar: ProgressBar = {
      setStep(value) {
        if (signal.aborted) throw new Error("Advanced progress component is destroyed.");
        const next = Number(value);
        // Numeric text works, as "3" becomes 3. Position 0 or 7 finds no entry and 2.5 isn't an
        // integer, so each ends in the RangeError.
        const title = Number.isInteger(next) ? STEPS[next - 1]?.title : undefined;
        if (title === undefined) throw new RangeError("step must be 1–6");
        // Assigned only after the checks, so a refused value leaves the current step and the drawn
        // bar as they were.
        current = next;
        root.setAttribute("role", "group");
        root.setAttribute("aria-label", `Advanced Creation, step ${current} of 6: ${title}`);
        draw(root, stepProgress("spap", "Advanced Creation progress", STEPS, current));
        return current;
      },
      getStep: () => current,
      // Gives out copies with numbers from 1, matching what setStep takes.
      getSteps: () => STEPS.map((each, at) => ({ ...each, number: at + 1 })),
    };
    bar.setStep(step);
    // Takes back the attributes that setStep put on the host's own element.
    signal.addEventListener("abort", () => {
      for (const name of ["role", "aria-label"]) root.removeAttribute(name);
    });
    return bar;
  },
});
