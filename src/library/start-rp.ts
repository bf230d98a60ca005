/*
 * Opens a dialog for one story, offers the member's personas and a start date, and turns the
 * submitted form into a new RP. `start` shows the dialog at once and leaves the rest to
 * `offerPersonas`, which draws the form, a link to create a persona, or the reason for a failure.
 * The form leads to `submit`, which sends the request and goes to the chat once the answer holds
 * an id. If the member changes meanwhile, the dialog closes and the chat isn't opened.
 */
import { currentMemberId } from "../backend/client";
import type { ContentItem } from "../backend/transport/records";
import { cssPicture, pageAddress } from "../kit/address";
import { whileBusy } from "../kit/busy";
import type { Dialog } from "../kit/dialog";
import { hear } from "../kit/events";
import { draw, html, type Markup } from "../kit/html";
import { newId } from "../kit/ids";
import { latest } from "../kit/latest";
import { partner } from "../kit/publish";
import { recordsOf, wordOf } from "../kit/read";
import { chatAddress, leaveFor } from "./open-chat";
import { reasonOf } from "./reason";
import { startedRpId } from "./rp-records";
import { signInLink } from "./sign-in-link";
import { openStoryDialog } from "./story-dialog";

/**
 * Shown for an answer without an id and for a lost connection. In both cases the RP may exist
 * already, hence the advice to check first.
 */
const NOT_CONFIRMED = "The server did not confirm the new RP. Check My RPs before trying again.";

/** Asks as whom and from which day the member plays, begins the story and opens it. */
export function start(item: ContentItem): void {
  const dialog = openStoryDialog(
    `Start ${item.title}`,
    html`<p class="status-line" role="status"></p><div class="start-choices" aria-busy="true"></div>`,
    "story-start",
  );
  dialog.element.style.setProperty("--story-picture", cssPicture(item.image));
  void offerPersonas(dialog, item);
}

async function offerPersonas(dialog: Dialog, item: ContentItem): Promise<void> {
  const status = dialog.element.querySelector<HTMLElement>("[role=status]");
  const choices = dialog.element.querySelector<HTMLElement>(".start-choices");
  const backend = partner("RerozoraBackend");
  if (!status || !choices || !backend) return;
  try {
    const member = await backend.requireUser();
    // Set up before the personas are requested, so that a change of member during that request
    // closes the dialog too.
    closeWhenMemberLeaves(dialog, member.id);
    const personas = recordsOf(await backend.edge("zeduzururizi-core", "list_personas"));
    if (personas.length === 0) {
      status.textContent = "Create a Persona before starting your story.";
      draw(choices, html`<a class="button wide" href="${pageAddress("persona-create")}">Create Persona</a>`);
      return;
    }
    draw(choices, startForm(personas.map(({ id, name }) => ({ id: wordOf(id), name: wordOf(name) }))));
    choices.querySelector("form")?.addEventListener("submit", (event) => {
      // Without this the browser would send the form itself and leave the page.
      event.preventDefault();
      void submit(dialog, event.currentTarget as HTMLFormElement, status, item);
    });
    choices.querySelector("select")?.focus();
  } catch (failure) {
    status.textContent = reasonOf(failure, "Your Personas could not be loaded.");
    // A visitor gets a link to sign in instead of the failed state.
    if (backend.user()) status.dataset.state = "failed";
    else draw(choices, signInLink());
  } finally {
    // Runs after the early return and after a failure too, so the area doesn't stay marked as
    // busy.
    choices.ariaBusy = null;
  }
}

const startForm = (personas: readonly { id: string; name: string }[]): Markup => html`<form>
  <label class="field"><span class="field-label">Playing as</span>
    <select name="persona">${personas.map(({ id, name }) => html`<option value="${id}">${name}</option>`)}</select></label>
  <label class="field"><span class="field-label">Story start date</span>
    <input type="date" name="start_date" required></label>
  <button type="submit" class="button primary wide">Start RP</button>
</form>`;

async function submit(dialog: Dialog, form: HTMLFormElement, status: HTMLElement, item: ContentItem): Promise<void> {
  const button = form.querySelector<HTMLButtonElement>("[type=submit]");
  const backend = partner("RerozoraBackend");
  if (!button || !backend || !form.reportValidity()) return;
  const chosen = new FormData(form);
  // Taken before the request, so that the later check compares with the member who submitted the
  // form.
  const sameMember = latest(currentMemberId).start();
  const request = {
    scenario_id: item.id,
    persona_id: String(chosen.get("persona")),
    start_date: String(chosen.get("start_date")),
    idempotency_key: newId(),
  };
  await whileBusy(
    {
      controls: [button],
      status,
      running: "Starting your saved story…",
      failed: (failure) => reasonOf(failure, NOT_CONFIRMED),
    },
    async () => {
      const id = startedRpId(await backend.edge("zeduzururizi-start-rp", null, request));
      // Thrown so that an answer without an id ends in `failed`, like a request that was refused.
      if (!id) throw new Error(NOT_CONFIRMED);
      // The RP has been created by now, but for the member who submitted it, so its chat isn't
      // opened for anyone else.
      if (!sameMember()) return;
      // Nothing can be pressed until the page has gone; a page brought back starts afresh.
      await leaveFor(chatAddress(id));
      dialog.close();
    },
  );
}

/** The personas in the dialog are theirs alone. */
function closeWhenMemberLeaves(dialog: Dialog, memberId: string): void {
  // A session event that leaves the same member signed in keeps the dialog open.
  const stop = hear("rerozora:session", () => {
    if (currentMemberId() !== memberId) dialog.close();
  });
  // Otherwise each dialog would leave its listener behind after closing.
  dialog.element.addEventListener("close", stop);
}
