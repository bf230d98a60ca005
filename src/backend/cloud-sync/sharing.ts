import { type Fields, messageOf, recordsOf, wordOf } from "../../kit/read";
import { changeJson, type Store } from "../../kit/storage";
import type { Edge } from "../transport/calls";
import { isConflict, push } from "./account-copy";
import { isAmong } from "./collision";
import { marksOf } from "./content";
import { LARGEST_VALUE, type ServerCopy, type SyncAction } from "./decision";
import { fingerprint } from "./fingerprint";
import { type Joined, join, withSent } from "./join";
import { rememberEntry, rememberMeeting, syncEntry } from "./sync-record";

/** The two sides, for one member. */
export interface SyncPlace {
  device: Store;
  edge: Edge;
  /** The member is still signed in here, and the device still holds their data. */
  isTheirs(): boolean;
}

/** What the device and the account have both changed, as one. */
export interface Shared extends Joined {
  member: string;
  key: string;
  own: string;
  copy: ServerCopy;
  /** The account takes no longer values: this one has its place on the device alone. */
  isTooLarge: boolean;
}

/** Null where only one side has changed the value, or where it holds no list. */
export function sharedOf(device: Store, member: string, key: string, action: SyncAction): Shared | null {
  if (action.do !== "take" || action.keepOwn === null) return null;
  const { keepOwn: own, copy } = action;
  const joined = join(key, own, copy.value, syncEntry(device, member, key));
  return joined && { ...joined, member, key, own, copy, isTooLarge: joined.value.length > LARGEST_VALUE };
}

/**
 * Brings it into the account. Returns the copy that the account has then; null when that has moved on meanwhile, or
 * what went wrong.
 */
export async function share(
  shared: Shared,
  { device, edge, isTheirs }: SyncPlace,
): Promise<ServerCopy | string | null> {
  const { member, key, own, copy, value } = shared;
  if (!shelve(device, shared)) return noRoomForBoth(shared);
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
  // What another tab has taken from the account meanwhile, both have as well.
  const taken = now?.hash === before.hash && now.at === before.at ? {} : now?.marks;
  // By now the account has all of this device's, though the device hasn't taken the account's copy yet.
  if (isTheirs()) {
    rememberEntry(device, member, key, { hash: fingerprint(own), at: before.at, marks: { ...taken, ...marks } });
  }
  return { value, updated_at };
}

/** Puts it on the device without the account. Returns what went wrong, or an empty text. */
export function keepHere(shared: Shared, device: Store): string {
  const { member, key, value, copy } = shared;
  if (!shelve(device, shared)) return noRoomForBoth(shared);
  if (!device.write(key, value)) return noRoom(key);
  rememberMeeting(device, member, key, copy);
  return "";
}

export const noRoom = (key: string): string => `This device has no room for the newer copy of ${key}.`;
const noRoomForBoth = ({ key }: Shared): string => `This device has no room for both versions in ${key}.`;

/** Older versions lie among the saved drafts before anything takes their place. */
const shelve = (device: Store, { shelved }: Shared): boolean =>
  shelved.every(({ key, draft, of }) => addDraft(device, key, draft, of));

/** First among the others, unless one that isn't `of` the same creation has all its words. */
export const addDraft = (device: Store, key: string, draft: Fields, of: readonly string[] = []): boolean =>
  changeJson(device, key, recordsOf, (drafts) => {
    const others = drafts.filter(({ id }) => !of.includes(wordOf(id)));
    return isAmong(others, draft) ? drafts : [draft, ...drafts];
  }) !== null;
