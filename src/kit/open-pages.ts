/**
 * Names that a page holds for as long as it is open, so that others of this browser see what still belongs to somebody.
 */
export interface OpenPages {
  /** Returns a function that lets the name go before the page closes. */
  hold(name: string): () => void;
  /** Those of the names that no open page holds. */
  unheld(names: readonly string[]): Promise<string[]>;
}

/**
 * A browser without locks can't tell: there, nobody holds anything. A page that holds a name is never frozen for Back.
 */
export const openPages: OpenPages = {
  hold(name) {
    if (!hasLocks()) return () => {};
    let letGo = () => {};
    const held = new Promise<void>((done) => {
      letGo = done;
    });
    navigator.locks.request(name, () => held).catch(() => {});
    return letGo;
  },
  async unheld(names) {
    if (names.length === 0 || !hasLocks()) return [...names];
    const { held = [], pending = [] } = await navigator.locks.query();
    const taken = new Set([...held, ...pending].map(({ name }) => name));
    return names.filter((name) => !taken.has(name));
  },
};

const hasLocks = (): boolean => typeof navigator !== "undefined" && "locks" in navigator;
