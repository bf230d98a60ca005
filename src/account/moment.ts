import { attributes, html, type Markup } from "../kit/html";

const LOCAL = new Intl.DateTimeFormat(undefined, { dateStyle: "medium", timeStyle: "short" });

/** A stored time in the member's own calendar; nothing when it is no time. */
export function moment(stored: string): Markup {
  const time = new Date(stored);
  const shown = Number.isNaN(time.getTime()) ? "" : LOCAL.format(time);
  return html`<time ${attributes({ datetime: stored || null })}>${shown}</time>`;
}
