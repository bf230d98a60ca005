/*
 * Fills the contact form from the stored draft, stores what is typed as it changes, and sends it
 * as a ticket. A ticket counts as sent only once the server has returned its id. Until then the
 * draft and the form stay as they are, so a failed attempt loses no text. After that the draft is
 * emptied and the hash leads to the new ticket.
 */
import { whileBusy } from "../../kit/busy";
import { attributes, draw, html } from "../../kit/html";
import { markFieldsSaved } from "../../kit/mark-fields-saved";
import { partOf } from "../../kit/part-of";
import { createTicket } from "../../service/support";
import { accountService } from "../account-service";
import { accountProblem } from "../failure-text";
import { typedIn } from "../look/fields";
import { textField } from "../look/text-field";
import { wasRefused } from "../refused";
import { forgetDraft, keepDraft, storedDraft } from "./draft";
import type { TicketPanel } from "./panel";
import { CATEGORIES } from "./tickets";

const UNCONFIRMED = "The server did not confirm your ticket. Keep your message and check My Tickets before retrying.";

/**
 * The form for a new ticket. What is typed is kept when the member leaves the page, for example to look at their
 * tickets.
 */
export function newTicket({ content, status }: TicketPanel): void {
  const { subject, category, details } = storedDraft();
  draw(
    content,
    html`
      <header class="support-top">
        <h1>Contact Us</h1>
        <a class="button quiet" href="#/support/tickets">My Tickets</a>
      </header>
      <form class="ticket-form">
        ${textField({
          name: "subject",
          label: "Subject",
          value: subject,
          input: { required: true, maxlength: 180, "data-draft": "" },
        })}
        <div class="field">
          <label for="auth-category">Category</label>
          <select id="auth-category" name="category">
            ${CATEGORIES.map((each) => html`<option ${attributes({ selected: each === category })}>${each}</option>`)}
          </select>
        </div>
        ${textField({
          name: "body",
          label: "How can we help?",
          value: details,
          lines: 7,
          input: { required: true, maxlength: 12_000, "data-draft": "" },
        })}
        <button type="submit" class="primary button">Send ticket</button>
      </form>
    `,
  );
  const form = partOf<HTMLFormElement>(content, "form");
  const submit = partOf<HTMLButtonElement>(form, "[type=submit]");
  // The message is left out because its name differs: `details` in the draft, `body` in the
  // ticket.
  const typed = () => ({ subject: typedIn(form, "subject"), category: typedIn(form, "category") });

  const keep = () => {
    // The store can refuse the write, for example while the device holds another member's data.
    // The fields must not count as saved then.
    if (keepDraft({ ...typed(), details: typedIn(form, "body") })) markFieldsSaved(form);
  };
  form.addEventListener("input", keep);
  form.addEventListener("change", keep);
  form.addEventListener("submit", async (event) => {
    event.preventDefault();
    const sent = await whileBusy({ controls: [submit], status, running: "Sending…", failed: problem }, async () => {
      const id = await createTicket(await accountService(), { ...typed(), body: typedIn(form, "body") });
      // Without an id there is no ticket to open, so this ends as a failure and the draft isn't
      // emptied below.
      if (!id) throw new Error(UNCONFIRMED);
      return id;
    });
    if (!sent.done) return;
    forgetDraft();
    form.reset();
    markFieldsSaved(form);
    location.hash = `#/support/tickets/${sent.result}`;
  });
}

/**
 * Only a refusal gets its own explanation. After another failure the ticket may exist all the
 * same, so the member is told to check first.
 */
const problem = (failure: unknown): string => (wasRefused(failure) ? accountProblem(failure) : UNCONFIRMED);
