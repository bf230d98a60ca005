import { refusedTheRequest } from "../account/refused";
import { signInLink } from "../account/sign-in-link";
import { accountStore } from "../backend/account-store";
import { type Backend, currentMemberId } from "../backend/client";
import { PERSONAS_KEY, readPersonaStore } from "../device/personas";
import { forgetWantedStory, rememberWantedStory, type WantedStory } from "../device/wanted-story";
import { cssPicture, pageAddress } from "../kit/address";
import { whileBusy } from "../kit/busy";
import type { Dialog } from "../kit/dialog";
import { onPageEvent } from "../kit/events";
import { attributes, draw, html, type Markup } from "../kit/html";
import { newId } from "../kit/ids";
import { latest } from "../kit/latest";
import { findPublished } from "../kit/publish";
import { isUnanswered, reasonOf } from "../kit/reason";
import { say } from "../kit/status";
import { readJson } from "../kit/storage";
import { listPersonas } from "../service/personas";
import { type NewRp, startRp } from "../service/stories";
import { chatAddress, leaveFor } from "./open-chat";
import { openStoryDialog } from "./story-dialog";

const NOT_CONFIRMED = "The server did not confirm the new RP. Check My RPs before trying again.";
/** For a scenario of the member's own, if the connection was lost before the start. */
const NOT_READY = "Your scenario could not be prepared, so the story hasn’t started.";

/** For an unpublished scenario: what the dialog shows, and what has to be done before the service can start it. */
export interface OwnStart {
  /** Shown above the Start button. */
  note: Markup;
  /** The day on which the scenario begins; empty if it has none. */
  date: string;
  makeReady(): Promise<void>;
}

/** Asks for the persona and the first day of the story, then starts the story and opens it. */
export function openStartDialog(item: WantedStory, own?: OwnStart): void {
  const dialog = openStoryDialog(
    `Start ${item.title}`,
    html`<p class="status-line" role="status"></p><div class="start-choices" aria-busy="true"></div>`,
    "story-start",
  );
  dialog.element.style.setProperty("--story-picture", cssPicture(item.image));
  dialog.element.addEventListener("close", () => forgetWantedStory(item.id));
  void offerPersonas(dialog, item, own);
}

async function offerPersonas(dialog: Dialog, item: WantedStory, own: OwnStart | undefined): Promise<void> {
  const status = dialog.element.querySelector<HTMLElement>("[role=status]");
  const choices = dialog.element.querySelector<HTMLElement>(".start-choices");
  const backend = findPublished("RerozoraBackend");
  if (!status || !choices || !backend) return;
  say(status, "");
  draw(choices, html``);
  choices.ariaBusy = "true";
  try {
    const member = await backend.requireUser();
    closeWhenMemberLeaves(dialog, member.id);
    const personas = await listPersonas(backend);
    if (personas.length === 0) {
      rememberWantedStory({ ...item, isOwn: own !== undefined });
      say(status, "Create a Persona before starting your story.");
      draw(choices, PERSONA_FIRST);
      return;
    }
    draw(choices, startForm(personas, mainPersona(), own));
    // Safari shows today's date in grey in an empty date field, so members wouldn't see what is missing.
    const askForDay = () => say(status, "Choose the day your story begins.", "failed");
    choices.querySelector("form")?.addEventListener("invalid", askForDay, { capture: true });
    choices.querySelector("form")?.addEventListener("submit", (event) => {
      event.preventDefault();
      void submit(dialog, event.currentTarget as HTMLFormElement, status, item.id, own);
    });
  } catch (failure) {
    const member = backend.user();
    if (!member) rememberWantedStory({ ...item, isOwn: own !== undefined });
    say(status, reasonOf(failure, "Your Personas could not be loaded."), member ? "failed" : "");
    draw(choices, member ? TRY_AGAIN : signInLink());
    choices.querySelector("[data-again]")?.addEventListener("click", () => void offerPersonas(dialog, item, own));
  } finally {
    choices.ariaBusy = null;
    // Until now the Close button had the focus, since it was alone in the dialog.
    choices.querySelector<HTMLElement>("select, a, button")?.focus();
  }
}

