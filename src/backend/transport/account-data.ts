import { isRecord, parseJson } from "../../kit/read";
import { deviceStore, type Store, tabStore } from "../../kit/storage";
import { keepRecoveryCopy, recoveryCopies } from "../recovery-copies";

/**
 * The device holds, under the ordinary keys, the data of one account only: its owner's, or a visitor's. Everybody
 * else's waits in a stash of their own and comes back when they sign in again.
 */
export const ACCOUNT_KEYS = [
  "rerozora-profile",
  "rerozora-rps",
  "rerozora-saved-chats",
  "rerozora-notifications",
  "rerozora-support-tickets",
  "rerozora-support-draft",
  "rerozora-favorites",
  "rerozora-favorite-details",
  "rerozora-personas",
  "rerozora-draft",
  "rerozora-scenarios",
  "rerozora-scenario-current",
  "rerozora.preview.character.savedDrafts.v1",
  "rerozora.scenario.preview.characters.v1",
] as const;

/** Hand-overs between two pages of one tab, which nobody else may find. */
export const VOLATILE_SESSION_KEYS = ["rerozora-rp-cast-result", "rerozora-character-studio-context"] as const;

export const OWNER_KEY = "rerozora.account.owner";

const RESERVE_KEY = "rerozora.account.reserve";
const stashKey = (member: string) => `rerozora.account.v1.${member}`;
/** A value that had to be moved by itself, because the device had no room for a second copy of everything. */
const looseKey = (member: string, key: string) => `${stashKey(member)}.${key}`;

type Values = Map<string, string>;

export function accountDataOver(device: Store, tab: Store): (member?: string | null) => void {
  return (member) => {
    const next = member ?? "";
    const owner = device.read(OWNER_KEY) ?? "";
    if (owner === next) return;
    if (owner) {
      stash(device, owner);
      for (const key of VOLATILE_SESSION_KEYS) tab.remove(key);
      device.write(OWNER_KEY, "");
    } else {
      device.remove("rerozora-profile");
    }
    if (!next) return;
    if (!restore(device, next)) {
      // Without the stash the device knows nothing of this member; the server's copy must not take that for deletions.
      device.remove(`rerozora.sync.${next}`);
    }
    device.write(OWNER_KEY, next);
    reserveRoom(device);
  };
}

export const scopeAccount = accountDataOver(deviceStore, tabStore);

/** Whether data of this member lies in a stash: put away, being moved by another tab, or unreadable. */
export const stashWaits = (device: Store, member: string): boolean =>
  device.keys().some((key) => key.startsWith(stashKey(member)));

function stash(device: Store, owner: string): void {
  device.remove(RESERVE_KEY);
  const values = new Map(stashed(device, owner) ?? []);
  for (const key of ACCOUNT_KEYS) {
    const text = device.read(key);
    if (text !== null) values.set(key, text);
  }
  if (device.write(stashKey(owner), JSON.stringify(Object.fromEntries(values)))) {
    for (const key of ACCOUNT_KEYS) {
      device.remove(key);
      device.remove(looseKey(owner, key));
    }
    return;
  }
  for (const key of ACCOUNT_KEYS) {
    const text = device.read(key);
    if (text === null) continue;
    device.remove(key);
    if (!device.write(looseKey(owner, key), text)) device.write(key, text);
  }
}

/** False when this member has a stash that can't be brought back; it then stays as it is. */
function restore(device: Store, member: string): boolean {
  const values = stashed(device, member);
  if (values === null) return false;
  const record = device.read(stashKey(member));
  const before = new Map<string, string | null>(ACCOUNT_KEYS.map((key) => [key, device.read(key)]));
  const olderCopies = new Set(recoveryCopies(device));
  const loose = ACCOUNT_KEYS.filter((key) => device.read(looseKey(member, key)) !== null);

  device.remove(stashKey(member));
  for (const [key, text] of values) {
    device.remove(looseKey(member, key));
    // Made while nobody was signed in, perhaps by this very member after their session had ended.
    const visitors = before.get(key);
    const isKept = !visitors || visitors === text || keepRecoveryCopy(device, member, key, visitors);
    if (isKept && device.write(key, text)) continue;
    for (const copy of recoveryCopies(device)) if (!olderCopies.has(copy)) device.remove(copy);
    for (const [each, old] of before) {
      if (old === null) device.remove(each);
      else device.write(each, old);
    }
    for (const each of loose) device.write(looseKey(member, each), values.get(each) ?? "");
    if (record !== null) device.write(stashKey(member), record);
    return false;
  }
  return true;
}

/** What waits for a member: nothing is an empty map, an unreadable stash is null. */
function stashed(device: Store, member: string): Values | null {
  const text = device.read(stashKey(member));
  const record = text === null ? {} : parseJson(text);
  if (!isRecord(record)) return null;
  const values: Values = new Map();
  for (const key of ACCOUNT_KEYS) {
    const value = device.read(looseKey(member, key)) ?? record[key];
    if (typeof value === "string") values.set(key, value);
  }
  return values;
}

/** Moving a value to a longer key needs a little room, also on a device that has become full since. */
const reserveRoom = (device: Store) => device.write(RESERVE_KEY, " ".repeat(2000));
