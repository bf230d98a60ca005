import { knownMember } from "../account/known-member";
import { memberAccount } from "../account/member-account";
import { type Backend, currentMemberId } from "../backend/client";
import { knownPictures, loadMissingPictures } from "../device/scenario-pictures";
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
  const greeting = document.getElementById("welcome-words");
  const portrait = document.querySelector<HTMLElement>(".home-welcome .home-portrait");
  const button = document.getElementById("continue-rp");
  const panel = button?.closest("section");
  // The page's markup contains a sample, which nobody has played.
  for (const sample of panel?.querySelectorAll(".continue-art, .story-art, blockquote, .genre-tags") ?? []) {
    sample.remove();
  }
  let areCardsShown = false;
  let story: SavedRp | null = null;
  let pictureAskedFor: SavedRp | null = null;
  button?.addEventListener("click", () => {
    if (story) location.assign(chatAddress(story.id));
  });

  const greeted = deviceStore.read(GREETED);
  const greet = (memberName = "", picture = "") => {
    const member = currentMemberId();
    if (member) deviceStore.write(GREETED, member);
    if (greeting) greeting.textContent = member && member === greeted ? "Welcome back" : "Welcome";
    if (name) draw(name, html`${memberName || NOBODY}`);
    portrait?.style.setProperty("--portrait", cssPicture(picture));
  };
  const showStory = (rp: SavedRp | null) => {
    story = rp;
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
      const picture = knownPictures().get(story?.scenarioId ?? "");
      panel?.style.setProperty("--story-picture", cssPicture(picture));
    };
    show();
    if (!story || story === pictureAskedFor || !areCardsShown) return;
    pictureAskedFor = story;
    void loadMissingPictures(backend, [story]).then(show, () => {});
  };
  const keepSpace = () => {
    story = null;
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
    const hasSpace = hasStoryToContinue();
    if (hasSpace) keepSpace();
    else showStory(null);
    return hasSpace;
  };

  const showLatest = async (coming: Promise<SavedRp[]>, current: () => boolean, hasSpace: boolean) => {
    const rps = await coming;
    if (!current()) return;
    const rp = rememberStoryToContinue(rps);
    // If the cards are shown already and no space was kept, the story would push them down. The member finds it in My
    // RPs, and here at the next visit.
    if (hasSpace || !areCardsShown) showStory(rp);
  };
  const greetFromAccount = async (current: () => boolean) => {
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
        const hasSpace = begin();
        showGreetingLine(!backend.user());
        if (!backend.user()) return;
        const shown = showLatest(coming, current, hasSpace).catch(() => current() && showStory(null));
        void shown.then(() => greetFromAccount(current)).catch(() => {});
        if (!hasSpace) await shown;
      };
    },
    /** Call this when the cards below are shown. On a first visit, only they bring the story's picture. */
    cardsShown(): void {
      areCardsShown = true;
      showPicture();
    },
  };
}
