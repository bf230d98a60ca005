import { isRecord, looseTextOf, recordOf, recordsOf, textOf } from "../kit/read";
import type { Service } from "./service";

/** The account's safety record. All counts and decisions come from the service: nothing is calculated here. */
export interface SafetyState {
  activeStrikes: number;
  strikeLimit: number;
  accountStatus: string;
  strikes: Strike[];
}

export interface Strike {
  id: string;
  number: string;
  status: string;
  category: string;
  at: string;
  appeal: { status: string; decision: string } | null;
}

/** Null if the answer is incomplete: no count is better than a wrong one. */
export async function loadSafetyState({ rpc }: Service): Promise<SafetyState | null> {
  const answer = recordOf(await rpc("zeduzururizi_my_hard_safety_state"));
  const { ok, active_strikes, strike_limit, account_status, strikes } = answer;
  if (ok !== true || !Array.isArray(strikes)) return null;
  if (typeof active_strikes !== "number" || typeof strike_limit !== "number") return null;
  return {
    activeStrikes: active_strikes,
    strikeLimit: strike_limit,
    accountStatus: textOf(account_status, "unknown"),
    strikes: recordsOf(strikes).map((strike) => ({
      id: looseTextOf(strike.id),
      number: looseTextOf(strike.strike_number),
      status: textOf(strike.status),
      category: textOf(strike.category).replaceAll("_", " "),
      at: textOf(strike.created_at),
      appeal: isRecord(strike.appeal)
        ? { status: textOf(strike.appeal.status), decision: textOf(strike.appeal.decision) }
        : null,
    })),
  };
}

/** Returns the appeal as the service has stored it, or null if it didn't confirm one. */
export async function appealStrike(
  { rpc }: Service,
  strikeId: string,
  reason: string,
): Promise<{ id: string; status: string } | null> {
  const answer = recordOf(
    await rpc("zeduzururizi_submit_hard_safety_appeal", { p_strike_id: strikeId, p_reason: reason }),
  );
  const id = looseTextOf(answer.appeal_id);
  return answer.ok === true && id ? { id, status: textOf(answer.status) } : null;
}
