/*
 * Signs and reads access tokens in the JWT format: header, claims and signature, each in base64url
 * and joined by dots. `readToken` recomputes the signature with the same secret that `signToken`
 * used, and leaves the expiry to its caller.
 */
import { createHmac, timingSafeEqual } from "node:crypto";
import { isRecord } from "../input";

export interface Claims {
  sub: string;
  session_id: string;
  /** Seconds since 1970, as every reader of such tokens expects. */
  exp: number;
}

export function signToken(claims: Claims & Record<string, unknown>, secret: string): string {
  const unsigned = `${encode({ alg: "HS256", typ: "JWT" })}.${encode(claims)}`;
  return `${unsigned}.${signature(unsigned, secret)}`;
}

/** The claims of a token that this server has signed, even if it has expired. Otherwise null. */
export function readToken(token: string, secret: string): Claims | null {
  const [header, payload, given] = token.split(".");
  if (!header || !payload || !given) return null;
  // Signs the received text itself, not a new encoding of its content, since a different order of
  // keys would already change the signature.
  const expected = Buffer.from(signature(`${header}.${payload}`, secret));
  const received = Buffer.from(given);
  // Lengths are compared first because `timingSafeEqual` throws when they differ.
  if (expected.length !== received.length || !timingSafeEqual(expected, received)) return null;
  // Parsed only after the signature matches, so text from elsewhere is turned away before
  // `JSON.parse` could throw on it.
  const claims: unknown = JSON.parse(Buffer.from(payload, "base64url").toString());
  if (!isRecord(claims)) return null;
  const { sub, session_id, exp } = claims;
  return typeof sub === "string" && typeof session_id === "string" && typeof exp === "number"
    ? { sub, session_id, exp }
    : null;
}

function encode(value: object): string {
  return Buffer.from(JSON.stringify(value)).toString("base64url");
}

function signature(text: string, secret: string): string {
  return createHmac("sha256", secret).update(text).digest("base64url");
}
