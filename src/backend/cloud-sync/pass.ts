import { messageOf } from "../../kit/read";
import type { Store } from "../../kit/storage";
import { keepRecoveryCopy } from "../recovery-copies";
import { hasStash } from "../transport/account-data";
import { isConflict, pull, push, remove } from "./account-copy";
import { marksOf } from "./content";
import { type SyncAction, syncAction } from "./decision";
import { fingerprint } from "./fingerprint";
import { withSent } from "./join";
import { draftOfShortScenario } from "./resolve-conflict";
import { addDraft, noRoom, type SyncContext, share, sharedOf, storeOnDevice } from "./sharing";
import { noteMarks, rememberEntry, rememberSyncedCopy, syncEntry } from "./sync-record";

/**
 * The values that are synced with the account. Lists from two devices are joined entry by entry. So each entry needs a
 * unique id, and its time in `updated`.
 */
export const SYNCED_KEYS = [
  "rerozora-personas",
  "rerozora-draft",
  "rerozora-scenario-current",
  "rerozora-scenarios",
  "rerozora-favorite-details",
  "rerozora.preview.character.savedDrafts.v1",
  "rerozora.scenario.preview.characters.v1",
] as const;

export interface PassContext extends SyncContext {
  /** Whether the page can be reloaded without losing text. */
  mayChangeDevice(): boolean;
}

export interface PassResult {
  /** Whether data on the device was replaced by the account's. */
  changed: boolean;
  /** Whether something is left for the next pass, such as a conflict or a newer copy for which the page isn't ready. */
  waiting: boolean;
  tooLarge: boolean;
  problem: string;
}

/**
 * Syncs all keys of a member once. Returns null if the member has left in the meantime. A list that was changed on both
 * sides is joined in the account first, so that it gets this device's changes even if the device can't take the result.
 */
export async function syncOnce(member: string, context: PassContext): Promise<PassResult | null> {
  const { device, isTheirs } = context;
  const result: PassResult = { changed: false, waiting: false, tooLarge: false, problem: "" };
  const lastSync = (key: string) => {
    const { hash = null, at = null } = syncEntry(device, member, key) ?? {};
    return `${hash} ${at}`;
  };
  const before = new Map<string, string>(SYNCED_KEYS.map((key) => [key, lastSync(key)]));
  const copies = await pull(context.edge, SYNCED_KEYS);
  const actionFor = (key: (typeof SYNCED_KEYS)[number]): SyncAction =>
    // If this key was synced since the pull, by this tab or another one, the pulled copy is outdated.
    lastSync(key) === before.get(key)
      ? syncAction(device.read(key), syncEntry(device, member, key), copies.get(key))
      : { do: "nothing" };

  for (const key of SYNCED_KEYS) {
    if (!isTheirs()) return null;
    const action = actionFor(key);
    if (action.do === "too-large") result.tooLarge = true;
    if (action.do === "remember") rememberSyncedCopy(device, member, key, action.copy);
    if (action.do === "nothing") noteMarks(device, member, key);
    const shared = sharedOf(device, member, key, action);
    if (shared) {
      const copy = await share(shared, context);
      if (!isTheirs()) return null;
      if (typeof copy === "string") result.problem ||= copy;
      else if (copy) {
        copies.set(key, copy);
        before.set(key, lastSync(key));
      }
    }
    if (action.do !== "push" && action.do !== "remove") continue;
    // If some of the member's data is still stashed after a sign-out, the value may be there: it wasn't deleted.
    if (action.do === "remove" && hasStash(device, member)) continue;
    const sent = await send(member, key, action, context);
    if (!isTheirs()) return null;
    if (sent === "conflict") result.waiting = true;
    else result.problem ||= sent;
  }

  // Last and without a wait in between, so that nobody starts typing between the change and the page's reload. Drafts
  // come before saved creations: other tabs see the changes one by one, and remove the drafts that a creation replaces.
  // The short scenario comes after the list of scenarios, to which its older version is added.
  if (!isTheirs()) return null;
  for (const key of SYNCED_KEYS.toReversed()) {
    const action = actionFor(key);
    if (action.do !== "take") continue;
    const shared = sharedOf(device, member, key, action);
    // Changes made since, or that couldn't be sent, have to reach the account first.
    if (!context.mayChangeDevice() || shared?.isTooLarge === false) result.waiting = true;
    else {
      const problem = shared ? storeOnDevice(shared, device) : take(member, key, action, device);
      result.problem ||= problem;
      result.tooLarge ||= shared !== null;
      result.changed ||= !problem;
    }
  }
  return result;
}

/** Returns a message if something went wrong, else an empty text. The next pass resolves a conflict. */
async function send(
  member: string,
  key: string,
  action: Extract<SyncAction, { do: "push" | "remove" }>,
  { device, edge, isTheirs }: PassContext,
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
    if (isTheirs()) rememberSyncedCopy(device, member, key, { value, updated_at });
    return "";
  } catch (failure) {
    const message = messageOf(failure, "Sync failed");
    if (!isConflict(message)) return message;
    // The account has a newer copy. Without the old time, the next pass treats that copy as a new one.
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
  const draft = key === "rerozora-scenario-current" && keepOwn !== null ? draftOfShortScenario(keepOwn) : null;
  if (draft && !addDraft(device, "rerozora-scenarios", draft)) return noRoom(key);
  if (!device.write(key, copy.value)) return noRoom(key);
  rememberSyncedCopy(device, member, key, copy);
  return "";
}
