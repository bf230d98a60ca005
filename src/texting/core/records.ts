/**
 * The records that the texting service and its pages exchange. Times are ISO texts in UTC, which can be sorted as they
 * are.
 */

export interface TextingScenario {
  id: string;
  title: string;
  description: string;
  rating: "SFW" | "NSFW";
  status: "draft" | "active" | "archived";
  /**
   * `validatePlan` compares this name with each sender, so that no reply speaks for the persona.
   */
  persona_snapshot: { name: string };
  /** The story's own date and time, separate from the real one. */
  story_clock: string | null;
  story_clock_revision: number;
  /**
   * Only labels the clock in the prompt, where an empty zone becomes UTC. The arithmetic on
   * `story_clock` does not use it.
   */
  story_time_zone: string;
  background_enabled: boolean;
  /**
   * Background turns per session. The policy's cap replaces it where that is lower.
   */
  background_limit: number;
  imported_from_rp?: string;
  created_at: string;
  updated_at: string;
}

export interface TextingParticipant {
  id: string;
  scenario_id: string;
  content_id: string;
  name: string;
  avatar_url: string;
  summary: string;
  secrets: string[];
  texting_style?: string;
}

export interface TextingThread {
  id: string;
  scenario_id: string;
  kind: "direct" | "group";
  title: string | null;
  direct_key: string | null;
  /**
   * After a reply this is the time of its last bubble, which lies ahead of the moment of writing
   * by the sum of the delays.
   */
  last_message_at: string | null;
  last_read_at: string | null;
  /**
   * A muted thread is not picked for a background turn.
   */
  muted: boolean;
  created_at: string;
}

export interface TextingMessage {
  id: string;
  thread_id: string;
  scenario_id: string;
  sender_kind: "persona" | "character";
  participant_id?: string;
  body: string;
  /**
   * Ties bubbles to the generation that wrote them; a replay finds them by it.
   */
  generation_id?: string;
  /**
   * In a reply, the bubble's place in its plan, from 0. It does not count through the thread.
   */
  seq: number;
  /**
   * The wait after the previous bubble, not since the start of the reply.
   */
  delay_ms?: number;
  created_at: string;
  story_at: string | null;
  delivered_at?: string | null;
  read_at?: string | null;
  /** The key of the send that wrote it. */
  client_event_id?: string;
}

export interface TextingEvent {
  event_type: "read" | "typing_start" | "typing_stop";
  message_id?: string;
  participant_id: string;
  created_at: string;
  expires_at?: string;
}

export interface TextingSession {
  id: string;
  scenario_id: string;
  /**
   * The background pick leaves this thread out; with null it leaves out none but the muted.
   */
  active_thread_id: string | null;
  expires_at: string;
  revoked_at: string | null;
  background_turns: number;
  last_background_at: string | null;
}

export interface TextingGeneration {
  id: string;
  key: string;
  thread_id: string;
  type: "direct" | "group" | "background";
  /**
   * A failed row can still succeed when its key is sent again, while a succeeded one is only
   * replayed.
   */
  status: "pending" | "succeeded" | "failed";
  retries: number;
  bubbles: number;
  allowance_units: number;
  session_id: string | null;
  cost_status: "no_inference" | "provider_reported" | "estimated" | "unknown";
  provider: string;
  model: string;
  model_latency_ms: number;
  e2e_latency_ms: number;
  created_at: string;
}

export interface TextingPolicy {
  beta_enabled: boolean;
  ai_enabled: boolean;
  benchmark_enabled: boolean;
  daily_budget_usd: number;
  hard_turn_cap_daily: number;
  /**
   * Reaching it is enough to refuse: with 20, the reply that uses the 20th unit is the day's last.
   */
  sim_allowance_daily: number;
  max_background_turns_cap: number;
}

export interface TextingRoute {
  id: string;
  provider: string;
  model: string;
  label: string;
  approved: boolean;
  privacy_approved: boolean;
  is_default: boolean;
  input_usd_per_mtok?: number;
  output_usd_per_mtok?: number;
  /**
   * Without it, cached tokens are priced as ordinary input.
   */
  cached_input_usd_per_mtok?: number;
}

export interface TextingFact {
  text: string;
  scope: "shared" | "thread" | "character";
  thread_id?: string;
  /**
   * Ids of participants, not their names.
   */
  known_by: string[];
  provenance: "claimed" | "theory" | "observed";
}

export interface TextingCharacter {
  id: string;
  name: string;
  summary: string;
  tags: string[];
  avatar_url: string;
}

export interface TextingSources {
  characters: TextingCharacter[];
  personas: { id: string; name: string; summary: string; is_default: boolean }[];
  story_rps: {
    id: string;
    title: string;
    scenario_name: string;
    persona_name: string;
    updated_at: string;
    archived: boolean;
    cast: TextingCharacter[];
  }[];
}

/** A refusal. Its message is shown to the member. */
export class TextingRefusal extends Error {
  /**
   * A background tick returns `code` as its `skipped` reason, so a renamed code also changes that
   * answer.
   */
  constructor(
    readonly code: string,
    message: string,
  ) {
    super(message);
  }
}
