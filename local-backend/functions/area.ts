/*
 * Answers calls under `/functions/v1/`: the path picks a server function from the `functions`
 * table, and the body's `action` picks the handler in it. Unless the function is open to visitors,
 * `admit` has to let the call through before the handler runs. `nameOf` joins path and action into
 * the name that the list for blocked members is compared with.
 */
import { requireGoodStanding } from "../account/access";
import type { Area, Call } from "../call";
import { text } from "../input";
import { Refusal } from "../refusal";
import { functions } from "./functions";

const forVisitors = new Set(["zeduzururizi-website-featured-scenarios"]);

/** What members can still use while their account is blocked, to find out why and to ask for help. */
const forBlockedMembers = [
  "zeduzururizi-core/bootstrap_account",
  "zeduzururizi-account-sync/get_profile",
  "zeduzururizi-support",
  "zeduzururizi-notifications",
  "zeduzururizi-temp-v137-compile",
];

export const functionsArea: Area = {
  prefix: "/functions/v1/",
  name: (request) => `functions/${nameOf(request)}`,
  async work(call) {
    // Looks at own keys only, so that a path such as `constructor` doesn't find an inherited
    // property.
    const actions = Object.hasOwn(functions, call.path) ? functions[call.path] : undefined;
    const action = text(call.body.action);
    const run = actions && Object.hasOwn(actions, action) ? actions[action] : undefined;
    if (!run) throw new Refusal(404, "The local backend doesn't support this yet.");
    if (!forVisitors.has(call.path)) await admit(call);
    const body = await run(call);
    // A handler may also return a refusal instead of throwing it; the caller then gets its status
    // and the usual error body.
    if (body instanceof Refusal) return { status: body.status, body: functionsArea.failure(body) };
    return { status: call.path === "zeduzururizi-temp-v137-compile" ? 202 : 200, body: body ?? {} };
  },
  failure: ({ message, code }) => ({ error: message, code }),
};

async function admit(call: Call): Promise<void> {
  if (!call.member) throw call.tokenProblem ?? new Refusal(401, "Sign in to continue.");
  const name = nameOf(call);
  // Entries are prefixes: `zeduzururizi-support` admits each of its actions, but
  // `zeduzururizi-core/bootstrap_account` leaves the other core actions closed.
  if (forBlockedMembers.some((open) => name.startsWith(open))) return;
  await requireGoodStanding(call.sql, call.member.id, text(call.body.client_distribution) || "DIRECT");
}

function nameOf({ path, body }: Pick<Call, "path" | "body">): string {
  const action = text(body.action);
  return action ? `${path}/${action}` : path;
}
