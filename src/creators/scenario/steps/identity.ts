/*
 * Builds the step that gives a scenario its foundation, from title and tone to rating, cover and
 * tags. Its choices and fields are tables, and the names in the form have to match the paths in
 * `ENTRIES`. A genre chip writes into the genre field and lets an input event carry the value to
 * the draft; `update` then reads the draft and marks the chip. Before the member goes on, text
 * waiting in the tag field is dealt with, and then the first missing entry gets the focus and a
 * message.
 */
import { fieldIcon } from "../../../chrome/icons/field-icons";
import { html, type Markup } from "../../../kit/html";
import { partOf } from "../../../kit/part-of";
import { publish } from "../../../kit/publish";
import type { Fields } from "../../../kit/read";
import { onAction } from "../../shared/controls";
import { takeTypedFirst } from "../../shared/creator-frame";
import type { FormField } from "../../shared/record-form";
import { PRIVATE_FOR_NOW } from "../../shared/visibility";
import { coverCard } from "../cover";
import { advancedItem, identityOf, type ScenarioItem } from "../item";
import { mark, panel, ratingChoice, textField } from "../panels";
import { tagEntry, tagField } from "../parts/tag-field";
import { OWN_TONE, type Scenario } from "../record";
import { type Autofill, autofillButton, autofillPanel, scenarioStep } from "../step-page";
import { ratingOf, scenarioTexts } from "../texts";
import "./identity.css";

declare global {
  interface Window {
    RerozoraScenarioAdvanced?: { snapshot(): Fields; buildDraftItem(): ScenarioItem };
  }
}

/**
 * Suggestions for the genre field, which takes any other text as well.
 */
const GENRES = [
  "Fantasy",
  "Dark Fantasy",
  "Romance",
  "Mystery",
  "Adventure",
  "Thriller",
  "Sci-Fi",
  "Slice of Life",
  "Military",
];
/**
 * These are also offered as chips. A chip's text is exactly what it writes into the field.
 */
const COMMON_GENRES = ["Fantasy", "Romance", "Mystery", "Adventure"];

/**
 * The value is what the record keeps, the words are what the member reads. Words can change
 * freely, but a draft with a value that is no longer listed finds no option to select.
 */
type Choices = readonly (readonly [value: string, words: string])[];
/**
 * The empty value stands for no tone and is allowed when going on. The named tones are their own
 * value, and `as const` keeps each a pair instead of a list of any length. `OWN_TONE` opens a
 * field for the member's own words.
 */
const TONES: Choices = [
  ["", "Choose a tone"],
  ...[
    "Dark & Atmospheric",
    "Cozy & Gentle",
    "Romantic & Emotional",
    "Suspenseful",
    "Playful & Lighthearted",
    "Gritty & Realistic",
    "Epic & Dramatic",
  ].map((tone) => [tone, tone] as const),
  [OWN_TONE, "Custom tone…"],
];
const VISIBILITIES: Choices = [
  ["Private", "Private — only you"],
  ["Unlisted", "Unlisted — people with the link"],
  ["Public", "Public — discoverable after review"],
];
const CANON_MODES: Choices = [
  ["Full AU", "Full AU — your own version"],
  ["Selective Canon", "Selective Canon — choose what's kept"],
  ["Canon-Compliant", "Canon-Compliant — follow established facts"],
];

/**
 * No entry has a `fault` here: a draft may stay incomplete, and `findMissing` asks for the
 * required ones only when the member goes on. The limits apply to typed text, so the selects and
 * the rating have none.
 */
const ENTRIES: readonly FormField[] = [
  { path: "title", limit: 120 },
  { path: "summary", limit: 2000 },
  { path: "premise", limit: 2000 },
  { path: "source", limit: 140 },
  { path: "genre", limit: 120 },
  { path: "tone" },
  { path: "customTone", limit: 120 },
  { path: "visibility" },
  { path: "canon" },
  { path: "rating" },
];

