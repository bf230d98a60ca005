/*
 * Changes messages that an RP already holds: selects another reply, replaces a text, or cuts the
 * story off from a message on. The three actions share one lookup, which checks that the caller
 * owns the RP and loads its whole message list, grouped into turns. Selecting and editing then
 * insist on the last turn, while deleting accepts an earlier one. An action that has written
 * something ends with touch, so that the RP gets a new revision.
 */
import type { Call } from "../call";
import { requiredText, uuid } from "../input";
import { notFound, Refusal } from "../refusal";
import { deleteFactsFrom } from "./forgetting";
import { containsMessage, listMessages, type Message, type Turn, turnsOf } from "./messages";
import { ownRp, touch } from "./rps";

interface FoundMessage {
  rpId: string;
  messages: Message[];
  turns: Turn[];
  message: Message | undefined;
  turn: Turn | undefined;
}

/**
 * An RP that the caller doesn't own throws here, but a message that isn't found doesn't: message
 * and turn stay undefined. inLatestTurn turns that into a refusal, deleteFrom into a success.
 */
async function findMessage(call: Call): Promise<FoundMessage> {
  const rp = await ownRp(call, call.body.p_rp_id);
  const id = uuid(call.body.p_message_id);
  const messages = await listMessages(call.sql, rp.id);
  const turns = turnsOf(messages);
  const message = messages.find((candidate) => candidate.id === id);
  return {
    rpId: rp.id,
    messages,
    turns,
    message,
    turn: turns.find((turn) => message && containsMessage(turn, message.id)),
  };
}

/** Only the latest turn can be changed, because later turns are based on the earlier ones. */
function inLatestTurn({ turns, turn, message }: FoundMessage): { turn: Turn; message: Message } {
  if (!turn || !message) throw notFound();
  if (turn !== turns.at(-1)) throw new Refusal(409, "Only the latest turn can be changed. Refresh this story.");
  return { turn, message };
}

/** Continues the story with this reply. The other replies of its turn stay stored. */
export async function selectResponse(call: Call): Promise<void> {
  const found = await findMessage(call);
  const { turn, message } = inLatestTurn(found);
  if (message.role !== "assistant") throw notFound();
  // One update covers the whole turn: with replies a, b and c and b chosen, b becomes true and a
  // and c false, so no second reply stays selected.
  await call.sql.rows("update rp_messages set is_selected = (id = $1) where id = any($2)", [
    message.id,
    turn.replies.map(({ id }) => id),
  ]);
  await touch(call, found.rpId);
}

export async function editMessage(call: Call): Promise<void> {
  const found = await findMessage(call);
  const { message } = inLatestTurn(found);
  const content = requiredText(call.body.p_content, "Write a message first.");
  await call.sql.rows("update rp_messages set content = $2 where id = $1", [message.id, content]);
  await touch(call, found.rpId);
}

/** Deletes this message and everything after it. If it is a reply, the member's message before it stays. */
export async function deleteFrom(call: Call): Promise<{ ok: true }> {
  const { rpId, messages, turn, message } = await findMessage(call);
  // A repeated deletion finds nothing left to delete and still succeeds.
  if (!turn || !message) return { ok: true };
  // A reply takes the other replies of its turn with it, even earlier ones. With the member's
  // message at position 4 and replies at 5 and 6, deleting the reply at 6 starts at 5 and keeps 4.
  const first = message.role === "user" ? message : (turn.replies[0] ?? message);
  const gone = messages.filter(({ position }) => position >= first.position).map(({ id }) => id);
  await call.sql.rows("delete from rp_messages where id = any($1)", [gone]);
  await deleteFactsFrom(call.sql, rpId, new Set(gone));
  await touch(call, rpId);
  return { ok: true };
}
