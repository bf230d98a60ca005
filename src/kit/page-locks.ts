/** A page holds a name for as long as it is open, so that the browser's other pages leave its unsaved words alone. */
export interface PageLocks {
  /** Returns a function that releases the name before the page closes. */
  hold(name: string): () => void;
  /** Returns those of the names that no open page holds. */
  unlocked(names: readonly string[]): Promise<string[]>;
}

/**
 * Uses the browser's locks. Without them, every name counts as free. Browsers don't keep a page that holds a lock in
 * their back/forward cache.
 */
export const pageLocks: PageLocks = {
  hold(name) {
    if (!hasLocks()) return () => {};
    let release = () => {};
    const held = new Promise<void>((done) => {
      release = done;
    });
    navigator.locks.request(name, () => held).catch(() => {});
    return release;
  },
  async unlocked(names) {
    if (names.length === 0 || !hasLocks()) return [...names];
    const { held = [], pending = [] } = await navigator.locks.query();
    const taken = new Set([...held, ...pending].map(({ name }) => name));
    return names.filter((name) => !taken.has(name));
  },
};

const hasLocks = (): boolean => typeof navigator !== "undefined" && "locks" in navigator;
