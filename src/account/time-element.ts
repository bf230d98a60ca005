import { attributes, html, type Markup } from "../kit/html";
import { timeFormatter } from "../kit/local-time";

const inFull = timeFormatter({ dateStyle: "medium", timeStyle: "short" });

/** A stored time as the member's device writes it; empty if it isn't a valid time. */
export function timeElement(stored: string): Markup {
  const time = new Date(stored);
  const shown = Number.isNaN(time.getTime()) ? "" : inFull(time);
  return html`<time ${attributes({ datetime: stored || null })}>${shown}</time>`;
}
