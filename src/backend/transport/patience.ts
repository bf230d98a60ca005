import { withTimeout } from "../../kit/wait";

/** Signing in and whatever else is answered at once: a service that says nothing for so long can't be reached. */
export const PATIENCE = 15_000;

/** An answer that has begun may take its time, since a line can be slow and a story long. It may not fall silent. */
const SILENCE = 30_000;

/** A request, with its whole answer. It fails when nothing is heard for so long, also in the midst of an answer. */
export async function fetchWithin(ms: number, input: RequestInfo | URL, init?: RequestInit): Promise<Response> {
  const given = new AbortController();
  const giveUp = (): never => {
    const reason = new DOMException("The service did not answer in time.", "TimeoutError");
    given.abort(reason);
    throw reason;
  };
  const answer = await withTimeout(fetch(input, { ...init, signal: given.signal }), ms, giveUp);
  if (!answer.body) return answer;
  const reader = answer.body.getReader();
  const heard: Uint8Array[] = [];
  for (;;) {
    const { done, value } = await withTimeout(reader.read(), SILENCE, giveUp);
    // Some answers may have no body at all, be it an empty one.
    if (done) return new Response(heard.length > 0 ? whole(heard) : null, answer);
    heard.push(value);
  }
}

/** Put together here, since a browser asks another of its processes for each `Blob`. */
function whole(parts: readonly Uint8Array[]): Uint8Array<ArrayBuffer> {
  const all = new Uint8Array(parts.reduce((sum, { length }) => sum + length, 0));
  let at = 0;
  for (const part of parts) {
    all.set(part, at);
    at += part.length;
  }
  return all;
}
