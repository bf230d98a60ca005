import { isRecord, recordOf, recordsOf, textOf, wordOf } from "../../kit/read";

/** The account's safety record. Every count and decision in it is the service's; nothing is worked out here. */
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

/** Null when the answer can't be relied on: no count is better than a wrong one. */
export function readSafetyState(answer: unknown): SafetyState | null {
  const { ok, active_strikes, strike_limit, account_status, strikes } = recordOf(answer);
  if (ok !== true || !Array.isArray(strikes)) return null;
  if (typeof active_strikes !== "number" || typeof strike_limit !== "number") return null;
  return {
    activeStrikes: active_strikes,
    strikeLimit: strike_limit,
    accountStatus: textOf(account_status, "unknown"),
    strikes: recordsOf(strikes).map((strike) => ({
      id: wordOf(strike.id),
      number: wordOf(strike.strike_number),
      status: textOf(strike.status),
      category: textOf(strike.category).replaceAll("_", " "),
      at: textOf(strike.created_at),
      appeal: isRecord(strike.appeal)
        ? { status: textOf(strike.appeal.status), decision: textOf(strike.appeal.decision) }
        : null,
    })),
  };
}

/** A decision can be appealed while it holds and no appeal against it is waiting. */
export const mayAppeal = ({ status, appeal }: Strike): boolean =>
  status === "active" && appeal?.status !== "submitted" && appeal?.status !== "under_review";

export const standing = ({ activeStrikes, strikeLimit, accountStatus }: SafetyState): string =>
  `${activeStrikes} active strikes · ${strikeLimit}-strike limit · Account: ${accountStatus}`;
