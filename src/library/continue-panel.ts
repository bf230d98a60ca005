import { knownMember } from "../account/known-member";
import { memberAccount } from "../account/member-account";
import { type Backend, currentMemberId } from "../backend/client";
import { knownPictures, learnPictures } from "../device/scenario-pictures";
import { cssPicture } from "../kit/address";
import { apart } from "../kit/direction";
import { draw, html } from "../kit/html";
import { deviceStore } from "../kit/storage";
import { listRps, type SavedRp } from "../service/stories";
import { chatAddress } from "../starting/open-chat";
import { hasStoryToContinue, storyToContinue } from "./story-to-continue";
import { offerWayIn } from "./way-in";

const NOBODY = "storyteller";

/** The member whom Home has greeted here before. */
const GREETED = "rerozora.home-greeted";

/** The member's name, and the story they played last. */
export function continuePanel(backend: Backend) {
  const name = document.getElementById("welcome-name");
  const words = document.getElementById("welcome-words");
  const portrait = document.querySelector<HTMLElement>(".home-welcome .home-portrait");
  const button = document.getElementById("continue-rp");
  const panel = button?.closest("section");
  // They stand for a story that nobody has played.
  for (const sample of panel?.querySelectorAll(".continue-art, .story-art, blockquote, .genre-tags") ?? []) {
    sample.remove();
  }
  let areCardsShown = false;
  let offered: SavedRp | null = null;
  let learnt: SavedRp | null = null;
  button?.addEventListener("click", () => {
    if (offered) location.assign(chatAddress(offered.id));
  });

  const greeted = deviceStore.read(GREETED);
  const greet = (called = "", picture = "") => {
    const member = currentMemberId();
    if (member) deviceStore.write(GREETED, member);
    if (words) words.textContent = member && member === greeted ? "Welcome back" : "Welcome";
    if (name) draw(name, html`${called || NOBODY}`);
    portrait?.style.setProperty("--portrait", cssPicture(picture));
  };
  const offer = (rp: SavedRp | null) => {
    offered = rp;
    if (!panel) return;
    panel.hidden = !rp;
    panel.ariaBusy = null;
    if (!rp) return;
    const title = panel.querySelector(".continue-copy h3");
    const persona = panel.querySelector(".continue-copy p");
    if (title) title.textContent = rp.title;
    if (persona) persona.textContent = `Playing as ${apart(rp.personaName || "your Persona")}`;
    showPicture();
  };
  /** What the library hasn't brought by now is one of the member's own. */
  const showPicture = () => {
    const show = () => {
      const picture = knownPictures().get(offered?.scenarioId ?? "");
      panel?.style.setProperty("--story-picture", cssPicture(picture));
    };
    show();
    if (!offered || offered === learnt || !areCardsShown) return;
    learnt = offered;
    void learnPictures(backend, [offered]).then(show, () => {});
  };
  const keepPlace = () => {
    offered = null;
    if (!panel) return;
    panel.hidden = false;
    panel.ariaBusy = "true";
  };
  /**
   * What this device knows of who is signed in, and nothing of whoever was here before. Returns whether a story
   * has its place.
   */
  const begin = (): boolean => {
    greet(knownMember()?.name);
    const hasPlace = hasStoryToContinue();
    if (hasPlace) keepPlace();
    else offer(null);
    return hasPlace;
  };

  const offerLatest = async (coming: Promise<SavedRp[]>, current: () => boolean, hasPlace: boolean) => {
    const rps = await coming;
    if (!current()) return;
    const rp = storyToContinue(rps);
    // Coming late, it would push away what is being read. My RPs has it, and so has the next visit.
    if (hasPlace || !areCardsShown) offer(rp);
  };
  const greetInFull = async (current: () => boolean) => {
    const { name, picture } = await memberAccount(backend);
    if (current()) greet(name, picture);
  };

  return {
    /** Asks for the member's stories. What it answers settles once the panel has its place, be it still empty. */
    load() {
      areCardsShown = false;
      begin();
      const coming = listRps(backend);
      coming.catch(() => {});
      return async (current: () => boolean): Promise<void> => {
        const hasPlace = begin();
        offerWayIn(!backend.user());
        if (!backend.user()) return;
        const offered = offerLatest(coming, current, hasPlace).catch(() => current() && offer(null));
        void offered.then(() => greetInFull(current)).catch(() => {});
        if (!hasPlace) await offered;
      };
    },
    /** The cards stand below it now; a first visit learns the story's picture from them. */
    cardsShown(): void {
      areCardsShown = true;
      showPicture();
    },
  };
}
