import type { PageLocks } from "./page-locks";

/** For tests in which no other page is open. */
export const noOtherPages: PageLocks = { hold: () => () => {}, unlocked: async (names) => [...names] };

/** Several pages of one browser, which see each other until they close. */
export function tabsOfOneBrowser() {
  const held = new Map<string, object>();
  return {
    open(): PageLocks & { close(): void } {
      const page = {};
      const release = (name: string) => {
        if (held.get(name) === page) held.delete(name);
      };
      return {
        hold(name) {
          held.set(name, page);
          return () => release(name);
        },
        unlocked: async (names) => names.filter((name) => !held.has(name)),
        close: () => [...held.keys()].forEach(release),
      };
    },
  };
}
