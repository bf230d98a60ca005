import { pluralize } from "../../kit/pluralize";
import type { SafetyState, Strike } from "../../service/safety";

/** A strike can be appealed while it is active and no other appeal against it is being decided. */
export const mayAppeal = ({ status, appeal }: Strike): boolean =>
  status === "active" && appeal?.status !== "submitted" && appeal?.status !== "under_review";

export const safetySummary = ({ activeStrikes, strikeLimit, accountStatus }: SafetyState): string =>
  `${pluralize(activeStrikes, "active strike")} · ${strikeLimit}-strike limit · Account: ${accountStatus}`;
