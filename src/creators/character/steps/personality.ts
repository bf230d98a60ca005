/*
 * Builds the third step of the character creator, with traits picked by button and ordinary rows
 * for the inner world, habits and preferences. The chosen traits live in a hidden input, one per
 * line, and the picker is a view of it. A tap goes from the picker to the input and then out as an
 * input event; the function that `more` returns goes the other way, from the input to the buttons.
 */
import { html } from "../../../kit/html";
import { partOf } from "../../../kit/part-of";
import { takeTypedFirst } from "../../shared/creator-frame";
import { jumpLinks } from "../../shared/jump-links";
import { traitPicker } from "../../shared/trait-picker";
import { TRAIT_PRESETS } from "../../shared/traits";
import { itemsIn } from "../../shared/value-kinds";
import { CHARACTER_FIELDS } from "../fields";
import { sheetCard } from "../sheet-card";
import { characterStep } from "../step-page";
import { STEP_TEXTS } from "./texts";

/**
 * `traits` has to stay a group with one row: a hidden input is made for each row, under the same
 * fixed id that `more` looks up.
 */
const { traits, innerWorld, habits, preferences } = CHARACTER_FIELDS.personality;

export const characterPersonality = characterStep({
  step: "personality",
  number: 3,
  shortName: "Personality",
  back: { to: "creators/character/appearance", label: "Back to Character Appearance" },
  onward: {
    to: "creators/character/life",
    next: "Step 4 · Life & Story",
    noRoom:
      "This browser blocked draft storage. Your data cannot safely follow you to the next page. Nothing was uploaded.",
  },
  texts: {
    ...STEP_TEXTS,
    noRoom: "Your browser blocked local storage. Nothing was uploaded.",
    noRoomForCopy: "This browser could not save another copy of the draft. Try using a smaller portrait.",
    drafts: { ...STEP_TEXTS.drafts, none: "No drafts yet. Use Save Draft first." },
  },
  // The empty character-traits div and the trait-message line are filled by `more`, which finds
  // them by class and id.
  form: (research) => html`
    ${jumpLinks([
      { label: "Personality", sign: "✦", target: "personality" },
      { label: "Preferences", sign: "♡", target: "preferences" },
    ])}
    ${research}
    ${sheetCard({
      id: "personality",
      icon: "personality_traits",
      eyebrow: "THEIR INNER WORLD",
      title: "Personality & Traits",
      lead: "What makes them unmistakably them?",
      parts: [
        {
          title: "Personality Traits",
          lead: "Tap a few traits that describe your character. Add your own, too.",
          rows: traits,
          // The trait buttons write into a hidden field, so that the form can treat traits like any other fact.
          body: html`
            <div class="character-traits"></div>
            ${traits.map(({ path }) => html`<input type="hidden" id="personality_profile-traits" name="${path}">`)}
            <p class="step-hint" id="trait-message" aria-live="polite">
              Selected traits are saved as part of your character profile.
            </p>
          `,
        },
        {
          eyebrow: "BEYOND THE SURFACE",
          title: "Inner World",
          lead: "Strengths, fears, habits and values.",
          rows: innerWorld,
        },
        {
          eyebrow: "CHARACTER DEPTH",
          title: "Habits & Values",
          lead: "How they respond to the world around them.",
          rows: habits,
        },
      ],
    })}
    ${sheetCard({
      id: "preferences",
      icon: "preferences",
      eyebrow: "LITTLE THINGS THEY LOVE",
      title: "Preferences",
      lead: "Likes, dislikes, comforts and favourite things.",
      parts: [{ rows: preferences }],
      note: "All details are optional. Only fields you edit on this page change; your character’s Identity and Appearance are preserved.",
    })}
  `,
  // Runs on markup that is already in place, since it looks up the elements that the form has
  // drawn.
  more(root) {
    const field = partOf<HTMLInputElement>(root, "#personality_profile-traits");
    // A function and not a constant, because the input's value changes after the picker has been
    // built.
    const chosen = () => itemsIn(field.value);
    // Nothing keeps this AbortController, so the signal never fires and the picker is not stopped
    // through it.
    const picker = traitPicker(partOf(root, ".character-traits"), new AbortController().signal, {
      presets: TRAIT_PRESETS,
      chosen: chosen(),
      label: "Personality trait choices",
      add: "Add Custom",
      placeholder: "Add your own trait…",
      longest: 40,
      limit: { count: 30, text: "You can choose up to 30 traits." },
      none: "Type a trait first.",
      showsOwn: true,
      // This `traits` is the list of chosen words and hides the group of rows with the same name
      // above.
      changed(traits) {
        // ["Shy", "Bold"] becomes two lines. A hidden input keeps the line break, where a text
        // input would strip it.
        field.value = traits.join("\n");
        // Setting a value from code fires no event, so listeners would miss the change without
        // this one. It bubbles to reach those on a surrounding element.
        field.dispatchEvent(new Event("input", { bubbles: true }));
      },
      // The message line is aria-live, so that screen readers announce the added trait.
      added(trait) {
        partOf(root, "#trait-message").textContent = `Added ${trait}.`;
      },
    });
    takeTypedFirst(root, picker.takeTyped);
    // Reads the input afresh, so the buttons follow a value that was set by something other than a
    // tap.
    return () => picker.show(chosen());
  },
});
