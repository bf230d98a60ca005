import { type Fields, recordOf, recordsOf, textOf, textsOf } from "../../kit/read";
import { isTimeZone, setTo, skipped } from "./clock";
import { dashboardOf } from "./dashboard";
import { unitsUsed, wrote } from "./generating";
import {
  type TextingParticipant,
  TextingRefusal,
  type TextingScenario,
  type TextingSession,
  type TextingSources,
  type TextingThread,
} from "./records";
import { backgroundAllowed, LIMITS, pickBackgroundThread } from "./rules";
import type { TextingStore } from "./store";

/** Who asks, and what the store doesn't hold itself. */
export interface TextingCall {
  store: TextingStore;
  sources: TextingSources;
  now: Date;
  newId(): string;
  role: string;
  random?: () => number;
  /** For trying the pages: background turns without their pauses. */
  ignoresGap?: boolean;
}

type Action = (call: TextingCall, input: Fields) => unknown;

const invalid = (message: string) => new TextingRefusal("VALIDATION", message);
const missing = (message: string) => new TextingRefusal("NOT_FOUND", message);

function scenarioOf({ store }: TextingCall, id: unknown): TextingScenario {
  const found = store.scenarios.find((scenario) => scenario.id === id);
  if (!found) throw missing("Scenario not found.");
  return found;
}

function threadOf({ store }: TextingCall, id: unknown): TextingThread {
  const found = store.threads.find((thread) => thread.id === id);
  if (!found) throw missing("Conversation not found.");
  return found;
}

const isLive = ({ revoked_at, expires_at }: TextingSession, now: Date): boolean =>
  !revoked_at && Date.parse(expires_at) > now.getTime();

const castOf = ({ store }: TextingCall, threadId: string): TextingParticipant[] => {
  const ids = store.members
    .filter(({ thread_id }) => thread_id === threadId)
    .map(({ participant_id }) => participant_id);
  return store.participants.filter(({ id }) => ids.includes(id));
};

const inOrder = (one: { created_at: string; seq: number }, other: { created_at: string; seq: number }): number =>
  one.created_at < other.created_at ? -1 : one.created_at > other.created_at ? 1 : one.seq - other.seq;

function listed(call: TextingCall, thread: TextingThread) {
  const messages = call.store.messages.filter(({ thread_id }) => thread_id === thread.id).sort(inOrder);
  const isUnread = ({ created_at }: { created_at: string }) => !thread.last_read_at || created_at > thread.last_read_at;
  return {
    ...thread,
    member_ids: castOf(call, thread.id).map(({ id }) => id),
    last: messages.at(-1) ?? null,
    unread: messages.filter((message) => message.sender_kind === "character" && isUnread(message)).length,
  };
}

