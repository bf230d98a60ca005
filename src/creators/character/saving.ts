import { accountStore } from "../../backend/account-store";
import { SIGN_IN_FIRST } from "../../backend/transport/session";
import { pageAddress } from "../../kit/address";
import { html } from "../../kit/html";
import { partOf } from "../../kit/part-of";
import { partner } from "../../kit/publish";
import { messageOf } from "../../kit/read";
import { tabStore } from "../../kit/storage";
import type { DraftPage } from "../shared/draft-page";
import { wayToChooser } from "./after-save";
import { type CharacterSave, saveCharacter } from "./save";
import { saveToStory, studioVisit } from "./studio";

export const SAVE_BUTTON = html`<button type="button" class="button integrated-private-save">Save private character</button>`;

/** The button that saves a character for good: to the account, or into the story from which it was opened. */
export function savesCharacter(
  root: HTMLElement,
  given: Pick<CharacterSave, "draft" | "desk" | "method"> & { page: DraftPage; faults(): readonly string[] },
): void {
  const { draft, desk, page, faults } = given;
  const button = partOf<HTMLButtonElement>(root, ".integrated-private-save");

  /** Answers where the member goes next; null when they stay. */
  async function save(): Promise<string | null> {
    const found = faults();
    if (found.length > 0) throw new Error(found.join(" "));
    const backend = partner("RerozoraBackend");
    if (!backend) throw new Error("REROZORA is still connecting. Try again in a moment.");
    await backend.ready;
    const visit = studioVisit(tabStore);
    if (visit) {
      await saveToStory(backend, visit, { draft: draft.now(), picture: desk.picture() });
      return visit.wayBack;
    }
    const id = await saveCharacter({ ...given, backend, device: accountStore, tab: tabStore });
    return wayToChooser(accountStore, tabStore, id);
  }

  button.addEventListener("click", async () => {
    button.disabled = true;
    page.say("Saving…", "running");
    try {
      const way = await save();
      if (way) location.assign(way);
      else page.say("Saved privately to your account. View it in My Creations.", "done");
    } catch (failure) {
      const text = messageOf(failure, "Something went wrong. Try again.");
      const signIn = html`${text} Your draft stays here. <a href="${pageAddress("account-sign-in", {}, "/auth/login")}">Sign in</a>`;
      page.say(text === SIGN_IN_FIRST ? signIn : text, "failed");
    } finally {
      button.disabled = false;
    }
  });
}
