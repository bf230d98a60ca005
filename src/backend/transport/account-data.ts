import { sameJson } from "../../kit/json";
import { type Fields, isRecord, parseJson } from "../../kit/read";
import { allOrNothing, type Store } from "../../kit/storage";
import { forgetSyncedCopies } from "../cloud-sync/sync-record";
import { storePendingDraft } from "../pending-drafts";
import { isRecoveryCopy, keepRecoveryCopy } from "../recovery-copies";
import { ACCOUNT_KEYS, accountPlace, beginning, draftKeys, isFamily, playedStory, SAVED_DRAFTS } from "./account-keys";
import { endStudioVisit, STUDIO_KEY } from "./studio-visit";
import { handOverTyped } from "./typed-texts";

/*
 * Under the ordinary keys, the device holds the data of one account only: its owner's, or a visitor's. Every other
 * member's data is in a stash of its own and comes back when that member signs in again.
 */

/** What one page hands to the next, and where a draft was saved in the account. Other members must not find these. */
const VOLATILE_SESSION_KEYS = ["rerozora-rp-cast-result", STUDIO_KEY, "rerozora.remote.creation."];

export const OWNER_KEY = "rerozora.account.owner";

/**
 * Storage that is kept in reserve and freed for each change of member. Without it, a full device would have no room for
 * the owner's id and the new keys of moved values.
 */
const RESERVE_KEY = "rerozora.account.reserve";
const RESERVES = [2000, 500, 100];

const stashKey = (member: string) => `rerozora.account.v1.${member}`;

/**
 * The key of a value that was moved on its own, because the device had no room for a second copy of everything. It is
 * the start of the member's id, a letter for the original key, and a number. It is never longer than the shortest
 * original key, so there is always room for it.
 */
const looseKey = (member: string, at: number, number: number) =>
  member.replaceAll("-", "").slice(0, 10) + String.fromCharCode(97 + at) + oneSign(number);

/** One character for each number, which also sorts by number: 0 to 9, a to z, then the characters after z. */
const oneSign = (number: number) => (number < 36 ? number.toString(36) : String.fromCharCode(87 + number));

const isLooseKey = (member: string, key: string): boolean => {
  const first = looseKey(member, 0, 0);
  return key.length === first.length && key.startsWith(first.slice(0, -2));
};

const looseKeys = (device: Store, member: string): string[] =>
  device
    .keys()
    .filter((key) => isLooseKey(member, key))
    .sort();

export function createAccountData(device: Store, tab: Store) {
  /** The owner's id, if a full device has refused to store it. The data is theirs all the same. */
  let unnamed = "";
  /** This tab's member. Another tab may change the device's owner before this tab notices. */
  let tabMember = "";
  const owner = () => device.read(OWNER_KEY) || unnamed;

  /** Removes another member's data from this tab's own storage. */
  function clearTab(member?: string | null): void {
    const next = member ?? "";
    if (next) handOverTyped(device, tab, next);
    if ([owner(), tabMember].some((before) => before && before !== next)) {
      for (const key of tab.keys()) if (VOLATILE_SESSION_KEYS.some((name) => key.startsWith(name))) tab.remove(key);
    }
    tabMember = next;
  }

  /** Makes this member, or nobody, the owner of the device's data. */
  function changeOwner(member?: string | null): void {
    const next = member ?? "";
    const before = owner();
    // A story's character may be open in the place of the member's own draft: put the draft back first.
    if (before !== next) endStudioVisit(device, tab, before);
    clearTab(next);
    if (before === next) {
      if (unnamed && device.write(OWNER_KEY, next)) unnamed = "";
      return;
    }
    device.remove(RESERVE_KEY);
    if (before) {
      stash(device, before);
      device.write(OWNER_KEY, "");
    } else {
      device.remove("rerozora-profile");
    }
    unnamed = !next || makeOwner(device, next) ? "" : next;
    RESERVES.some((size) => device.write(RESERVE_KEY, " ".repeat(size)));
  }

  return { owner, clearTab, changeOwner };
}

/** Whether this member has stashed data, even if it is unreadable or another tab is still moving it. */
export const hasStash = (device: Store, member: string): boolean =>
  device.read(stashKey(member)) !== null || looseKeys(device, member).length > 0;

interface StoredText {
  key: string;
  text: string;
}

/** The account data under the ordinary keys, in the order of `ACCOUNT_KEYS`. */
const heldOn = (device: Store) =>
  device
    .keys()
    .flatMap((key) => {
      const place = accountPlace(key);
      const text = device.read(key);
      return place && text !== null ? [{ key, text, ...place }] : [];
    })
    .sort((one, other) => one.at - other.at);

function stash(device: Store, owner: string): void {
  const present = heldOn(device);
  const record = JSON.stringify(Object.fromEntries(present.map(({ key, text }) => [key, text])));
  if (!stashRecord(device, owner)) moveAll(device, owner, () => moveAside(device, owner, stashKey(owner)));
  // If a stash is still there, it could not be restored. It stays as it is, and the newer values are moved one by one.
  if (!hasStash(device, owner) && device.write(stashKey(owner), record)) {
    for (const { key } of present) device.remove(key);
    return;
  }
  for (const { key, text, at, rest } of present) {
    let number = 0;
    while (device.read(looseKey(owner, at, number)) !== null) number += 1;
    device.remove(key);
    if (!device.write(looseKey(owner, at, number), rest === null ? text : `${rest}\n${text}`)) device.write(key, text);
  }
}

