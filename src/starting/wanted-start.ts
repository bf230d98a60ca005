import { wantedStory } from "../device/wanted-story";
import type { Component } from "../kit/component";
import { partner } from "../kit/publish";
import { listPersonas } from "../service/personas";
import { start } from "./start-rp";

/** Who comes back with the account or the persona that was missing finds their story about to begin. */
export function wantedStart(): void {
  const backend = partner("RerozoraBackend");
  void backend?.ready.then(
    (member) => {
      const wanted = member && wantedStory();
      if (wanted && !wanted.isOwn && !document.querySelector("dialog[open]")) start(wanted);
    },
    () => {},
  );
}

/** For the page of a persona: who looks at an example there still has nobody to play as, and isn't held up. */
export const onceThereIsAPersona =
  (...starts: readonly Component[]): Component =>
  () => {
    const backend = partner("RerozoraBackend");
    void backend?.ready
      .then(async (member) => {
        if (!member || !wantedStory() || (await listPersonas(backend)).length === 0) return;
        for (const begin of starts) begin();
      })
      .catch(() => {});
  };