function openThread(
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

function newScenario({ now, newId }: TextingCall, given: Partial<TextingScenario>): TextingScenario {
  const at = now.toISOString();
  return {
    id: newId(),
    title: "",
    description: "",
    rating: "SFW",
    status: "draft",
    persona_snapshot: { name: "You" },
    story_clock: null,
    story_clock_revision: 0,
    story_time_zone: "UTC",
    background_enabled: false,
    background_limit: 5,
    created_at: at,
    updated_at: at,
    ...given,
  };
}

function join(
  call: TextingCall,
  scenarioId: string,
  source: TextingSources["characters"][number],
  secrets: string[] = [],
) {
  const { store, newId } = call;
  const { id: content_id, name, avatar_url, summary } = source;
  const participant = { id: newId(), scenario_id: scenarioId, content_id, name, avatar_url, summary, secrets };
  store.participants.push(participant);
  return participant;
}

const limitIn = ({ store }: TextingCall, value: unknown, otherwise: number): number => {
  const given = value === undefined || value === null || value === "" ? Number.NaN : Number(value);
  const limit = Number.isFinite(given) ? Math.round(given) : otherwise;
  return Math.min(store.policy.max_background_turns_cap, Math.max(0, limit));
};

const saveScenario: Action = (call, input) => {
  const { store, sources, now } = call;
  const { rating, persona_id, secrets, knowledge, relationships } = input;
  if (rating !== "SFW" && rating !== "NSFW") throw invalid("Choose SFW or NSFW.");
  if (rating === "NSFW") {
    throw new TextingRefusal("POLICY", "NSFW Texting scenarios are not available in this edition or account.");
  }
  const title = textOf(input.title).trim();
  if (!title) throw invalid("Add a scenario title.");
  const chosen = sources.characters.filter(({ id }) => textsOf(input.character_ids).includes(id));
  if (chosen.length === 0) throw invalid("Add at least one character.");
  const before = input.scenario_id ? scenarioOf(call, input.scenario_id) : null;
  const persona = sources.personas.find(({ id }) => id === persona_id);
  const scenario = before ?? newScenario(call, {});
  Object.assign(scenario, {
    title: title.slice(0, 100),
    description: textOf(input.description).slice(0, 2000),
    rating,
    status: input.start === true ? "active" : "draft",
    ...(persona && { persona_snapshot: { name: persona.name } }),
    background_enabled: input.background_enabled === true,
    background_limit: limitIn(call, input.background_limit, 5),
    updated_at: now.toISOString(),
  });
  if (!before) store.scenarios.push(scenario);

  const participants = chosen.map((source) => {
    const secretsOf = textsOf(recordOf(secrets)[source.id]);
    const known = store.participants.find(
      ({ scenario_id, content_id }) => scenario_id === scenario.id && content_id === source.id,
    );
    // What an edit leaves empty stays as it was.
    if (known && secretsOf.length > 0) known.secrets = secretsOf;
    return known ?? join(call, scenario.id, source, secretsOf);
  });
  const facts = [
    ...textsOf(knowledge),
    ...recordsOf(relationships).map(({ a, b, text }) => `${textOf(a)} and ${textOf(b)}: ${textOf(text)}`),
  ].filter((text) => text.trim());
  if (facts.length > 0) {
    store.facts = store.facts.filter(({ scenario_id, scope }) => scenario_id !== scenario.id || scope !== "shared");
    store.facts.push(
      ...facts.map((text) => ({
        scenario_id: scenario.id,
        text: text.slice(0, LIMITS.maxBubbleChars),
        scope: "shared" as const,
        known_by: [],
        provenance: "observed" as const,
      })),
    );
  }
  if (input.start === true) {
    for (const { id } of participants) openThread(call, scenario, "direct", [id]);
    const hasGroup = store.threads.some(({ scenario_id, kind }) => scenario_id === scenario.id && kind === "group");
    if (input.group_chat === true && participants.length > 1 && !hasGroup) {
      const ids = participants.map(({ id }) => id);
      openThread(call, scenario, "group", ids, textOf(input.group_title).trim() || `${scenario.title} group`);
    }
  }
  return { scenario_id: scenario.id, status: scenario.status };
};

const changeStoryClock: Action = (call, input) => {
  const { store, now } = call;
  const scenario = scenarioOf(call, input.scenario_id);
  const session = store.sessions.find(({ id, scenario_id }) => id === input.session_id && scenario_id === scenario.id);
  if (!session || !isLive(session, now)) {
    throw new TextingRefusal("SESSION_INACTIVE", "Reopen this Texting RP to change time.");
  }
  if (Number(input.expected_revision) !== scenario.story_clock_revision) {
    throw new TextingRefusal("TIME_CONFLICT", "Story time changed. Refresh before skipping again.");
  }
  const isSet = input.kind === "set";
  let zone = scenario.story_time_zone;
  if (isSet && input.timezone) {
    if (!isTimeZone(input.timezone)) throw invalid("Invalid time zone.");
    zone = input.timezone;
  }
  const clock = isSet
    ? setTo(input.story_datetime)
    : skipped(scenario.story_clock, { ...input, kind: input.kind }, zone);
  Object.assign(scenario, {
    story_clock: clock,
    story_time_zone: zone,
    story_clock_revision: scenario.story_clock_revision + 1,
    updated_at: now.toISOString(),
  });
  const { story_clock, story_clock_revision, story_time_zone } = scenario;
  return {
    clock: { story_clock, story_clock_revision, story_time_zone },
    skipped: !isSet,
    generated_messages: 0,
    allowance_units: 0,
  };
};

const createThread: Action = (call, input) => {
  const scenario = scenarioOf(call, input.scenario_id);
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
  scenarioOf(call, thread.scenario_id);
  const at = now.toISOString();
  for (const message of store.messages) {
    if (message.thread_id !== thread.id || message.sender_kind !== "character") continue;
    if (!message.read_at && message.created_at <= at) message.read_at = at;
  }
  const after = textOf(input.after);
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
    thread.last_read_at = at;
  }
  if (input.reply !== true) return { sent, reply: null };
  try {
    return { sent, reply: wrote(call, { thread, scenario, key, type: thread.kind, cast: castOf(call, thread.id) }) };
  } catch (failure) {
    if (!(failure instanceof TextingRefusal)) throw failure;
    return { sent, reply: null, reply_error: { code: failure.code, message: failure.message } };
  }
};

