/*
 * Writes one scripted reply into a thread and measures the daily allowance that such replies use
 * up. The call's store is the shared state: a generation is looked up by its key and records the
 * attempt, while messages, facts and the thread's last time are written only once the plan has
 * passed validation. A plan that is refused leaves a failed generation behind, and the next call
 * with its key takes that one up again.
 */
import type { TextingCall } from "./call";
import {
  type TextingGeneration,
  type TextingMessage,
  type TextingParticipant,
  TextingRefusal,
  type TextingScenario,
  type TextingThread,
} from "./records";
import { fixtureReply, validatePlan } from "./rules";

/** How much of the allowance was used today. */
export const unitsUsed = ({ store, now }: Pick<TextingCall, "store" | "now">): number => {
  // The day is the UTC day, matched as the start of `created_at`, so the sum begins again at
  // midnight UTC.
  const today = now.toISOString().slice(0, 10);
  return store.gens
    .filter(({ created_at }) => created_at.startsWith(today))
    .reduce((sum, { allowance_units }) => sum + allowance_units, 0);
};

interface WantedReply {
  thread: TextingThread;
  scenario: TextingScenario;
  key: string;
  type: TextingGeneration["type"];
  cast: readonly TextingParticipant[];
  sessionId?: string;
}

/**
 * Writes the characters' reply. A repeated key returns what it wrote the first time: nothing is written, counted or
 * charged again.
 */
export function generateReply(
  call: TextingCall,
  { thread, scenario, key, type, cast, sessionId }: WantedReply,
): { generation_id: string; messages: TextingMessage[]; replay?: true } {
  const { store, now, newId } = call;
  const before = store.gens.find((generation) => generation.key === key);
  // Comes before the checks of policy and allowance, so a replay is still answered when AI is off
  // or the allowance is spent.
  if (before?.status === "succeeded") {
    const messages = store.messages.filter(({ generation_id }) => generation_id === before.id);
    return { generation_id: before.id, messages, replay: true };
  }
  if (!store.policy.ai_enabled) throw new TextingRefusal("AI_DISABLED", "AI testing is switched off.");
  if (unitsUsed(call) >= store.policy.sim_allowance_daily) {
    throw new TextingRefusal("ALLOWANCE_EXHAUSTED", "Message allowance used up for today.");
  }
  const started = now.getTime();
  // A failed row is reused with its first id and time. A new one starts at -1 retries because the
  // step below adds 1 in both cases: 0 for the first attempt, 1 for the second.
  const generation: TextingGeneration = before ?? {
    id: newId(),
    key,
    thread_id: thread.id,
    type,
    status: "pending",
    retries: -1,
    bubbles: 0,
    allowance_units: 0,
    session_id: sessionId ?? null,
    cost_status: "no_inference",
    provider: "fixture",
    model: "scripted",
    model_latency_ms: 0,
    e2e_latency_ms: 5,
    created_at: now.toISOString(),
  };
  generation.retries += 1;
  // Stored before the plan is made, so that a refused attempt has a row to mark as failed.
  if (!before) store.gens.push(generation);

  const conversation = { id: thread.id, kind: thread.kind, title: thread.title, members: cast };
  const last = store.messages.filter(({ thread_id }) => thread_id === thread.id).at(-1);
  let plan: ReturnType<typeof validatePlan>;
  try {
    plan = validatePlan(fixtureReply(conversation, type, last?.body), conversation, scenario.persona_snapshot.name);
  } catch (refusal) {
    generation.status = "failed";
    throw refusal;
  }
  // Delays add up: bubbles with 800 and 1100 ms are stamped 800 and 1900 ms after the start, and
  // the story's clock moves by the same steps.
  let due = 0;
  const story = scenario.story_clock ? Date.parse(scenario.story_clock) : null;
  const messages = plan.messages.map(({ participant_id, body, seq, delay_ms }): TextingMessage => {
    due += delay_ms;
    const at = new Date(started + due).toISOString();
    return {
      id: newId(),
      thread_id: thread.id,
      scenario_id: scenario.id,
      sender_kind: "character",
      participant_id,
      body,
      generation_id: generation.id,
      seq,
      delay_ms,
      created_at: at,
      story_at: story === null ? null : new Date(story + due).toISOString(),
      delivered_at: at,
      read_at: null,
    };
  });
  store.messages.push(...messages);
  store.facts.push(...plan.facts.map((fact) => ({ ...fact, scenario_id: scenario.id, thread_id: thread.id })));
  // `validatePlan` lets a group plan be empty, and the thread then keeps its earlier time.
  thread.last_message_at = messages.at(-1)?.created_at ?? thread.last_message_at;
  // One unit is charged per reply, however many bubbles it has.
  Object.assign(generation, { status: "succeeded", bubbles: messages.length, allowance_units: 1 });
  return { generation_id: generation.id, messages };
}
