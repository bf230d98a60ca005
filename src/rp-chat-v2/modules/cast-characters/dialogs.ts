/*
 * Describes the dialogs that ask for confirmation before a character leaves the cast or a
 * background update of the cast is requested. Each function returns plain dialog data: a key, a
 * title, and functions that draw the body and the submit button. Nothing is removed or requested
 * here; the button's data-action names what was confirmed. The wording depends on the member or
 * mode, and on whether the screen belongs to a story or stands alone.
 */
import { html } from "../../../kit/html";
import type { FormDialog } from "../frame/form-dialog";
import { storyOrStandalone } from "../frame/story-or-standalone";
import { type CastMember, identityKey } from "./cast";
import type { CastRequest } from "./options";

export function removalQuestion(member: CastMember): FormDialog {
  const name = member.name || "Character";
  // Only the exact source "library" gets the promise that a library copy remains; any other source
  // is described as existing in this RP alone. The standalone wording is the same for both.
  const isInLibrary = member.sourceType === "library";
  return {
    key: `remove:${identityKey(member)}`,
    title: "Remove from this RP?",
    isDestructive: true,
    // Being a function, the body picks its story or standalone wording when it is drawn, not when
    // the dialog is created.
    body: () =>
      storyOrStandalone(
        html`
          <p>
            <strong>${name}</strong> will be removed from this RP, along with their notes, details, background and World
            Bible entry. Messages, memories and relationships will stay.
          </p>
          <p>
            ${
              isInLibrary
                ? "Their character in your library won’t change."
                : "They exist only in this RP and can’t be restored."
            }
          </p>
        `,
        html`<p>
          <strong>${name}</strong> will be removed from this RP's cast only. This does not delete their saved library
          character or canonical history.
        </p>`,
      ),
    actions: () => html`<button type="submit" class="btn danger" data-action="confirm-remove">Remove from RP</button>`,
  };
}

export function fillQuestion(mode: CastRequest["mode"]): FormDialog {
  // This one comparison selects title, body, button label and action together, so they can't
  // disagree. Any mode other than "update_missing" gets the rebuild wording.
  const isFill = mode === "update_missing";
  return {
    key: mode,
    title: isFill ? "Cast-only Autofill" : "Rebuild Cast Only",
    body: () =>
      isFill
        ? html`
          <p>
            ${storyOrStandalone(
              "VESK searches your story for missing character details while you keep playing.",
              "Request a targeted background update for Cast & Characters only. It must not scan or rebuild other World Bible categories.",
            )}
          </p>
          <p>
            ${storyOrStandalone(
              "Anything you wrote yourself stays unchanged.",
              "Already accepted canonical messages only. Texting/VIP variants use stable identities. Manual character edits stay protected. Scene presence updates automatically.",
            )}
          </p>
        `
        : html`<p>
          ${storyOrStandalone(
            "VESK rereads your story and updates its notes about the characters. Anything you wrote yourself stays unchanged.",
            "Recovery request limited to the Cast & Characters category. It must not delete manual corrections or apply unrelated category changes.",
          )}
        </p>`,
    // "update_missing" submits as "request-autofill" and "rebuild_category" as "request-rebuild".
    // These names differ from the dialog's key, which is the mode itself.
    actions: () =>
      html`<button type="submit" class="btn primary scc-primary"
          data-action="${isFill ? "request-autofill" : "request-rebuild"}">
        ${isFill ? "Request Cast Autofill" : "Request Targeted Rebuild"}
      </button>`,
  };
}
