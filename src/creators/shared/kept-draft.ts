import { OWNER_KEY } from "../../backend/transport/account-data";
import type { Fields } from "../../kit/read";
import { readJson, type Store, writeJson } from "../../kit/storage";
import { type Changes, withChanges } from "./changes";

/**
 * A creation that is being written on this device. Several tabs and pages may write it: each applies what was changed
 * there to the draft read afresh.
 */
export interface KeptDraft<Draft extends Fields> {
  now(): Draft;
  /** In sight at once, and stored with the next change or by `settle`: a large draft takes longer than a key. */
  note(changes: Changes): void;
  /** False when the device has no room for what isn't stored yet. */
  settle(): boolean;
  /** False when the device has no room: the change stays in sight and goes with the next one. */
  change(changes: Changes): boolean;
  discard(): void;
}

export const keptDraft = <Draft extends Fields>(
  device: Store,
  key: string,
  read: (value: unknown) => Draft,
): KeptDraft<Draft> =>
  keptRecord(device, read, {
    now: () => readJson(device, key, read),
    write: (draft) => writeJson(device, key, draft),
    discard: () => void device.remove(key),
  });

/** For a draft whose place on the device is no single key. `write` returns whether there was room. */
export function keptRecord<Draft extends Fields>(
  device: Store,
  read: (value: unknown) => Draft,
  place: { now(): Draft; write(draft: Draft): boolean; discard(): void },
): KeptDraft<Draft> {
  const waiting = keptByPage<Changes>(device, new Map());
  /** The id of the draft for which something waits. */
  let writtenFor: unknown;
  function now(): Draft {
    const stored = place.now();
    // Another tab has opened another one since.
    if (writtenFor !== undefined && writtenFor !== stored.id) waiting.drop();
    return read(withChanges(stored, waiting.now()));
  }
  function note(changes: Changes): void {
    if (waiting.now().size === 0) writtenFor = place.now().id;
    waiting.keep(new Map([...waiting.now(), ...changes]));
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
    settle: () => waiting.now().size === 0 || change(new Map()),
    discard() {
      waiting.drop();
      place.discard();
    },
  };
}

/** The creation's picture: its data while it waits for the upload, then its address. It lies on the device once. */
export interface KeptPicture {
  /** Null while the creation has the picture that it had; empty when that was taken away. */
  now(): string | null;
  change(picture: string): boolean;
  discard(): void;
}

export function keptPicture(device: Store, key: string): KeptPicture {
  const refused = keptByPage<string | null>(device, null);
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
 * For what only the page has, as a full device has refused it. What a visitor wrote becomes the member's who signs in;
 * a member's words never become the next one's.
 */
export function keptByPage<Value>(device: Store, none: Value) {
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
