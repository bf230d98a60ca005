import type { Member } from "./auth/members";
import type { Call } from "./call";
import { Refusal } from "./refusal";

/** The signed-in member of a call that visitors cannot make. */
export function memberOf({ member, tokenProblem }: Pick<Call, "member" | "tokenProblem">): Member {
  if (!member) throw tokenProblem ?? new Refusal(401, "Sign in to continue.");
  return member;
}
