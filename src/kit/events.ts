/**
 * Page events: `rerozora:` plus a name, heard on the window by whoever cares. Who has come or gone is told by
 * `rerozora:session` alone.
 */
export function announceNow(name: string, detail?: unknown): void {
  window.dispatchEvent(new CustomEvent(name, { detail }));
}

/** After the current work, so that listeners find everything in place. */
export function announce(name: string): void {
  setTimeout(() => announceNow(name), 0);
}

/** Returns a function that stops the listening. */
export function hear(name: string, listener: (detail: unknown) => void): () => void {
  const heard = (event: Event) => listener((event as CustomEvent<unknown>).detail);
  window.addEventListener(name, heard);
  return () => window.removeEventListener(name, heard);
}
