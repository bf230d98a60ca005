import type { Common } from "./content";
import { fingerprint } from "./fingerprint";

/**
 * What a pass does with one key: the device's value, what is remembered of the last meeting with the server, and the
 * server's row lead to one action. Everything a member made depends on this table, so it knows nothing else.
 */
export interface SyncEntry extends Common {
  /** Fingerprint of the value last known to be equal on both sides. */
  hash: string | null;
  /** The server's time of that copy. */
  at: string | null;
  /** Fingerprints of values sent since whose answer never came: the server may hold one of them. */
  sent?: string[];
}

export interface ServerCopy {
  value: string;
  updated_at: string;
}

export type SyncAction =
  | { do: "nothing" }
  /** Both sides hold the same: only remember it. */
  | { do: "remember"; copy: ServerCopy }
  /** The server's copy wins; the device's own changed value is kept aside first. */
  | { do: "take"; copy: ServerCopy; keepOwn: string | null }
  | { do: "push"; value: string; base: string | null }
  | { do: "remove"; base: string }
  | { do: "too-large" };

/** The account takes no longer ones. */
export const LARGEST_VALUE = 1_900_000;

export const isUnsent = (local: string | null, known?: SyncEntry): boolean =>
  fingerprint(local) !== (known?.hash ?? null);

export function syncAction(local: string | null, known?: SyncEntry, copy?: ServerCopy): SyncAction {
  let { hash, at } = known ?? { hash: null, at: null };
  if (copy && copy.updated_at !== at) {
    if (copy.value === local) return { do: "remember", copy };
    const theirs = fingerprint(copy.value);
    const sentFromHere = theirs !== null && known?.sent?.includes(theirs);
    if (!sentFromHere) return { do: "take", copy, keepOwn: fingerprint(local) === hash ? null : local };
    // An earlier push arrived though its answer didn't. The device has gone on from that value, not beside it.
    hash = theirs;
    at = copy.updated_at;
  }
  if (fingerprint(local) === hash) return { do: "nothing" };
  if (local === null) return copy && at !== null ? { do: "remove", base: at } : { do: "nothing" };
  return local.length > LARGEST_VALUE ? { do: "too-large" } : { do: "push", value: local, base: at };
}
