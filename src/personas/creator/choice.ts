/*
 * Draws the start of the persona creator: the published selection component, and below it a row
 * for each draft that can be resume. Choosing a mode goes to the caller's `begin`, while resuming
 * loads the draft's own address, which carries its place, mode and step.
 */
import { accountStore } from "../../backend/account-store";
import type { Method } from "../../creators/shared/methods";
import { pageAddress } from "../../kit/address";
import { isolateBidi } from "../../kit/bidi";
import { elementOf, html } from "../../kit/html";
import { findPublished } from "../../kit/publish";
import { textOf } from "../../kit/read";
import { listDrafts, type PersonaDraft, takePendingDrafts } from "./drafts";

/** The choice between the two ways to begin, below any personas that still have a draft. */
export function showChoice(area: HTMLElement, begin: (mode: Method) => void): void {
  // `showStep` in the creator sets this attribute on the same element, and emptying the element
  // doesn't remove it.
  area.removeAttribute("data-sor-creator");
  findPublished("RerozoraPersonaSelection")?.mount(area, {
    onSelect: begin,
    onBack() {
      if (history.length > 1) history.back();
      else location.assign(pageAddress("personas"));
    },
  });
  // Has to run before the drafts are listed, or those just taken in would be missing from the
  // list.
  takePendingDrafts(accountStore);
  const waiting = listDrafts(accountStore);
  if (waiting.length === 0) return;
  const list = elementOf(html`<div class="creator-resume">${waiting.map(resumeMarkup)}</div>`);
  (area.querySelector(".spcs-intro") ?? area).after(list);
  // Each row has one button, in the order of `waiting`, so the button's index finds its draft.
  for (const [at, button] of list.querySelectorAll("button").entries()) {
    button.addEventListener("click", () => {
      const chosen = waiting[at];
      if (chosen) location.assign(addressOf(chosen));
    });
  }
}

const resumeMarkup = (waiting: PersonaDraft, at: number) => html`<div>
    <p id="resume-${at}">${draftTitle(waiting)}</p>
    <button type="button" class="button quiet" aria-describedby="resume-${at}">Resume saved draft</button></div>`;

function draftTitle(waiting: PersonaDraft): string {
  // `data()` merges an edit with its saved persona, so the name appears even if the edit didn't
  // change it.
  const name = textOf(waiting.data().name).trim();
  const kind = waiting.edited() ? "Editing" : "New persona";
  return name ? `${kind}: ${isolateBidi(name)}` : kind;
}

function addressOf({ place, now }: PersonaDraft): string {
  const { mode, step } = now();
  // The draft of a new persona has the place "", which becomes null here. An edit of "p1" at step
  // 5 gets that id and "advanced/5".
  return pageAddress("persona-create", { id: place || null }, `${mode}/${step}`);
}
