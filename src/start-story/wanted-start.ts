import { wantedStory } from "../device/wanted-story";
import type { Component } from "../kit/component";
import { findPublished } from "../kit/publish";
import { listPersonas } from "../service/personas";
import { openStartDialog } from "./start-rp";

/** Opens the Start dialog again for a member who first had to create an account or a persona. */
export function resumeWantedStart(): void {
  const backend = findPublished("RerozoraBackend");
  void backend?.ready.then(
    (member) => {
      const wanted = member && wantedStory();
      if (wanted && !wanted.isOwn && !document.querySelector("dialog[open]")) openStartDialog(wanted);
    },
    () => {},
  );
}

/**
 * For the page that shows a persona. A member who has no persona yet may be looking at an example there, and isn't
 * interrupted.
 */
export const ifMemberHasPersona =
  (...starts: readonly Component[]): Component =>
  () => {
    const backend = findPublished("RerozoraBackend");
    void backend?.ready
      .then(async (member) => {
        if (!member || !wantedStory() || (await listPersonas(backend)).length === 0) return;
        for (const begin of starts) begin();
      })
      .catch(() => {});
  };
