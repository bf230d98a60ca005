/*
 * Keeps a phone within a story as a single document, which phoneOf reads and the actions change in
 * memory and write back whole. saveChange raises the version and announces the change, and a
 * hand-over compares that version with the one it last told to see whether there is news. Such
 * news becomes one assistant message in the story, written by the same writeReply as ordinary
 * replies.
 */
import { randomUUID } from "node:crypto";
import { requireFounder } from "../account/founder";
import type { Actions, Call } from "../call";
import { type Fields, list, record, requiredText, text } from "../input";
import { notFound, Refusal } from "../refusal";
import { readDocuments, writeDocument } from "./documents";
import { appendMessage, listMessages } from "./messages";
import { writeReply } from "./replies";
import { ownRp, type Rp, touch } from "./rps";

/** The phone within a story. After a hand-over, the story continues with what was written on the phone. */
interface Phone {
  threads: { id: string; title: string; kind: "direct" | "group"; people: string[] }[];
  contacts: (Fields & { character_id: string; version: number; editable: boolean })[];
  messages: (Fields & { id: string; thread_id: string; client_event_id?: string })[];
  /**
   * Begins at 1 and rises with each saveChange. The version of a contact is counted separately.
   */
  version: number;
  lastEvent: string | null;
  /**
   * The message that each hand-over has added, or null if there was nothing new. `told` is the phone's version at the
   * last one.
   */
  handoffs: Record<string, string | null>;
  told: number;
}

/**
 * Every action below passes through here, so the founder check and ownRp come before any of the
 * phone is read. A new phone is only built, not stored; that is left to the caller.
 */
async function phoneOf(call: Call): Promise<{ rp: Rp; phone: Phone }> {
  await requireFounder(call);
  const rp = await ownRp(call, call.body.rp_id);
  const documents = await readDocuments(call.sql, rp.id);
  const kept = documents.get("phone");
  return {
    rp,
    phone: kept ? (kept as unknown as Phone) : newPhone(list(record(documents.get("world_bible")).characters)),
  };
}

/**
 * Gives each character a direct thread, and adds a group once there are at least two: two
 * characters make three threads, one makes one. Later characters of the world bible aren't added,
 * because a stored phone is used as it is.
 */
function newPhone(characters: unknown[]): Phone {
  const cast = characters.map(record).map(({ id, name }) => ({ id: text(id), name: text(name) }));
  const direct = cast.map(({ id, name }) => ({ id: randomUUID(), title: name, kind: "direct" as const, people: [id] }));
  const all = { id: randomUUID(), title: "Everybody", kind: "group" as const, people: cast.map(({ id }) => id) };
  return {
    threads: [...direct, ...(cast.length > 1 ? [all] : [])],
    contacts: cast.map(({ id, name }) => ({
      character_id: id,
      character_name: name,
      contact_name: "",
      phone_number: "",
      notes: "",
      picture_url: "",
      visible: true,
      editable: true,
      version: 1,
    })),
    messages: [],
    version: 1,
    lastEvent: null,
    handoffs: {},
    told: 1,
  };
}

/**
 * The snapshot gives this name to the page and saveChange notifies under it, so both have to use
 * the same one.
 */
const topic = (rp: Rp): string => `rp-phone:${rp.id}`;

/**
 * The notification carries only the topic, not the change, so whoever receives it has to read the
 * phone again.
 */
async function saveChange(call: Call, rp: Rp, phone: Phone): Promise<void> {
  phone.version += 1;
  phone.lastEvent = randomUUID();
  await writeDocument(call.sql, rp.id, "phone", phone as unknown as Fields);
  await call.sql.rows("select pg_notify('row_changes', $1)", [JSON.stringify({ topic: topic(rp) })]);
}

async function snapshot(call: Call) {
  const { rp, phone } = await phoneOf(call);
  // Stores the phone although nothing has changed, because a new one has random thread ids that
  // sendMessage must find again later. The version stays, so opening the phone isn't news.
  await writeDocument(call.sql, rp.id, "phone", phone as unknown as Fields);
  return {
    ok: true,
    rp_id: rp.id,
    threads: phone.threads.map(({ id, title, kind }) => ({ id, title, kind, unread_count: 0, typing_names: [] })),
    contacts: phone.contacts,
    world_state_version: phone.version,
    last_phone_event_id: phone.lastEvent,
    realtime_topic: topic(rp),
  };
}

