/*
 * Builds the first step of the character creator, where a name and a content rating are asked for
 * and the rest is optional. ENTRIES says for the hand-written controls how long a value may be,
 * what counts as a fault and what an empty value looks like. The form draws those controls with
 * the small helpers at the end, and takes the origin rows from CHARACTER_FIELDS. Entries and
 * controls meet by name: an entry's path equals the control's name attribute.
 */
import { fieldIcon } from "../../../chrome/icons/field-icons";
import { valueAt } from "../../../kit/field-paths";
import { html, type Markup } from "../../../kit/html";
import { textOf } from "../../../kit/read";
import { withChanges } from "../../shared/changes";
import { type FormField, notEmpty } from "../../shared/record-form";
import { fieldsMarkup } from "../../shared/step-cards";
import { PRIVATE_FOR_NOW } from "../../shared/visibility";
import { FULL_NAME } from "../draft";
import { CHARACTER_FIELDS } from "../fields";
import { SHEET_FORM, sheetHead } from "../sheet-card";
import { characterStep } from "../step-page";
import { STEP_TEXTS } from "./texts";

/**
 * These words are both the label and the value of an option, since choice() sets no value
 * attribute. Rewording one would leave drafts that hold the old word without a matching option.
 */
const VISIBILITIES = ["Private", "Unlisted", "Public"];
/**
 * "Full AU" is also the fallback in ENTRIES, so the two spellings have to agree.
 */
const CANON_MODES = ["Full AU", "Selective Canon", "Canon"];

/**
 * `fault` returns the message to show, or an empty string when the value is fine. `shownAs`
 * changes what an empty value looks like: a stored "" for source_name appears as "Original", while
 * "Marsh" stays "Marsh". content_rating has no such fallback, so that the member has to choose it.
 */
const ENTRIES: readonly FormField[] = [
  { path: "title", limit: 120, fault: notEmpty("Please enter a Character Name.") },
  { path: "description", limit: 2000 },
  { path: "source_name", limit: 180, shownAs: (stored) => textOf(stored) || "Original" },
  { path: "content_rating", fault: (rating) => (rating ? "" : "Choose SFW or NSFW to continue.") },
  { path: "visibility", shownAs: (stored) => textOf(stored) || "Private" },
  { path: "canon_mode", shownAs: (stored) => textOf(stored) || "Full AU" },
];

/**
 * With the title "Mira" and the full name "Mira", `shown` returns the character with an empty full
 * name; with "Mira Vale" it returns the character unchanged.
 */
