import type { Backend } from "../backend/client";
import type { ContentItem } from "../backend/transport/records";
import { cssPicture, pictureAddress } from "../kit/address";
import { recordOf, textOf } from "../kit/read";
import { chatAddress } from "./open-chat";
import { readSavedRps, rpToContinue, type SavedRp } from "./rp-records";

type Show = (library: readonly ContentItem[]) => void;

const NOBODY = "storyteller";

/** The member's name, and the story they played last. */
export function continuePanel(backend: Backend) {
  const name = document.getElementById("welcome-name");
  const portrait = document.querySelector<HTMLElement>(".home-welcome .home-portrait");
  const button = document.getElementById("continue-rp");
  const panel = button?.closest("section");
  if (panel) panel.hidden = true;
  let rpId = "";
  button?.addEventListener("click", () => location.assign(chatAddress(rpId)));

  const greet = (called: string, picture: string) => {
    if (name) name.textContent = called;
    portrait?.style.setProperty("--portrait", cssPicture(picture));
  };

  const offer = (rp: SavedRp | null, library: readonly ContentItem[]) => {
    if (!panel) return;
    panel.hidden = !rp;
    if (!rp) return;
    rpId = rp.id;
    const copy = panel.querySelector(".continue-copy");
    const title = copy?.querySelector("h3");
    const persona = copy?.querySelector("p");
    if (title) title.textContent = rp.title;
    if (persona) persona.textContent = `Playing as ${rp.personaName || "your Persona"}`;
    // They stand for a story that nobody has played.
    for (const sample of [".continue-art, .story-art", "blockquote", ".genre-tags"]) {
      panel.querySelector(sample)?.remove();
    }
    const scenario = library.find(({ id }) => id === rp.scenarioId);
    panel.style.setProperty("--story-picture", cssPicture(scenario?.image));
  };

  return {
    /** Asks the server; what it answers is shown when the page says so. */
    async load(): Promise<Show> {
      if (!backend.user()) {
        return () => {
          greet(NOBODY, "");
          offer(null, []);
        };
      }
      try {
        const core = (action: string) => backend.edge("zeduzururizi-core", action);
        const [rps, account] = await Promise.all([core("list_rps"), core("bootstrap_account")]);
        const profile = recordOf(recordOf(account).profile);
        const latest = rpToContinue(readSavedRps(rps));
        return (library) => {
          greet(textOf(profile.display_name) || NOBODY, pictureAddress(profile.avatar_url));
          offer(latest, library);
        };
      } catch {
        return () => offer(null, []);
      }
    },
  };
}