async function sendMessage(call: Call) {
  const { rp, phone } = await phoneOf(call);
  const thread = phone.threads.find(({ id }) => id === call.body.thread_id);
  if (!thread) throw notFound();
  const key = requiredText(call.body.client_event_id, "This message has no request id.");
  // A message sent again with the same client_event_id gets the stored one back, with no second
  // answer and no new version.
  const known = phone.messages.find(({ client_event_id }) => client_event_id === key);
  if (known) return { ok: true, message: known };
  // The sequence number is taken from the length of the list at each call. So the member's message
  // has to be pushed before the answer is built: on an empty phone they get 1 and 2.
  const newMessage = (more: Fields) => ({
    id: randomUUID(),
    thread_id: thread.id,
    read_by: [],
    status: "sent",
    server_sequence: phone.messages.length + 1,
    created_at: call.now.toISOString(),
    ...more,
  });
  const content = requiredText(call.body.content, "Write a message first.").slice(0, 2000);
  const message = newMessage({ content, sender_kind: "user", sender_name: rp.persona_name, client_event_id: key });
  phone.messages.push(message);
  // The first person of the thread answers, also in the group. If no contact matches, the message
  // is stored without an answer.
  const speaker = phone.contacts.find(({ character_id }) => character_id === thread.people[0]);
  if (speaker) {
    phone.messages.push(
      newMessage({ content: "got it.", sender_kind: "character", sender_name: speaker.character_name }),
    );
  }
  await saveChange(call, rp, phone);
  return { ok: true, message };
}

const EDITABLE_FIELDS = ["contact_name", "phone_number", "notes", "picture_url"] as const;

async function updateContact(call: Call) {
  const { rp, phone } = await phoneOf(call);
  const contact = phone.contacts.find(({ character_id }) => character_id === call.body.character_id);
  if (!contact?.editable) throw notFound();
  // Keeps one page from overwriting another's change. If two pages have read version 1, the first
  // save makes it 2 and the second is refused. The comparison is strict, so the version must
  // arrive as a number.
  if (call.body.expected_version !== contact.version) {
    throw new Refusal(409, "This contact has changed. Open it again.");
  }
  // All four fields are overwritten, so the page has to send the complete set.
  for (const field of EDITABLE_FIELDS) contact[field] = text(call.body[field]);
  contact.version += 1;
  await saveChange(call, rp, phone);
  return { ok: true, contact };
}

export const phoneActions: Actions = {
  async capabilities(call) {
    await phoneOf(call);
    return { ok: true, allowed: true, founder: true, phone_enabled: true };
  },
  snapshot,
  async messages(call) {
    const { phone } = await phoneOf(call);
    return { ok: true, messages: phone.messages.filter(({ thread_id }) => thread_id === call.body.thread_id) };
  },
  send_message: sendMessage,
  update_contact: updateContact,
};

/** Continues the story with what was written on the phone, once for each time that the phone is put away. */
export const continuityActions: Actions = {
  async request(call) {
    const { rp, phone } = await phoneOf(call);
    const key = requiredText(call.body.handoff_request_id, "This hand-over has no request id.");
    // Null is a valid result that means nothing was new, so the test is whether the key exists. A
    // repeated request then gets the same answer and adds no second message.
    if (!Object.hasOwn(phone.handoffs, key)) {
      // With version 2, told 1 and one message there is news. A second hand-over right after finds
      // 2 and 2 and adds nothing. An edited contact also raises the version, so it counts once the
      // phone has a message.
      const isNews = phone.version > phone.told && phone.messages.length > 0;
      const earlier = await listMessages(call.sql, rp.id);
      // The message has no links and is selected by default, so turnsOf gives it a turn of its
      // own.
      const message =
        isNews &&
        (await appendMessage(call.sql, {
          rp_id: rp.id,
          user_id: rp.user_id,
          role: "assistant",
          content: writeReply({
            number: earlier.length,
            persona: rp.persona_name || "You",
            cast: phone.contacts.map(({ character_name }) => text(character_name)),
            length: rp.reply_length,
            answersMember: false,
            directive: "",
          }),
        }));
      phone.handoffs[key] = message ? message.id : null;
      phone.told = phone.version;
      // Written without saveChange, because a higher version would make the hand-over itself look
      // like news.
      await writeDocument(call.sql, rp.id, "phone", phone as unknown as Fields);
      if (message) await touch(call, rp.id);
    }
    const continuation = phone.handoffs[key];
    return continuation
      ? { status: "committed", continuation_message_id: continuation }
      : { status: "not_needed", continuation_message_id: null };
  },
};
