/*
 * Limits what a technical error report can say. Kinds, codes, components, screens and platforms
 * are compared with fixed lists or narrow patterns, so free text has no way in. Reports read back
 * from storage go through the same checks and are rebuilt field by field, because the storage may
 * hold anything.
 */
import { isRecord, recordOf } from "../../kit/read";

/**
 * A technical failure, described only with words from fixed lists: no message, no stack trace, nothing that a member
 * wrote or the server answered.
 */
export interface TechnicalErrorReport {
  action: "report";
  client_event_id: string;
  platform: string;
  event_kind: string;
  error_code: string;
  component_key: string;
  screen_key: string;
  app_version: string;
  fingerprint: string;
  http_status: number | null;
  fatal: boolean;
}

export const KINDS = ["js_error", "unhandled_rejection", "http_failure", "webview_error", "launch_failure"];
const CODES = ["ScriptError", "PromiseRejection", "NetworkFailure", "WebViewFailure", "LaunchFailure"];
const COMPONENTS = [
  "window",
  "promise",
  "account",
  "chat_generation",
  "core",
  "write",
  "support",
  "billing",
  "notifications",
  "android_host",
];
const SCREENS = [
  "home",
  "library",
  "rps",
  "rp",
  "create",
  "creations",
  "personas",
  "profile",
  "settings",
  "support",
  "messages",
  "community",
  "notifications",
  "favorites",
  "auth",
  "plans",
  "import",
];
/**
 * These must include whatever platform() in the page's set-up returns, or readReport() drops the
 * reports from there.
 */
const PLATFORMS = ["web", "android_play", "android_direct"];

export interface Failure {
  kind: string;
  code: string;
  component: string;
  screen: string;
  platform: string;
}

/**
 * Kind, code and component are checked separately, not as a combination. HTTP_503 passes as a
 * code, but HTTP_404 doesn't.
 */
export const isKnownFailure = ({ kind, code, component }: Pick<Failure, "kind" | "code" | "component">): boolean =>
  KINDS.includes(kind) && COMPONENTS.includes(component) && (CODES.includes(code) || /^HTTP_5\d\d$/.test(code));

/** The screen in the address's route (`#/screen/…`), or "unknown". */
export function screenOf(hash: string): string {
  // Takes only the first segment: "#/rp/abc" gives "rp", and the rest, which may identify
  // something, is dropped.
  const segment = /^#\/([^/]*)/.exec(hash)?.[1] ?? "";
  return SCREENS.includes(segment) ? segment : "unknown";
}

/**
 * None of the listed words contains the separator, so two different known failures can't give the
 * same text.
 */
export const signatureOf = ({ platform, kind, code, component, screen }: Failure): string =>
  [platform, kind, code, component, screen].join("|");

/**
 * For example, "2.0 rc/1" becomes "2.0_rc_1".
 */
export const safeVersion = (version: unknown): string =>
  String(version)
    .replace(/[^\w.+-]/g, "_")
    .slice(0, 40);

/**
 * Numbers only: 503 stays, while 404 and the text "503" become null.
 */
export const serverStatus = (status: unknown): number | null =>
  Number.isInteger(status) && Number(status) >= 500 && Number(status) <= 599 ? Number(status) : null;

/** Rebuilds a stored report from the fields that may be sent; null if one of them is invalid. */
export function readReport(stored: unknown, version: string): TechnicalErrorReport | null {
  const row = recordOf(stored);
  const { event_kind, error_code, component_key, screen_key, platform, client_event_id, fingerprint } = row;
  const texts = { event_kind, error_code, component_key, screen_key, platform, client_event_id, fingerprint };
  if (!isRecord(stored) || !areTexts(texts)) return null;
  const { event_kind: kind, error_code: code, component_key: component } = texts;
  // The fingerprint is checked only for its form, 64 hexadecimal digits. It isn't calculated
  // again.
  const isWhole =
    isKnownFailure({ kind, code, component }) &&
    [...SCREENS, "unknown"].includes(texts.screen_key) &&
    PLATFORMS.includes(texts.platform) &&
    /^[0-9a-f-]{36}$/i.test(texts.client_event_id) &&
    /^[0-9a-f]{64}$/.test(texts.fingerprint);
  if (!isWhole) return null;
  // Unlike the texts above, these two can't invalidate a report: a wrong status becomes null, and
  // anything but true counts as not fatal.
  const { fatal, http_status } = row;
  // The version is the caller's, not the stored one. Extra fields of the stored row are lost,
  // since only the checked texts are copied.
  return {
    action: "report",
    ...texts,
    app_version: safeVersion(version),
    http_status: serverStatus(http_status),
    fatal: fatal === true,
  };
}

const areTexts = <Name extends string>(fields: Record<Name, unknown>): fields is Record<Name, string> =>
  Object.values(fields).every((value) => typeof value === "string");
