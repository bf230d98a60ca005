import { wantedStory } from "../../device/wanted-story";
import { findPublished } from "../../kit/publish";

/**
 * A member who needed a persona before they could start their own scenario is offered the start again, once they have
 * one.
 */
export function resumeOwnStart(): void {
  const backend = findPublished("RerozoraBackend");
  void backend?.ready
    .then(async (member) => {
      const wanted = member && wantedStory();
      if (!wanted?.isOwn) return;
      const { startWanted } = await import("./start-own");
      await startWanted(backend, wanted);
    })
    .catch(() => {});
}
