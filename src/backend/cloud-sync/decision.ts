import type { Common } from "./content";
import { fingerprint } from "./fingerprint";

/** What the device remembers of a key since it was last synced. */
export interface SyncEntry extends Common {
  /** The fingerprint of the last value that was equal on both sides. */
  hash: string | null;
  /** The account's time of that value. */
  at: string | null;
  /** The fingerprints of values that were sent since without an answer. The account may have one of them. */
  sent?: string[];
}

export interface ServerCopy {
  value: string;
  updated_at: string;
}

export type SyncAction =
  | { do: "nothing" }
  /** Both sides are equal, and only the record changes. */
  | { do: "remember"; copy: ServerCopy }
  /** The account's copy replaces the device's value. `keepOwn` is that value if it has changes to keep. */
  | { do: "take"; copy: ServerCopy; keepOwn: string | null }
  | { do: "push"; value: string; base: string | null }
  | { do: "remove"; base: string }
  | { do: "too-large" };

/** The account doesn't accept longer values. */
export const LARGEST_VALUE = 1_900_000;

export const isUnsent = (local: string | null, known?: SyncEntry): boolean =>
  fingerprint(local) !== (known?.hash ?? null);

/**
 * Decides what a pass does with one key, from the device's value, the record of the last sync and the account's copy.
 * It has no other input, so a test can list every case.
 */
export function syncAction(local: string | null, known?: SyncEntry, copy?: ServerCopy): SyncAction {
  let { hash, at } = known ?? { hash: null, at: null };
  if (copy && copy.updated_at !== at) {
    if (copy.value === local) return { do: "remember", copy };
    const theirs = fingerprint(copy.value);
    const sentFromHere = theirs !== null && known?.sent?.includes(theirs);
    if (!sentFromHere) return { do: "take", copy, keepOwn: fingerprint(local) === hash ? null : local };
    // An earlier push has arrived without an answer, so the device's value is based on the account's copy.
    hash = theirs;
    at = copy.updated_at;
  }
  if (fingerprint(local) === hash) return { do: "nothing" };
  if (local === null) return copy && at !== null ? { do: "remove", base: at } : { do: "nothing" };
  return local.length > LARGEST_VALUE ? { do: "too-large" } : { do: "push", value: local, base: at };
}