const PERSONA_FIRST = html`<p class="field-hint">Your Persona is who you are when you step into a story.</p>
  <a class="button wide" href="${pageAddress("persona-create")}">Create Persona</a>`;

const TRY_AGAIN = html`<button type="button" class="button quiet wide" data-again>Try again</button>`;

/** The member's main persona, as stored on this device. It is selected at first. */
const mainPersona = (): unknown => readJson(accountStore, PERSONAS_KEY, readPersonaStore)?.defaultId;

const startForm = (
  personas: readonly { id: string; name: string }[],
  main: unknown,
  own: OwnStart | undefined,
): Markup => html`<form>
  <label class="field">
    <span class="field-label">Playing as</span>
    <select name="persona">
      ${personas.map(
        ({ id, name }) => html`<option value="${id}" ${attributes({ selected: id === main })}>${name}</option>`,
      )}
    </select>
  </label>
  <label class="field">
    <span class="field-label">Story start date</span>
    <input type="date" name="start_date" value="${own?.date}" required aria-describedby="start-date-hint">
  </label>
  <p class="field-hint" id="start-date-hint">The day the story begins in its own world. Any date is fine.</p>
  <div class="start-note">${own?.note}</div>
  <button type="submit" class="button primary wide">Start RP</button>
</form>`;

async function submit(
  dialog: Dialog,
  form: HTMLFormElement,
  status: HTMLElement,
  scenarioId: string,
  own: OwnStart | undefined,
): Promise<void> {
  const button = form.querySelector<HTMLButtonElement>("[type=submit]");
  const backend = findPublished("RerozoraBackend");
  if (!button || !backend || !form.reportValidity()) return;
  const chosen = new FormData(form);
  const sameMember = latest(currentMemberId).start();
  const choice = {
    scenarioId,
    personaId: String(chosen.get("persona")),
    startDate: String(chosen.get("start_date")),
  };
  await whileBusy(
    {
      controls: [button],
      status,
      running: "Starting your saved story…",
      failed: (failure) => reasonOf(failure, NOT_READY),
    },
    async () => {
      await own?.makeReady();
      if (!sameMember()) return;
      const id = await begin(backend, choice);
      if (!id) throw new Error(NOT_CONFIRMED);
      forgetWantedStory(scenarioId);
      if (!sameMember()) return;
      // The button stays disabled until the page is gone. If the browser restores the page, the dialog closes.
      await leaveFor(chatAddress(id));
      dialog.close();
    },
  );
}

/** The keys of starts that got no answer, by what the member had chosen. */
const unanswered = new Map<string, string>();

/**
 * Without an answer it is unknown whether the story has been started, so the member is asked to look in My RPs. Another
 * attempt sends the same key. The service may then return the first story, refuse, or ignore the key.
 */
async function begin(backend: Backend, choice: NewRp): Promise<string> {
  const chosen = JSON.stringify(choice);
  const before = unanswered.get(chosen);
  const key = before ?? newId();
  unanswered.set(chosen, key);
  try {
    const id = await startRp(backend, choice, key);
    unanswered.delete(chosen);
    return id;
  } catch (failure) {
    if (isUnanswered(failure)) throw new Error(NOT_CONFIRMED);
    unanswered.delete(chosen);
    throw before && refusedTheRequest(failure) ? new Error(NOT_CONFIRMED) : failure;
  }
}

/** The dialog shows the member's personas, which nobody else may see. */
function closeWhenMemberLeaves(dialog: Dialog, memberId: string): void {
  const stop = onPageEvent("rerozora:session", () => {
    if (currentMemberId() !== memberId) dialog.close();
  });
  dialog.element.addEventListener("close", stop);
}
