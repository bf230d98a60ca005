import { findPublished } from "../../kit/publish";
import { type Fields, isRecord, looseTextOf } from "../../kit/read";
import { causeOf, isUnanswered } from "../../kit/reason";
import type { Connection } from "../connection";
import type { ProgressTask } from "../progress/panel";
import { autofillFailure, refusal } from "./failure";
import { fetchWithTimeout } from "./fetch-timeout";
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

/** Every signed-in member gets the same answer to this action. */
const PUBLISHED = "list_public_content";

/**
 * Actions that change nothing, so they can be sent before the service has confirmed who is signed in. Fetching messages
 * isn't one of them: it marks them as read.
 */
const READS = /^(get|list)_(?!messages$)/;

/** In milliseconds. A model can write for minutes; after this time the service itself gives up. */
const MAX_TIMEOUT = 200_000;
const MODEL_ACTIONS = /^(generate|send|background_tick|change_story_clock|request)$/;

/**
 * How long to wait for an answer. Only a model may take minutes. Anything else gets half a minute, and a picture the
 * time to upload it on a slow line (20 bytes a millisecond).
 */
function timeoutFor(name: string, action: string | null, { length }: string): number {
  const usesModel = name.includes("autofill") ? action !== "status" : MODEL_ACTIONS.test(action ?? "");
  return usesModel ? MAX_TIMEOUT : Math.min(MAX_TIMEOUT, 30_000 + length / 20);
}

export type Edge = (name: string, action: string | null, input?: Fields) => Promise<unknown>;

type Send = (as: StoredSession) => Promise<Response>;

/** Calls the server's functions as the signed-in member. All of them take the same form of request. */
export function createEdge(session: MemberSession, connection: Connection): Edge {
  let isSettled = false;
  const settled = () => {
    isSettled = true;
  };
  session.ready.then(settled, settled);

  async function call(name: string, action: string | null, input: Fields): Promise<unknown> {
    const body = JSON.stringify(requestBody(connection, action, input));
    const isReading = READS.test(action ?? "");
    const request: Send = ({ access_token }) =>
      fetchWithTimeout(timeoutFor(name, action, body), `${connection.url}/functions/v1/${encodeURIComponent(name)}`, {
        method: "POST",
        headers: {
          apikey: connection.publicKey,
          Authorization: `Bearer ${access_token}`,
          "Content-Type": "application/json",
        },
        body,
      });
    const send = isReading ? oncePerToken(request) : request;
    // Who makes this call. Another member may have signed in by the end of the waits below.
    const askedBy = isSettled ? session.member?.id : undefined;
    // A read is sent at once, while the service is still confirming who is signed in.
    const presumed = isReading && !isSettled ? storedSession() : null;
    const early = presumed && presumed.expires_at * 1000 > Date.now() ? send(presumed) : null;
    if (early && action === PUBLISHED) {
      const answer = await early.catch(() => null);
      if (answer?.ok) return readAnswer(answer);
    }
    await session.ready;
    const startedBy = askedBy ?? session.member?.id;
    const member = await session.requireMember();
    if (startedBy && startedBy !== member.id) throw new Error(SIGN_IN_FIRST);
    const stored = await session.storedFor(member);
    let answer = await send(stored);
    // After a 401 the service has done nothing, so the call can be sent again.
    const renewed = answer.status === 401 && (await session.tokens.renew(stored));
    if (renewed) answer = await send(renewed);
    // The session has ended. Every screen knows this error and what to offer a visitor.
    else if (answer.status === 401 && !storedSession()) throw new Error(SIGN_IN_FIRST);
    // If another member has signed in during the call, they must not see the answer.
    if (isReading && session.member?.id !== member.id) throw new Error(SIGN_IN_FIRST);
    if (answer.status >= 500) reportServerFailure(name, answer.status);
    return readAnswer(answer);
  }

  return async (name, action, input = {}) => {
    const isAutofill = name.includes("autofill");
    const task = isAutofill ? startProgress(name, input) : undefined;
    try {
      const answer = await call(name, action, input);
      task?.update(answer);
      return answer;
    } catch (caught) {
      const failure = isAutofill ? autofillFailure(caught) : caught;
      // If a status request gets no answer, the work itself still goes on, and its status is requested again.
      if (action !== "status" || !isUnanswered(failure)) task?.fail(causeOf(failure, ""));
      throw failure;
    } finally {
      // Work on a story may go on after the answer. Research for a character has ended, and its page shows the result.
      if (!input.rp_id) task?.dismiss();
    }
  };
}

/**
 * Sends a request only once with the same token: a second call gets the first answer. A request that failed for lack of
 * a connection is sent again, since a page often wakes up before its device is online.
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

/** The content of an answer. Throws if the service refused the call. */
async function readAnswer(answer: Response): Promise<unknown> {
  if (!answer.ok) throw refusal(await answer.json().catch(() => undefined), answer.status);
  const body: unknown = await answer.json().catch((failure: unknown) => {
    // Not JSON: a gateway has sent a page of its own instead of the service's answer.
    throw failure instanceof SyntaxError ? refusal(undefined, 502) : failure;
  });
  if (isRecord(body) && body.error) throw refusal(body, 400);
  return body;
}

/**
 * The progress row for what is being filled in. The functions that start this work and report its status share the row.
 */
function startProgress(name: string, { rp_id, scope, category }: Fields): ProgressTask | undefined {
  if (!rp_id) return findPublished("RerozoraProgress")?.start(`${name}:creator`);
  const asked = looseTextOf(scope) || looseTextOf(category) || "all";
  const whole = name.includes("memory") ? "memories" : "World Bible";
  const filled = asked === "all" ? whole : asked.replaceAll("_", " ");
  return findPublished("RerozoraProgress")?.start(`${rp_id}:${asked}`, `Autofill · ${filled}`);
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
  void findPublished("RerozoraCrashReporting")?.report("http_failure", `HTTP_${status}`, component, false, status);
}
