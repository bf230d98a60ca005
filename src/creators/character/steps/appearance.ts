/*
 * Builds the second step of the character creator: a portrait, one free description and two groups
 * of optional details. characterStep receives the page as data, with its neighbours, messages,
 * entries and a form function that returns the markup. The description's textarea is written out
 * by hand and matched to its entry by name, while the rows of the two sheet cards come from
 * CHARACTER_FIELDS. The portrait's markup goes in through portraitCard and its counterpart
 * portrait is passed as `more`, so the two belong together.
 */
import { fieldIcon } from "../../../chrome/icons/field-icons";
import { html } from "../../../kit/html";
import { CHARACTER_FIELDS } from "../fields";
import { portrait, portraitCard } from "../portrait";
import { sheetCard, sheetHead } from "../sheet-card";
import { characterStep } from "../step-page";
import { STEP_TEXTS } from "./texts";

/**
 * These lists go to sheetCard untouched, so which rows the two cards get is decided in
 * CHARACTER_FIELDS.
 */
const { physical, details } = CHARACTER_FIELDS.appearance;

/**
 * STEP_TEXTS is spread first so that the wordings after it win. `drafts` is spread once more
 * inside, because replacing it whole would lose its intro, about and discard.
 */
export const characterAppearance = characterStep({
  step: "appearance",
  number: 2,
  back: { to: "creators/character/identity", label: "Back to Character Identity" },
  onward: { to: "creators/character/index", next: "Step 3 · Personality" },
  entries: [{ path: "appearance_overview", also: ["fields.appearance_overview"], limit: 2000, storedAs: "text" }],
  texts: {
    ...STEP_TEXTS,
    noRoom: "This browser blocked local storage. Your draft has not been uploaded.",
    noRoomForCopy: "The image or draft is too large for device storage. Try a smaller portrait.",
    drafts: { ...STEP_TEXTS.drafts, none: "No drafts yet. Use Save Draft to keep this character." },
    header: {
      intro: "Choose how decorative headers appear on your creator pages.",
      note: "Moonlit castle illustration",
    },
  },
  // The label and aria-describedby point to ids that start with appearance-overview, so these
  // change together. The textarea's name has to stay equal to the entry's path,
  // appearance_overview.
  form: (research) => html`
    ${research}
    ${portraitCard()}
    <section class="card step-card" aria-labelledby="overview-title">
      ${sheetHead({
        id: "overview-title",
        icon: "appearance_summary",
        eyebrow: "THE BIG PICTURE",
        title: "Appearance Overview",
        lead: "How would you describe them at a glance?",
      })}
      <div class="step-field">
        <label for="appearance-overview">${fieldIcon("Appearance")}Full Appearance Description</label>
        <textarea id="appearance-overview" name="appearance_overview" rows="6"
          aria-describedby="appearance-overview-help"
          placeholder="Describe their overall look, body language, style, and the details that make them recognizable…"></textarea>
        <p class="step-count" id="appearance-overview-count"></p>
        <p class="step-hint" id="appearance-overview-help">
          You can be as detailed as you like. Specific features go below.
        </p>
      </div>
    </section>
    ${sheetCard({
      id: "physical",
      icon: "person_appearance",
      eyebrow: "PHYSICAL PROFILE",
      title: "Physical Features",
      lead: "From height and build to eyes and hair.",
      parts: [{ rows: physical }],
    })}
    ${sheetCard({
      id: "details",
      icon: "distinguishing_features",
      eyebrow: "UNIQUELY THEM",
      title: "Distinctive Details",
      lead: "Little things that leave a lasting impression.",
      parts: [{ rows: details }],
      note: "Everything on this page is optional. Empty fields won't erase character details you've already entered elsewhere.",
    })}
  `,
  more: portrait,
});
