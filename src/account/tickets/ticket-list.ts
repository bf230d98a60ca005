/*
 * Shows the member's tickets as links to their conversations, or a short note if there are none.
 */
import { draw, html, type Markup } from "../../kit/html";
import { listTickets, type Ticket } from "../../service/support";
import { loadAndShow } from "../load-and-show";
import type { TicketPanel } from "./panel";

export function ticketList({ element, content }: TicketPanel): void {
  // The heading is drawn at once, so that the link to the contact form is there while the tickets
  // load.
  draw(content, top);
  void loadAndShow({
    panel: element,
    load: listTickets,
    // Replaces the whole content, so the heading has to be drawn again with the rows.
    show: (tickets) => draw(content, html`${top}${tickets.length > 0 ? tickets.map(row) : none}`),
  });
}

const top = html`
  <header class="support-top">
    <h1>My Tickets</h1>
    <a class="button quiet" href="#/support/contact">Contact Us</a>
  </header>
`;

const none = html`<p class="empty-state">You have no support tickets yet.</p>`;

const row = ({ id, reference, subject, status }: Ticket): Markup => html`
  <a class="card list-row" href="${`#/support/tickets/${id}`}" data-status="${status}">
    <span class="ticket-reference">${reference}</span>
    <i> · </i>
    <strong>${subject}</strong>
    <i> · </i>
    <span class="chip ticket-status">${status}</span>
  </a>
`;
