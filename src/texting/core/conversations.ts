/*
 * Creates, reads, changes and deletes conversations and stores what the member writes. Each action
 * first finds its thread or scenario, checks the input, and then writes straight into the store,
 * so checks that refuse must come before the first change. Sending stores the message before it
 * generates a reply, and so a refused reply doesn't lose the message.
 */
import { textOf, textsOf } from "../../kit/read";
import { type Action, castOf, inOrder, invalid, scenarioOf, type TextingCall, threadOf } from "./call";
import { generateReply } from "./generating";
import { TextingRefusal, type TextingScenario, type TextingThread } from "./records";

/**
 * Adds what a list of conversations needs to a copy of the thread. The filter makes a new array,
 * so sorting it leaves the store's order alone.
 */
export function threadSummary(call: TextingCall, thread: TextingThread) {
  const messages = call.store.messages.filter(({ thread_id }) => thread_id === thread.id).sort(inOrder);
  // A conversation that was never opened has no read time, so all its character messages are
  // unread.
  const isUnread = ({ created_at }: { created_at: string }) => !thread.last_read_at || created_at > thread.last_read_at;
  return {
    ...thread,
    member_ids: castOf(call, thread.id).map(({ id }) => id),
    last: messages.at(-1) ?? null,
    unread: messages.filter((message) => message.sender_kind === "character" && isUnread(message)).length,
  };
}

/**
 * Expects participants that were already checked. A direct chat exists once per scenario and
 * character, so asking for it again returns a copy of the known one, marked as reused. A group is
 * always new.
 */
export function openThread(
  call: TextingCall,
  scenario: TextingScenario,
  kind: "direct" | "group",
  participants: readonly string[],
  title = "",
): TextingThread & { reused?: true } {
  const { store, now, newId } = call;
  const known = store.threads.find(
    ({ scenario_id, direct_key }) => kind === "direct" && scenario_id === scenario.id && direct_key === participants[0],
  );
  if (known) return { ...known, reused: true };
  const thread: TextingThread = {
    id: newId(),
    scenario_id: scenario.id,
    kind,
    title: kind === "group" ? title.trim().slice(0, 80) || "Group chat" : null,
    direct_key: kind === "direct" ? (participants[0] ?? null) : null,
    last_message_at: null,
    last_read_at: null,
    muted: false,
    created_at: now.toISOString(),
  };
  store.threads.push(thread);
  store.members.push(...participants.map((participant_id) => ({ thread_id: thread.id, participant_id })));
  return thread;
}

const createThread: Action = (call, input) => {
  const scenario = scenarioOf(call, input.scenario_id);
  // Duplicates are dropped before counting: the same character given twice makes a valid direct
  // chat but not a group.
  const ids = [...new Set(textsOf(input.participant_ids))];
  const isHere = (id: string) =>
    call.store.participants.some((each) => each.id === id && each.scenario_id === scenario.id);
  if (ids.length === 0 || !ids.every(isHere)) throw invalid("Choose characters from this scenario.");
  const kind = input.kind === "group" ? "group" : "direct";
  if (kind === "direct" && ids.length !== 1) throw invalid("A one-on-one chat has exactly one character.");
  if (kind === "group" && ids.length < 2) throw invalid("A group needs at least two characters.");
  return { thread: openThread(call, scenario, kind, ids, textOf(input.title)) };
};

const getMessages: Action = (call, input) => {
  const { store, now } = call;
  const thread = threadOf(call, input.thread_id);
  // Called only for its refusal when the scenario no longer exists.
  scenarioOf(call, thread.scenario_id);
  const at = now.toISOString();
  for (const message of store.messages) {
    if (message.thread_id !== thread.id || message.sender_kind !== "character") continue;
    // Messages dated after this call stay unread, and an earlier read time is kept.
    if (!message.read_at && message.created_at <= at) message.read_at = at;
  }
  const after = textOf(input.after);
  // Taken before it is overwritten, so the caller still learns up to where the member had read
  // before.
  const persona_last_read = thread.last_read_at;
  thread.last_read_at = at;
  const { id, kind, title } = thread;
  return {
    thread: {
      id,
      kind,
      title,
      members: castOf(call, id).map(({ id: member, name, avatar_url }) => ({ id: member, name, avatar_url })),
      idempotent_send: true,
    },
    items: store.messages
      .filter(({ thread_id, created_at }) => thread_id === id && (!after || created_at > after))
      .sort(inOrder),
    persona_last_read,
    capabilities: { idempotent_send: true },
  };
};

/**
 * Stores a message once per key and, if wanted, generates the reply. With a known key, the stored
 * message is returned and the new text is ignored, so the same key can later be sent again just to
 * get the reply.
 */
const send: Action = (call, input) => {
  const { store, now, newId } = call;
  const thread = threadOf(call, input.thread_id);
  const scenario = scenarioOf(call, thread.scenario_id);
  if (scenario.status !== "active") throw invalid("Start this scenario first.");
  const body = textOf(input.text).trim();
  if (!body) throw invalid("Type a message.");
  const key = textOf(input.idempotency_key);
  if (key.length < 8) throw invalid("Missing idempotency key.");
  const written = Object.hasOwn(store.sentKeys, key) ? store.sentKeys[key] : undefined;
  // Stays undefined for a new key, and also if the message with this key was deleted since.
  let sent = store.messages.find(({ id }) => id === written);
  if (!sent) {
    const at = now.toISOString();
    sent = {
      id: newId(),
      thread_id: thread.id,
      scenario_id: scenario.id,
      sender_kind: "persona",
      body: body.slice(0, 2000),
      seq: 0,
      created_at: at,
      story_at: scenario.story_clock,
      delivered_at: at,
      read_at: null,
      client_event_id: key,
    };
    store.messages.push(sent);
    store.sentKeys[key] = sent.id;
    thread.last_message_at = at;
    // Whoever writes has seen the conversation, so this also resets the unread count.
    thread.last_read_at = at;
  }
  // Only true itself requests a reply.
  if (input.reply !== true) return { sent, reply: null };
  try {
    return {
      sent,
      reply: generateReply(call, { thread, scenario, key, type: thread.kind, cast: castOf(call, thread.id) }),
    };
  } catch (failure) {
    // A refusal, such as a used-up allowance, becomes part of the answer, because the message
    // itself was stored. Other failures are thrown on, and the message stays stored then too.
    if (!(failure instanceof TextingRefusal)) throw failure;
    return { sent, reply: null, reply_error: { code: failure.code, message: failure.message } };
  }
};

export const CONVERSATIONS: Readonly<Record<string, Action>> = {
  create_thread: createThread,
  update_thread(call, input) {
    const thread = threadOf(call, input.thread_id);
    if (input.muted !== undefined) thread.muted = Boolean(input.muted);
    // A direct chat has no title of its own, so a title given for one is ignored.
    if (input.title !== undefined && thread.kind === "group") {
      thread.title = textOf(input.title).trim().slice(0, 80) || "Group chat";
    }
    return { thread };
  },
  // Deleting an unknown id also succeeds, so a repeated request does no harm.
  delete_thread({ store }, { thread_id }) {
    store.threads = store.threads.filter(({ id }) => id !== thread_id);
    store.messages = store.messages.filter((message) => message.thread_id !== thread_id);
    store.members = store.members.filter((member) => member.thread_id !== thread_id);
    return { deleted: true };
  },
  get_messages: getMessages,
  send,
};