const AUTOFILL: Autofill = {
  lead: "Research just this stage’s supported fields.",
  title: "Identity & Setup",
  covers: "Premise · Genre · Tone",
  hint: "Manual fields and drafts work now.",
};

/** What is missing before the member can go on: a message's title and text, and the name of the field. */
function findMissing({ title, summary, rating, tone, customTone }: Scenario): [string, string, field: string] | null {
  // The checks follow the order of the page, and only the first finding is reported. Spaces alone
  // count as empty, so a title of "   " is missing.
  if (!title.trim()) return ["Title required", "Please enter a Scenario Title before continuing.", "title"];
  if (!summary.trim())
    return ["Description required", "Please enter a short description before continuing.", "summary"];
  // Accepts just the two known ratings, so an empty or unknown value also counts as not chosen.
  if (rating !== "SFW" && rating !== "NSFW") {
    return ["Choose a content rating", "Select SFW or NSFW before continuing.", "rating"];
  }
  // The member's own words are required only while the custom tone is selected. With another tone,
  // or none, `customTone` may be empty.
  return tone === OWN_TONE && !customTone.trim()
    ? ["Custom tone", "Please describe your custom tone or choose another option.", "customTone"]
    : null;
}

/**
 * `name` serves as the id for the label and as the name by which the form finds the select. No
 * option is marked as selected here, as the form sets the value from the record. The label also
 * picks the icon, so rewording it can affect that.
 */
const field = (label: string, name: string, choices: Choices): Markup =>
  html`<div class="step-field">
    <label for="${name}">${fieldIcon(label)}${label}</label>
    <select id="${name}" name="${name}">
      ${choices.map(([value, words]) => html`<option value="${value}">${words}</option>`)}
    </select>
  </div>`;

