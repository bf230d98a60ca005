/*
 * Answers calls to remote procedures by looking up the path in one table of actions. An unknown
 * name is refused first, then a missing sign-in, then a member without good standing; the two sets
 * name the procedures that skip these checks.
 */
import { requireGoodStanding } from "../account/access";
import type { Area } from "../call";
import { text } from "../input";
import { Refusal } from "../refusal";
import { procedures } from "./procedures";

const forVisitors = new Set(["get_active_registration_legal_v3"]);
const forBlockedMembers = new Set([
  "zeduzururizi_accept_legal_v3",
  "zeduzururizi_my_hard_safety_state",
  "zeduzururizi_submit_hard_safety_appeal",
]);

export const proceduresArea: Area = {
  prefix: "/rest/v1/rpc/",
  name: ({ path }) => `rpc/${path}`,
  async work(call) {
    const { path, member, tokenProblem, sql, body } = call;
    // The path comes from the request. Without the check for an own property, a name such as
    // "constructor" would find something inherited from Object.
    const run = Object.hasOwn(procedures, path) ? procedures[path] : undefined;
    if (!run) throw new Refusal(404, `Could not find the function public.${path}`, "PGRST202");
    if (!forVisitors.has(path)) {
      if (!member) throw new Refusal(401, tokenProblem?.message ?? "Sign in to continue.", "42501");
      if (!forBlockedMembers.has(path))
        await requireGoodStanding(sql, member.id, text(body.p_distribution) || "DIRECT");
    }
    const result = await run(call);
    // An action that returns nothing, such as selectResponse, gives 204 without a body.
    return result === undefined ? { status: 204 } : { status: 200, body: result };
  },
  // P0001 is the database's code for an error that a procedure raises itself.
  failure: ({ message, code }) => ({ message, code: code ?? "P0001", details: null, hint: null }),
};
