/*
 * Reduces one answer of the server about a long task to the state, status text and percentage that
 * the progress panel shows. Failure is tested first, then completion, and only what remains counts
 * as pending.
 */
import { recordOf } from "../../kit/read";

/** What one answer of the server says about a long task. */
export interface Progress {
  state: "pending" | "complete" | "failed";
  status: string;
  /** The progress that the server reported, or null if it reported none: it is never estimated. */
  percent: number | null;
}

const PENDING: Record<string, string> = {
  queued: "Queued",
  running: "Processing",
  processing: "Processing",
  finalizing: "Saving results",
  partial: "Processing remaining parts",
};
const FAILED = new Set(["failed", "cancelled", "review_required", "none"]);

export function progressOf(answer: unknown): Progress {
  const fields = recordOf(answer);
  const phase = String(fields.status ?? "").toLowerCase();
  const pending = fields.pending === true || fields.background === true || Object.hasOwn(PENDING, phase);
  if (fields.ok === false || FAILED.has(phase)) {
    return { state: "failed", status: String(fields.error || "Autofill could not finish."), percent: null };
  }
  // An answer without any sign of pending work counts as complete, even with an unknown status.
  // `completed` wins over a `pending` flag in the same answer.
  if (phase === "completed" || fields.completed === true || !pending) {
    return { state: "complete", status: "Completed", percent: 100 };
  }
  const value = reportedPercent(fields);
  return {
    state: "pending",
    status: (Object.hasOwn(PENDING, phase) && PENDING[phase]) || "Waiting for the server",
    percent: value === null ? null : Math.min(99, Math.max(0, value)),
  };
}

function reportedPercent({ progress, completed_chunks, total_chunks }: Record<string, unknown>): number | null {
  // A numeric `progress` wins over the chunks. Otherwise 3 of 4 chunks give 75, and a missing
  // total becomes NaN, which fails the comparison and gives null.
  if (typeof progress === "number" && Number.isFinite(progress)) return progress;
  const total = Number(total_chunks);
  return total > 0 ? (100 * (Number(completed_chunks) || 0)) / total : null;
}
