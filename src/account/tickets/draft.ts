import { accountStore } from "../../backend/account-store";
import { type Fields, recordOf, textOf } from "../../kit/read";
import { changeJson, readJson } from "../../kit/storage";

/**
 * What a member has written to the staff and not sent: a new ticket, and replies by ticket. Like all of a member's own
 * data, it is put aside when they sign out.
 */
interface Unsent extends TicketDraft {
  replies: Fields;
}

export interface TicketDraft {
  subject: string;
  category: string;
  details: string;
}

const DRAFT_KEY = "rerozora-support-draft";

function readUnsent(value: unknown): Unsent {
  const { subject, category, details, replies, ...others } = recordOf(value);
  return {
    ...others,
    subject: textOf(subject),
    category: textOf(category),
    details: textOf(details),
    replies: recordOf(replies),
  };
}

const change = (by: (unsent: Unsent) => Unsent): boolean =>
  changeJson(accountStore, DRAFT_KEY, readUnsent, by) !== null;

export const storedDraft = (): TicketDraft => readJson(accountStore, DRAFT_KEY, readUnsent);

export const keepDraft = (draft: TicketDraft): boolean => change((unsent) => ({ ...unsent, ...draft }));

export const forgetDraft = (): boolean => keepDraft({ subject: "", category: "", details: "" });

export const storedReply = (ticketId: string): string =>
  textOf(readJson(accountStore, DRAFT_KEY, readUnsent).replies[ticketId]);

/** Keeps an unsent reply. An empty text removes it. */
export const keepReply = (ticketId: string, text: string): boolean =>
  change(({ replies: { [ticketId]: _, ...others }, ...ticket }) => ({
    ...ticket,
    replies: text ? { ...others, [ticketId]: text } : others,
  }));
