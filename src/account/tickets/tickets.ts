import type { Ticket, TicketMessage } from "../../service/support";

export const CATEGORIES = ["Account", "Billing", "Technical issue", "Safety", "Other"] as const;

export const isOpen = ({ status }: Ticket): boolean => status.toLowerCase() !== "closed";

/** Whether the text has come in as a new message since the conversation was last read. */
export function hasArrived(body: string, before: readonly TicketMessage[], now: readonly TicketMessage[]): boolean {
  const count = (messages: readonly TicketMessage[]) =>
    messages.filter((message) => !message.byStaff && message.body.trim() === body.trim()).length;
  return count(now) > count(before);
}
