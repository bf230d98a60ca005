/*
 * Turns the state of the phone into markup and keeps nothing itself. `phoneMarkup()` draws the
 * frame and its controls, and picks the function in `SCREENS` that fills the middle. Buttons carry
 * a name in `data-phone` and, where needed, an id in `data-id`. The dialog reports both, and
 * `ACTIONS` in open-phone.ts looks up the name, so a name without an entry there does nothing.
 */
import { attributes, html, type Markup } from "../../kit/html";
import { type Fields, textOf } from "../../kit/read";
import { typingLabel } from "../../texting/message-state";
import type { PhoneContact, PhoneMessage, PhoneThread } from "./service";

/**
 * `thread` and `contact` are ids, not the objects themselves, so each drawing finds the current
 * entry in the lists. That is how a new snapshot reaches a screen that is already open.
 */
export interface PhoneState {
  isEnabled: boolean;
  screen: "home" | "contacts" | "contact" | "thread" | "settings";
  threads: PhoneThread[];
  contacts: PhoneContact[];
  thread: string | null;
  contact: string | null;
  /** The unsaved changes in the contact's fields. */
  typed: Fields;
  messages: readonly PhoneMessage[];
  draft: string;
  isSaving: boolean;
  autofill: string;
}

/**
 * Empty text counts as missing. With an empty `contact_name` and the `character_name` "Mia", the
 * result is "Mia".
 */
const nameOf = (contact: PhoneContact): string =>
  textOf(contact.contact_name) || textOf(contact.character_name) || "Contact";

/**
 * A row with the act "thread" and the id "t1" leads to `ACTIONS.thread("t1")` when pressed.
 */
const row = (act: string, id: string, label: string): Markup =>
  html`<button type="button" class="btn rp-phone-row" data-phone="${act}" data-id="${id}" data-key="${id}">
    ${label}
  </button>`;

const SCREENS: Record<PhoneState["screen"], (state: PhoneState) => Markup> = {
  // A thread called "Mia" with 2 unread messages reads "Mia · 2 unread", and with none just "Mia".
  home: ({ threads, contacts }) => html`
    <h2>Messages</h2>
    ${threads.length === 0 && html`<p>No conversations are available for this RP.</p>`}
    ${threads.map(({ id, title, unread }) => row("thread", id, unread > 0 ? `${title} · ${unread} unread` : title))}
    ${
      contacts.length > 0 &&
      html`<button type="button" class="btn rp-phone-row" data-phone="contacts">Contacts</button>`
    }
  `,
  // A contact is listed only if it has an id and `visible` is exactly true. One without that field
  // stays hidden.
  contacts({ contacts }) {
    const shown = contacts.filter(({ character_id, visible }) => character_id && visible === true);
    return html`
      <h2>Contacts</h2>
      ${shown.length === 0 && html`<p>No confirmed phone contacts yet.</p>`}
      ${shown.map((contact) => row("contact", contact.character_id, nameOf(contact)))}
    `;
  },
  contact({ contacts, contact: id, typed, isSaving }) {
    const contact = contacts.find(({ character_id }) => character_id === id);
    if (!contact) return html`<p>No confirmed phone contacts yet.</p>`;
    // The same test as in `save()`, so the form is locked in just the cases in which a save would
    // be ignored.
    const disabled = contact.editable !== true;
    // Unsaved text wins over the saved value, even when it is empty, so a redraw or a new snapshot
    // doesn't undo what was typed. If "Mia" is saved and "M." typed, the field shows "M.", while
    // the heading stays "Mia" until the save has succeeded.
    const shown = { ...contact, ...typed };
    return html`
      <h2>${nameOf(contact)}</h2>
      <form data-key="${id}">
        ${CONTACT_FIELDS.map(
          ([name, label]) =>
            html`<label class="field">
              <span>${label}</span>
              ${
                name === "notes"
                  ? html`<textarea rows="3" ${attributes({ name, disabled, readonly: isSaving })}>
                    ${textOf(shown[name])}
                  </textarea>`
                  : html`<input type="text" autocomplete="off"
                    ${attributes({ name, disabled, readonly: isSaving, value: textOf(shown[name]) })}>`
              }
            </label>`,
        )}
        <p class="muted">
          ${
            disabled
              ? "Contact editing has not been authorized by the backend."
              : "Contact edits change phone labels only—not canonical character identity."
          }
        </p>
        <button type="submit" class="btn primary" ${attributes({ disabled: disabled || isSaving })}>
          Save contact
        </button>
      </form>
    `;
  },
  // A thread that isn't in the snapshot still shows its messages and composer. It is then titled
  // "Conversation", counts as no group and has nobody typing.
  thread({ threads, thread: id, messages, draft }) {
    const thread = threads.find((each) => each.id === id);
    return html`
      <h2>${thread?.title ?? "Conversation"}</h2>
      <div class="rp-phone-log" role="log" tabindex="0" aria-label="Messages">
        ${messages.map((message) => bubble(message, thread?.isGroup === true))}
      </div>
      <p class="muted">${typingLabel(thread?.typing ?? [])}</p>
      <form class="rp-phone-composer">
        <textarea name="message" rows="2" data-draft maxlength="2000" aria-label="Write a phone message"
          placeholder="Message…">${draft}</textarea>
        <button type="submit" class="btn primary">Send</button>
      </form>
    `;
  },
  settings: ({ autofill }) => html`
    <h2>Phone settings</h2>
    <p>Messages, read receipts, group schedules and continuity remain controlled by the server.</p>
    <button type="button" class="btn" data-phone="autofill">Check Autofill v2 availability</button>
    <p role="status">${autofill}</p>
  `,
};

