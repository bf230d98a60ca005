/*
 * Keeps what is typed into a contact's form as a draft for that story and contact, and sends the
 * form to the service. The draft holds only what differs from the contact, and is emptied once the
 * service has confirmed the update.
 */
import { typedText } from "../../backend/typed-text";
import { newId } from "../../kit/ids";
import { type Fields, parseJson, recordOf, textOf } from "../../kit/read";
import { CONTACT_FIELDS } from "./screens";
import { askPhone, type PhoneContact } from "./service";

/** Unsaved changes to a contact are kept in this tab. */
const contactDraft = (rpId: string, contactId: string) => typedText(`contact.${rpId}.${contactId}`);

export const readContactDraft = (rpId: string, contactId: string): Fields =>
  recordOf(parseJson(contactDraft(rpId, contactId).read()));

export function saveContactDraft(rpId: string, contact: PhoneContact, form: HTMLFormElement): void {
  // A field that is typed back to its stored text drops out again. When none is left, the draft
  // becomes empty text rather than `{}`.
  const typed = [...new FormData(form)].filter(([name, text]) => text !== textOf(contact[name]));
  contactDraft(rpId, contact.character_id).keep(typed.length > 0 ? JSON.stringify(Object.fromEntries(typed)) : "");
}

/** Returns the contact as the service has stored it. */
export async function saveContact(rpId: string, contact: PhoneContact, form: HTMLFormElement): Promise<Fields> {
  const { character_id, version } = contact;
  const draft = contactDraft(rpId, character_id);
  // Unlike the draft, the request carries all of `CONTACT_FIELDS`, changed or not. One that the
  // form lacks goes as empty text.
  const fields = new FormData(form);
  const { ok, contact: saved } = await askPhone("update_contact", rpId, {
    character_id,
    expected_version: version,
    idempotency_key: newId(),
    ...Object.fromEntries(CONTACT_FIELDS.map(([name]) => [name, String(fields.get(name) ?? "")])),
  });
  // Throws before the draft is emptied, so what was typed outlasts an unconfirmed update.
  if (ok !== true || !saved) throw new Error("Contact update was not confirmed.");
  draft.keep("");
  return recordOf(saved);
}
