import { fieldIcon } from "../../chrome/icons/field-icons";
import type { IconKey } from "../../chrome/icons/keys";
import { icon as picture } from "../../chrome/icons/registry";
import { attributes, html, type Markup } from "../../kit/html";
import "./scenario.css";

/** A card of a scenario's page. `id` is that of its heading, to which links lead. */
export interface Panel {
  id: string;
  icon: IconKey;
  title: string | Markup;
  lead: string;
  body: Markup;
}

export const panel = ({ id, icon, title, lead, body }: Panel): Markup => html`
  <section class="card step-card">
    <header class="step-card-head">
      <span class="step-symbol" aria-hidden="true">${picture(icon, true)}</span>
      <div><h2 id="${id}">${title}</h2><p class="step-lead">${lead}</p></div>
    </header>
    ${body}
  </section>`;

/** A text of the scenario, in a field with the name of its place there. */
export interface TextField {
  path: string;
  label: string;
  /** Lines; without them it is a single one. */
  rows?: number;
  placeholder?: string;
  hint?: string;
  must?: "required" | "optional";
  /** Shows how much is written of how much there can be. */
  counts?: true;
  type?: "date" | "time";
  /** Names of suggestions. */
  list?: string;
  /** The panel's own title says already what it is for. */
  isAlone?: true;
}

/** `worldSetup.current_state` has the field `world-setup-current-state`. */
const fieldId = (path: string): string =>
  path.replace(/[._]/g, "-").replace(/[A-Z]/g, (letter) => `-${letter.toLowerCase()}`);

export function textField({ path, label, rows, placeholder, hint, must, counts, type, ...more }: TextField): Markup {
  const id = fieldId(path);
  const isLine = !rows;
  const given = attributes({
    id,
    name: path,
    placeholder,
    list: more.list,
    "aria-required": must === "required" ? "true" : null,
    "aria-describedby": [hint && `${id}-hint`, must === "required" && `${id}-error`].filter(Boolean).join(" ") || null,
  });
  return html`<div class="step-field">
    <label for="${id}" ${attributes({ class: more.isAlone && "visually-hidden" })}>
      ${fieldIcon(label)}
      ${label}
      ${mark(must)}
    </label>
    ${
      isLine
        ? html`<input type="${type ?? "text"}" autocomplete="off" ${given}>`
        : html`<textarea rows="${rows}" ${given}></textarea>`
    }
    ${must === "required" && html`<p class="step-fault" id="${id}-error" role="alert" hidden></p>`}
    ${counts && html`<p class="step-count" id="${id}-count" data-between=" / "></p>`}
    ${hint && html`<p class="step-hint" id="${id}-hint">${hint}</p>`}
  </div>`;
}

export const mark = (must?: TextField["must"]): Markup | false =>
  must === "required"
    ? html` <span class="step-required" aria-hidden="true">*</span>`
    : must === "optional" && html` <span class="step-optional">optional</span>`;

/** SFW or NSFW, in the words of the form that asks. */
export const ratingChoice = (
  legend: string | Markup,
  meanings: readonly [sfw: string, nsfw: string],
  note: string,
): Markup => html`
  <fieldset class="creator-choice"><legend>${legend}</legend>
    <div>${["SFW", "NSFW"].map(
      (rating, at) =>
        html`<label><input type="radio" name="rating" value="${rating}" id="rating-${rating.toLowerCase()}">
          <span><strong>${rating}</strong><small>${meanings[at]}</small></span></label>`,
    )}</div></fieldset>
  <p class="step-note">${note}</p>`;
