import { looseTextOf, recordOf, recordsOf, textOf } from "../kit/read";
import type { Service } from "./service";

/** One of the member's conversations with the service's staff. */
export interface Ticket {
  id: string;
  reference: string;
  subject: string;
  /** The status in the service's own words. The app only looks for "closed". */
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

export interface NewTicket {
  subject: string;
  category: string;
  body: string;
}

export const listTickets = async ({ edge }: Service): Promise<Ticket[]> =>
  recordsOf(await edge(SUPPORT, "list_mine")).map(readTicket);

/** Null when the answer has no ticket. */
export async function loadTicket({ edge }: Service, id: string): Promise<Conversation | null> {
  const { case: row, messages } = recordOf(await edge(SUPPORT, "get", { id }));
  const ticket = readTicket(row);
  return ticket.reference ? { ticket, messages: recordsOf(messages).map(readMessage) } : null;
}

/** The new ticket's id, or null when the service didn't confirm one. */
export async function createTicket({ edge }: Service, ticket: NewTicket): Promise<string | null> {
  const answer = await edge(SUPPORT, "create", { ...ticket, severity: "normal" });
  const { id, reference } = readTicket(recordOf(answer).case);
  return id && reference ? id : null;
}

export async function replyToTicket({ edge }: Service, id: string, body: string): Promise<void> {
  await edge(SUPPORT, "reply", { id, body });
}

/** A member's report about somebody else's public content. */
export interface ContentComplaint {
  kind: string;
  id: string;
  reason: "hate_harassment" | "prohibited_adult_content" | "illegal_content" | "copyright_ip" | "other";
  details: string;
}

/** The report's own id, or null when the service didn't confirm it. */
export async function reportContent(
  { edge }: Service,
  { kind, id, reason, details }: ContentComplaint,
): Promise<string | null> {
  const { ok, report } = recordOf(
    await edge(SUPPORT, "report_content", {
      target_type: kind,
      target_id: id,
      reason,
      details,
      source: "rerozora_2_android",
    }),
  );
  return (ok === true && looseTextOf(recordOf(report).id)) || null;
}

const SUPPORT = "zeduzururizi-support";

function readTicket(row: unknown): Ticket {
  const { id, reference, subject, status } = recordOf(row);
  return { id: looseTextOf(id), reference: looseTextOf(reference), subject: textOf(subject), status: textOf(status) };
}

function readMessage(row: unknown): TicketMessage {
  const { author_role, body, created_at } = recordOf(row);
  return { byStaff: author_role === "staff", body: textOf(body), at: textOf(created_at) };
}
