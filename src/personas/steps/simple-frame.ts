import { fieldIcon } from "../../chrome/icons/field-icons";
import type { StepOptions } from "../../creators/shared/mounted-step";
import { stepProgress } from "../../creators/shared/step-progress";
import { backArrow } from "../../kit/control-art";
import { html, type Markup } from "../../kit/html";

export interface SimpleStepOptions extends StepOptions {
  /** Whether a saved persona is edited, rather than a new one created. */
  isEdited?: boolean;
}

export const titleOf = (isEdited = false): string => (isEdited ? "Edit Persona" : "Create Persona");

const STAGES = ["Basic Info", "Appearance", "Personality"].map((title) => ({ label: title, title }));

/** Shows which of the three simple steps this is. */
export function simpleProgress(prefix: string, step: 1 | 2 | 3): Markup {
  const label = step === 1 ? "Step 1 of 3" : `Step ${step} of 3: ${STAGES[step - 1]?.title}`;
  return html`<div class="${prefix}-progress">${stepProgress(prefix, label, STAGES, step)}</div>`;
}

/** The head of the second and third step. */
export const simpleHead = (
  prefix: string,
  back: string,
  isEdited?: boolean,
): Markup => html`<header class="creation-page-heading ${prefix}-head">
    <button type="button" data-control="back" class="${prefix}-back" data-action="back" aria-label="${back}">‹</button>
    <div><h1>${titleOf(isEdited)}</h1><p>Simple Creation</p></div>
  </header>`;

export const simpleFooter = (prefix: string, forward: Markup): Markup => html`
  <footer class="step-footer ${prefix}-footer">
    <button type="button" data-control="step-back" class="${prefix}-footer-back" data-action="back"
      aria-label="Go back">${backArrow()}</button>
    ${forward}
  </footer>
`;

export interface LongTextField {
  prefix: string;
  /** The class by which style sheets and passes find the field. */
  place: string;
  name: string;
  label: string;
  placeholder: string;
  optional?: boolean;
}

/** A text of a few lines with its length below it. */
export const longText = ({ prefix, place, name, label, placeholder, optional }: LongTextField): Markup =>
  html`<div class="step-field step-field-wide ${place}">
    <label for="${prefix}-${name}">
      ${fieldIcon(label)}
      ${label}
      ${optional && html` <span class="step-optional">(optional)</span>`}
    </label>
    <textarea id="${prefix}-${name}" name="${name}" rows="3" placeholder="${placeholder}"
      aria-describedby="${prefix}-${name}-count"></textarea>
    <p class="step-count" id="${prefix}-${name}-count"></p>
  </div>`;
