/*
 * Describes the dialogs of a World Bible category: the editor, the question before a deletion and
 * the question before an autofill or rebuild. Each function returns a FormDialog with a key,
 * texts, a body and a submit button. Nothing is saved, deleted or requested here; that is left to
 * the code that receives the submitted form.
 */
import { html } from "../../../kit/html";
import { editorKey } from "../frame/field-values";
import type { FormDialog } from "../frame/form-dialog";
import { storyOrStandalone } from "../frame/story-or-standalone";
import type { WorldBibleCategorySpec } from "./categories";
import { entryFields, missingField } from "./editor";
import { titleOf, type WorldBibleEntry } from "./entries";

const eyebrowOf = ({ title }: WorldBibleCategorySpec): string => `WORLD BIBLE · ${title}`;

/**
 * The editor for an entry, or for a new one if none is opened. `now` returns the entry as it is now, and `people`
 * returns the characters to whom it can be linked.
 */
export const entryEditor = (
  category: WorldBibleCategorySpec,
  opened: WorldBibleEntry | null,
  now: () => WorldBibleEntry | null,
  people: () => Parameters<typeof entryFields>[2],
): FormDialog => ({
  key: opened ? `${category.id}:${editorKey(opened.id, opened.name)}` : `new:${category.id}`,
  eyebrow: eyebrowOf(category),
  title: opened ? "Edit established entry" : "Add established entry",
  // The body is a function, so each call reads the entry and the characters afresh. Title and key
  // were settled when the dialog was made and still describe the entry as it was opened.
  body: () => entryFields(category, now(), people()),
  missing(_typed, values) {
    // Judged against the entry as it is now, because a field that is already empty in it isn't
    // required. For a new entry, now() gives null and each required field must be filled.
    const field = missingField(category, values, now());
    // Undefined when nothing is missing. Otherwise the key tells which field the message is about,
    // such as "Please complete Rule name." for `name`.
    return field && { message: `Please complete ${field.label}.`, field: field.key };
  },
  actions: () => html`<button type="submit" class="btn primary swb-primary">Save entry</button>`,
});

/**
 * Works on the entry passed in, unlike the editor, so the name in the question stays the one the
 * member chose to delete.
 */
export const removalQuestion = (category: WorldBibleCategorySpec, entry: WorldBibleEntry): FormDialog => ({
  key: `delete:${entry.id}`,
  eyebrow: eyebrowOf(category),
  title: "Delete entry?",
  isDestructive: true,
  body: () =>
    html`<p>
      Delete <strong>${titleOf({ ...entry })}</strong>? Only this category entry is affected. This does not delete
      linked characters or RP messages.
    </p>`,
  actions: () => html`<button type="submit" class="btn danger">Delete entry</button>`,
});

/**
 * Both modes share one layout and differ in title, explanation and button. The mode is part of the
 * key, so an autofill and a rebuild of the same category count as different dialogs.
 */
export function fillQuestion(category: WorldBibleCategorySpec, mode: "update" | "rebuild"): FormDialog {
  const isUpdate = mode === "update";
  return {
    key: `${mode}:${category.id}`,
    eyebrow: eyebrowOf(category),
    title: isUpdate ? "Autofill this category?" : "Rebuild this category?",
    // Each explanation has two wordings, and storyOrStandalone picks one when the body is drawn,
    // not when the dialog is made.
    body: () =>
      html`
        <p>
          ${storyOrStandalone("Only this category will be updated:", "The request is strictly limited to")}${" "}
          <strong>${category.title}</strong>.
          ${
            isUpdate
              ? storyOrStandalone(
                  "VESK adds what has happened in your story since.",
                  "Fill missing or outdated fields from accepted canonical evidence.",
                )
              : storyOrStandalone(
                  "VESK rereads your story. Anything you wrote or protected stays unchanged.",
                  "Reprocess its canonical evidence without overwriting manual changes or field locks.",
                )
          }
        </p>
        <p>
          ${storyOrStandalone(
            "You can keep playing in the meantime.",
            "No other World Bible category or full-RP AI pipeline may be triggered.",
          )}
        </p>
      `,
    actions: () =>
      html`<button type="submit" class="btn primary swb-primary">Request ${isUpdate ? "autofill" : "rebuild"}</button>`,
  };
}
