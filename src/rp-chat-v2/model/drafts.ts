import type { Store } from "../../kit/storage";
import type { RpHealth } from "./types";

/** The composer's unsent text, kept for each RP in this tab. A store that refuses is reported and holds nothing up. */
export interface Drafts {
  read(rpId: string): string;
  keep(rpId: string, text: string): boolean;
}

export const draftsIn = (storage: Store | null, health: RpHealth): Drafts => ({
  read: (rpId) => storage?.read(keyOf(rpId)) ?? "",
  keep: (rpId, text) =>
    !storage || health.draft(() => (text ? storage.write(keyOf(rpId), text) : storage.remove(keyOf(rpId)))),
});

const keyOf = (rpId: string): string => `rerozora.draft.${rpId}`;
