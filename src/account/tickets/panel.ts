/*
 * Builds the frame that the ticket screens draw into.
 */
import "./tickets.css";
import { elementOf, html } from "../../kit/html";

/** One ticket screen: its content, and its status line. */
export interface TicketPanel {
  element: HTMLElement;
  content: HTMLElement;
  status: HTMLElement;
}

export function ticketPanel(): TicketPanel {
  const element = elementOf(html`
    <section class="panel support-panel">
      <div></div>
      <p class="notice status-line" role="status"></p>
    </section>
  `);
  // Taken by position: the content has to stay first in the markup and the status line second.
  const [content, status] = element.children as unknown as [HTMLElement, HTMLElement];
  return { element, content, status };
}
