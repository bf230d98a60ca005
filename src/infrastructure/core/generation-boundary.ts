/*
 * Takes a request through three steps of the host's adapter: check the input, send it, check the
 * result. Failures thrown by the adapter's request are replaced by coded ones, and a check that
 * throws counts as not passed. With a health monitor the same run is tracked as a mutation,
 * otherwise it runs directly.
 */
import { newId } from "../../kit/ids";
import { isRecord } from "../../kit/read";
import type { HealthMonitor } from "./health-monitor";
import { failure, inTime, type SafeFailure, safeCodeOf } from "./vocabulary";

/** A host's own connection to a text generator. */
export interface GenerationAdapter {
  request(input: unknown, context: { requestId: string }): unknown;
  validateRequest(input: unknown): unknown;
  validateResponse(result: unknown): unknown;
  /**
   * Optional, and not needed for a request to work. Without it, `verify` below gets `undefined`
   * and answers no.
   */
  isCommitted?(result: unknown): unknown;
}

export interface GenerationOptions {
  adapter?: Partial<GenerationAdapter> | null | undefined;
  health?: HealthMonitor | null;
}

/** Sends requests through the host's adapter. The caller gets either a valid result or a `SafeFailure`. */
export class GenerationBoundary {
  readonly #adapter: Partial<GenerationAdapter> | null;
  readonly #health: HealthMonitor | null;

  constructor({ adapter, health }: GenerationOptions = {}) {
    this.#adapter = adapter ?? null;
    this.#health = health ?? null;
  }

  async request(input: unknown): Promise<unknown> {
    const adapter = this.#adapter;
    // All three required functions must exist before any is called, so a partial adapter is never
    // used halfway.
    if (!isWhole(adapter)) throw failure("UNAVAILABLE");
    if (!(await passes(() => adapter.validateRequest(input)))) throw failure("INVALID_RESPONSE");
    const run = async (id: string) => {
      const result = await send(() => adapter.request(input, { requestId: id }));
      if (!(await passes(() => adapter.validateResponse(result)))) throw failure("INVALID_RESPONSE");
      return result;
    };
    // The request id is made here only without a monitor. Otherwise `track` hands one to `run`.
    if (!this.#health) return run(newId());
    return this.#health.track("roleplay", "send", run, {
      mutation: true,
      verify: (result) => passes(() => adapter.isCommitted?.(result)),
    });
  }
}

const isWhole = (adapter: Partial<GenerationAdapter> | null): adapter is GenerationAdapter =>
  [adapter?.request, adapter?.validateRequest, adapter?.validateResponse].every((each) => typeof each === "function");

/** Whether the check returns exactly `true`. A check that fails or takes too long counts as a no. */
async function passes(check: () => unknown): Promise<boolean> {
  try {
    // The inner async function turns a synchronous throw into a rejection. The comparison is
    // strict, so a check that returns 1 or "yes" doesn't pass.
    return (await inTime((async () => check())())) === true;
  } catch {
    return false;
  }
}

async function send(request: () => unknown): Promise<unknown> {
  try {
    // The `await` is needed: returning the bare promise would let a rejection pass by this
    // `catch`. Unlike the checks, the request has no time limit here.
    return await request();
  } catch (thrown) {
    throw retryable(failure(safeCodeOf(thrown, "REQUEST_FAILED")), thrown);
  }
}

function retryable(safe: SafeFailure, thrown: unknown): SafeFailure {
  // Only an explicit `true` on the thrown record marks the failure as retryable. A thrown string
  // or a missing field gives `false`.
  safe.retryable = isRecord(thrown) && thrown.retryable === true;
  return safe;
}
