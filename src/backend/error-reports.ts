import { hear } from "../kit/events";
import { partner, publish } from "../kit/publish";
import { recordOf } from "../kit/read";
import { tabStore } from "../kit/storage";
import { whenSeenAgain } from "../kit/wait";
import type { Connection } from "./connection";
import { screenOf, type TechnicalErrorReport } from "./error-reports/report";
import { reportingOver } from "./error-reports/reporting";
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

const PATIENCE = 5000;

export function crashReporting(): void {
  const reporting = reportingOver({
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
  restore();

  window.addEventListener("error", () => void report("js_error", "ScriptError", "window"));
  window.addEventListener(
    "unhandledrejection",
    () => void report("unhandled_rejection", "PromiseRejection", "promise"),
  );
  hear("rerozora:session", (detail) => (recordOf(detail).event === "SIGNED_OUT" ? clear() : void flush()));
  hear("rerozora:consent-changed", () => (isAllowed() ? void flush() : clear()));
  whenSeenAgain(() => void flush());
  window.addEventListener("online", () => void flush());
}

const connection = (): Connection | undefined => partner("RerozoraBackend")?.config ?? partner("RerozoraConnection");

function isAllowed(): boolean {
  const consent = partner("RerozoraConsent")?.read();
  return consent?.analytics === true && consent.diagnosticsNoticeVersion === 1;
}

function platform(): string {
  if (!insideApp()) return "web";
  return connection()?.distribution === "GOOGLE_PLAY" ? "android_play" : "android_direct";
}

async function sender() {
  const backend = partner("RerozoraBackend");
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
      signal: AbortSignal.timeout(PATIENCE),
    });
    return answer.status === 202;
  };
}
