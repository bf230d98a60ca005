import { partner } from "../../kit/publish";
import { type Fields, isRecord, wordOf } from "../../kit/read";
import { causeOf, isUnanswered } from "../../kit/reason";
import type { Connection } from "../connection";
import type { ProgressTask } from "../progress/panel";
import { autofillFailure, refusal } from "./failure";
import { fetchWithin } from "./patience";
import { type MemberSession, SIGN_IN_FIRST } from "./session";
import { type StoredSession, storedSession } from "./session-storage";

/** Inside the Android app, pages are served by its web view's asset loader under this host. */
export const insideApp = (): boolean => location.hostname === "appassets.androidplatform.net";

const REPORTED_AS: Record<string, string> = {
  "zeduzururizi-chat": "chat_generation",
  "zeduzururizi-core": "core",
  "zeduzururizi-write": "write",
  "zeduzururizi-support": "support",
  "zeduzururizi-notifications": "notifications",
};

/** Anybody who is signed in may ask for it, and is told the same. */
const PUBLISHED = "list_public_content";

/** They change nothing, and the service knows by the token who asks. To read messages marks them as read. */
const READS = /^(get|list)_(?!messages$)/;

/** A model writes for minutes, after which the service gives up by itself. */
const LONGEST = 200_000;
const WRITES = /^(generate|send|background_tick|change_story_clock|request)$/;

/**
 * Whatever else isn't answered by now never will be. A picture needs its time on a slow line, at 20
 * bytes a millisecond.
 */
function patienceFor(name: string, action: string | null, { length }: string): number {
  const isWritten = name.includes("autofill") ? action !== "status" : WRITES.test(action ?? "");
  return isWritten ? LONGEST : Math.min(LONGEST, 30_000 + length / 20);
}

export type Edge = (name: string, action: string | null, input?: Fields) => Promise<unknown>;

type Send = (as: StoredSession) => Promise<Response>;

/** Calls of the server's functions, as the signed-in member and in the one form that they all take. */
export function edgeOver(session: MemberSession, connection: Connection): Edge {
  let isSettled = false;
  const settled = () => {
    isSettled = true;
  };
  session.ready.then(settled, settled);

  async function call(name: string, action: string | null, input: Fields): Promise<unknown> {
    const body = JSON.stringify(requestBody(connection, action, input));
    const isReading = READS.test(action ?? "");
    const request: Send = ({ access_token }) =>
      fetchWithin(patienceFor(name, action, body), `${connection.url}/functions/v1/${encodeURIComponent(name)}`, {
        method: "POST",
        headers: {
          apikey: connection.publicKey,
          Authorization: `Bearer ${access_token}`,
          "Content-Type": "application/json",
        },
        body,
      });
    const send = isReading ? oncePerToken(request) : request;
    // Whose call this is, before anything is waited for.
    const askedBy = isSettled ? session.member?.id : undefined;
    // A question is on its way while the service still says who the member is.
    const asking = isReading && !isSettled ? storedSession() : null;
    const ahead = asking && asking.expires_at * 1000 > Date.now() ? send(asking) : null;
    if (ahead && action === PUBLISHED) {
      const answer = await ahead.catch(() => null);
      if (answer?.ok) return saidIn(answer);
    }
    await session.ready;
    const startedBy = askedBy ?? session.member?.id;
    const member = await session.requireMember();
    if (startedBy && startedBy !== member.id) throw new Error(SIGN_IN_FIRST);
    const stored = await session.storedFor(member);
    let answer = await send(stored);
    // Turned away at the door, so nothing was done.
    const renewed = answer.status === 401 && (await session.tokens.renewed(stored));
    if (renewed) answer = await send(renewed);
    // The session has ended with this very call, and every screen knows what to do for somebody who isn't signed in.
    else if (answer.status === 401 && !storedSession()) throw new Error(SIGN_IN_FIRST);
    // What was asked for is told to nobody who has come meanwhile.
    if (isReading && session.member?.id !== member.id) throw new Error(SIGN_IN_FIRST);
    if (answer.status >= 500) reportServerFailure(name, answer.status);
    return saidIn(answer);
  }

  return async (name, action, input = {}) => {
    const isAutofill = name.includes("autofill");
    const task = isAutofill ? progressOf(name, input) : undefined;
    try {
      const answer = await call(name, action, input);
      task?.update(answer);
      return answer;
    } catch (caught) {
      const failure = isAutofill ? autofillFailure(caught) : caught;
      // The work goes on behind a question without an answer, and is asked about again.
      if (action !== "status" || !isUnanswered(failure)) task?.fail(causeOf(failure, ""));
      throw failure;
    } finally {
      // A story's work may go on behind the answer. Whoever researches a character sees the outcome in the page.
      if (!input.rp_id) task?.dismiss();
    }
  };
}

/**
 * With the same token a question is asked once, and what is on its way is waited for. One that found no line is asked
 * again: a page that wakes up with its device is often too early.
 */
function oncePerToken(send: Send): Send {
  const asked = new Map<string, Promise<Response>>();
  return (as) => {
    const known = asked.get(as.access_token);
    if (known) return known;
    const coming = send(as);
    asked.set(as.access_token, coming);
    coming.catch(() => asked.delete(as.access_token));
    return coming;
  };
}

/** What an answer says, unless it is a refusal. */
async function saidIn(answer: Response): Promise<unknown> {
  if (!answer.ok) throw refusal(await answer.json().catch(() => undefined), answer.status);
  const said: unknown = await answer.json().catch((failure: unknown) => {
    // A gateway's own page stands in the place of the answer.
    throw failure instanceof SyntaxError ? refusal(undefined, 502) : failure;
  });
  if (isRecord(said) && said.error) throw refusal(said, 400);
  return said;
}

/** One row for each thing that is filled, whichever function starts it and tells how it stands. */
function progressOf(name: string, { rp_id, scope, category }: Fields): ProgressTask | undefined {
  if (!rp_id) return partner("RerozoraProgress")?.start(`${name}:creator`);
  const asked = wordOf(scope) || wordOf(category) || "all";
  const whole = name.includes("memory") ? "memories" : "World Bible";
  const filled = asked === "all" ? whole : asked.replaceAll("_", " ");
  return partner("RerozoraProgress")?.start(`${rp_id}:${asked}`, `Autofill · ${filled}`);
}

function requestBody(connection: Pick<Connection, "distribution">, action: string | null, input: Fields): Fields {
  return {
    ...input,
    ...(action ? { action } : {}),
    client_distribution: connection.distribution,
    app_origin: insideApp() ? "DIRECT" : "WEB",
    client_version: "2.0",
  };
}

function reportServerFailure(name: string, status: number): void {
  const component = (Object.hasOwn(REPORTED_AS, name) && REPORTED_AS[name]) || "core";
  void partner("RerozoraCrashReporting")?.report("http_failure", `HTTP_${status}`, component, false, status);
}
