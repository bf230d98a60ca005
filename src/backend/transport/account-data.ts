import { type Fields, isRecord, parseJson } from "../../kit/read";
import { deviceStore, type Store, tabStore } from "../../kit/storage";
import { keepRecoveryCopy, recoveryCopies } from "../recovery-copies";
import { forgetTypedByOthers } from "./typed-words";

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
const VOLATILE_SESSION_KEYS = ["rerozora-rp-cast-result", "rerozora-character-studio-context"] as const;

export const OWNER_KEY = "rerozora.account.owner";

/** Owner, moved values and recovery copies need room for their names, also on a device that has become full since. */
const RESERVE_KEY = "rerozora.account.reserve";
const RESERVES = [2000, 500, 100];

const stashKey = (member: string) => `rerozora.account.v1.${member}`;

/**
 * Where values are that had to be moved one by one, because the device had no room for a second copy of everything:
 * the member, the key's letter, a number. No such name is longer than the shortest key, so there is always room for it.
 */
const loosePlace = (member: string, at: number, number: number) =>
  `${member.replaceAll("-", "").slice(0, 10)}${String.fromCharCode(97 + at)}${number.toString(36)}`;

const loosePlaces = (device: Store, member: string): string[] => {
  const [start, length] = [loosePlace(member, 0, 0).slice(0, -2), loosePlace(member, 0, 0).length];
  return device
    .keys()
    .filter((key) => key.startsWith(start) && key.length === length)
    .sort();
};

export function accountDataOver(device: Store, tab: Store): (member?: string | null) => void {
  /** An owner whose name a full device has refused; what they make is still theirs. */
  let unnamed = "";
  /** The member of this page. Another tab may have changed the device's owner before this one hears of it. */
  let here = "";
  return (member) => {
    const next = member ?? "";
    if (next) forgetTypedByOthers(tab, next);
    const owner = device.read(OWNER_KEY) || unnamed;
    if ([owner, here].some((before) => before && before !== next)) {
      for (const key of VOLATILE_SESSION_KEYS) tab.remove(key);
    }
    here = next;
    if (owner === next) {
      if (unnamed && device.write(OWNER_KEY, next)) unnamed = "";
      return;
    }
    device.remove(RESERVE_KEY);
    if (owner) {
      stash(device, owner);
      device.write(OWNER_KEY, "");
    } else {
      device.remove("rerozora-profile");
    }
    unnamed = !next || welcome(device, next) ? "" : next;
    RESERVES.some((size) => device.write(RESERVE_KEY, " ".repeat(size)));
  };
}

export const scopeAccount = accountDataOver(deviceStore, tabStore);

/** Whether data of this member lies in a stash: put away, being moved by another tab, or unreadable. */
export const stashWaits = (device: Store, member: string): boolean =>
  device.read(stashKey(member)) !== null || loosePlaces(device, member).length > 0;

function stash(device: Store, owner: string): void {
  const present = ACCOUNT_KEYS.flatMap((key, at) => {
    const text = device.read(key);
    return text === null ? [] : [{ key, text, at }];
  });
  const record = JSON.stringify(Object.fromEntries(present.map(({ key, text }) => [key, text])));
  if (!stashRecord(device, owner)) allOrNothing(device, owner, () => moveAside(device, owner, stashKey(owner)));
  // One that still waits could not come back; it stays as it is, and the newer values lie beside it.
  if (!stashWaits(device, owner) && device.write(stashKey(owner), record)) {
    for (const { key } of present) device.remove(key);
    return;
  }
  for (const { key, text, at } of present) {
    let number = 0;
    while (device.read(loosePlace(owner, at, number)) !== null) number += 1;
    device.remove(key);
    if (!device.write(loosePlace(owner, at, number), text)) device.write(key, text);
  }
}

/** Null when it can't be read. */
function stashRecord(device: Store, member: string): Fields | null {
  const text = device.read(stashKey(member));
  const record = text === null ? {} : parseJson(text);
  return isRecord(record) ? record : null;
}

/**
 * Makes this member the owner, together with their stash or, when it can't be brought back, without it. False when the
 * device had no room even for their name.
 */
function welcome(device: Store, member: string): boolean {
  const own = () => device.write(OWNER_KEY, member);
  if (allOrNothing(device, member, () => bringBack(device, member) && own())) return true;
  // The device knows nothing of this member then; the server's copy must not take that for deletions.
  device.remove(`rerozora.sync.${member}`);
  return own();
}

/**
 * Puts what waits for a member back under the ordinary keys. What stands there was made while nobody was signed in,
 * perhaps by this very member after their session had ended: it is kept aside.
 */
function bringBack(device: Store, member: string): boolean {
  const record = stashRecord(device, member);
  if (!record) return false;
  const places = loosePlaces(device, member);
  const waiting = [
    ...ACCOUNT_KEYS.map((key) => ({ key, text: record[key] })),
    ...places.map((place) => ({
      key: ACCOUNT_KEYS[place.charCodeAt(place.length - 2) - 97],
      text: device.read(place),
    })),
  ];
  for (const place of [stashKey(member), ...places]) device.remove(place);
  return waiting.every(({ key, text }) => {
    if (!key || typeof text !== "string" || device.read(key) === text) return true;
    return moveAside(device, member, key) && device.write(key, text);
  });
}

function moveAside(device: Store, member: string, key: string): boolean {
  const text = device.read(key);
  device.remove(key);
  return !text || keepRecoveryCopy(device, member, key, text);
}

/** Work on a member's values that a full device can refuse halfway: then everything stands again as it did. */
function allOrNothing(device: Store, member: string, work: () => boolean): boolean {
  const places = [OWNER_KEY, ...ACCOUNT_KEYS, stashKey(member), ...loosePlaces(device, member)];
  const before = places.map((place) => [place, device.read(place)] as const);
  const olderCopies = new Set(recoveryCopies(device));
  if (work()) return true;
  for (const copy of recoveryCopies(device)) if (!olderCopies.has(copy)) device.remove(copy);
  for (const place of places) device.remove(place);
  for (const [place, text] of before) if (text !== null) device.write(place, text);
  return false;
}
