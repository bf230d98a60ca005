import type { IncomingMessage, ServerResponse } from "node:http";
import { setTimeout as wait } from "node:timers/promises";
import { authArea } from "./auth/area";
import { callerNames } from "./auth/callers";
import { unlessExpired, visitByToken } from "./auth/sessions";
import type { Answer, Area, Call } from "./call";
import { nextMoment } from "./clock";
import type { Database } from "./database/database";
import { functionsArea } from "./functions/area";
import { isRecord, record, text } from "./input";
import { withAddresses, withoutAddresses } from "./pictures";
import { proceduresArea } from "./procedures/area";
import { Refusal } from "./refusal";
import { addressOf, allowOrigins, readBody, send, tokenOf } from "./requests";
import { storageArea } from "./storage/area";
import { changeFields, type Effects, type Interference } from "./switches/faults";
import type { Switches } from "./switches/switches";
import { tablesArea } from "./tables/area";

/**
 * The first area with a matching prefix answers. The procedures come before the tables, because the tables' prefix
 * matches them, too.
 */
const areas: Area[] = [authArea, functionsArea, proceduresArea, tablesArea, storageArea];

export interface ServerContext {
  database: Database;
  switches: Switches;
}

/**
 * Answers a request: finds out who calls what, applies what a test has set up for the call, does the work and sends the
 * answer.
 */
export async function answer(
  request: IncomingMessage,
  response: ServerResponse,
  context: ServerContext,
): Promise<void> {
  allowOrigins(request, response);
  if (request.method === "OPTIONS") return send(response, { status: 204 });

  const url = addressOf(request);
  const area = areas.find(({ prefix }) => url.pathname.startsWith(prefix));
  if (!area) return send(response, { status: 404, body: { message: "There is nothing at this address." } });

  try {
    const { call, interference } = await receive(request, url, area, context);
    const { delay, drop } = interference.effects;
    if (delay) await wait(delay);
    if (drop === "before") return void request.socket.destroy();
    let result = replacedAnswer(area, interference.effects) ?? (await work(area, call, context.database));
    await interference.released();
    if (interference.effects.holdBefore) result = await finishHeldCall(area, call, context.database);
    if (drop === "after") return void request.socket.destroy();
    const body = shortenLists(call.settings.longestList, result.body);
    send(response, finishAnswer({ ...result, body }, interference.effects, url.origin));
  } catch (problem) {
    send(response, failureAnswer(area, problem));
  }
}

type HeldCall = Omit<Call, "sql">;

async function receive(
  request: IncomingMessage,
  url: URL,
  area: Area,
  { database, switches }: ServerContext,
): Promise<{ call: HeldCall; interference: Interference }> {
  const outline = {
    method: request.method ?? "GET",
    path: decodeURIComponent(url.pathname.slice(area.prefix.length)),
    query: url.searchParams,
    headers: request.headers,
    body: record(withoutAddresses(await readBody(request), url.origin)),
    origin: url.origin,
  };
  return database.transaction({ now: new Date(), memberId: null }, async (sql) => {
    const visit = await visitByToken(sql, tokenOf(request));
    const names = await callerNames(sql, visit, outline.body, request);
    const settings = switches.settingsFor(names);
    const now = nextMoment(settings.clockOffsetMs);
    const name = area.name(outline);
    switches.record(names, { name, member: visit.member?.email ?? null, body: outline.body });
    const interference = switches.faults.takeFor(name, names);
    const { breakAt, holdBefore } = interference.effects;
    const failureAt = (step: string) =>
      [breakAt, holdBefore].includes(step) ? new Refusal(500, "The service could not complete this request.") : null;
    return { call: { ...outline, ...unlessExpired(visit, now), settings, now, failureAt }, interference };
  });
}

function work(area: Area, call: HeldCall, database: Database): Promise<Answer> {
  return database
    .transaction({ now: call.now, memberId: call.member?.id ?? null }, (sql) => area.work({ ...call, sql }))
    .catch((problem) => failureAnswer(area, problem));
}

/**
 * Finishes a call that was held before a step. The call runs again and finds what it has already stored, like a
 * repeated request.
 */
const finishHeldCall = (area: Area, call: HeldCall, database: Database): Promise<Answer> =>
  work(area, { ...call, settings: { ...call.settings, repeatedKeys: "known" }, failureAt: () => null }, database);

/** Cuts the lists in an answer to the service's limit. The answer may be a list, or a record with lists. */
function shortenLists(longest: number | null, body: unknown): unknown {
  if (longest === null || body instanceof Uint8Array) return body;
  if (Array.isArray(body)) return body.slice(0, longest);
  if (!isRecord(body)) return body;
  return Object.fromEntries(
    Object.entries(body).map(([name, value]) => [name, Array.isArray(value) ? value.slice(0, longest) : value]),
  );
}

/** The answer that a test wants instead of the real one; null if it wants none. */
function replacedAnswer(area: Area, { refuse, garble }: Effects): Answer | null {
  if (garble)
    return { status: 502, headers: { "Content-Type": "text/html" }, body: Buffer.from("<h1>Bad gateway</h1>") };
  if (!refuse) return null;
  const { status, error, code } = refuse;
  return { status, body: status < 300 ? { error, code } : area.failure(new Refusal(status, error, code)) };
}

function finishAnswer(result: Answer, effects: Effects, origin: string): Answer {
  if (result.body === undefined || result.body instanceof Uint8Array) return result;
  return { ...result, body: changeFields(withAddresses(result.body, origin), effects) };
}

function failureAnswer(area: Area, problem: unknown): Answer {
  const refusal = problem instanceof Refusal ? problem : refusalOf(problem);
  return { status: refusal.status, body: area.failure(refusal) };
}

function refusalOf(problem: unknown): Refusal {
  // Database errors of class 22 mean that a value doesn't fit its column.
  const code = text(record(problem instanceof Error ? { ...problem } : null).code);
  if (problem instanceof URIError || problem instanceof RangeError || code.startsWith("22")) {
    return new Refusal(400, "A value in this request is not valid.");
  }
  // The page was closed while it was sending, which isn't this server's fault.
  if (code !== "ECONNRESET") console.error(problem);
  return new Refusal(500, "The local backend failed. See its terminal for details.");
}
