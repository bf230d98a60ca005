/*
 * Translates between Node's HTTP objects and the values that the backend works with. addressOf and
 * tokenOf look only at the request line and headers, whereas readBody consumes the stream, so it
 * can be used once per request. On the way out, allowOrigins sets headers and has to run before
 * send, which ends the response.
 */
import type { IncomingMessage, ServerResponse } from "node:http";
import type { Answer } from "./call";
import { type Fields, isRecord } from "./input";
import { Refusal } from "./refusal";

const LARGEST_BODY = 8 * 1024 * 1024;

/** The address has the origin that the caller used, so that links and pictures work for them. */
export function addressOf(request: IncomingMessage): URL {
  return new URL(request.url ?? "/", `http://${request.headers.host ?? "localhost"}`);
}

/**
 * "Bearer abc" gives "abc". A missing header, another scheme or a token with a space in it gives
 * null.
 */
export function tokenOf(request: IncomingMessage): string | null {
  return /^Bearer\s+(\S+)$/i.exec(request.headers.authorization ?? "")?.[1] ?? null;
}

export async function readBody(request: IncomingMessage): Promise<Fields> {
  const parts: Buffer[] = [];
  let size = 0;
  // A body that is too large is still read to its end but no longer kept, so memory stays bounded
  // and the refusal comes after the whole request.
  for await (const part of request) {
    size += part.length;
    if (size <= LARGEST_BODY) parts.push(part);
  }
  if (size > LARGEST_BODY) throw new Refusal(413, "This is too large to store.");
  // An empty body means no fields. JSON.parse would throw on it.
  if (size === 0) return {};
  try {
    const body: unknown = JSON.parse(Buffer.concat(parts).toString("utf8"));
    return isRecord(body) ? body : {};
  } catch {
    throw new Refusal(400, "The request is not valid JSON.");
  }
}

/** Allows calls from any origin and with any headers. This is safe because the server uses no cookies. */
export function allowOrigins(request: IncomingMessage, response: ServerResponse): void {
  response.setHeader("Access-Control-Allow-Origin", "*");
  response.setHeader("Access-Control-Allow-Methods", "GET, HEAD, POST, PUT, PATCH, DELETE, OPTIONS");
  response.setHeader("Access-Control-Allow-Headers", request.headers["access-control-request-headers"] ?? "*");
  response.setHeader("Access-Control-Max-Age", "600");
}

export function send(response: ServerResponse, { status, headers = {}, body }: Answer): void {
  response.statusCode = status;
  // The answer's headers are spread last, so its own Cache-Control replaces no-store.
  for (const [name, value] of Object.entries({ "Cache-Control": "no-store", ...headers }))
    response.setHeader(name, value);
  if (body === undefined) response.end();
  else if (body instanceof Uint8Array) response.end(body);
  else {
    response.setHeader("Content-Type", "application/json; charset=utf-8");
    response.end(JSON.stringify(body));
  }
}
