import type { OpenPages } from "./open-pages";

/** For tests in which no other page is open. */
export const nobodyElse: OpenPages = { hold: () => () => {}, unheld: async (names) => [...names] };

/** Several pages of one browser, which see each other until they close. */
export function tabsOfOneBrowser() {
  const held = new Map<string, object>();
  return {
    open(): OpenPages & { close(): void } {
      const page = {};
      const letGo = (name: string) => {
        if (held.get(name) === page) held.delete(name);
      };
      return {
        hold(name) {
          held.set(name, page);
          return () => letGo(name);
        },
        unheld: async (names) => names.filter((name) => !held.has(name)),
        close: () => [...held.keys()].forEach(letGo),
      };
    },
  };
}
