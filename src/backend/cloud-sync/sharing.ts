import { type Fields, looseTextOf, messageOf, recordsOf } from "../../kit/read";
import { changeJson, type Store } from "../../kit/storage";
import type { Edge } from "../transport/calls";
import { isConflict, push } from "./account-copy";
import { marksOf } from "./content";
import { LARGEST_VALUE, type ServerCopy, type SyncAction } from "./decision";
import { fingerprint } from "./fingerprint";
import { type Joined, join, withSent } from "./join";
import { isAmong } from "./resolve-conflict";
import { rememberEntry, rememberSyncedCopy, syncEntry } from "./sync-record";

/** A member's device and account. */
export interface SyncContext {
  device: Store;
  edge: Edge;
  /** Whether the member is still signed in here, and the device still has their data. */
  isTheirs(): boolean;
}

/** A value that was changed both on the device and in the account, joined. */
export interface Shared extends Joined {
  member: string;
  key: string;
  own: string;
  copy: ServerCopy;
  /** Whether the value is too long for the account. It is then stored only on the device. */
  isTooLarge: boolean;
}

/** Returns null if only one side has changed the value, or if it isn't a list. */
export function sharedOf(device: Store, member: string, key: string, action: SyncAction): Shared | null {
  if (action.do !== "take" || action.keepOwn === null) return null;
  const { keepOwn: own, copy } = action;
  const joined = join(key, own, copy.value, syncEntry(device, member, key));
  return joined && { ...joined, member, key, own, copy, isTooLarge: joined.value.length > LARGEST_VALUE };
}

/**
 * Saves the joined value to the account. Returns the account's new copy, or a message if something went wrong. Null
 * means that another device has changed the account's copy in the meantime.
 */
export async function share(
  shared: Shared,
  { device, edge, isTheirs }: SyncContext,
): Promise<ServerCopy | string | null> {
  const { member, key, own, copy, value } = shared;
  if (!keepOlder(device, shared)) return noRoomForBoth(shared);
  if (shared.isTooLarge) return copy;
  const before = syncEntry(device, member, key) ?? { hash: null, at: null };
  const marks = marksOf(key, own) ?? {};
  let { updated_at } = copy;
  if (value !== copy.value) {
    rememberEntry(device, member, key, { ...before, sentMarks: withSent(before, marks) });
    try {
      updated_at = await push(edge, key, value, copy.updated_at);
    } catch (failure) {
      const message = messageOf(failure, "Sync failed");
      return isConflict(message) ? null : message;
    }
  }
  const now = syncEntry(device, member, key);
  // Another tab may have taken entries from the account in the meantime. Both sides have these, too.
  const taken = now?.hash === before.hash && now.at === before.at ? {} : now?.marks;
  // The account has everything from this device now, but the device hasn't taken the account's copy yet.
  if (isTheirs()) {
    rememberEntry(device, member, key, { hash: fingerprint(own), at: before.at, marks: { ...taken, ...marks } });
  }
  return { value, updated_at };
}

/** Stores the joined value only on the device. Returns a message if something went wrong, else an empty text. */
export function storeOnDevice(shared: Shared, device: Store): string {
  const { member, key, value, copy } = shared;
  if (!keepOlder(device, shared)) return noRoomForBoth(shared);
  if (!device.write(key, value)) return noRoom(key);
  rememberSyncedCopy(device, member, key, copy);
  return "";
}

export const noRoom = (key: string): string => `This device has no room for the newer copy of ${key}.`;
const noRoomForBoth = ({ key }: Shared): string => `This device has no room for both versions in ${key}.`;

/** Adds the older versions to My Drafts. This happens before anything replaces them. */
const keepOlder = (device: Store, { drafts }: Shared): boolean =>
  drafts.every(({ key, draft, of }) => addDraft(device, key, draft, of));

/**
 * Adds a draft at the top of the list, unless a draft of another creation contains all of it. `of` has the ids of its
 * own.
 */
export const addDraft = (device: Store, key: string, draft: Fields, of: readonly string[] = []): boolean =>
  changeJson(device, key, recordsOf, (drafts) => {
    const others = drafts.filter(({ id }) => !of.includes(looseTextOf(id)));
    return isAmong(others, draft) ? drafts : [draft, ...drafts];
  }) !== null;