/**
 * The first entry of each pair is both the key read from the contact and the name of the form
 * field, so the two can't differ. The order is that on the screen. `SCREENS` reads this list only
 * when it draws a contact, which is why it can stand below it.
 */
export const CONTACT_FIELDS = [
  ["contact_name", "Contact nickname"],
  ["phone_number", "Phone number"],
  ["notes", "Private contact notes"],
  ["picture_url", "Contact photo URL"],
] as const;

/**
 * Senders are named only in groups and only above the messages of others. Own messages name at
 * most six readers, so with eight of them the last two are left out. Retry and Discard pass `id`,
 * whereas the key prefers the two request ids and falls back on `id` only if both are missing.
 */
function bubble(
  { id, body, sender_kind, sender, readBy, local_status, local_request_id, client_event_id }: PhoneMessage,
  isGroup: boolean,
): Markup {
  const isOwn = sender_kind === "persona";
  return html`<article class="${isOwn ? "own" : ""}" data-key="${local_request_id ?? client_event_id ?? id}">
    ${!isOwn && isGroup && html`<small>${sender}</small>`}
    <p dir="auto">${body}</p>
    ${isOwn && readBy.length > 0 && html`<small>Read by ${readBy.slice(0, 6).join(", ")}</small>`}
    ${
      local_status === "failed" &&
      html`
        <button type="button" class="btn text-link" data-phone="retry" data-id="${id}">Retry</button>
        ${" "}
        <button type="button" class="btn text-link" data-phone="discard" data-id="${id}">Discard</button>
      `
    }
  </article>`;
}

/**
 * The first entry serves as action, class and part of the key. The buttons have no text, so the
 * label is all that a screen reader can announce.
 */
const CONTROLS = [
  ["back", "Back"],
  ["settings", "Phone settings"],
  ["rp", "RP"],
  ["home", "Home"],
  ["contacts", "Contacts"],
] as const;

/**
 * Until `isEnabled` is true, the notice stands in place of whichever screen is chosen, though the
 * controls can still be pressed. The key of the middle part names the screen and its selection,
 * such as "thread-t1", so it differs between two threads.
 */
export const phoneMarkup = (state: PhoneState, artwork: string, status: string): Markup => html`
  <div class="rp-phone-shell on-picture">
    <img src="${artwork}" alt="" draggable="false">
    ${CONTROLS.map(
      ([act, label]) => html`<button type="button" class="rp-phone-control ${act}" data-phone="${act}"
        data-key="control-${act}" aria-label="${label}"></button>`,
    )}
    <div class="rp-phone-screen" data-key="${state.screen}-${state.thread ?? state.contact}">
      ${
        state.isEnabled
          ? SCREENS[state.screen](state)
          : html`
            <h2>REROZORA PHONE</h2>
            <p>
              Your phone is ready for the founder-only test. Shared-RP messaging is awaiting its backend connection. No
              messages or world events have been simulated.
            </p>
          `
      }
      <p class="rp-phone-status" role="status" ${status ? "" : "hidden"}>${status}</p>
    </div>
  </div>
`;
