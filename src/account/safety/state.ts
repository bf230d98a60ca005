import { counted } from "../../kit/counted";
import type { SafetyState, Strike } from "../../service/safety";

/** A strike can be appealed while it is active and no other appeal against it is being decided. */
export const mayAppeal = ({ status, appeal }: Strike): boolean =>
  status === "active" && appeal?.status !== "submitted" && appeal?.status !== "under_review";

export const standing = ({ activeStrikes, strikeLimit, accountStatus }: SafetyState): string =>
  `${counted(activeStrikes, "active strike")} · ${strikeLimit}-strike limit · Account: ${accountStatus}`;
