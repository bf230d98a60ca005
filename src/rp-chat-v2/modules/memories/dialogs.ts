/*
 * Describes the dialogs of the memories screen as plain objects: reading, editing, deleting and
 * starting an autofill. Nothing is opened or stored here. The caller passes these objects on and
 * supplies the work behind them; bodies and actions are functions, so their markup is made when
 * they are called and not when the dialog is described.
 */
import { html } from "../../../kit/html";
import type { FormDialog } from "../frame/form-dialog";
import { storyOrStandalone } from "../frame/story-or-standalone";
import { formatDay, type StoryMemory } from "./records";
import { actionButton } from "./screen";
import { STANDALONE_TEXTS } from "./standalone";

const eyebrow = "REROZORA · MEMORIES";

/**
 * Title and subtitle are taken from the memory once, at this call, while the body is a function of
 * the caller and can follow later changes.
 */
export const memoryDetailDialog = (
  { id, title, type, significance, date }: StoryMemory,
  body: FormDialog["body"],
): FormDialog => ({
  key: `view:${id}`,
  eyebrow,
  title,
  text: [type, significance, formatDay(date)].join(" · "),
  body,
  cancel: "Close",
  // The button carries the id, because the edit action opens a new memory if it gets an empty one.
  actions: () => actionButton("edit", "Edit", { "data-id": id }),
});

/** The editor for a memory, or for a new one if there is no id. */
export const memoryEditor = (id: string, body: FormDialog["body"]): FormDialog => ({
  key: id ? `edit:${id}` : "new",
  eyebrow,
  title: id ? "Edit Story Memory" : "Add Story Memory",
  text: storyOrStandalone(
    "What you write here takes priority. Protected fields stay unchanged until you untick them.",
    "User corrections are authoritative. Automatic processing must respect protected fields.",
  ),
  body,
  actions: () => html`<button type="submit" class="btn primary" data-action="save">Save memory</button>`,
});

/**
 * The name is shown as it comes. The caller must already have replaced the title of a hidden
 * memory, and added any quotation marks.
 */
export const removalQuestion = (id: string, name: string): FormDialog => ({
  key: `delete:${id}`,
  eyebrow,
  title: "Delete this memory?",
  text: "Only a deliberate manual action may delete a memory.",
  body: () =>
    html`<p>
      ${name} will be removed from the Story Memories view. This action does not delete original RP messages.
    </p>`,
  cancel: "Keep memory",
  isDestructive: true,
  actions: () =>
    html`<button type="submit" class="btn danger smm-danger" data-action="confirmdelete">Delete memory</button>`,
});

/**
 * Both modes share the list of promises and the action name. The mode changes the key, title,
 * first sentence and button.
 */
export function fillQuestion(mode: "update" | "rebuild", isSimulated: boolean): FormDialog {
  const isUpdate = mode === "update";
  return {
    key: mode,
    eyebrow,
    title: isUpdate ? "Autofill Missing Memories" : "Rebuild Story Memories",
    text: storyOrStandalone("Only your memories will change.", "Category-specific background processing only."),
    body: () => html`<p>VESK will ${
      isUpdate ? "fill missing or outdated story memories" : "reprocess canonical evidence for memories only"
    }.</p><ul>
      <li>Does not rebuild World Bible or other categories.</li>
      <li>Preserves manual corrections and locked fields.</li>
      <li>Does not promote speculation to objective fact.</li>
      <li>Runs in the background without interrupting roleplay.</li></ul>
      ${isSimulated && html`<p class="muted">${STANDALONE_TEXTS.simulated}</p>`}`,
    actions: () =>
      html`<button type="submit" class="btn primary" data-action="confirmAutofill">
        ${isUpdate ? "Autofill Memories" : "Rebuild Memories"}
      </button>`,
  };
}
