import { attributes, html, type Markup } from "../kit/html";
import { written } from "../kit/local-time";

const inFull = written({ dateStyle: "medium", timeStyle: "short" });

/** A stored time as the member's device writes it; empty if it isn't a valid time. */
export function moment(stored: string): Markup {
  const time = new Date(stored);
  const shown = Number.isNaN(time.getTime()) ? "" : inFull(time);
  return html`<time ${attributes({ datetime: stored || null })}>${shown}</time>`;
}