/**
 * Reads a value that was moved on its own. For a key whose name in the list ends in "*", the first line of the text is
 * the rest of that key.
 */
function readLoose(device: Store, place: string): StoredText[] {
  const name = ACCOUNT_KEYS[place.charCodeAt(place.length - 2) - 97];
  const text = device.read(place);
  if (!name || text === null) return [];
  if (!isFamily(name)) return [{ key: name, text }];
  const end = text.indexOf("\n");
  return [{ key: beginning(name) + text.slice(0, end), text: text.slice(end + 1) }];
}

/** The values in a member's stash; null if the stash can't be read. */
function stashRecord(device: Store, member: string): Fields | null {
  const text = device.read(stashKey(member));
  const record = text === null ? {} : parseJson(text);
  return isRecord(record) ? record : null;
}

/**
 * Makes this member the owner and restores their stash, if that is possible. Returns false if the device has no room
 * even for the member's id.
 */
function makeOwner(device: Store, member: string): boolean {
  const own = () => device.write(OWNER_KEY, member);
  if (moveAll(device, member, () => restoreStash(device, member) && own())) return true;
  forgetSyncedCopies(device, member);
  return own();
}

/**
 * Moves a member's stashed values back to the ordinary keys. Values that are there already were made while nobody was
 * signed in, perhaps by this member after their session had ended: they become recovery copies. Only drafts are treated
 * differently. Lists of saved drafts are merged. A draft that is being written stays, and the member's older one becomes
 * a pending draft (`pending-drafts.ts`).
 */
function restoreStash(device: Store, member: string): boolean {
  const record = stashRecord(device, member);
  if (!record) return false;
  const places = looseKeys(device, member);
  const stashed = [
    ...Object.entries(record).flatMap(([key, text]) =>
      accountPlace(key) && typeof text === "string" ? [{ key, text }] : [],
    ),
    ...places.flatMap((place) => readLoose(device, place)),
  ];
  for (const place of [stashKey(member), ...places]) device.remove(place);

  const stories = new Set(stashed.map(({ key }) => playedStory(key)));
  for (const { key } of heldOn(device)) {
    const story = playedStory(key);
    if (story && stories.has(story) && !moveAside(device, member, key)) return false;
  }

  const draftOf = ({ key }: StoredText) => draftKeys(key)?.[0];
  const beingWritten = new Set(heldOn(device).map((held) => held.text && draftOf(held)));
  const older = new Map<string, StoredText[]>();
  for (const held of stashed) {
    const draft = draftOf(held);
    if (draft && beingWritten.has(draft)) older.set(draft, [...(older.get(draft) ?? []), held]);
    else if (!restoreValue(device, member, held)) return false;
  }
  return [...older].every(([draft, values]) => storePending(device, draft, values));
}

function restoreValue(device: Store, member: string, { key, text }: StoredText): boolean {
  const visitors = device.read(key);
  if (visitors === text) return true;
  const joined = mergeDraftLists(key, visitors, text);
  return (joined !== null || moveAside(device, member, key)) && device.write(key, joined ?? text);
}

/** Merges two lists of saved drafts, the visitor's first. Null if the key holds something else. */
function mergeDraftLists(key: string, visitors: string | null, members: string): string | null {
  const [newer, older] = [visitors, members].map((text) => (SAVED_DRAFTS.includes(key) ? parseJson(text) : null));
  if (!Array.isArray(newer) || !Array.isArray(older)) return null;
  return JSON.stringify([...newer, ...older.filter((draft) => !newer.some((each) => sameJson(each, draft)))]);
}

/** Keeps these values as a pending draft. If a key has two values, they become two drafts. */
function storePending(device: Store, draft: string, values: readonly StoredText[]): boolean {
  if (values.every(({ key, text }) => device.read(key) === text)) return true;
  const isSecond = ({ key }: StoredText, at: number) => values.findIndex((held) => held.key === key) < at;
  const first = values.filter((held, at) => !isSecond(held, at));
  const kept = storePendingDraft(device, draft, Object.fromEntries(first.map(({ key, text }) => [key, text])));
  return kept && storePending(device, draft, values.filter(isSecond));
}

function moveAside(device: Store, member: string, key: string): boolean {
  const text = device.read(key);
  device.remove(key);
  return !text || keepRecoveryCopy(device, member, key, text);
}

/** Runs work that a full device can stop halfway. If that happens, every value is put back as it was. */
function moveAll(device: Store, member: string, work: () => boolean): boolean {
  const isMoved = (key: string) =>
    [OWNER_KEY, stashKey(member)].includes(key) ||
    isLooseKey(member, key) ||
    accountPlace(key) !== null ||
    isRecoveryCopy(key);
  return allOrNothing(device, isMoved, work);
}
