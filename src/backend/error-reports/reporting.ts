import { newId } from "../../kit/ids";
import { listOf, parseJson } from "../../kit/read";
import { sha256 } from "../../kit/sha256";
import { type Store, writeJson } from "../../kit/storage";
import {
  type Failure,
  isKnownFailure,
  readReport,
  safeVersion,
  serverStatus,
  signatureOf,
  type TechnicalErrorReport,
} from "./report";

const PENDING_KEY = "rerozora.v2.technical_errors.pending";
const MAX_WAITING = 8;
const SAME_AGAIN_AFTER = 60_000;

export interface ReportingContext {
  tab: Store;
  now(): number;
  /** Whether the member allows reports at this moment. */
  isAllowed(): boolean;
  /** The app's version; null until the page has its connection settings. */
  version(): string | null;
  platform(): string;
  screen(): string;
  /**
   * A function that sends a report as the signed-in member, or null if nobody is signed in. It returns whether the
   * server has stored the report.
   */
  sender(): Promise<((report: TechnicalErrorReport) => Promise<boolean>) | null>;
}

/**
 * Makes the reports of one tab and keeps them until the server has stored them. They are deleted when the member
 * withdraws consent or signs out.
 */
export function createErrorReporting(context: ReportingContext) {
  const { tab, now, isAllowed } = context;
  let waiting: TechnicalErrorReport[] = [];
  let isFlushing = false;
  const reportedAt = new Map<string, number>();

  const keep = (reports: TechnicalErrorReport[]) => {
    waiting = reports;
    if (reports.length) writeJson(tab, PENDING_KEY, reports);
    else tab.remove(PENDING_KEY);
  };

  function clear(): void {
    reportedAt.clear();
    keep([]);
  }

  function restore(): void {
    const version = context.version() ?? "2.0.0";
    const stored = isAllowed() ? listOf(parseJson(tab.read(PENDING_KEY))).slice(-MAX_WAITING) : [];
    keep(stored.flatMap((row) => readReport(row, version) ?? []));
  }

  async function report(kind: string, code: string, component: string, fatal?: unknown, status?: unknown) {
    const version = context.version();
    if (!isAllowed() || version === null || !isKnownFailure({ kind, code, component })) return;
    const failure: Failure = { kind, code, component, platform: context.platform(), screen: context.screen() };
    const signature = signatureOf(failure);
    const at = now();
    if (at - (reportedAt.get(signature) ?? Number.NEGATIVE_INFINITY) < SAME_AGAIN_AFTER) return;
    reportedAt.set(signature, at);
    for (const [known, time] of reportedAt) if (at - time > 2 * SAME_AGAIN_AFTER) reportedAt.delete(known);
    const fingerprint = await sha256(signature);
    // If the member signed out or withdrew consent in the meantime, `clear` has emptied `reportedAt`.
    if (!isAllowed() || reportedAt.get(signature) !== at) return;
    const made: TechnicalErrorReport = {
      action: "report",
      client_event_id: newId(),
      platform: failure.platform,
      event_kind: kind,
      error_code: code,
      component_key: component,
      screen_key: failure.screen,
      app_version: safeVersion(version),
      fingerprint,
      http_status: serverStatus(status),
      fatal: fatal === true,
    };
    keep([...waiting, made].slice(-MAX_WAITING));
    void flush();
  }

  async function flush(): Promise<void> {
    if (isFlushing || !isAllowed() || waiting.length === 0) return;
    isFlushing = true;
    try {
      const send = await context.sender();
      for (let next = waiting[0]; send && next && isAllowed(); next = waiting[0]) {
        const { client_event_id: sent } = next;
        if (!(await send(next))) break;
        keep(waiting.filter(({ client_event_id }) => client_event_id !== sent));
      }
    } catch {
      // The reports stay in the list and are sent with the next flush.
    } finally {
      isFlushing = false;
    }
  }

  return {
    restore,
    clear,
    flush,
    report: (...details: Parameters<typeof report>) => report(...details).catch(() => {}),
  };
}
