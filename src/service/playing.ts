import { type Fields, isRecord, looseTextOf, recordOf, recordsOf, textOf } from "../kit/read";
import type { Service } from "./service";

/** The calls that an open story makes. One that fails without an answer may have been done all the same. */

/** Everything that is stored for one RP. The story's model reads the documents in `state` (`DOCUMENTS`). */
export interface StoredRp extends Fields {
  conversation: Fields;
  messages: Fields[];
  /** Missing if the service sent no list, for example because it couldn't read the memories itself. */
  memories?: Fields[] | undefined;
  state: Fields;
}

export async function readRp({ edge }: Service, id: string): Promise<StoredRp> {
  const answer = recordOf(await edge("zeduzururizi-core", "get_rp_bundle", { id }));
  if (!isRecord(answer.conversation)) throw new Error("The server did not return this RP.");
  return {
    ...answer,
    conversation: answer.conversation,
    messages: recordsOf(answer.messages),
    memories: Array.isArray(answer.memories) ? recordsOf(answer.memories) : undefined,
    state: recordOf(answer.state),
  };
}

/** Changes the RP's own row. */
export async function updateRp({ edge }: Service, id: string, patch: Fields): Promise<void> {
  await edge("zeduzururizi-write", "update_rp", { id, patch });
}

/** The service has answered, but without confirming that the change was made. */
export class Unconfirmed extends Error {}

/** Replaces one of the documents of the story's state. */
export async function saveDocument({ edge }: Service, rpId: string, type: string, payload: Fields): Promise<void> {
  const answer = await edge("zeduzururizi-core", "save_state", { rp_id: rpId, doc_type: type, payload });
  if (recordOf(answer).ok !== true) throw new Unconfirmed(`The server did not confirm the saved ${type}.`);
}

/** Returns the new memory's id. */
export const addMemory = async ({ edge }: Service, rpId: string, memory: Fields): Promise<string> =>
  memoryId(await edge("zeduzururizi-write", "add_memory", { rp_id: rpId, memory }));

export const updateMemory = async ({ edge }: Service, id: string, memory: Fields): Promise<string> =>
  memoryId(await edge("zeduzururizi-write", "update_memory", { id, patch: memory }));

function memoryId(answer: unknown): string {
  const id = looseTextOf(recordOf(answer).id);
  if (!id) throw new Unconfirmed("The server did not confirm the saved memory.");
  return id;
}

/** Also succeeds if the memory is already gone. */
export async function deleteMemory({ edge }: Service, id: string): Promise<void> {
  await edge("zeduzururizi-write", "delete_memory", { id });
}

/** Selects the reply from which the story continues. */
export async function chooseReply({ rpc }: Service, rpId: string, messageId: string): Promise<void> {
  await rpc("zeduzururizi_select_response_v2", { p_rp_id: rpId, p_message_id: messageId });
}

export async function editMessage({ rpc }: Service, rpId: string, messageId: string, content: string): Promise<void> {
  await rpc("zeduzururizi_edit_from_here_app_v1", { p_rp_id: rpId, p_message_id: messageId, p_content: content });
}

/** Removes the message and everything after it. */
export async function deleteFromMessage({ rpc }: Service, rpId: string, messageId: string): Promise<void> {
  const answer = await rpc("zeduzururizi_delete_from_here", { p_rp_id: rpId, p_message_id: messageId });
  if (recordOf(answer).ok !== true) throw new Error("The server did not confirm deletion.");
}

/** Copies the RP up to this message. Returns the id of the copy. */
export async function copyUpTo({ edge }: Service, rpId: string, messageId: string): Promise<string> {
  const input = { rp_id: rpId, message_id: messageId };
  const id = looseTextOf(recordOf(await edge("zeduzururizi-message-tools", "clone_from_message", input)).rp_id);
  if (!id) throw new Error("The copy was not confirmed.");
  return id;
}

/** Fills one part of the state from the story, and waits for the result. Returns whether anything was found. */
export async function fillSection({ edge }: Service, rpId: string, scope: string): Promise<boolean> {
  const answer = recordOf(await edge("zeduzururizi-rp-state-autofill", null, { rp_id: rpId, scope }));
  if (answer.ok !== true) throw new Error(textOf(answer.error) || "The server did not confirm Autofill.");
  return Object.keys(recordOf(answer.state)).length > 0;
}

/** The progress of an autofill job. */
export interface AutofillState {
  status: string;
  /** In percent; null if the service doesn't report it. */
  progress: number | null;
  error: string;
  /** Whether the job goes on after this answer. */
  isRunning: boolean;
}

export const fillWorldBible = async ({ edge }: Service, rpId: string, category: string): Promise<AutofillState> =>
  readAutofillState(await edge("zeduzururizi-world-autofill", "plan", { rp_id: rpId, category }));

/** For the memories as well as for the World Bible. */
export const autofillState = async ({ edge }: Service, rpId: string, category: string): Promise<AutofillState> =>
  readAutofillState(await edge("zeduzururizi-world-autofill", "status", { rp_id: rpId, category }));

export const fillMemories = async ({ edge }: Service, rpId: string): Promise<AutofillState> =>
  readAutofillState(await edge("zeduzururizi-memory-autofill", null, { rp_id: rpId, category: "all" }));

/** Finishes a memory job that has run in the background. */
export const closeMemoryJob = async ({ edge }: Service, rpId: string): Promise<AutofillState> =>
  readAutofillState(await edge("zeduzururizi-memory-autofill", null, { rp_id: rpId }));

/** Throws if the service didn't accept the job. */
function readAutofillState(answer: unknown): AutofillState {
  const fields = recordOf(answer);
  if (fields.ok !== true || fields.accepted === false) {
    throw new Error(textOf(fields.message) || textOf(fields.error) || "The server did not accept autofill.");
  }
  return {
    status: textOf(fields.status),
    progress: typeof fields.progress === "number" ? fields.progress : null,
    error: textOf(fields.error),
    isRunning: Boolean(fields.pending || fields.background),
  };
}