export const characterIdentity = characterStep({
  step: "identity",
  number: 1,
  back: { to: "creators/character/simple", label: "Back to Simple creation" },
  onward: { to: "creators/character/appearance", next: "Step 2 · Appearance" },
  entries: ENTRIES,
  texts: {
    ...STEP_TEXTS,
    noRoom: "This device blocked local draft saving. Nothing was uploaded.",
    noRoomForCopy: "This device blocked local draft saving. Nothing was uploaded.",
    empty: ["Empty draft", "Enter at least a name or description before adding this draft to My Drafts."],
    drafts: {
      ...STEP_TEXTS.drafts,
      none: "No drafts yet. Use Save Draft to keep this character.",
      // A draft without a mode counts as Simple, since just the exact word "advanced" gives the
      // other label.
      about: ({ mode }, date) => `${mode === "advanced" ? "Advanced" : "Simple"} · ${date}`,
    },
    header: {
      intro: "Choose how the decorative header appears in Rerozora creator screens.",
      note: "Castle illustration and full branding",
    },
  },
  /** The field is only for a full name that differs from the name above it. */
  shown: (character) =>
    valueAt(character, FULL_NAME) === character.title ? withChanges(character, new Map([[FULL_NAME, ""]])) : character,
  // This has to stay a function that runs later: REQUIRED, field, faultLine and choice are
  // constants declared further down, and calling it while the module still loads would throw a
  // ReferenceError.
  form: (research) => html`
    <section class="card step-card" aria-labelledby="essentials">
      ${sheetHead({
        id: "essentials",
        icon: "quick_info",
        eyebrow: "YOUR CHARACTER",
        title: "The Essentials",
        lead: "Every great story starts somewhere.",
      })}
      ${field(
        "character-name",
        html`${fieldIcon("Character Name")}Character Name ${REQUIRED}`,
        html`
          <input type="text" id="character-name" name="title" autocomplete="off" aria-required="true"
            aria-describedby="character-name-error" placeholder="E.g. Seraphine, Kael, Orlin…">
          ${faultLine("character-name")}
        `,
      )}
      ${field(
        "character-description",
        "Description",
        html`
          <textarea id="character-description" name="description" rows="5"
            aria-describedby="character-description-help"
            placeholder="Who are they? Their role, personality and what matters most…"></textarea>
          <p class="step-count" id="character-description-count"></p>
          <p class="step-hint" id="character-description-help">
            The same description from Simple Creation is preserved here.
          </p>
        `,
      )}
      ${field(
        "source-name",
        "Source / Universe",
        html`
          <input type="text" id="source-name" name="source_name" autocomplete="off" aria-describedby="source-name-help"
            placeholder="Original, a franchise, or your own world…">
          <p class="step-hint" id="source-name-help">Use “Original” for characters you invent yourself.</p>
        `,
      )}
      <fieldset class="creator-choice" aria-describedby="rating-error">
        <legend>Content Rating ${REQUIRED}</legend>
        <p class="step-hint">Choose where this character is appropriate. Required for all creators.</p>
        <div>
          ${[
            ["SFW", "Safe-for-work", "rating"],
            ["NSFW", "Direct only · Adults", "rating-nsfw"],
          ].map(
            ([rating, meaning, id]) =>
              html`<label>
                <input type="radio" id="${id}" name="content_rating" value="${rating}">
                <span><strong>${rating}</strong><small>${meaning}</small></span>
              </label>`,
          )}
        </div>
        ${faultLine("rating")}
      </fieldset>
    </section>
    ${research}
    <section class="card step-card" aria-labelledby="identity-origins">
      ${sheetHead({
        id: "identity-origins",
        icon: "account",
        eyebrow: "OPTIONAL DETAILS",
        title: "Identity & Origins",
        lead: "Who they are, beyond their name.",
      })}
      ${fieldsMarkup({ ...SHEET_FORM, faults: true }, CHARACTER_FIELDS.identity.origins)}
      <p class="step-note">
        Other character details—appearance, personality, relationships, RP style and lore—have their own steps.
      </p>
    </section>
    <section class="card step-card" aria-labelledby="privacy-canon">
      ${sheetHead({
        id: "privacy-canon",
        icon: "privacy_safety",
        eyebrow: "YOUR CREATION",
        title: "Privacy & Canon",
        lead: "Choose how it should be saved.",
      })}
      <div class="step-fields">
        ${field("visibility", "Visibility", choice("visibility", "visibility", VISIBILITIES))}
        ${field("canon-mode", "Canon Mode", choice("canon-mode", "canon_mode", CANON_MODES))}
      </div>
      <p class="step-note">${PRIVATE_FOR_NOW}</p>
    </section>
  `,
});

/**
 * Screen readers skip the star, so the name input states the same with aria-required.
 */
const REQUIRED = html`<span class="step-required" aria-hidden="true">*</span>`;

/**
 * `id` must be the id of the control, or the label won't focus it. A plain string also picks the
 * icon; Markup gets none here, which is why Character Name, with its star, brings its own.
 */
const field = (id: string, label: Markup | string, control: Markup): Markup =>
  html`<div class="step-field">
    <label for="${id}">${typeof label === "string" && fieldIcon(label)}${label}</label>
    ${control}
  </div>`;

/**
 * The control's aria-describedby has to name this id: "rating" gives "rating-error", which the
 * fieldset refers to. The line starts hidden and empty.
 */
const faultLine = (id: string): Markup => html`<p class="step-fault" id="${id}-error" role="alert" hidden></p>`;

/**
 * `id` and `name` are separate because they can differ: the label needs "canon-mode", the entry's
 * path is "canon_mode".
 */
const choice = (id: string, name: string, choices: readonly string[]): Markup =>
  html`<select id="${id}" name="${name}">${choices.map((each) => html`<option>${each}</option>`)}</select>`;