const lease = (now: Date): string => new Date(now.getTime() + LIMITS.leaseMs).toISOString();

const ended = () => new TextingRefusal("SESSION_INACTIVE", "Session ended.");

const backgroundTick: Action = (call, input) => {
  const { store, now } = call;
  const session = store.sessions.find(({ id }) => id === input.session_id);
  if (!session) throw ended();
  const scenario = store.scenarios.find(({ id }) => id === session.scenario_id);
  const allowed = backgroundAllowed({
    policy: store.policy,
    ...(scenario && { scenario }),
    session: call.ignoresGap ? { ...session, last_background_at: null } : session,
    now: now.getTime(),
  });
  if (!allowed.ok || !scenario) return { skipped: allowed.ok ? "BACKGROUND_OFF" : allowed.reason };
  if (unitsUsed(call) >= store.policy.sim_allowance_daily) return { skipped: "ALLOWANCE_EXHAUSTED" };
  const threads = store.threads.filter(({ scenario_id }) => scenario_id === scenario.id);
  const thread = pickBackgroundThread(threads, session.active_thread_id, call.random);
  if (!thread) return { skipped: "NO_OTHER_THREAD" };
  session.background_turns += 1;
  session.last_background_at = now.toISOString();
  const cast = castOf(call, thread.id);
  const key = textOf(input.idempotency_key);
  try {
    const answer = wrote(call, { thread, scenario, key, type: "background", cast, sessionId: session.id });
    return { thread_id: answer.messages[0]?.thread_id ?? thread.id, ...answer };
  } catch (failure) {
    if (failure instanceof TextingRefusal) return { skipped: failure.code };
    throw failure;
  }
};

const importStoryRp: Action = (call, { rp_id }) => {
  const rp = call.sources.story_rps.find(({ id }) => id === rp_id);
  if (!rp) throw missing("Saved RP not found in My RPs.");
  if (rp.cast.length === 0) {
    throw new TextingRefusal("IMPORT_EMPTY", "The saved RP has no characters to import.");
  }
  const note = "Copied from My RPs. Original unchanged";
  const scenario = newScenario(call, {
    title: rp.title.slice(0, 100),
    description: `${note}.`,
    status: "active",
    persona_snapshot: { name: rp.persona_name || "You" },
    imported_from_rp: rp.id,
  });
  call.store.scenarios.push(scenario);
  for (const source of rp.cast) openThread(call, scenario, "direct", [join(call, scenario.id, source).id]);
  return { scenario_id: scenario.id, characters: rp.cast.length, facts: 0, note: `${note}; no old messages invented.` };
};

const policyUpdate: Action = ({ store }, input) => {
  for (const [name, before] of Object.entries(store.policy)) {
    if (!Object.hasOwn(input, name)) continue;
    const given = input[name];
    const next = typeof before === "boolean" ? given === true : Math.max(0, Number(given) || 0);
    Object.assign(store.policy, { [name]: next });
  }
  return { policy: store.policy };
};

const newestFirst = (one: { updated_at: string }, other: { updated_at: string }): number =>
  one.updated_at < other.updated_at ? 1 : -1;

