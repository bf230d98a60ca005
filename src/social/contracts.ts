/*
 * Defines the vocabulary of social failures and turns failures of other kinds into it.
 * normalizeError gives a failure its code, SocialError carries the code with a message, and
 * friendly decides which text a member reads. The rules for handles and the reasons for reports
 * are kept here too, and socialContracts publishes them with the rest.
 */
import { publish } from "../kit/publish";
import { messageOf } from "../kit/read";

/** Why something social could not be done. */
export const CODES = Object.freeze([
  "NOT_CONNECTED",
  "AWAITING_INTEGRATION",
  "FORBIDDEN",
  "BLOCKED",
  "NOT_FOUND",
  "VALIDATION",
  "RATE_LIMITED",
  "HANDLE_TAKEN",
  "OFFLINE",
  "NETWORK",
  "CONFLICT",
] as const);
export type SocialCode = (typeof CODES)[number];

const UNKNOWN = "Something went wrong. Please try again.";

/** What members are told. `VALIDATION` has no text here, since a refused input brings its own reason. */
export const FRIENDLY: Readonly<Partial<Record<SocialCode, string>>> = Object.freeze({
  NOT_CONNECTED: "Sign in with your REROZORA account to use Social.",
  AWAITING_INTEGRATION: "This isn’t available yet. It’s coming soon to REROZORA.",
  FORBIDDEN: "You don’t have permission to do that.",
  BLOCKED: "This interaction isn’t available.",
  NOT_FOUND: "This isn’t available.",
  RATE_LIMITED: "You’re doing that too quickly. Please wait a moment.",
  HANDLE_TAKEN: "This handle is already taken. Choose another one.",
  OFFLINE: "You’re offline. Check your connection and try again.",
  NETWORK: "REROZORA couldn’t reach the server. Please try again.",
  CONFLICT: "That has already changed. Refresh and try again.",
});

export class SocialError extends Error {
  override readonly name = "SocialError";

  /**
   * Without a message, the code's friendly text is used. `VALIDATION` has none, so it falls back
   * to the general sentence.
   */
  constructor(
    readonly code: SocialCode,
    message: string = FRIENDLY[code] ?? UNKNOWN,
    readonly meta: Readonly<Record<string, unknown>> = {},
  ) {
    super(message);
  }
}

/** Finds the code from the text of a failure. The first match counts. */
const CODE_BY_TEXT: readonly (readonly [RegExp, SocialCode])[] = [
  [/fetch|network|failed to|answer in time/i, "NETWORK"],
  [/permission|policy|denied|42501/i, "FORBIDDEN"],
  [/block/i, "BLOCKED"],
  [/duplicate key|23505|handle.*(taken|exists)/i, "HANDLE_TAKEN"],
  [/rate|too many|throttle/i, "RATE_LIMITED"],
];

/**
 * The order matters: a SocialError keeps its code and message, and being offline outweighs
 * whatever the failure says. Then the text is matched from the top of the table, so "permission
 * denied: blocked" becomes `FORBIDDEN`, not `BLOCKED`. A matched failure loses its own text in
 * favour of the friendly one; an unmatched one keeps it as `VALIDATION`.
 */
export function normalizeError(failure: unknown): SocialError {
  if (failure instanceof SocialError) return failure;
  if (!navigator.onLine) return new SocialError("OFFLINE");
  const text = messageOf(failure, "");
  const code = CODE_BY_TEXT.find(([words]) => words.test(text))?.[1];
  return code ? new SocialError(code) : new SocialError("VALIDATION", text || UNKNOWN);
}

/**
 * For these codes, a message given by the thrower is more precise than the fixed text. For the
 * others, the fixed text wins: a `RATE_LIMITED` error with its own message still shows "You’re
 * doing that too quickly."
 */
const SHOWS_OWN_MESSAGE = new Set<SocialCode>(["VALIDATION", "CONFLICT", "FORBIDDEN", "BLOCKED", "HANDLE_TAKEN"]);

export const friendly = ({ code, message }: Pick<SocialError, "code" | "message">): string =>
  (SHOWS_OWN_MESSAGE.has(code) && message) || FRIENDLY[code] || message || UNKNOWN;

/**
 * Lower case only: "ben_v" fits, "Ben" and "ab" don't.
 */
export const HANDLE = /^[a-z0-9_]{3,24}$/;

export const REPORT_REASONS = Object.freeze([
  ["spam", "Spam or scam"],
  ["harassment", "Harassment or bullying"],
  ["hate", "Hate or discrimination"],
  ["sexual", "Sexual content involving minors or non-consent"],
  ["self_harm", "Self-harm or suicide"],
  ["impersonation", "Impersonation"],
  ["other", "Something else"],
] as const);

const PUBLISHED = { CODES, SocialError, FRIENDLY, normalizeError, HANDLE, REPORT_REASONS, friendly };

declare global {
  // Optional, because the property is absent until `socialContracts` has run.
  interface Window {
    RerozoraSocialContracts?: typeof PUBLISHED;
  }
}

export const socialContracts = (): void => void publish("RerozoraSocialContracts", PUBLISHED);
