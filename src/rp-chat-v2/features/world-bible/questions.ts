/*
 * Builds the questions asked before a World Bible entry is deleted and before a category is
 * autofilled or rebuilt. Both builders only return a description: a key, headings, and functions
 * that make the markup when they are called. Nothing here deletes or requests anything, so acting
 * on the submit button is left to whoever shows the question.
 */
import { html } from "../../../kit/html";
import type { Question } from "../frame/question";
import { saidHere } from "../frame/said-here";
import type { WorldBibleCategorySpec } from "./categories";
import { titleOf, type WorldBibleEntry } from "./entries";

export const eyebrowOf = ({ title }: WorldBibleCategorySpec): string => `WORLD BIBLE · ${title}`;

/**
 * The key contains the entry's id, so questions about two entries differ: an entry with the id
 * "e7" gives "delete:e7".
 */
export const removalQuestion = (category: WorldBibleCategorySpec, entry: WorldBibleEntry): Question => ({
  key: `delete:${entry.id}`,
  eyebrow: eyebrowOf(category),
  title: "Delete entry?",
  isQuestion: true,
  body: () =>
    html`<p>
      Delete <strong>${titleOf({ ...entry })}</strong>? Only this category entry is affected. This does not delete
      linked characters or RP messages.
    </p>`,
  actions: () => html`<button type="submit" class="btn danger">Delete entry</button>`,
});

/**
 * The mode also starts the key, so both questions about one category stay apart: "update" with the
 * id "places" gives "update:places", though its button says "Request autofill".
 */
export function fillQuestion(category: WorldBibleCategorySpec, mode: "update" | "rebuild"): Question {
  const isUpdate = mode === "update";
  return {
    key: `${mode}:${category.id}`,
    eyebrow: eyebrowOf(category),
    title: isUpdate ? "Autofill this category?" : "Rebuild this category?",
    // Only the middle sentence depends on the mode. The limits before and after it hold for both.
    body: () =>
      html`
        <p>
          ${saidHere("Only this category is renewed:", "The request is strictly limited to")}${" "}
          <strong>${category.title}</strong>.
          ${
            isUpdate
              ? saidHere(
                  "VESK adds what your story has told since.",
                  "Fill missing or outdated fields from accepted canonical evidence.",
                )
              : saidHere(
                  "VESK reads your story again. What you have written or protected stays as it is.",
                  "Reprocess its canonical evidence without overwriting manual changes or field locks.",
                )
          }
        </p>
        <p>
          ${saidHere(
            "You can go on with the story meanwhile.",
            "No other World Bible category or full-RP AI pipeline may be triggered.",
          )}
        </p>
      `,
    actions: () =>
      html`<button type="submit" class="btn primary swb-primary">Request ${isUpdate ? "autofill" : "rebuild"}</button>`,
  };
}
