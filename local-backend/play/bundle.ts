/*
 * Loads a story's messages, memories and state for one page. The id in the request goes through
 * ownRp first, and the three reads use the returned row's id.
 */
import type { Call } from "../call";
import { readState } from "./documents";
import { listMemories } from "./memories";
import { listMessages } from "./messages";
import { ownRp } from "./rps";

/** Everything that the story page needs of one RP. */
export async function getRpBundle(call: Call) {
  const conversation = await ownRp(call, call.body.id);
  const { sql } = call;
  return {
    conversation,
    messages: await listMessages(sql, conversation.id),
    memories: await listMemories(sql, conversation.id),
    state: await readState(sql, conversation.id),
  };
}
