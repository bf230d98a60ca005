import type { PromisedName } from "./promised-names";

/**
 * Components meet through interfaces that a page publishes by name. Each name stands in `promised-names.ts` and is
 * typed beside its publisher as an optional member of `Window`, so a partner that isn't on the page is a case the
 * compiler asks for:
 *
 *   declare global { interface Window { RerozoraProgress?: Progress } }
 *   publish("RerozoraProgress", { start });
 *   partner("RerozoraProgress")?.start(key, label);   // when it is needed, never at load
 *
 * Publishes once: false when the name is taken, so that a component run twice can stop.
 */
export function publish<Name extends PromisedName & keyof Window>(
  name: Name,
  value: NonNullable<Window[Name]>,
): boolean {
  if (name in window) return false;
  Object.assign(window, { [name]: typeof value === "function" || OPEN.has(name) ? value : Object.freeze(value) });
  return true;
}

/** A host may put pieces of its own into these, or in place of theirs. */
const OPEN = new Set<PromisedName>([
  "RerozoraMessaging",
  "RerozoraSocial",
  "RerozoraWorldBible",
  "RerozoraMemories",
  "RerozoraKnowledge",
  "RerozoraVeskActivity",
  "RerozoraImportedHistory",
  "RerozoraCast",
  "RerozoraRelationships",
  "RerozoraSceneFlow",
  "RerozoraSceneManager",
]);

export const partner = <Name extends keyof Window>(name: Name): Window[Name] | undefined =>
  typeof window === "undefined" ? undefined : window[name];
