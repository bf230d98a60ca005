import { wantedStory } from "../../device/wanted-story";
import { partner } from "../../kit/publish";

/** Who lacked a persona to play a scenario of their own with finds it about to begin once they have one. */
export function wantedOwnStart(): void {
  const backend = partner("RerozoraBackend");
  void backend?.ready
    .then(async (member) => {
      const wanted = member && wantedStory();
      if (!wanted?.isOwn) return;
      const { startWanted } = await import("./start-own");
      await startWanted(backend, wanted);
    })
    .catch(() => {});
}
