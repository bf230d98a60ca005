import { isRecord, messageOf, textOf } from "../../kit/read";
import { withTimeout } from "../../kit/wait";
import type { Edge } from "../transport/calls";
import type { ServerCopy } from "./decision";

/** Long enough for the largest upload on a slow connection. */
const CALL_TIMEOUT = 60_000;

const call = (edge: Edge, action: string, input: Record<string, unknown>): Promise<unknown> =>
  withTimeout(edge("zeduzururizi-account-sync", action, input), CALL_TIMEOUT, (): never => {
    throw new Error("The server did not answer in time.");
  });

/** Thrown if the server doesn't offer syncing at all. */
export class SyncUnavailable extends Error {}

export async function pull(edge: Edge, keys: readonly string[]): Promise<Map<string, ServerCopy>> {
  try {
    const answer = await call(edge, "pull", { keys: [...keys] });
    if (!isRecord(answer) || !Array.isArray(answer.items)) throw new Error("The server did not send the cloud copy.");
    return new Map(answer.items.flatMap(readCopy));
  } catch (failure) {
    const message = messageOf(failure, "Sync failed");
    throw /404|not found|unknown/i.test(message) ? new SyncUnavailable(message) : new Error(message);
  }
}

function readCopy(row: unknown): [string, ServerCopy][] {
  if (!isRecord(row) || typeof row.value !== "string" || !textOf(row.updated_at)) return [];
  return [[textOf(row.key), { value: row.value, updated_at: textOf(row.updated_at) }]];
}

/** Returns the account's time of the new copy. `base` is the time of the copy that it replaces. */
export async function push(edge: Edge, key: string, value: string, base: string | null): Promise<string> {
  const answer = await call(edge, "push", { key, value, base_updated_at: base });
  const at = isRecord(answer) ? textOf(answer.updated_at) : "";
  if (!at) throw new Error("The server did not confirm the cloud copy.");
  return at;
}

export const remove = (edge: Edge, key: string, base: string): Promise<unknown> =>
  call(edge, "remove", { key, base_updated_at: base });

/** Whether a call was refused because the account has a newer copy than the device knows. */
export const isConflict = (message: string): boolean => /newer copy|conflict/i.test(message);
