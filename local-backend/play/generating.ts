/*
 * Answers a request for one turn: it stores the member's message, if the request is a send, and
 * then a reply that is linked to the right turn. The messages already stored under the request id
 * decide how much is left to do. The links come from answerTo or linksOf, the text from
 * writeReply, and turnsOf later rebuilds the turns from those links.
 */
import { randomUUID } from "node:crypto";
import type { Call } from "../call";
import { list, record, requiredText, text } from "../input";
import { Refusal, sentBefore } from "../refusal";
import { readState } from "./documents";
import {
  appendMessage,
  containsMessage,
  listMessages,
  type Message,
  type NewMessage,
  type Turn,
  turnsOf,
} from "./messages";
import { writeReply } from "./replies";
import { ownRp, type Rp, touch } from "./rps";

/**
 * Writes one turn of the story. After a lost answer, the page sends its request again with the same id. It then gets
 * what is already stored, and only the rest is written.
 */
export async function generate(call: Call) {
  const rp = await ownRp(call, call.body.rp_id);
  const requestId = requiredText(call.body.client_request_id, "This turn has no request id.");
  const messages = await listMessages(call.sql, rp.id);
  const earlier = messages.filter(({ client_request_id }) => client_request_id === requestId);
  if (earlier.length > 0 && call.settings.repeatedKeys === "refused") throw sentBefore();
  const stored = earlier.find(({ role }) => role === "assistant");
  const storedPrompt = earlier.find(({ role }) => role === "user");
  if (stored) return { message: stored, user_message: storedPrompt };

  const turns = turnsOf(messages);
  // The prompt may already have a reply under another request id, because a continuation also
  // answers a waiting prompt. That reply is returned instead of a second one. Comparing by
  // identity works, since both objects come from the same list.
  const given = turns.find(({ prompt }) => prompt && prompt === storedPrompt)?.replies ?? [];
  if (given[0])
    return { message: given.find(({ is_selected }) => is_selected) ?? given[0], user_message: storedPrompt };

  const prompt = storedPrompt ?? (isSend(call) ? await storePrompt(call, rp, requestId) : undefined);
  const failure = call.failureAt("reply");
  if (failure) return failure;

  // The list of messages was read before a new prompt was stored, so the first send in an empty
  // story passes 0 as its number. Links without is_selected leave the reply selected, which is the
  // default of appendMessage.
  const message = await appendMessage(call.sql, {
    ...(prompt ? answerTo(prompt) : linksOf(call, turns)),
    rp_id: rp.id,
    user_id: rp.user_id,
    role: "assistant",
    content: await write(call, rp, messages.length),
    client_request_id: requestId,
    request: { directive: text(call.body.next_reply_directive), settings: record(call.body.generation_settings) },
  });
  await touch(call, rp.id);
  return { message, user_message: prompt };
}

/**
 * Only an exact true in continue_without_user makes a continuation; any other value without
 * reroll_of counts as a send and needs content.
 */
function isSend({ body }: Call): boolean {
  return body.continue_without_user !== true && !body.reroll_of;
}

/**
 * The new turn_group is what answerTo later hands to each reply to this message.
 */
async function storePrompt(call: Call, rp: Rp, requestId: string): Promise<Message> {
  await touch(call, rp.id);
  return appendMessage(call.sql, {
    rp_id: rp.id,
    user_id: rp.user_id,
    role: "user",
    speaker_name: rp.persona_name || null,
    content: requiredText(call.body.content, "Write a message first."),
    turn_group: randomUUID(),
    client_request_id: requestId,
  });
}

type Links = Pick<NewMessage, "parent_message_id" | "turn_group" | "is_selected">;

function answerTo({ id, turn_group }: Message): Links {
  return { parent_message_id: id, turn_group };
}

/** The links of a reply that doesn't answer a new message: a continuation, or another version of the latest reply. */
function linksOf({ body }: Call, turns: Turn[]): Links {
  const latest = turns.at(-1);
  // A continuation first answers a prompt that is still waiting. Otherwise it gets no links, and
  // turnsOf lets it begin a turn of its own.
  if (!body.reroll_of) return latest?.prompt && latest.replies.length === 0 ? answerTo(latest.prompt) : {};

  const [first] = latest?.replies ?? [];
  if (!first || !containsMessage(latest, text(body.reroll_of))) {
    throw new Refusal(409, "Only the latest reply can be regenerated. Refresh this story.");
  }
  // Without a prompt, the new version hangs from the first reply, through which turnsOf finds the
  // turn. It is stored unselected, so the present choice stands.
  const links = latest?.prompt ? answerTo(latest.prompt) : { parent_message_id: first.id };
  return { ...links, is_selected: false };
}

/**
 * Characters without a name are left out, as writeReply would otherwise put an empty name into its
 * sentences.
 */
async function write(call: Call, rp: Rp, number: number): Promise<string> {
  const { world_bible = {} } = await readState(call.sql, rp.id);
  return writeReply({
    number,
    persona: rp.persona_name || "You",
    cast: list(world_bible.characters)
      .map((character) => text(record(character).name))
      .filter(Boolean),
    length: rp.reply_length,
    answersMember: isSend(call),
    directive: text(call.body.next_reply_directive),
  });
}
