import { attributes, html, type Markup } from "../../kit/html";

export interface TextField {
  /** The field's id on the page is `auth-` followed by this name. */
  name: string;
  label: string;
  value?: string;
  /** More than one line makes it a text area. */
  lines?: number;
  /** Limits, `required`, `autocomplete`. */
  input?: Parameters<typeof attributes>[0];
}

export function textField({ name, label, value = "", lines = 1, input = {} }: TextField): Markup {
  const id = `auth-${name}`;
  const common = { id, name, ...input };
  return html`
    <div class="field">
      <label for="${id}">${label}</label>
      ${
        lines > 1
          ? html`<textarea ${attributes({ rows: lines, ...common })}>${value}</textarea>`
          : html`<input ${attributes({ type: "text", value, ...common })}>`
      }
    </div>`;
}
