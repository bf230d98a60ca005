import { eachOf, isRecord, recordOf, textOf, textsOf } from "../../kit/read";
import { changeJson, readJson, type Store } from "../../kit/storage";
import { marksOf } from "./content";
import type { ServerCopy, SyncEntry } from "./decision";
import { fingerprint } from "./fingerprint";

/** Here the device stores how each of a member's keys was last synced. */
const recordKey = (member: string) => `rerozora.sync.${member}`;

export const syncEntry = (device: Store, member: string, key: string): SyncEntry | undefined =>
  readEntry(readJson(device, recordKey(member), recordOf)[key]);

/** Changes one entry only, since another tab may be changing others. */
export function rememberEntry(device: Store, member: string, key: string, entry: SyncEntry | null): void {
  const isKept = (next: SyncEntry | null) =>
    changeJson(device, recordKey(member), recordOf, ({ [key]: _, ...others }) =>
      next ? { ...others, [key]: next } : others,
    ) !== null;
  if (isKept(entry) || !entry) return;
  // A full device stores at least the fingerprint and the time.
  const { marks: _, sentMarks: _sent, ...smaller } = entry;
  isKept(smaller);
}

/** Notes that both sides have this copy. */
export function rememberSyncedCopy(
  device: Store,
  member: string,
  key: string,
  { value, updated_at }: ServerCopy,
): void {
  const marks = marksOf(key, value);
  rememberEntry(device, member, key, { hash: fingerprint(value), at: updated_at, ...(marks && { marks }) });
}

/**
 * Adds the fingerprints of single entries, which older versions of the app didn't store, if the value hasn't changed
 * since.
 */
export function noteMarks(device: Store, member: string, key: string): void {
  const entry = syncEntry(device, member, key);
  const value = device.read(key);
  if (!entry || entry.marks || value === null || fingerprint(value) !== entry.hash) return;
  const marks = marksOf(key, value);
  if (marks) rememberEntry(device, member, key, { ...entry, marks });
}

/** For a device that no longer has the member's data. Without this, the missing entries would count as deleted. */
export const forgetSyncedCopies = (device: Store, member: string): boolean => device.remove(recordKey(member));

function readEntry(stored: unknown): SyncEntry | undefined {
  if (!isRecord(stored)) return undefined;
  const { hash, at, sent, marks, sentMarks } = stored;
  const waiting = textsOf(sent);
  return {
    hash: textOf(hash) || null,
    at: textOf(at) || null,
    ...(waiting.length ? { sent: waiting } : {}),
    ...(isRecord(marks) ? { marks: eachOf(marks, (mark) => textOf(mark)) } : {}),
    ...(isRecord(sentMarks) ? { sentMarks: eachOf(sentMarks, textsOf) } : {}),
  };
}
