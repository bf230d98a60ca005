/*
 * Describes the texting data and builds an empty store with its starting policy and one scripted
 * route. The rows refer to each other by id, not by reference, so the store can be saved as JSON
 * and read back.
 */
import type {
  TextingFact,
  TextingGeneration,
  TextingMessage,
  TextingParticipant,
  TextingPolicy,
  TextingRoute,
  TextingScenario,
  TextingSession,
  TextingThread,
} from "./records";

/** All texting data of one tester. */
export interface TextingStore {
  scenarios: TextingScenario[];
  participants: TextingParticipant[];
  threads: TextingThread[];
  members: { thread_id: string; participant_id: string }[];
  messages: TextingMessage[];
  /**
   * A fact may lack a scenario, so code that filters by scenario must allow for undefined.
   */
  facts: (TextingFact & { scenario_id?: string })[];
  sessions: TextingSession[];
  gens: TextingGeneration[];
  policy: TextingPolicy;
  routes: TextingRoute[];
  /** The id of the message that each key has stored. */
  sentKeys: Record<string, string>;
}

const SCRIPTED: TextingRoute = {
  id: "fixture:scripted",
  provider: "fixture",
  model: "scripted",
  label: "Scripted test replies (no AI)",
  approved: true,
  privacy_approved: true,
  is_default: true,
};

/**
 * The lists and the policy are new on each call, so changing one store doesn't affect another.
 */
export const newTextingStore = (): TextingStore => ({
  scenarios: [],
  participants: [],
  threads: [],
  members: [],
  messages: [],
  facts: [],
  sessions: [],
  gens: [],
  policy: {
    beta_enabled: true,
    ai_enabled: true,
    benchmark_enabled: false,
    daily_budget_usd: 1,
    hard_turn_cap_daily: 200,
    sim_allowance_daily: 60,
    max_background_turns_cap: 20,
  },
  routes: [SCRIPTED],
  sentKeys: {},
});
