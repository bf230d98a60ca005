import { attributes, html, type Markup } from "../../kit/html";
import "./step-progress.css";

export interface ProgressStep {
  /** A short label for the bar, and the step's full name for screen readers. */
  label: string;
  title: string;
}

/**
 * A creator's steps in a row, with a tick for each finished one. When `current` is past the last step, all are
 * finished.
 */
export function stepProgress(prefix: string, name: string, steps: readonly ProgressStep[], current: number): Markup {
  const statusOf = (number: number) => (number < current ? "complete" : number === current ? "active" : "pending");
  const percent = (100 * Math.min(current - 1, steps.length - 1)) / (steps.length - 1);
  const stages = steps.map(({ label, title }, at) => {
    const number = at + 1;
    const status = statusOf(number);
    return html`<li class="step-stage ${prefix}-stage ${prefix}-stage--${status}" data-status="${status}"
        aria-label="Step ${number} of ${steps.length}: ${title}, ${status}"
        ${attributes({ "aria-current": status === "active" ? "step" : null })}>
      <span class="${prefix}-dot step-progress-dot" aria-hidden="true">${status === "complete" ? "✓" : number}</span>
      <span class="${prefix}-label" aria-hidden="true">${label}</span>
    </li>`;
  });
  return html`<div class="step-stages" style="--steps: ${steps.length}">
    <div class="step-track" aria-hidden="true"><span style="inline-size: ${percent}%"></span></div>
    <ol aria-label="${name}">${stages}</ol></div>`;
}
