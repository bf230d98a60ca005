import { isRecord, textOf, textsOf } from "../../kit/read";
import { changeJson, readJson, type Store } from "../../kit/storage";
import type { SyncEntry } from "./decision";

/** What this device remembers, for one member, of each key's last meeting with the server. */
export type SyncRecord = Record<string, SyncEntry>;

const recordKey = (member: string) => `rerozora.sync.${member}`;

export const syncEntry = (device: Store, member: string, key: string): SyncEntry | undefined =>
  readJson(device, recordKey(member), readSyncRecord)[key];

/** One entry at a time: another tab of the device may be writing its own. */
export function rememberEntry(device: Store, member: string, key: string, entry: SyncEntry | null): void {
  changeJson(device, recordKey(member), readSyncRecord, ({ [key]: _, ...others }) =>
    entry ? { ...others, [key]: entry } : others,
  );
}

/** For a device that has nothing of theirs any more: what it lacks must not be taken for deletions. */
export const forgetMeetings = (device: Store, member: string): boolean => device.remove(recordKey(member));

function readSyncRecord(stored: unknown): SyncRecord {
  if (!isRecord(stored)) return {};
  return Object.fromEntries(
    Object.entries(stored).flatMap(([key, entry]) => (isRecord(entry) ? [[key, readEntry(entry)]] : [])),
  );
}

function readEntry({ hash, at, sent }: Record<string, unknown>): SyncEntry {
  const waiting = textsOf(sent);
  return { hash: textOf(hash) || null, at: textOf(at) || null, ...(waiting.length ? { sent: waiting } : {}) };
}
