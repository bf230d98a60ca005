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

/** A field for one of the scenario's texts. `path` is the text's place in the scenario. */
export interface TextField {
  path: string;
  label: string;
  /** The number of lines of a text area. Without it, the field is a single line. */
  rows?: number;
  placeholder?: string;
  hint?: string;
  must?: "required" | "optional";
  /** Shows the length of the text and the most that it can have. */
  counts?: true;
  type?: "date" | "time";
  /** The id of a list of suggestions. */
  list?: string;
  /** The panel's title already says what the field is for, so the label is only read aloud. */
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
