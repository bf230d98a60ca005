import type { Store } from "../../kit/storage";

/** A store that ends with the page, for a story that isn't to be kept. */
export class MemoryStorage implements Store {
  readonly #texts = new Map<string, string>();

  readonly keys = (): string[] => [...this.#texts.keys()];
  readonly read = (key: string): string | null => this.#texts.get(key) ?? null;

  readonly write = (key: string, text: string): boolean => {
    this.#texts.set(key, text);
    return true;
  };

  readonly remove = (key: string): boolean => {
    this.#texts.delete(key);
    return true;
  };
}
