/*
 * Builds the frozen metadata record that describes one step of an operation. `safeContext` reduces
 * the installation's details to listed or id-like values, and `healthEvent` joins such a context
 * with a `Step` and the current time. `healthEvent` copies the context unchecked, so the caller
 * has to run it through `safeContext` first, as `HealthMonitor` does in its constructor.
 */
import { newId } from "../../kit/ids";
import {
  ERROR_CODES,
  type ErrorCode,
  type Feature,
  isOneOf,
  isSafeId,
  type Operation,
  type Status,
} from "./vocabulary";

export interface InstallationContext {
  readonly platform: string;
  readonly distribution: string;
  readonly appVersion: string;
}

/** One step of an operation. It contains metadata only, always in this order. */
export interface HealthEvent {
  readonly schemaVersion: 1;
  readonly feature: Feature;
  readonly operation: Operation;
  readonly status: Status;
  readonly requestId: string;
  readonly durationMs: number;
  readonly timestamp: string;
  readonly appVersion: string;
  readonly platform: string;
  readonly distribution: string;
  readonly safeErrorCode?: ErrorCode;
  readonly errorCategory?: string;
}

export interface Step {
  feature: Feature;
  operation: Operation;
  status: Status;
  requestId: string;
  /**
   * Milliseconds, on the same clock as the `now` that `healthEvent` gets, because the duration is
   * their difference.
   */
  startedAt: number;
  code?: ErrorCode | undefined;
}

const PLATFORMS = ["web", "android-direct", "android-play", "windows", "founder"];
const DISTRIBUTIONS = ["direct", "play", "web", "windows", "founder"];
/**
 * A code without an entry here gets the category "operation", as FRONTEND_EXCEPTION does.
 */
const CATEGORIES: Partial<Record<ErrorCode, string>> = {
  TIMEOUT: "timeout",
  SAVE_FAILED: "persistence",
  INVALID_RESPONSE: "format",
  UNRESPONSIVE: "unresponsive",
  ACCESS_DENIED: "authorization",
};

/** Replaces what isn't in the lists above, and versions that could contain free text. */
export const safeContext = (context: Partial<InstallationContext>): InstallationContext => ({
  appVersion: isSafeId(context.appVersion) ? context.appVersion : "unknown",
  platform: isOneOf(PLATFORMS, context.platform) ? context.platform : "web",
  distribution: isOneOf(DISTRIBUTIONS, context.distribution) ? context.distribution : "web",
});

/**
 * The duration is rounded and can't fall below 0 if the clock is set back. An unsafe request id is
 * replaced, so that event can no longer be matched to others by id. Without a known code, both
 * error fields are absent instead of undefined.
 */
export function healthEvent(step: Step, context: InstallationContext, now: number): HealthEvent {
  const { feature, operation, status, code } = step;
  return Object.freeze({
    schemaVersion: 1,
    feature,
    operation,
    status,
    requestId: isSafeId(step.requestId) ? step.requestId : newId(),
    durationMs: Math.max(0, Math.round(now - step.startedAt)),
    timestamp: new Date(now).toISOString(),
    appVersion: context.appVersion,
    platform: context.platform,
    distribution: context.distribution,
    ...(isOneOf(ERROR_CODES, code) ? { safeErrorCode: code, errorCategory: CATEGORIES[code] ?? "operation" } : {}),
  });
}
