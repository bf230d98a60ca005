import { accountStore } from "../../backend/account-store";
import { OWNER_KEY } from "../../backend/transport/account-data";
import { PERSONAS_KEY, type PersonaStore, readPersonaStore } from "../../device/personas";
import { changeJson, readJson, type Store } from "../../kit/storage";
import type { Change } from "./changes";

/**
 * The personas on this device. They are read again for every use, since another tab or another member may have changed
 * them. A change that the device has no room for stays visible, and is tried again with the next one.
 */
export interface StoredPersonas {
  now(): PersonaStore | null;
  /** False when the device had no room for it. */
  change(change: Change): boolean;
  /** The same for a change that must not stay visible: when the device has no room, it is dropped. */
  add(change: Change): boolean;
}

/** `samples` are shown until something is stored, and are stored with the first change. */
export function storedPersonas(samples: PersonaStore | null, device: Store = accountStore): StoredPersonas {
  let refused: Change[] = [];
  let member = device.read(OWNER_KEY);

  const read = (value: unknown) => readPersonaStore(value) ?? samples;
  const stored = () => readJson(device, PERSONAS_KEY, read);
  const withRefused: (store: PersonaStore) => PersonaStore = (store) =>
    refused.reduce((value, change) => change(value), store);

  function now(): PersonaStore | null {
    const owner = device.read(OWNER_KEY);
    if (owner !== member) refused = [];
    member = owner;
    const store = stored();
    return store && withRefused(store);
  }

  function keep(change: Change): boolean {
    const before = now();
    if (!before || change(before) === before) return true;
    refused.push(change);
    const kept = changeJson(device, PERSONAS_KEY, read, (store) => store && withRefused(store)) !== null;
    if (kept) refused = [];
    return kept;
  }

  return {
    now,
    change: keep,
    add(change) {
      const isKept = keep(change);
      refused = refused.filter((each) => each !== change);
      return isKept;
    },
  };
}
