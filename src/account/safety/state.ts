import { counted } from "../../kit/counted";
import type { SafetyState, Strike } from "../../service/safety";

/** A decision can be appealed while it holds and no appeal against it is waiting. */
export const mayAppeal = ({ status, appeal }: Strike): boolean =>
  status === "active" && appeal?.status !== "submitted" && appeal?.status !== "under_review";

export const standing = ({ activeStrikes, strikeLimit, accountStatus }: SafetyState): string =>
  `${counted(activeStrikes, "active strike")} · ${strikeLimit}-strike limit · Account: ${accountStatus}`;
