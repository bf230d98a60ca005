import { knownMember } from "../account/known-member";
import { memberAccount } from "../account/member-account";
import { type Backend, currentMemberId } from "../backend/client";
import { knownPictures, learnPictures } from "../device/scenario-pictures";
import { cssPicture } from "../kit/address";
import { isolateBidi } from "../kit/bidi";
import { draw, html } from "../kit/html";
import { deviceStore } from "../kit/storage";
import { listRps, type SavedRp } from "../service/stories";
import { chatAddress } from "../start-story/open-chat";
import { showGreetingLine } from "./greeting-line";
import { hasStoryToContinue, rememberStoryToContinue } from "./story-to-continue";

const NOBODY = "storyteller";

/** The storage key for the member whom Home has greeted on this device. They then read "Welcome back". */
const GREETED = "rerozora.home-greeted";

/** The top of Home: a greeting with the member's name, and the story that they played last. */
export function continuePanel(backend: Backend) {
  const name = document.getElementById("welcome-name");
  const words = document.getElementById("welcome-words");
  const portrait = document.querySelector<HTMLElement>(".home-welcome .home-portrait");
  const button = document.getElementById("continue-rp");
  const panel = button?.closest("section");
  // The page's markup contains a sample, which nobody has played.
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
    if (persona) persona.textContent = `Playing as ${isolateBidi(rp.personaName || "your Persona")}`;
    showPicture();
  };
  /**
   * Shows the picture of the story. If it is still unknown when the cards are shown, the scenario is one of the
   * member's own, and its picture is loaded.
   */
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
   * Shows what this device knows about the signed-in member, and removes what it showed of another one. Returns whether
   * space is kept for a story.
   */
  const begin = (): boolean => {
    const { name, picture } = knownMember() ?? {};
    greet(name, picture);
    const hasPlace = hasStoryToContinue();
    if (hasPlace) keepPlace();
    else offer(null);
    return hasPlace;
  };

  const offerLatest = async (coming: Promise<SavedRp[]>, current: () => boolean, hasPlace: boolean) => {
    const rps = await coming;
    if (!current()) return;
    const rp = rememberStoryToContinue(rps);
    // If the cards are shown already and no space was kept, the story would push them down. The member finds it in My
    // RPs, and here at the next visit.
    if (hasPlace || !areCardsShown) offer(rp);
  };
  const greetInFull = async (current: () => boolean) => {
    const { name, picture } = await memberAccount(backend);
    if (current()) greet(name, picture);
  };

  return {
    /**
     * Starts to load the member's stories. The promise of the returned function settles once the panel has its final
     * height, even if the story is still missing.
     */
    load() {
      areCardsShown = false;
      begin();
      const coming = listRps(backend);
      coming.catch(() => {});
      return async (current: () => boolean): Promise<void> => {
        const hasPlace = begin();
        showGreetingLine(!backend.user());
        if (!backend.user()) return;
        const offered = offerLatest(coming, current, hasPlace).catch(() => current() && offer(null));
        void offered.then(() => greetInFull(current)).catch(() => {});
        if (!hasPlace) await offered;
      };
    },
    /** Call this when the cards below are shown. On a first visit, only they bring the story's picture. */
    cardsShown(): void {
      areCardsShown = true;
      showPicture();
    },
  };
}
