import { OWNER_KEY } from "../../backend/transport/account-data";
import type { Fields } from "../../kit/read";
import { readJson, type Store, writeJson } from "../../kit/storage";
import { type Changes, withChanges } from "./changes";

/**
 * The draft that is being written on this device. Several tabs may change it: each applies its own changes to the draft
 * that is stored at that moment.
 */
export interface CurrentDraft<Draft extends Fields> {
  now(): Draft;
  /** Adds changes to `now()` that are stored later: storing a large draft after every key would be too slow. */
  note(changes: Changes): void;
  /** Stores the noted changes. Returns false if the device has no room. */
  flush(): boolean;
  /** Stores these changes. If the device has no room, it returns false and tries again with the next change. */
  change(changes: Changes): boolean;
  discard(): void;
}

export const currentDraft = <Draft extends Fields>(
  device: Store,
  key: string,
  read: (value: unknown) => Draft,
): CurrentDraft<Draft> =>
  currentDraftIn(device, read, {
    now: () => readJson(device, key, read),
    write: (draft) => writeJson(device, key, draft),
    discard: () => void device.remove(key),
  });

/** For a draft that is stored under several keys. `write` returns whether there was room. */
export function currentDraftIn<Draft extends Fields>(
  device: Store,
  read: (value: unknown) => Draft,
  place: { now(): Draft; write(draft: Draft): boolean; discard(): void },
): CurrentDraft<Draft> {
  const waiting = createPageValue<Changes>(device, new Map());
  /** The id of the draft to which the waiting changes belong. */
  let writtenFor: unknown;
  /** If another tab has opened a different draft since, the waiting changes aren't for that one. */
  function waitingFor({ id }: Draft): Changes {
    if (writtenFor !== undefined && writtenFor !== id) waiting.drop();
    return waiting.now();
  }
  function now(): Draft {
    const stored = place.now();
    return read(withChanges(stored, waitingFor(stored)));
  }
  function note(changes: Changes): void {
    const stored = place.now();
    const before = waitingFor(stored);
    if (before.size === 0) writtenFor = stored.id;
    waiting.keep(new Map([...before, ...changes]));
  }
  function change(changes: Changes): boolean {
    note(changes);
    const isKept = place.write(now());
    if (isKept) waiting.drop();
    return isKept;
  }
  return {
    now,
    note,
    change,
    flush: () => waiting.now().size === 0 || change(new Map()),
    discard() {
      waiting.drop();
      place.discard();
    },
  };
}

/** The picture of a draft: its data until it is uploaded, then its address. */
export interface DraftPicture {
  /** Null if the picture wasn't changed, empty if it was removed. */
  now(): string | null;
  change(picture: string): boolean;
  discard(): void;
}

export function draftPicture(device: Store, key: string): DraftPicture {
  const refused = createPageValue<string | null>(device, null);
  return {
    now: () => refused.now() ?? device.read(key),
    change(picture) {
      refused.drop();
      const isKept = device.write(key, picture);
      if (!isKept) refused.keep(picture);
      return isKept;
    },
    discard() {
      refused.drop();
      device.remove(key);
    },
  };
}

/**
 * Keeps a value on the page that a full device couldn't store. If a visitor signs in, the value becomes theirs. If
 * another member signs in, it is gone.
 */
export function createPageValue<Value>(device: Store, none: Value) {
  const owner = () => device.read(OWNER_KEY) ?? "";
  let value = none;
  let writer = "";
  return {
    now: () => (writer && writer !== owner() ? none : value),
    keep(next: Value) {
      value = next;
      writer = owner();
    },
    drop() {
      value = none;
    },
  };
}
