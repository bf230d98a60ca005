import { signInAddress } from "../../account/sign-in-addresses";
import type { Backend } from "../../backend/client";
import { SIGN_IN_FIRST } from "../../backend/transport/session";
import { icon } from "../../chrome/icons/registry";
import { pageAddress } from "../../kit/address";
import { html, type Markup } from "../../kit/html";
import { partOf } from "../../kit/part-of";
import { findPublished } from "../../kit/publish";
import { messageOf } from "../../kit/read";
import { allFit } from "../../kit/text-limits";
import { NEWS, type News } from "../drafts/news";
import type { DraftPage } from "./draft-page";
import type { CreationKind } from "./methods";

/** The button that saves a creation to the account, where only its member sees it. */
export const privateSave = (kind: CreationKind): Markup =>
  html`<button type="button" class="button integrated-private-save">${icon("save")} Save private ${kind}</button>`;

export interface SaveAnswer {
  /** The address that opens after the save. Without it, the member stays. */
  nextPage?: string | null;
  /** Whether another device has changed the same creation. */
  news?: News;
  /** The message, if the creation wasn't saved to the account but to a story. */
  done?: Markup;
}

/** A newer copy of the library reloads the page. This delay gives members time to read the message. */
const READING_TIME = 8_000;

/** Sets up the button. `check` returns false if fields have errors, shows these and goes to the first one. */
export function saveButton(
  root: HTMLElement,
  page: DraftPage,
  save: () => Promise<SaveAnswer>,
  check = () => allFit(root),
): void {
  const button = partOf<HTMLButtonElement>(root, ".integrated-private-save");
  button.addEventListener("click", async () => {
    if (page.hasSignInLink()) return partOf(root, "#draft-status-text a").focus();
    if (!check()) return;
    const isFocused = document.activeElement === button;
    button.disabled = true;
    const endWork = findPublished("RerozoraInfrastructure")?.work.begin();
    page.say("Saving…", "running");
    try {
      const before = page.changes();
      const { nextPage, news = "", done } = await save();
      page.refresh();
      if (nextPage) location.assign(nextPage);
      else page.say(html`${done ?? SAVED()} ${page.changes() === before ? NEWS[news] : MEANWHILE}`, "done");
    } catch (failure) {
      page.say(whyNotSaved(failure), "failed");
    } finally {
      button.disabled = false;
      if (endWork) setTimeout(endWork, READING_TIME);
      // A disabled button loses the focus. Members at the keyboard need it back.
      if (isFocused && document.activeElement === document.body) button.focus();
    }
  });
}

const SAVED = () =>
  html`Saved privately to your account. View it in <a href="${pageAddress("creations")}">My Creations</a>.`;

const MEANWHILE = "Your draft has changed since then: save again to add what’s new.";

/** Why a save failed. Visitors get a link to sign in. */
export const whyNotSaved = (failure: unknown): string | Markup =>
  isSignInNeeded(failure)
    ? html`${SIGN_IN_FIRST} Your draft is safe. <a href="${signInAddress()}">Sign in</a>`
    : messageOf(failure, "Something went wrong. Try again.");

/** Whether a save failed because nobody is signed in. */
export const isSignInNeeded = (failure: unknown): boolean => messageOf(failure, "") === SIGN_IN_FIRST;

/** The service, once it is known who is signed in. */
export async function readyBackend(): Promise<Backend> {
  const backend = findPublished("RerozoraBackend");
  if (!backend) throw new Error("REROZORA is still connecting. Try again in a moment.");
  await backend.ready;
  return backend;
}
