/*
 * Builds the questions asked before a relationship is removed and before relationships are filled
 * in or rebuilt. Each function only describes a dialog; the work belongs to whoever handles the
 * `data-action` of its submit button.
 */
import { html } from "../../../kit/html";
import type { FormDialog } from "../frame/form-dialog";
import { storyOrStandalone } from "../frame/story-or-standalone";
import type { RelationshipRequest } from "./pairs";

/**
 * The id in the key tells the questions for different relationships apart.
 */
export const removalQuestion = (id: string, names: string): FormDialog => ({
  key: `remove:${id}`,
  title: "Remove relationship?",
  isDestructive: true,
  body: () =>
    html`<p>
      Remove <strong>${names}</strong> from this RP's relationship list? This does not delete either character, their
      library profiles, or historical RP messages.
    </p>`,
  actions: () => html`<button type="submit" class="btn danger" data-action="confirm-remove">Remove from RP</button>`,
});

/**
 * Only "update_missing" is worded as autofill; any other mode reads as a rebuild. The mode is also
 * the key, so the two questions stay distinct.
 */
export function fillQuestion(mode: RelationshipRequest["mode"]): FormDialog {
  const isFill = mode === "update_missing";
  return {
    key: mode,
    title: isFill ? "Autofill relationships" : "Rebuild relationships only",
    // A function, so `storyOrStandalone` picks the wording when the body is built.
    body: () =>
      html`<p>
        ${storyOrStandalone("VESK searches your story for", "This request affects the")}${" "}
        <strong>
          ${storyOrStandalone("relationships between its characters", "Relationships category of the current RP only")}
        </strong>.
        ${storyOrStandalone(
          "Anything you wrote or protected stays unchanged.",
          "It must use accepted canonical evidence, preserve manual corrections and locks, and never interrupt roleplay.",
        )}
      </p>`,
    actions: () =>
      html`<button type="submit" class="btn primary" data-action="confirm-process">
        Request ${isFill ? "autofill" : "rebuild"}
      </button>`,
  };
}
