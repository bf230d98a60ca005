/*
 * Finds an action by its name and runs it on the store that the call carries. The actions of
 * scenarios, conversations and presence are merged with those defined here into one table, where a
 * later entry replaces an earlier one of the same name.
 */
import type { Fields } from "../../kit/read";
import { type Action, invalid, type TextingCall } from "./call";
import { CONVERSATIONS } from "./conversations";
import { dashboardOf } from "./dashboard";
import { unitsUsed } from "./generating";
import { PRESENCE } from "./presence";
import { TextingRefusal } from "./records";
import { SCENARIOS } from "./scenarios";

/**
 * Changes only settings that the policy already has; other input is ignored. The present value
 * decides the type: a switch turns on only for true itself, and a number such as -5 or "abc"
 * becomes 0.
 */
const policyUpdate: Action = ({ store }, input) => {
  for (const [name, before] of Object.entries(store.policy)) {
    if (!Object.hasOwn(input, name)) continue;
    const given = input[name];
    const next = typeof before === "boolean" ? given === true : Math.max(0, Number(given) || 0);
    Object.assign(store.policy, { [name]: next });
  }
  return { policy: store.policy };
};

const ACTIONS: Readonly<Record<string, Action>> = {
  ...SCENARIOS,
  ...CONVERSATIONS,
  ...PRESENCE,
  access: (call) => ({
    allowed: true,
    role: call.role,
    ai_enabled: call.store.policy.ai_enabled,
    nsfw_allowed: false,
    capabilities: { idempotent_send: true },
    sim_allowance_left: Math.max(0, call.store.policy.sim_allowance_daily - unitsUsed(call)),
  }),
  list_sources: ({ sources }) => sources,
  dashboard: dashboardOf,
  policy_get: ({ store: { policy, routes } }) => ({ policy, routes }),
  policy_update: policyUpdate,
  benchmark_run() {
    throw new TextingRefusal("AI_DISABLED", "Benchmarks are switched off.");
  },
};

export const TEXTING_ACTIONS: readonly string[] = Object.keys(ACTIONS);

/** Runs one action, which may change the store. A refused action changes nothing. */
export function textingAnswer(call: TextingCall, action: string, input: Fields = {}): unknown {
  // Looks at own keys only, so an inherited name such as "toString" is an unknown action.
  const run = Object.hasOwn(ACTIONS, action) ? ACTIONS[action] : undefined;
  if (!run) throw invalid("Unknown action.");
  return run(call, input);
}
