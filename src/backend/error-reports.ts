/*
 * Connects error reporting to the page. It supplies the consent, platform, screen and sender that
 * the reporting asks for, and turns page events into calls of its methods. Uncaught errors are
 * reported under fixed words, without reading the event. Signing out or withdrawing consent clears
 * the reports, while other session events, a visible page or a regained connection start a flush.
 */
import { onPageEvent } from "../kit/events";
import { findPublished, publish } from "../kit/publish";
import { recordOf } from "../kit/read";
import { tabStore } from "../kit/storage";
import { whenPageVisible } from "../kit/wait";
import type { Connection } from "./connection";
import { screenOf, type TechnicalErrorReport } from "./error-reports/report";
import { createErrorReporting } from "./error-reports/reporting";
import { insideApp } from "./transport/calls";
import { storedSession } from "./transport/session-storage";

/** Reports technical errors as metadata only: never an error's message, and nothing that a member wrote. */
export interface CrashReporting {
  report(kind: string, code: string, component: string, fatal?: boolean, status?: number | null): Promise<void>;
  flush(): Promise<void>;
}

declare global {
  interface Window {
    RerozoraCrashReporting?: CrashReporting;
  }
}

const SEND_TIMEOUT = 5000;

export function crashReporting(): void {
  const reporting = createErrorReporting({
    tab: tabStore,
    now: Date.now,
    isAllowed,
    version: () => connection()?.version ?? null,
    platform,
    screen: () => screenOf(location.hash),
    sender,
  });
  const { report, flush, clear, restore } = reporting;
  if (!publish("RerozoraCrashReporting", { report, flush })) return;
  // Runs before the listeners are added, so that the first flush they start already finds the
  // reports of an earlier page.
  restore();

  window.addEventListener("error", () => void report("js_error", "ScriptError", "window"));
  window.addEventListener(
    "unhandledrejection",
    () => void report("unhandled_rejection", "PromiseRejection", "promise"),
  );
  onPageEvent("rerozora:session", (detail) => (recordOf(detail).event === "SIGNED_OUT" ? clear() : void flush()));
  onPageEvent("rerozora:consent-changed", () => (isAllowed() ? void flush() : clear()));
  whenPageVisible(() => void flush());
  window.addEventListener("online", () => void flush());
}

/**
 * The fallback provides the version and the distribution while the backend isn't published yet.
 */
const connection = (): Connection | undefined =>
  findPublished("RerozoraBackend")?.config ?? findPublished("RerozoraConnection");

/**
 * Analytics alone isn't enough: without version 1 of the diagnostics notice, the answer is false.
 * The same goes for a page where no consent object is published.
 */
function isAllowed(): boolean {
  const consent = findPublished("RerozoraConsent")?.read();
  return consent?.analytics === true && consent.diagnosticsNoticeVersion === 1;
}

function platform(): string {
  if (!insideApp()) return "web";
  return connection()?.distribution === "GOOGLE_PLAY" ? "android_play" : "android_direct";
}

/**
 * Resolves to null while there is no backend or no signed-in session. The token is read once, so
 * all reports sent through one returned function belong to the same session.
 */
async function sender() {
  const backend = findPublished("RerozoraBackend");
  const token = storedSession()?.access_token;
  if (!backend || !token) return null;
  const { url, publicKey } = backend.config;
  return async (report: TechnicalErrorReport): Promise<boolean> => {
    const answer = await fetch(`${url}/functions/v1/zeduzururizi-temp-v137-compile`, {
      method: "POST",
      headers: {
        Authorization: `Bearer ${token}`,
        apikey: publicKey,
        "x-rerozora-client-telemetry": "v1",
        "Content-Type": "application/json",
      },
      body: JSON.stringify(report),
      cache: "no-store",
      credentials: "omit",
      signal: AbortSignal.timeout(SEND_TIMEOUT),
    });
    // Only 202 counts as stored. Any other status gives false, and the report stays pending; a
    // timeout or a network failure rejects instead.
    return answer.status === 202;
  };
}
