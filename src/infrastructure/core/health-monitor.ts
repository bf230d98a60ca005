import { newId } from "../../kit/ids";
import { type HealthEvent, healthEvent, type InstallationContext, type Step, safeContext } from "./health-event";
import {
  type ErrorCode,
  FEATURES,
  type Feature,
  inTime,
  isOneOf,
  OPERATIONS,
  type Operation,
  STATUSES,
  type Status,
  safeCodeOf,
} from "./vocabulary";
import { type WatchedMethods, watchedApi } from "./watched-api";

export interface TelemetryAdapter {
  send(batch: HealthEvent[]): unknown;
}

export interface MonitorOptions {
  context?: Partial<InstallationContext>;
  transport?: TelemetryAdapter | null | undefined;
  consent?: boolean;
  now?: () => number;
  capacity?: number;
  retentionMs?: number;
}

export interface TrackOptions<Result> {
  /** Whether the operation changes data. Its result then counts as unconfirmed, unless `verify` confirms it. */
  mutation?: boolean;
  verify?: (result: Result) => unknown;
  requestId?: string;
  unresponsiveMs?: number;
}

const BATCH = 25;
const SEND_TIMEOUT = 2000;

/**
 * Reports to the host's telemetry how the client's operations end, if there is telemetry and the member allows it. This
 * never changes an operation's result or error, and no operation waits for a report to be sent.
 */
export class HealthMonitor {
  readonly #context: InstallationContext;
  readonly #now: () => number;
  readonly #capacity: number;
  readonly #retention: number;
  #transport: TelemetryAdapter | null;
  #consent: boolean;
  #queue: HealthEvent[] = [];
  #flushing = false;

  constructor({ context, transport, consent, now, capacity = 100, retentionMs = 3_600_000 }: MonitorOptions = {}) {
    this.#context = safeContext(context ?? {});
    this.#transport = transport ?? null;
    this.#consent = consent === true;
    this.#now = now ?? Date.now;
    this.#capacity = Math.min(200, Math.max(1, capacity));
    this.#retention = Math.min(86_400_000, Math.max(1000, retentionMs));
  }

  configure(changed: Pick<MonitorOptions, "transport" | "consent">): void {
    if ("transport" in changed) this.#transport = changed.transport ?? null;
    if ("consent" in changed) this.#consent = changed.consent === true;
    if (!this.#consent) this.#queue = [];
  }

  emit(feature: Feature, operation: Operation, status: Status, id: string, startedAt: number, code?: ErrorCode): void {
    this.#add({ feature, operation, status, requestId: id, startedAt, code });
  }

  /** Sends the waiting events, oldest first. A batch that the adapter refuses or doesn't take in time is lost. */
  async flush(): Promise<void> {
    const transport = this.#transport;
    if (this.#flushing || !transport || !this.#canReport || this.#queue.length === 0) return;
    this.#flushing = true;
    const batch = this.#queue.splice(0, BATCH);
    await inTime(
      (async () => {
        await transport.send(batch);
      })(),
      SEND_TIMEOUT,
    ).catch(() => {});
    this.#flushing = false;
    if (this.#queue.length > 0) this.#flushSoon();
  }

  async track<Result>(
    feature: Feature,
    operation: Operation,
    run: (requestId: string) => Result | PromiseLike<Result>,
    options: TrackOptions<Result> = {},
  ): Promise<Result> {
    const { mutation = false, unresponsiveMs = 30_000 } = options;
    const operationId = options.requestId ?? newId();
    const report = this.#reporter(feature, operation, operationId);
    report("started");
    const slow = this.#canReport
      ? setTimeout(() => report("unresponsive", "UNRESPONSIVE"), Math.max(10, unresponsiveMs))
      : undefined;
    try {
      const result = await run(operationId);
      if (this.#canReport)
        report(...ending(await verdict(result, options), mutation ? "SAVE_FAILED" : "INVALID_RESPONSE"));
      return result;
    } catch (thrown) {
      report("failed", safeCodeOf(thrown, mutation ? "SAVE_FAILED" : "REQUEST_FAILED"));
      throw thrown;
    } finally {
      clearTimeout(slow);
    }
  }

  sync<Result>(
    feature: Feature,
    operation: Operation,
    run: () => Result,
    { mutation = true, verify }: Pick<TrackOptions<Result>, "mutation" | "verify"> = {},
  ): Result {
    const report = this.#reporter(feature, operation, newId());
    report("started");
    try {
      const result = run();
      report(...ending(verdictNow(result, { mutation, verify }), "SAVE_FAILED"));
      return result;
    } catch (thrown) {
      report("failed", "SAVE_FAILED");
      throw thrown;
    }
  }

  /** Reports that an error on the page wasn't caught. Nothing about the error itself is included. */
  exception(): void {
    this.emit("runtime", "exception", "failed", newId(), this.#now(), "FRONTEND_EXCEPTION");
  }

  wrapApi<Api extends object>(api: Api, methods: WatchedMethods): Api {
    return watchedApi(api, methods, ({ feature, operation, ...options }, run) =>
      this.track(feature, operation, run, options),
    );
  }

  get #canReport(): boolean {
    return this.#consent && typeof this.#transport?.send === "function";
  }

  #reporter(feature: Feature, operation: Operation, id: string) {
    const startedAt = this.#now();
    return (status: Status, code?: ErrorCode) => this.emit(feature, operation, status, id, startedAt, code);
  }

  #add(step: Step): void {
    const isKnown =
      isOneOf(FEATURES, step.feature) && isOneOf(OPERATIONS, step.operation) && isOneOf(STATUSES, step.status);
    if (!this.#canReport || !isKnown) return;
    const now = this.#now();
    const fresh = this.#queue.filter(({ timestamp }) => now - Date.parse(timestamp) < this.#retention);
    this.#queue = [...fresh, healthEvent(step, this.#context, now)].slice(-this.#capacity);
    this.#flushSoon();
  }

  #flushSoon(): void {
    queueMicrotask(() => void this.flush());
  }
}

type VerdictOptions<Result> = Pick<TrackOptions<Result>, "mutation" | "verify">;

/** True if the work was done, false if it wasn't. Anything else means that this is unknown. */
function verdictNow<Result>(result: Result, { mutation, verify }: VerdictOptions<Result>): unknown {
  if (!verify) return mutation ? undefined : result !== false;
  try {
    return verify(result);
  } catch {
    return false;
  }
}

/** The check has a time limit, so that it can't hold back the member's result. */
const verdict = <Result>(result: Result, judged: VerdictOptions<Result>): Promise<unknown> =>
  inTime(Promise.resolve(verdictNow(result, judged))).catch(() => false);

function ending(judgement: unknown, codeOfFailure: ErrorCode): [Status, ErrorCode?] {
  if (judgement === true) return ["completed"];
  return judgement === false ? ["failed", codeOfFailure] : ["unconfirmed", "UNCONFIRMED"];
}
