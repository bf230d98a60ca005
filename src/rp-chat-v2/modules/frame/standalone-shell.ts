import { attributes, html, type Markup } from "../../../kit/html";

/** The navigation beside a module on a page of its own. In the story, the app has one. */
export interface StandaloneShell {
  prefix: string;
  label: string;
  /** The entries of this module, after those that every module has. */
  entries: readonly string[];
  current: string;
  /** The attributes of an entry's button: `data-act="navigate"`, and the entry as `data-name`. */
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
