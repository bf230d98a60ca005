import { messageOf } from "../../kit/read";
import type { Store } from "../../kit/storage";
import { keepRecoveryCopy } from "../recovery-copies";
import { stashWaits } from "../transport/account-data";
import { isConflict, pull, push, remove } from "./account-copy";
import { asDraft } from "./collision";
import { marksOf } from "./content";
import { type SyncAction, syncAction } from "./decision";
import { fingerprint } from "./fingerprint";
import { withSent } from "./join";
import { addDraft, keepHere, noRoom, type SyncPlace, share, sharedOf } from "./sharing";
import { noteMarks, rememberEntry, rememberMeeting, syncEntry } from "./sync-record";

/**
 * What has a copy in the account. Two devices' lists are joined entry by entry, so each entry needs an id that no other
 * device can have given, and notes when it was written (`updated`).
 */
export const SYNCED_KEYS = [
  "rerozora-personas",
  "rerozora-draft",
  "rerozora-scenarios",
  "rerozora-scenario-current",
  "rerozora-favorite-details",
  "rerozora.preview.character.savedDrafts.v1",
  "rerozora.scenario.preview.characters.v1",
] as const;

export interface PassPlace extends SyncPlace {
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

/**
 * One pass over all keys for this member; null when it was cut short because they left. What both sides have changed is
 * joined in the account first: a device whose page isn't ready for it, or that has no room, still gives what it has.
 */
export async function syncOnce(member: string, place: PassPlace): Promise<PassResult | null> {
  const { device, isTheirs } = place;
  const result: PassResult = { changed: false, waiting: false, tooLarge: false, problem: "" };
  const meeting = (key: string) => {
    const { hash = null, at = null } = syncEntry(device, member, key) ?? {};
    return `${hash} ${at}`;
  };
  const before = new Map<string, string>(SYNCED_KEYS.map((key) => [key, meeting(key)]));
  const copies = await pull(place.edge, SYNCED_KEYS);
  const actionFor = (key: (typeof SYNCED_KEYS)[number]): SyncAction =>
    // This pass or another tab's has met the server again: what was pulled is older than what the device knows.
    meeting(key) === before.get(key)
      ? syncAction(device.read(key), syncEntry(device, member, key), copies.get(key))
      : { do: "nothing" };

  for (const key of SYNCED_KEYS) {
    if (!isTheirs()) return null;
    const action = actionFor(key);
    if (action.do === "too-large") result.tooLarge = true;
    if (action.do === "remember") rememberMeeting(device, member, key, action.copy);
    if (action.do === "nothing") noteMarks(device, member, key);
    const shared = sharedOf(device, member, key, action);
    if (shared) {
      const copy = await share(shared, place);
      if (!isTheirs()) return null;
      if (typeof copy === "string") result.problem ||= copy;
      else if (copy) {
        copies.set(key, copy);
        before.set(key, meeting(key));
      }
    }
    if (action.do !== "push" && action.do !== "remove") continue;
    // Members whose data is on the device have nothing put aside. Where something is, the value was moved there and not
    // deleted.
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
    const shared = sharedOf(device, member, key, action);
    // What is written since, or couldn't be shared, goes to the account first.
    if (!place.mayChangeDevice() || shared?.isTooLarge === false) result.waiting = true;
    else {
      const problem = shared ? keepHere(shared, device) : take(member, key, action, device);
      result.problem ||= problem;
      result.tooLarge ||= shared !== null;
      result.changed ||= !problem;
    }
  }
  return result;
}

/** Returns what went wrong, or an empty text; a conflict isn't wrong, the next pass settles it. */
async function send(
  member: string,
  key: string,
  action: Extract<SyncAction, { do: "push" | "remove" }>,
  { device, edge, isTheirs }: PassPlace,
): Promise<string> {
  const before = syncEntry(device, member, key) ?? { hash: null, at: null };
  try {
    if (action.do === "remove") {
      await remove(edge, key, action.base);
      if (isTheirs()) rememberEntry(device, member, key, null);
      return "";
    }
    const { value, base } = action;
    const marks = marksOf(key, value);
    rememberEntry(device, member, key, {
      ...before,
      sent: [...(before.sent ?? []).slice(-4), fingerprint(value)],
      ...(marks && { sentMarks: withSent(before, marks) }),
    });
    const updated_at = await push(edge, key, value, base);
    if (isTheirs()) rememberMeeting(device, member, key, { value, updated_at });
    return "";
  } catch (failure) {
    const message = messageOf(failure, "Sync failed");
    if (!isConflict(message)) return message;
    // The server has moved on. Without its old time, the next pass meets its copy as a new one.
    const now = syncEntry(device, member, key);
    if (isTheirs()) rememberEntry(device, member, key, now ? { ...now, hash: null, at: null } : null);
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
  const draft = key === "rerozora-scenario-current" && keepOwn !== null ? asDraft(keepOwn) : null;
  if (draft && !addDraft(device, "rerozora-scenarios", draft)) return noRoom(key);
  if (!device.write(key, copy.value)) return noRoom(key);
  rememberMeeting(device, member, key, copy);
  return "";
}
