/*
 * Answers the control requests that tests send under `/__local/`. The rest of the path picks a
 * handler, the body becomes its argument, and its result goes back as the answer. Most handlers
 * work on the switches in the server's context, so what one request sets up stays for later calls.
 */
import type { IncomingMessage, ServerResponse } from "node:http";
import { type Fields, list, text } from "../input";
import type { ServerContext } from "../request-handler";
import { addressOf, readBody, send } from "../requests";
import type { Settings } from "../settings";
import type { Fault } from "./faults";

/** The requests that tests can send to the backend. They aren't checked, because only `testing.ts` sends them. */
const requests: Record<string, (context: ServerContext, request: Fields & { id?: number }) => unknown> = {
  fault: ({ switches }, { fault }) => ({ id: switches.faults.add(fault as Fault) }),
  holding: ({ switches }, { id }) => ({ count: switches.faults.holding(Number(id)) }),
  release: ({ switches }, { id }) => switches.faults.release(Number(id)),
  // The id is passed on as it came: a missing one clears all faults, while `Number(undefined)`
  // would match none.
  clear: ({ switches }, { id }) => switches.faults.clear(id),
  settings: ({ switches }, { settings, member }) => switches.change(settings as Partial<Settings>, text(member)),
  calls: ({ switches }, { name, member }) => switches.calls(text(name), text(member)),
  sql: ({ database }, { query, values }) =>
    database.transaction({ now: new Date(), memberId: null }, (sql) => sql.rows(text(query), list(values))),
};

export async function answerTests(
  request: IncomingMessage,
  response: ServerResponse,
  context: ServerContext,
): Promise<void> {
  const name = addressOf(request).pathname.slice("/__local/".length);
  // `Object.hasOwn` keeps inherited names such as `constructor` from being taken for a handler.
  const run = context.switches.areOn && Object.hasOwn(requests, name) ? requests[name] : undefined;
  if (!run) return send(response, { status: 404, body: { message: "There is nothing at this address." } });
  try {
    // Handlers such as `release` return nothing, so `{}` stands in. Awaiting here lets the `catch`
    // turn a rejected query into a 400.
    send(response, { status: 200, body: (await run(context, await readBody(request))) ?? {} });
  } catch (problem) {
    send(response, { status: 400, body: { message: String(problem) } });
  }
}
