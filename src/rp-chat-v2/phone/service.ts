/*
 * Sends the phone's questions to the backend and turns the loose answers into typed threads,
 * contacts and messages. The phone's own questions go through `askPhone()`, which needs a
 * signed-in member. The readers then throw if the answer isn't confirmed, so that a caller can
 * tell a failure from an empty list. Only the autofill check asks another gateway, and it answers
 * with a sentence even on failure.
 */
import type {} from "../../founder/autofill-gateway";
import { findPublished } from "../../kit/publish";
import { type Fields, looseTextOf, recordOf, recordsOf, textOf, textsOf } from "../../kit/read";
import type { ShownMessage } from "../../texting/message-state";

/** The phone's calls to the service. An answer only counts if the service says that it has confirmed it. */

export interface PhoneThread {
  id: string;
  title: string;
  isGroup: boolean;
  unread: number;
  typing: string[];
}

/**
 * The rows are cast to this type without a check of their fields. That is why the code compares
 * `editable` with true and reads the texts through `textOf()`.
 */
export interface PhoneContact extends Fields {
  character_id: string;
  version: number;
  editable: boolean;
}

/**
 * `version` and `lastEvent` together identify what has happened on the phone, and the handover
 * derives its request id from them. Without a version nothing is handed over, and with an empty
 * `topic` nobody listens for changes.
 */
export interface PhoneSnapshot {
  threads: PhoneThread[];
  contacts: PhoneContact[];
  version: unknown;
  lastEvent: unknown;
  topic: string;
}

/** A message with its sender and those who have read it. */
export interface PhoneMessage extends ShownMessage {
  sender: string;
  readBy: string[];
}

/**
 * `input` is spread last, so an `rp_id` in it would replace the story's own.
 */
export async function askPhone(action: string, rpId: string, input: Fields = {}): Promise<Fields> {
  const backend = findPublished("RerozoraBackend");
  if (!backend) throw new Error("Sign in before opening RP phone.");
  await backend.ready;
  if (!backend.user()) throw new Error("Sign in to continue.");
  return recordOf(await backend.edge("zeduzururizi-rp-phone", action, { rp_id: rpId, ...input }));
}

/**
 * Each of the four flags has to be exactly true. A missing flag or the text "true" leaves the
 * phone disabled.
 */
export async function isPhoneEnabled(rpId: string): Promise<boolean> {
  const answer = await askPhone("capabilities", rpId);
  return ["ok", "allowed", "founder", "phone_enabled"].every((name) => answer[name] === true);
}

/** A sentence that says whether the second version of autofill can be used. */
export async function autofillReadiness(): Promise<string> {
  try {
    const gateway = findPublished("RerozoraUnifiedAutofillV2");
    if (gateway)
      return `Autofill gateway: ${recordOf(await gateway.capabilities()).ready === true ? "ready" : "not enabled"}`;
  } catch {
    // A gateway that fails can't be used, either.
  }
  return "Autofill v2 is unavailable. Existing Autofill is unchanged.";
}

/**
 * The answer must name the story that was asked for, so one for another story is refused. Threads
 * without an id are dropped, since they couldn't be opened. An unread count of "3" becomes 3, and
 * a missing one becomes 0 by way of NaN.
 */
export async function readPhone(rpId: string): Promise<PhoneSnapshot> {
  const answer = await askPhone("snapshot", rpId);
  if (answer.ok !== true || answer.rp_id !== rpId) throw new Error("Phone state was not confirmed by the backend.");
  return {
    threads: recordsOf(answer.threads).flatMap(({ id, title, kind, unread_count, typing_names }) =>
      looseTextOf(id)
        ? [
            {
              id: looseTextOf(id),
              title: textOf(title) || "Conversation",
              isGroup: kind === "group",
              unread: Number(unread_count) || 0,
              typing: textsOf(typing_names),
            },
          ]
        : [],
    ),
    contacts: recordsOf(answer.contacts) as PhoneContact[],
    version: answer.world_state_version ?? null,
    lastEvent: answer.last_phone_event_id ?? null,
    topic: textOf(answer.realtime_topic),
  };
}

/**
 * An empty list is a valid answer and gives no messages. A single unreadable row is left out
 * without failing the rest.
 */
export async function readMessages(rpId: string, threadId: string): Promise<PhoneMessage[]> {
  const answer = await askPhone("messages", rpId, { thread_id: threadId });
  if (answer.ok !== true || !Array.isArray(answer.messages)) throw new Error("Messages unavailable.");
  return recordsOf(answer.messages).flatMap((row) => messageIn(row, threadId) ?? []);
}

/**
 * Returns null for a row without a textual id or content, though empty content is accepted. "user"
 * and "persona" both become "persona", and any other sender, even a missing one, becomes
 * "character". A `server_sequence` of "7" becomes 7, and an absent one Infinity.
 */
export function messageIn(row: unknown, threadId: string): PhoneMessage | null {
  const { id, content, sender_kind, sender_name, read_by, created_at, client_event_id } = recordOf(row);
  // A message without a number has just been sent, so it comes last.
  const { server_sequence = Number.POSITIVE_INFINITY } = recordOf(row);
  if (typeof id !== "string" || typeof content !== "string") return null;
  const at = textOf(created_at);
  return {
    id,
    thread_id: threadId,
    scenario_id: "",
    body: content,
    sender_kind: sender_kind === "user" || sender_kind === "persona" ? "persona" : "character",
    sender: textOf(sender_name),
    readBy: textsOf(read_by),
    seq: Number(server_sequence),
    created_at: at,
    delivered_at: at,
    story_at: null,
    ...(textOf(client_event_id) && { client_event_id: textOf(client_event_id) }),
  };
}