export const scenarioIdentity = scenarioStep({
  number: 1,
  title: "Identity & Setup",
  lead: "Give your scenario its foundation.",
  entries: ENTRIES,
  back: { to: "creators/scenario/simple", label: "Simple creation" },
  onward: { to: "creators/scenario/cast", next: "Characters & relationships" },
  texts: scenarioTexts({
    notKept: "Local storage unavailable. Please keep this page open.",
    copied: "Your Advanced Scenario draft is saved on this device. Nothing was sent.",
    none: "No Advanced Scenario drafts saved yet.",
    untitled: "Untitled scenario",
    about: (draft, saved) => `${saved || "Local draft"} · ${ratingOf(draft)}`,
    discard: true,
    header: "Hiding the artwork keeps the official logo, page title, and navigation.",
  }),
  form: html`
    <div class="creator-picture-host"></div>
    ${panel({
      id: "essentials",
      icon: "quick_info",
      title: "The Essentials",
      lead: "What story are we creating?",
      body: html`
        ${textField({
          path: "title",
          label: "Scenario Title",
          must: "required",
          hint: "Choose a name readers will remember.",
        })}
        ${textField({
          path: "summary",
          label: "Short Description",
          must: "required",
          rows: 4,
          counts: true,
          hint: "Shown to readers before starting the scenario.",
        })}
        ${textField({
          path: "premise",
          label: "Premise",
          must: "optional",
          rows: 4,
          counts: true,
          placeholder: "The deeper setup: what happened before the story, what is at stake, and what drives the plot…",
        })}
      `,
    })}
    ${panel({
      id: "atmosphere",
      icon: "source_universe",
      title: "Universe & Atmosphere",
      lead: "Choose the setting and the feeling.",
      body: html`
        ${textField({
          path: "source",
          label: "Source / Universe",
          placeholder: "Original, a franchise, or your own fantasy world…",
          hint: "Keep franchises, universes, and alternate versions distinct.",
        })}
        ${textField({ path: "genre", label: "Genre", list: "genres" })}
        <datalist id="genres">${GENRES.map((genre) => html`<option value="${genre}"></option>`)}</datalist>
        <div class="step-traits genre-chips" role="group" aria-label="Genres">
          ${COMMON_GENRES.map(
            (genre) => html`<button type="button" class="step-trait" data-genre="${genre}">${genre}</button>`,
          )}
        </div>
        ${field("Tone / Mood", "tone", TONES)}
        <div data-own-tone>
          ${textField({ path: "customTone", label: "Custom tone", placeholder: "Describe your tone…" })}
        </div>
      `,
    })}
    ${autofillPanel(AUTOFILL)}
    ${panel({
      id: "publishing",
      icon: "core_canon",
      title: "Publishing & Canon",
      lead: "Decide how your scenario can be shared.",
      body: html`
        <div class="step-fields">
          ${field("Visibility", "visibility", VISIBILITIES)}
          ${field("Canon Mode", "canon", CANON_MODES)}
        </div>
        <p class="step-hint">${PRIVATE_FOR_NOW}</p>
        ${ratingChoice(
          html`Content Rating${mark("required")}`,
          ["Suitable for Play and Direct, subject to review", "Direct only · adults 18+"],
          "Selection is required. Public scenarios are subject to moderation.",
        )}
        ${tagEntry()}
      `,
    })}
  `,
  more(root, tools) {
    const { now, page } = tools;
    const showCover = coverCard(root, tools.desk, page);
    const tags = tagField(root, tools);
    takeTypedFirst(root, tags.takeTyped);
    autofillButton(root, page, AUTOFILL);

    const genre = partOf<HTMLInputElement>(root, "[name=genre]");
    onAction(root, new AbortController().signal, "data-genre", (chosen) => {
      // A chip replaces the whole text: with "Fantasy, Mystery" typed, pressing Romance leaves
      // "Romance".
      genre.value = chosen;
      // Setting a value from code fires no event, so the form would miss it. The event bubbles to
      // reach listeners further up, and from there the change goes the same way as a typed one,
      // ending in `update`.
      genre.dispatchEvent(new Event("input", { bubbles: true }));
    });
    // Reads the draft and not the fields, so it is right after typing, after a chip and after
    // another record has been shown.
    function update(): void {
      const { genre: chosen, tone } = now();
      // The field is only hidden. Its text stays in the draft and is there again when the member
      // returns to the custom tone.
      partOf(root, "[data-own-tone]").hidden = tone !== OWN_TONE;
      for (const chip of root.querySelectorAll<HTMLElement>("[data-genre]")) {
        // Compares the whole text, without regard to case or outer spaces: " romance " marks
        // Romance, while "Romance, Mystery" marks no chip.
        chip.ariaPressed = String(chip.dataset.genre?.toLowerCase() === chosen.trim().toLowerCase());
      }
    }
    // The page calls neither `show` nor `update` during setup, so the chips and the custom tone
    // need this first call.
    update();
    publish("RerozoraScenarioAdvanced", {
      snapshot: () => structuredClone(now()),
      // `payload` comes after the spread, so it replaces one that the item may already have.
      buildDraftItem: () => ({ ...advancedItem(now()), payload: identityOf(now()) }),
    });
    return {
      update,
      // The form's fields are already set when the page calls this. `update` has to be called
      // here, since the page calls it only after typing.
      show() {
        update();
        tags.show();
        showCover();
      },
      reportMissing() {
        // Comes first because it can change the draft that `findMissing` reads next. If the typed
        // tag can't be taken, the member stays on this step, and no second message follows from
        // here.
        if (!tags.takeTyped()) return true;
        const found = findMissing(now());
        if (!found) return false;
        const [title, text, name] = found;
        // `name` is the name of a form field, so each name that `findMissing` returns must exist
        // in the form. For the rating, this finds the first element with that name.
        partOf(root, `[name="${name}"]`).focus();
        page.explain(title, text);
        return true;
      },
    };
  },
});
