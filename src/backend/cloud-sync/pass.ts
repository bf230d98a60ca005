import { isRecord, messageOf, textOf } from "../../kit/read";
import type { Store } from "../../kit/storage";
import { withTimeout } from "../../kit/wait";
import { keepRecoveryCopy } from "../recovery-copies";
import { stashWaits } from "../transport/account-data";
import type { Edge } from "../transport/calls";
import { fingerprint, type ServerCopy, type SyncAction, syncAction } from "./decision";
import { rememberEntry, syncEntry } from "./sync-record";

export const SYNCED_KEYS = [
  "rerozora-personas",
  "rerozora-draft",
  "rerozora-scenarios",
  "rerozora-scenario-current",
  "rerozora-favorite-details",
  "rerozora.preview.character.savedDrafts.v1",
  "rerozora.scenario.preview.characters.v1",
] as const;

/** An upload of the largest value takes its time on a slow line; a server that says nothing at all ends here. */
const PATIENCE = 60_000;

export interface PassPlace {
  device: Store;
  edge: Edge;
  /** The member is still signed in here, and the device still holds their data. */
  isTheirs(): boolean;
  /** Nothing typed on the page would be lost if the device's data changed under it. */
  mayChangeDevice(): boolean;
}

export interface PassResult {
  /** Device data was replaced by the server's. */
  changed: boolean;
  /** Something is left to a later pass: a conflict, or a newer copy that the page isn't ready for. */
  waiting: boolean;
  tooLarge: boolean;
  problem: string;
}

/** The server doesn't offer the cloud copy at all. */
export class SyncUnavailable extends Error {}

/** One pass over all keys for this member; null when it was cut short because they left. */
export async function syncOnce(member: string, place: PassPlace): Promise<PassResult | null> {
  const { device, isTheirs } = place;
  const result: PassResult = { changed: false, waiting: false, tooLarge: false, problem: "" };
  const timeOf = (key: string) => syncEntry(device, member, key)?.at ?? null;
  const timesBefore = new Map(SYNCED_KEYS.map((key) => [key, timeOf(key)]));
  const copies = await pull(place.edge);
  const actionFor = (key: (typeof SYNCED_KEYS)[number]): SyncAction =>
    // This pass or another tab's has met the server again: what was pulled is older than what the device knows.
    timeOf(key) === timesBefore.get(key)
      ? syncAction(device.read(key), syncEntry(device, member, key), copies.get(key))
      : { do: "nothing" };

  for (const key of SYNCED_KEYS) {
    if (!isTheirs()) return null;
    const action = actionFor(key);
    if (action.do === "too-large") result.tooLarge = true;
    if (action.do === "remember") rememberEntry(device, member, key, action.entry);
    if (action.do !== "push" && action.do !== "remove") continue;
    // The owner of the device's data has no stash. One that waits means that the value was moved, not deleted.
    if (action.do === "remove" && stashWaits(device, member)) continue;
    const sent = await send(member, key, action, place);
    if (!isTheirs()) return null;
    if (sent === "conflict") result.waiting = true;
    else result.problem ||= sent;
  }

  // Last and without a wait in between, so that nobody starts typing between the change and the page's reload.
  if (!isTheirs()) return null;
  for (const key of SYNCED_KEYS) {
    const action = actionFor(key);
    if (action.do !== "take") continue;
    if (!place.mayChangeDevice()) result.waiting = true;
    else {
      const problem = take(member, key, action, device);
      result.problem ||= problem;
      result.changed ||= !problem;
    }
  }
  return result;
}

async function pull(edge: Edge): Promise<Map<string, ServerCopy>> {
  try {
    const answer = await inTime(edge("zeduzururizi-account-sync", "pull", { keys: [...SYNCED_KEYS] }));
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

/** Answers what went wrong, or an empty text; a conflict isn't wrong, the next pass settles it. */
async function send(
  member: string,
  key: string,
  action: Extract<SyncAction, { do: "push" | "remove" }>,
  { device, edge, isTheirs }: PassPlace,
): Promise<string> {
  const before = syncEntry(device, member, key) ?? { hash: null, at: null };
  const base_updated_at = action.base;
  try {
    if (action.do === "remove") {
      await inTime(edge("zeduzururizi-account-sync", "remove", { key, base_updated_at }));
      if (isTheirs()) rememberEntry(device, member, key, null);
      return "";
    }
    const hash = fingerprint(action.value);
    rememberEntry(device, member, key, { ...before, sent: [...(before.sent ?? []).slice(-4), hash] });
    const push = edge("zeduzururizi-account-sync", "push", { key, value: action.value, base_updated_at });
    const answer = await inTime(push);
    const at = isRecord(answer) ? textOf(answer.updated_at) : "";
    if (!at) throw new Error("The server did not confirm the cloud copy.");
    if (isTheirs()) rememberEntry(device, member, key, { hash, at });
    return "";
  } catch (failure) {
    const message = messageOf(failure, "Sync failed");
    if (!/newer copy|conflict/i.test(message)) return message;
    // The server has moved on. Without its old time, the next pass meets its copy as a new one.
    const sent = syncEntry(device, member, key)?.sent;
    if (isTheirs()) rememberEntry(device, member, key, sent ? { hash: null, at: null, sent } : null);
    return "conflict";
  }
}

function take(
  member: string,
  key: string,
  { copy, keepOwn }: Extract<SyncAction, { do: "take" }>,
  device: Store,
): string {
  if (keepOwn !== null && !keepRecoveryCopy(device, member, key, keepOwn)) {
    return `Local ${key} cannot be safely backed up; sync has not overwritten it.`;
  }
  if (!device.write(key, copy.value)) return `This device has no room for the newer copy of ${key}.`;
  rememberEntry(device, member, key, { hash: fingerprint(copy.value), at: copy.updated_at });
  return "";
}

const inTime = <Answer>(work: Promise<Answer>): Promise<Answer> =>
  withTimeout(work, PATIENCE, (): never => {
    throw new Error("The server did not answer in time.");
  });
