/**
 * Page events are named `rerozora:…` and dispatched on the window. `rerozora:session` is the only one that says who has
 * signed in or out.
 */
export function announceNow(name: string, detail?: unknown): void {
  window.dispatchEvent(new CustomEvent(name, { detail }));
}

/** Dispatches the event when the current work is done, so that listeners see its result. */
export function announce(name: string): void {
  setTimeout(() => announceNow(name), 0);
}

/** Returns a function that removes the listener. */
export function onPageEvent(name: string, listener: (detail: unknown) => void): () => void {
  const handle = (event: Event) => listener((event as CustomEvent<unknown>).detail);
  window.addEventListener(name, handle);
  return () => window.removeEventListener(name, handle);
}
