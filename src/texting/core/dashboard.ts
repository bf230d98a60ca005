/*
 * Turns the store's generations into one report: totals first, then the same rows grouped by
 * provider and model, and by UTC day. It is computed anew from `store.gens` on each call, and
 * nothing in the store is changed. Turn counts, bubbles and average latencies rest on succeeded
 * rows, while the failure and retry rates divide by all rows. Token counts and dollar amounts are
 * fixed values here, not sums.
 */
import type { TextingCall } from "./call";
import { unitsUsed } from "./generating";
import type { TextingGeneration } from "./records";

/**
 * No rows give null and not 0, so that missing data does not read as an instant reply. Rows of 100
 * and 300 ms give 200.
 */
const average = (rows: readonly TextingGeneration[], field: "model_latency_ms" | "e2e_latency_ms"): number | null =>
  rows.length > 0 ? rows.reduce((sum, row) => sum + row[field], 0) / rows.length : null;

/**
 * A whole of 0 gives null where the division would give NaN. 1 of 4 gives 0.25.
 */
const share = (part: number, whole: number): number | null => (whole > 0 ? part / whole : null);

function rowsBy(gens: readonly TextingGeneration[], keyOf: (row: TextingGeneration) => string) {
  // Day keys have a fixed width with the year first, so sorting them as text also puts them in
  // time order.
  const keys = [...new Set(gens.map(keyOf))].sort();
  return keys.map((key) => {
    const rows = gens.filter((row) => keyOf(row) === key);
    const done = rows.filter(({ status }) => status === "succeeded");
    return {
      key,
      turns: done.length,
      failed: rows.length - done.length,
      input_tokens: 0,
      output_tokens: 0,
      cost_known_usd: null,
      cost_unknown_turns: done.filter(({ cost_status }) => cost_status === "unknown").length,
      avg_latency_ms: average(done, "e2e_latency_ms"),
    };
  });
}

/** The founder's figures. Scripted turns cost nothing, so the cost of a real turn stays unknown. */
export function dashboardOf(call: TextingCall) {
  const { gens } = call.store;
  const done = gens.filter(({ status }) => status === "succeeded");
  const failed = gens.filter(({ status }) => status === "failed").length;
  // Counts repeats and not rows: three attempts with one key add 2, so the retry rate can exceed
  // 1.
  const retries = gens.reduce((sum, row) => sum + row.retries, 0);
  const ofType = (wanted: string) => done.filter(({ type }) => type === wanted).length;
  return {
    totals: {
      turns: done.length,
      bubbles: done.reduce((sum, { bubbles }) => sum + bubbles, 0),
      failed,
      rejected: 0,
      retries,
      by_type: { direct: ofType("direct"), group: ofType("group"), background: ofType("background"), benchmark: 0 },
      input_tokens: 0,
      output_tokens: 0,
      cached_tokens: 0,
      cost: {
        verified_usd: 0,
        provider_reported_usd: 0,
        estimated_usd: 0,
        unknown_cost_turns: done.filter(({ cost_status }) => cost_status === "unknown").length,
        no_inference_turns: done.filter(({ cost_status }) => cost_status === "no_inference").length,
      },
      cost_per_turn_usd: null,
      sessions: new Set(done.flatMap(({ session_id }) => session_id ?? [])).size,
      cost_per_session_usd: null,
      avg_model_latency_ms: average(done, "model_latency_ms"),
      avg_e2e_latency_ms: average(done, "e2e_latency_ms"),
      failure_rate: share(failed, gens.length),
      retry_rate: share(retries, gens.length),
      sim_allowance_units: unitsUsed(call),
      projections: null,
    },
    by_model: rowsBy(gens, ({ provider, model }) => `${provider}:${model}`),
    by_day: rowsBy(gens, ({ created_at }) => created_at.slice(0, 10)),
  };
}
