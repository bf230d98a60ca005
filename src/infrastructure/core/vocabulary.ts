import { isRecord } from "../../kit/read";
import { withTimeout } from "../../kit/wait";

/**
 * The fixed lists of words for reports about the app's health. Besides ids, versions and times, a report has only these
 * words, so that no text of a member, a server or an adapter can leave the page.
 */
export const FEATURES = Object.freeze([
  "account",
  "roleplay",
  "continuity",
  "creator",
  "messaging",
  "social",
  "notifications",
  "updates",
  "runtime",
  "configuration",
] as const);

export const OPERATIONS = Object.freeze([
  "login",
  "register",
  "recover",
  "restore",
  "manage",
  "create",
  "load",
  "send",
  "continue",
  "reroll",
  "edit",
  "branch",
  "persist",
  "settings",
  "import",
  "export",
  "context",
  "world_bible",
  "memories",
  "relationships",
  "scene",
  "timeline",
  "knowledge",
  "autofill",
  "job",
  "persona",
  "character",
  "scenario",
  "publish",
  "review",
  "group",
  "follow",
  "unfollow",
  "comments",
  "likes",
  "activity",
  "sync",
  "check",
  "download",
  "install",
  "exception",
  "refresh",
] as const);

export const STATUSES = ["started", "completed", "failed", "unconfirmed", "unresponsive"] as const;

export const ERROR_CODES = Object.freeze([
  "REQUEST_FAILED",
  "TIMEOUT",
  "SAVE_FAILED",
  "INVALID_RESPONSE",
  "UNRESPONSIVE",
  "FRONTEND_EXCEPTION",
  "UNCONFIRMED",
  "UNAVAILABLE",
  "CANCELLED",
  "ACCESS_DENIED",
  "UPDATE_FAILED",
] as const);

export type Feature = (typeof FEATURES)[number];
export type Operation = (typeof OPERATIONS)[number];
export type Status = (typeof STATUSES)[number];
export type ErrorCode = (typeof ERROR_CODES)[number];

/** An error that contains its code and nothing else. */
export class SafeFailure extends Error {
  readonly safeCode: ErrorCode;
  /** Set by the generation boundary. */
  retryable?: boolean;

  constructor(code: ErrorCode) {
    super(code);
    this.safeCode = code;
  }
}

export const failure = (code: ErrorCode): SafeFailure => new SafeFailure(code);

export const isOneOf = <Word extends string>(words: readonly Word[], value: unknown): value is Word =>
  (words as readonly unknown[]).includes(value);

/** The code of a caught error, if it is one of the codes above. */
export function safeCodeOf(thrown: unknown, otherwise: ErrorCode): ErrorCode {
  const code = isRecord(thrown) ? thrown.safeCode : undefined;
  return isOneOf(ERROR_CODES, code) ? code : otherwise;
}

/** For ids and versions: short text without spaces, so that it can't contain a sentence. */
export const isSafeId = (value: unknown): value is string =>
  typeof value === "string" && /^[A-Za-z0-9_.:-]{1,100}$/.test(value);

/** Limits the wait for an answer from outside the page. An answer that comes later is ignored. */
export const inTime = <Result>(work: PromiseLike<Result>, ms = 5000): Promise<Result> =>
  withTimeout(work, ms, (): never => {
    throw failure("TIMEOUT");
  });
