import { accountStore } from "../../backend/account-store";
import { OWNER_KEY } from "../../backend/transport/account-data";
import { PERSONAS_KEY, type PersonaStore, readPersonaStore } from "../../device/personas";
import { changeJson, readJson, type Store } from "../../kit/storage";
import type { Change } from "./changes";

/**
 * The personas on this device, read afresh for every look and every change: another tab, or another member, may have
 * been here. A change that the storage refuses stays in sight and is tried again with the next one.
 */
export interface KeptPersonas {
  now(): PersonaStore | null;
  /** False when the device had no room for it. */
  change(change: Change): boolean;
  /** The same for what nobody sees before it is stored: refused, it is forgotten. */
  add(change: Change): boolean;
}

/** `samples` stand in until something has been stored, and are stored with the first change. */
export function keptPersonas(samples: PersonaStore | null, device: Store = accountStore): KeptPersonas {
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
