import { wantedStory } from "../device/wanted-story";
import { partner } from "../kit/publish";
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
