import { draw, html } from "../../kit/html";
import { accountService } from "../account-service";
import { ticketConversation } from "./conversation";
import { newTicket } from "./new-ticket";
import { ticketPanel } from "./panel";
import { ticketList } from "./ticket-list";

/** The screens on which members write to the staff: a new ticket, one of their tickets, or all of them. */
export async function support(root: HTMLElement, view: string, id: string): Promise<void> {
  const panel = ticketPanel();
  root.append(panel.element);
  const backend = await accountService();
  if (!backend.user()) draw(panel.content, signInFirst);
  else if (view === "contact") newTicket(panel);
  else if (id) ticketConversation(panel, id);
  else ticketList(panel);
}

const signInFirst = html`
  <h1>Support</h1>
  <div class="empty-state">
    <p>Sign in to submit a ticket or view your private support history.</p>
    <a class="button" href="#/auth">Sign in</a>
  </div>`;