const ACTIONS: Readonly<Record<string, Action>> = {
  access: (call) => ({
    allowed: true,
    role: call.role,
    ai_enabled: call.store.policy.ai_enabled,
    nsfw_allowed: false,
    capabilities: { idempotent_send: true },
    sim_allowance_left: Math.max(0, call.store.policy.sim_allowance_daily - unitsUsed(call)),
  }),
  list_sources: ({ sources }) => sources,
  list_scenarios: ({ store }) => ({
    items: store.scenarios.filter(({ status }) => status !== "archived").sort(newestFirst),
  }),
  get_scenario(call, input) {
    const scenario = scenarioOf(call, input.scenario_id);
    const isHere = ({ scenario_id }: { scenario_id: string }) => scenario_id === scenario.id;
    const latest = ({ last_message_at }: TextingThread) => last_message_at ?? "";
    return {
      scenario,
      participants: call.store.participants.filter(isHere),
      threads: call.store.threads
        .filter(isHere)
        .sort((one, other) => (latest(one) < latest(other) ? 1 : latest(one) > latest(other) ? -1 : 0))
        .map((thread) => listed(call, thread)),
    };
  },
  save_scenario: saveScenario,
  change_story_clock: changeStoryClock,
  update_settings(call, input) {
    const scenario = scenarioOf(call, input.scenario_id);
    const { background_enabled, background_limit, status } = input;
    Object.assign(scenario, {
      ...(background_enabled !== undefined && { background_enabled: background_enabled === true }),
      ...(background_limit !== undefined && { background_limit: limitIn(call, background_limit, 0) }),
      ...(["draft", "active", "archived"].includes(textOf(status)) && { status }),
      updated_at: call.now.toISOString(),
    });
    return { scenario };
  },
  delete_scenario({ store }, { scenario_id }) {
    const stays = (row: { scenario_id?: string }) => row.scenario_id !== scenario_id;
    const gone = new Set(store.threads.filter((thread) => !stays(thread)).map(({ id }) => id));
    store.scenarios = store.scenarios.filter(({ id }) => id !== scenario_id);
    store.participants = store.participants.filter(stays);
    store.threads = store.threads.filter(stays);
    store.messages = store.messages.filter(stays);
    store.facts = store.facts.filter(stays);
    store.members = store.members.filter(({ thread_id }) => !gone.has(thread_id));
    return { deleted: true };
  },
  create_thread: createThread,
  update_thread(call, input) {
    const thread = threadOf(call, input.thread_id);
    if (input.muted !== undefined) thread.muted = Boolean(input.muted);
    if (input.title !== undefined && thread.kind === "group") {
      thread.title = textOf(input.title).trim().slice(0, 80) || "Group chat";
    }
    return { thread };
  },
  delete_thread({ store }, { thread_id }) {
    store.threads = store.threads.filter(({ id }) => id !== thread_id);
    store.messages = store.messages.filter((message) => message.thread_id !== thread_id);
    store.members = store.members.filter((member) => member.thread_id !== thread_id);
    return { deleted: true };
  },
  get_messages: getMessages,
  send,
  session_start({ store, now, newId }, { scenario_id, thread_id }) {
    for (const open of store.sessions) open.revoked_at ??= now.toISOString();
    const session: TextingSession = {
      id: newId(),
      scenario_id: textOf(scenario_id),
      active_thread_id: textOf(thread_id) || null,
      expires_at: lease(now),
      revoked_at: null,
      background_turns: 0,
      last_background_at: null,
    };
    store.sessions.push(session);
    return { session };
  },
  heartbeat({ store, now }, { session_id, thread_id }) {
    const session = store.sessions.find(({ id }) => id === session_id);
    if (!session || !isLive(session, now)) throw ended();
    Object.assign(session, { expires_at: lease(now), active_thread_id: textOf(thread_id) || null });
    return { session };
  },
  session_end({ store, now }, { session_id }) {
    const session = store.sessions.find(({ id }) => id === session_id);
    if (session) session.revoked_at ??= now.toISOString();
    return { ended: true };
  },
  background_tick: backgroundTick,
  import_story_rp: importStoryRp,
  dashboard: dashboardOf,
  policy_get: ({ store: { policy, routes } }) => ({ policy, routes }),
  policy_update: policyUpdate,
  benchmark_run() {
    throw new TextingRefusal("AI_DISABLED", "Benchmarks are switched off.");
  },
};

export const TEXTING_ACTIONS: readonly string[] = Object.keys(ACTIONS);

/** Answers one action over the store, which it changes. What is refused changes nothing. */
export function textingAnswer(call: TextingCall, action: string, input: Fields = {}): unknown {
  const run = Object.hasOwn(ACTIONS, action) ? ACTIONS[action] : undefined;
  if (!run) throw invalid("Unknown action.");
  return run(call, input);
}
