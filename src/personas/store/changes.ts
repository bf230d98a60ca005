import { updatePageTexts } from "../../backend/cloud-sync/page-texts";
import { copyOf } from "../../backend/cloud-sync/resolve-conflict";
import type { LocalPersona, PersonaId, PersonaStore } from "../../device/personas";
import type { Fields } from "../../kit/read";

/**
 * Changes that the pages make to the stored personas. When the persona isn't in the given value, which may be another
 * member's by now, the change returns that same value.
 */
export type Change = (store: PersonaStore) => PersonaStore;

export const toggleFavorite = (id: PersonaId): Change =>
  ofPersona(id, (persona) => ({ ...persona, favorite: !persona.favorite }));

export const writeText = (id: PersonaId, field: "preferences" | "notes", text: string): Change =>
  ofPersona(id, (persona) => {
    const written = { ...persona, [field]: text, ...(field === "notes" && { hasOwnNotes: true }) };
    return { ...written, pageTexts: updatePageTexts(persona, written, new Date().toISOString()) };
  });

export const makeDefault =
  (id: PersonaId): Change =>
  (store) =>
    holds(store, id) ? { ...store, defaultId: id } : store;

export const noteUse =
  (id: PersonaId): Change =>
  (store) =>
    holds(store, id) ? { ...store, recent: inFront(store.recent, id) } : store;

/** A copy with the same words. It isn't a favorite, and has no stories yet. */
export const duplicate =
  (id: PersonaId, now: Date): Change =>
  (store) => {
    const original = store.personas.find((persona) => persona.id === id);
    if (!original) return store;
    const copy = copyOf(structuredClone(original), now.getTime());
    return { ...store, personas: [...store.personas, { ...copy, created: now.toISOString(), recentRps: [] }] };
  };

export const remove =
  (id: PersonaId): Change =>
  (store) => {
    if (!holds(store, id)) return store;
    const personas = store.personas.filter((persona) => persona.id !== id);
    return {
      personas,
      defaultId: store.defaultId === id ? (personas[0]?.id ?? null) : store.defaultId,
      recent: store.recent.filter((each) => each !== id),
    };
  };

/** What only the personas' pages change. The creator leaves it as it is. */
const KEPT = ["favorite", "created", "preferences", "lastUsed", "recentRps"] as const;

export const pageFields = (persona: LocalPersona | undefined): Fields =>
  Object.fromEntries(KEPT.flatMap((name) => (persona && name in persona ? [[name, persona[name]]] : [])));

/**
 * Puts a saved persona in place of the older version, or at the end. `before` is the id that only this device knew.
 * `saved` merges what was saved with the older version.
 */
export const keepSaved =
  (id: PersonaId, before: PersonaId | undefined, saved: (older?: LocalPersona) => LocalPersona): Change =>
  (store) => {
    const older =
      store.personas.find((persona) => String(persona.id) === String(id)) ??
      // Only a number can be an older id of this persona. An id from the account belongs to another one, which another
      // device may have saved.
      store.personas.find((persona) => persona.id === before && typeof before === "number");
    const renamed = (each: PersonaId) => (each === older?.id ? id : each);
    const former = older && older.id !== id && { formerId: older.id };
    const persona = { ...older, ...saved(older), ...pageFields(older), id, ...former };
    return {
      personas: older ? store.personas.map((each) => (each === older ? persona : each)) : [...store.personas, persona],
      defaultId: store.defaultId === null ? id : renamed(store.defaultId),
      recent: inFront(store.recent.map(renamed), id),
    };
  };

const holds = (store: PersonaStore, id: PersonaId) => store.personas.some((persona) => persona.id === id);

const inFront = (recent: PersonaId[], id: PersonaId) => [id, ...recent.filter((each) => each !== id)].slice(0, 20);

const ofPersona =
  (id: PersonaId, change: (persona: LocalPersona) => LocalPersona): Change =>
  (store) =>
    holds(store, id)
      ? { ...store, personas: store.personas.map((persona) => (persona.id === id ? change(persona) : persona)) }
      : store;
