import type { Attributes } from "../../../chat-ui/ui-components";
import { attributes, html, type Markup } from "../../../kit/html";
import { type Choices, options } from "./choice";

/** A checkbox that protects a field from automatic changes. */
export interface FieldLock {
  /** The checkbox's name in the form. Where several have the same one, `value` tells them apart. */
  name: string;
  value?: string;
  isLocked: boolean | undefined;
  text: string;
  /** The label for screen readers, if `text` doesn't name the field. */
  label?: string;
  title?: string;
  className?: string;
}

export interface EditorField {
  id: string;
  name: string;
  label: string;
  value: string;
  /** A single line of text, unless this says otherwise. */
  as?: "area" | "date" | Choices;
  required?: boolean;
  /** More attributes for the control. */
  control?: Attributes;
  hint?: Markup | false | "";
  lock?: FieldLock | false;
  className?: string;
}

/** One field of an editor: its label, its control, and the lock that protects it from automatic changes. */
export const editorField = (field: EditorField): Markup => {
  const { id, name, label, hint, lock, className = "" } = field;
  return html`<div class="${`field ${className}`.trim()}" data-key="${name}">
    <label for="${id}">${label}</label>
    ${controlOf(field)}
    ${hint}
    ${lock && fieldLock(lock)}
  </div>`;
};

function controlOf({ id, name, value, as, required, control }: EditorField): Markup {
  const given = { rows: as === "area" && 4, required, ...control, id, name };
  if (as === "area") return html`<textarea ${attributes(given)}>${value}</textarea>`;
  if (typeof as === "object") return html`<select ${attributes(given)}>${options(as, value)}</select>`;
  return html`<input ${attributes({ type: as ?? "text", autocomplete: "off", ...given, value })}>`;
}

export const fieldLock = ({
  name,
  value,
  isLocked,
  text,
  label,
  title,
  className = "module-lock",
}: FieldLock): Markup =>
  html`<label ${attributes({ class: className, title })}>
    <input type="checkbox" ${attributes({ name, value, checked: isLocked, "aria-label": label })}> ${text}
  </label>`;
