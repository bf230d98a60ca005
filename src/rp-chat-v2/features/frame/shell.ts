import { attributes, html, type Markup } from "../../../kit/html";

/** The app's areas beside a module that stands alone. In the story the app has navigation of its own. */
export interface StandaloneShell {
  prefix: string;
  label: string;
  /** The areas beside those that every module names. */
  entries: readonly string[];
  current: string;
  /** Names the control's action: `data-act="navigate"` and the entry as `data-name`. */
  control(entry: string): Markup;
  more?: Markup;
}

const AREAS = ["Home", "Chat", "Scenarios", "Characters", "Create", "Library"];

export const standaloneShell = ({ prefix, label, entries, current, control, more }: StandaloneShell): Markup =>
  html`<aside class="module-shell ${prefix}-shell">
    <strong class="module-brand">REROZORA</strong>
    <nav aria-label="${label}">
      ${[...AREAS, ...entries].map(
        (entry) =>
          html`<button type="button" class="btn plain" ${control(entry)}
            ${attributes({ "aria-current": entry === current && "page" })}>${entry}</button>`,
      )}
    </nav>
    ${more}
  </aside>`;
