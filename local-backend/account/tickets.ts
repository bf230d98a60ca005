/*
 * Runs the conversations between members and support, with tickets in one table and their messages
 * in another. Creating a ticket takes the subject and the first message from the same request.
 * Reading and replying both go through ownTicket first, which finds only the caller's tickets. The
 * status is read here but not changed.
 */
import { randomInt } from "node:crypto";
import type { Call } from "../call";
import { requiredText, text, uuid } from "../input";
import { memberOf } from "../member";
import { notFound, Refusal } from "../refusal";

interface Ticket {
  id: string;
  reference: string;
  subject: string;
  status: string;
}

export async function createTicket(call: Call): Promise<{ case: Ticket | undefined }> {
  // A longer subject is cut to 180 characters, not refused.
  const subject = requiredText(call.body.subject, "Enter a subject.").slice(0, 180);
  const ticket = await call.sql.row<Ticket>(
    `insert into support_cases (user_id, reference, subject, category, severity) values ($1, $2, $3, $4, $5)
     returning id, reference, subject, status`,
    [memberOf(call).id, newReference(), subject, text(call.body.category), text(call.body.severity) || "normal"],
  );
  await addMessage(call, ticket?.id);
  return { case: ticket };
}

export function listTickets(call: Call): Promise<Ticket[]> {
  return call.sql.rows(
    "select id, reference, subject, status from support_cases where user_id = $1 order by created_at desc, id",
    [memberOf(call).id],
  );
}

export async function getTicket(call: Call) {
  const ticket = await ownTicket(call);
  const messages = await call.sql.rows(
    "select author_role, body, created_at from support_messages where case_id = $1 order by created_at, id",
    [ticket.id],
  );
  return { case: ticket, messages };
}

export async function replyToTicket(call: Call): Promise<void> {
  // Ownership comes before the status, so another member gets 404 even if the ticket is closed.
  const ticket = await ownTicket(call);
  if (ticket.status === "closed") throw new Refusal(409, "This ticket is closed.");
  await addMessage(call, ticket.id);
}

/**
 * Throws the same 404 for an unknown id and for another member's ticket, so that the answer
 * doesn't show whether the ticket exists.
 */
async function ownTicket(call: Call): Promise<Ticket> {
  const ticket = await call.sql.row<Ticket>(
    "select id, reference, subject, status from support_cases where user_id = $1 and id = $2",
    [memberOf(call).id, uuid(call.body.id)],
  );
  if (!ticket) throw notFound();
  return ticket;
}

async function addMessage(call: Call, ticketId: string | undefined): Promise<void> {
  // An empty message is refused, but one that is too long is cut. The author role is fixed below
  // and can't come from the request.
  const body = requiredText(call.body.body, "Write a message.").slice(0, 12_000);
  await call.sql.rows("insert into support_messages (case_id, author_role, body) values ($1, 'member', $2)", [
    ticketId,
    body,
  ]);
}

/** Short enough to read out, without characters that look alike. */
function newReference(): string {
  // Leaves out 0, 1, I, L, O and U. The 30 signs that remain give 30 to the power of 7, about 21.9
  // billion, references.
  const signs = "23456789ABCDEFGHJKMNPQRSTVWXYZ";
  return `ZR-${Array.from({ length: 7 }, () => signs[randomInt(signs.length)]).join("")}`;
}
