import { recordOf, recordsOf, textOf, wordOf } from "../../kit/read";

/** The member's conversations with the service's staff, as the service answers them. */
export interface Ticket {
  id: string;
  reference: string;
  subject: string;
  /** In the service's own words; only "closed" means something here. */
  status: string;
}

export interface TicketMessage {
  byStaff: boolean;
  body: string;
  at: string;
}

export interface Conversation {
  ticket: Ticket;
  messages: TicketMessage[];
}

export const CATEGORIES = ["Account", "Billing", "Technical issue", "Safety", "Other"] as const;

const readTicket = (value: unknown): Ticket => {
  const { id, reference, subject, status } = recordOf(value);
  return { id: wordOf(id), reference: wordOf(reference), subject: textOf(subject), status: textOf(status) };
};

export const readTickets = (answer: unknown): Ticket[] => recordsOf(answer).map(readTicket);

export function readConversation(answer: unknown): Conversation {
  const { case: ticket, messages } = recordOf(answer);
  return {
    ticket: readTicket(ticket),
    messages: recordsOf(messages).map(({ author_role, body, created_at }) => ({
      byStaff: author_role === "staff",
      body: textOf(body),
      at: textOf(created_at),
    })),
  };
}

/** The id of a ticket that the service has confirmed, or null. */
export function createdTicket(answer: unknown): string | null {
  const { id, reference } = readTicket(recordOf(answer).case);
  return id && reference ? id : null;
}

export const isOpen = ({ status }: Ticket): boolean => status.toLowerCase() !== "closed";

/** Whether the text has come in as a new message since the conversation was last read. */
export function hasArrived(body: string, before: readonly TicketMessage[], now: readonly TicketMessage[]): boolean {
  const count = (messages: readonly TicketMessage[]) =>
    messages.filter((message) => !message.byStaff && message.body.trim() === body.trim()).length;
  return count(now) > count(before);
}
