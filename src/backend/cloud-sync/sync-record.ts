import { eachOf, isRecord, recordOf, textOf, textsOf } from "../../kit/read";
import { changeJson, readJson, type Store } from "../../kit/storage";
import { marksOf } from "./content";
import type { ServerCopy, SyncEntry } from "./decision";
import { fingerprint } from "./fingerprint";

/** Where this device remembers, for one member, each key's last meeting with the server. */
const recordKey = (member: string) => `rerozora.sync.${member}`;

export const syncEntry = (device: Store, member: string, key: string): SyncEntry | undefined =>
  readEntry(readJson(device, recordKey(member), recordOf)[key]);

/** One entry at a time: another tab of the device may be writing its own. */
export function rememberEntry(device: Store, member: string, key: string, entry: SyncEntry | null): void {
  const isKept = (next: SyncEntry | null) =>
    changeJson(device, recordKey(member), recordOf, ({ [key]: _, ...others }) =>
      next ? { ...others, [key]: next } : others,
    ) !== null;
  if (isKept(entry) || !entry) return;
  // A full device knows at least which copy it has met.
  const { marks: _, sentMarks: _sent, ...meeting } = entry;
  isKept(meeting);
}

/** This is what both sides have. */
export function rememberMeeting(device: Store, member: string, key: string, { value, updated_at }: ServerCopy): void {
  const marks = marksOf(key, value);
  rememberEntry(device, member, key, { hash: fingerprint(value), at: updated_at, ...(marks && { marks }) });
}

/** Older versions remembered a value as a whole. While it is still the same, its entries can be told. */
export function noteMarks(device: Store, member: string, key: string): void {
  const entry = syncEntry(device, member, key);
  const value = device.read(key);
  if (!entry || entry.marks || value === null || fingerprint(value) !== entry.hash) return;
  const marks = marksOf(key, value);
  if (marks) rememberEntry(device, member, key, { ...entry, marks });
}

/** For a device that has nothing of theirs any more: what it lacks must not be taken for deletions. */
export const forgetMeetings = (device: Store, member: string): boolean => device.remove(recordKey(member));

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
