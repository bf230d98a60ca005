import type { Backend } from "../../backend/client";
import { whileBusy } from "../../kit/busy";
import { draw, html, type Markup } from "../../kit/html";
import { markFieldsSaved } from "../../kit/mark-fields-saved";
import { type Conversation, loadTicket, replyToTicket, type TicketMessage } from "../../service/support";
import { accountService } from "../account-service";
import { accountProblem } from "../failure-text";
import { linkedText } from "../linked-text";
import { loadAndShow } from "../load-and-show";
import { typedIn } from "../look/fields";
import { textField } from "../look/text-field";
import { wasRefused } from "../refused";
import { timeElement } from "../time-element";
import { keepReply, storedReply } from "./draft";
import type { TicketPanel } from "./panel";
import { hasArrived, isOpen } from "./tickets";

/** Shows the messages of one ticket and, while it is open, a field for a reply. */
export function ticketConversation(panel: TicketPanel, id: string, whenShown?: () => void): void {
  const { element, content } = panel;
  void loadAndShow({
    panel: element,
    load: (backend) => readTicket(backend, id),
    show(conversation) {
      draw(content, conversationMarkup(conversation, unsentReply(id, conversation)));
      answerReply(panel, id, conversation);
      whenShown?.();
    },
  });
}

async function readTicket(backend: Backend, id: string): Promise<Conversation> {
  const conversation = await loadTicket(backend, id);
  // An error without a message is shown as "This request could not be confirmed".
  if (!conversation) throw new Error();
  return conversation;
}

/**
 * The reply that the member has begun to write. It is dropped if it is already the last message: it was sent then, and
 * only the answer got lost.
 */
function unsentReply(id: string, { messages }: Conversation): string {
  const reply = storedReply(id);
  const last = messages.findLast(({ byStaff }) => !byStaff)?.body;
  return last?.trim() === reply.trim() ? "" : reply;
}

const conversationMarkup = ({ ticket, messages }: Conversation, reply: string): Markup => html`
  <header class="support-top">
    <div>
      <h1>${ticket.subject}</h1>
      <p class="ticket-reference">${ticket.reference} · <span class="ticket-status">${ticket.status}</span></p>
    </div>
    <a class="button quiet" href="#/support/tickets">My Tickets</a>
  </header>
  <ol class="ticket-messages">${messages.map(message)}</ol>
  ${isOpen(ticket) ? replyForm(reply) : reply ? closedBeforeReply(reply) : closedNote}
`;

const replyForm = (reply: string): Markup => html`
  <form class="ticket-form">
    ${textField({
      name: "body",
      label: "Reply",
      value: reply,
      lines: 4,
      input: { required: true, maxlength: 12_000, "data-draft": "" },
    })}
    <button type="submit" class="primary button">Send reply</button>
  </form>
`;

const closedNote = html`
  <p>This ticket is closed. If you still need help, <a href="#/support/contact">open a new one</a>.</p>`;

/** For a ticket that was closed while the member was still writing. */
const closedBeforeReply = (reply: string): Markup => html`
  <div class="ticket-form">
    <p>
      This ticket was closed before your reply was sent. You can copy it into <a href="#/support/contact">a new
      ticket</a>.
    </p>
    ${textField({ name: "body", label: "Not sent", value: reply, lines: 4, input: { readonly: true } })}
  </div>
`;

const message = ({ byStaff, body, at }: TicketMessage): Markup => html`
  <li class="ticket-message" data-by="${byStaff ? "staff" : "member"}" tabindex="-1">
    <strong>${byStaff ? "REROZORA Support" : "You"}</strong>
    <p>${linkedText(body)}</p>
    ${timeElement(at)}
  </li>`;

function answerReply(panel: TicketPanel, id: string, { messages }: Conversation): void {
  const { content, status } = panel;
  const form = content.querySelector("form");
  if (!form) return;
  const controls = Array.from(form.querySelectorAll("button"));
  form.addEventListener("input", () => {
    if (keepReply(id, typedIn(form, "body"))) markFieldsSaved(form);
  });
  form.addEventListener("submit", async (event) => {
    event.preventDefault();
    const body = typedIn(form, "body");
    const sent = await whileBusy({ controls, status, running: "Sending…", failed: accountProblem }, async () => {
      const backend = await accountService();
      try {
        await replyToTicket(backend, id, body);
      } catch (failure) {
        // The reply may have arrived although the call failed. Then it counts as sent, so that the member doesn't
        // repeat it.
        if (wasRefused(failure) || !hasArrived(body, messages, (await readTicket(backend, id)).messages)) throw failure;
      }
    });
    if (!sent.done) return;
    keepReply(id, "");
    markFieldsSaved(form);
    form.remove();
    ticketConversation(panel, id, () => newest(content)?.focus());
  });
}

const newest = (content: HTMLElement): HTMLElement | null => content.querySelector(".ticket-message:last-child");
