import type { PromisedName } from "./promised-names";

/**
 * Components use each other through interfaces that they publish on `window`. Each name is listed in
 * `promised-names.ts` and typed beside its publisher as an optional member of `Window`, so the compiler reminds callers
 * that it may be missing:
 *
 *   declare global { interface Window { RerozoraProgress?: Progress } }
 *   publish("RerozoraProgress", { start });
 *   findPublished("RerozoraProgress")?.start(key, label);   // when it is needed, never at load
 *
 * `import type {} from "…"` only makes the types of that publisher's names known.
 *
 * Returns false if the name is already taken, so that a component that runs twice can stop.
 */
export function publish<Name extends PromisedName & keyof Window>(
  name: Name,
  value: NonNullable<Window[Name]>,
): boolean {
  if (name in window) return false;
  Object.assign(window, { [name]: typeof value === "function" || OPEN.has(name) ? value : Object.freeze(value) });
  return true;
}

/** Hosts may add to these interfaces or replace parts of them, so they aren't frozen. */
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

export const findPublished = <Name extends keyof Window>(name: Name): Window[Name] | undefined =>
  typeof window === "undefined" ? undefined : window[name];
