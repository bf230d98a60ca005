/*
 * Draws two sliders whose steps stand for words, and saves the chosen word in the story's
 * settings. While a slider moves, only its label and its filled part are updated; letting go saves
 * the word. Listeners sit on the surrounding place, so they keep working when the sliders inside
 * are drawn again.
 */
import { draw, html, type Markup } from "../../../kit/html";
import { reasonOf } from "../../../kit/reason";
import { toast } from "../../app/toast";
import type { Mount } from "../../app/tool";
import type { RpSettings } from "../../model/story-data";

/**
 * A slider's value is a position in its words, so their order is the order on screen. Each name is
 * also the key of the setting that it changes.
 */
const SLIDERS = [
  { name: "creativity", label: "Creativity", words: ["Grounded", "Balanced", "Expressive", "Wild"] },
  { name: "variety", label: "Writing Variety", words: ["Focused", "Balanced", "Varied"] },
] as const;
type Slider = (typeof SLIDERS)[number];

/** Sliders that move from word to word. The word is saved when the member lets go of the slider. */
export const writingSliders: Mount = (app, place) => {
  const { model } = app;
  const lifetime = new AbortController();
  const sliderOf = (target: EventTarget | null) =>
    target instanceof HTMLInputElement ? SLIDERS.find(({ name }) => name === target.name) : undefined;

  // The cast does no harm for other targets: sliderOf finds no slider for them, and updateSlider
  // then returns at once.
  place.addEventListener("input", ({ target }) => updateSlider(target as HTMLInputElement, sliderOf(target)), lifetime);
  place.addEventListener(
    "change",
    ({ target }) => {
      const slider = sliderOf(target);
      if (!slider) return;
      // The field's value is text, so "2" on the variety slider becomes 2 and gives "Varied".
      const word = slider.words[Number((target as HTMLInputElement).value)] ?? slider.words[0];
      // A change that was made but couldn't be stored yet resolves to "later", and a failed one
      // rejects. The member is told in both cases.
      model
        .change(({ settings }) => {
          settings[slider.name] = word;
        })
        .then(
          (outcome) => outcome === "later" && toast(app, model.texts.later),
          (failure: unknown) => toast(app, reasonOf(failure, "This could not be saved. Please try again.")),
        );
    },
    lifetime,
  );

  const show = () => {
    // Drawing again while a slider has the focus could interrupt a drag or a move by keyboard. Its
    // word and progress are already kept current by updateSlider.
    if (!place.contains(document.activeElement)) {
      draw(place, html`${SLIDERS.map((slider) => sliderMarkup(slider, model.data.settings))}`);
    }
  };
  show();
  return { update: show, destroy: () => lifetime.abort() };
};

function sliderMarkup({ name, label, words }: Slider, settings: RpSettings): Markup {
  const at = placeOf(words, settings[name]);
  return html`<label class="writing-slider">
    <span>${label}</span>
    <output>${words[at]}</output>
    <input type="range" name="${name}" min="0" max="${words.length - 1}" step="1" value="${at}"
      aria-valuetext="${words[at]}" style="--slider-progress: ${progressOf(at, words)}">
  </label>`;
}

/** The position of a word. An unknown one counts as the first. */
const placeOf = (words: readonly string[], word: string): number => Math.max(0, words.indexOf(word));

/**
 * The last word has to give 100%, so this divides by the number of steps, not of words. The second
 * of four words gives 33%. A slider needs at least two words, or this would divide by zero.
 */
const progressOf = (at: number, words: readonly string[]): string => `${Math.round((100 * at) / (words.length - 1))}%`;

function updateSlider(field: HTMLInputElement, slider: Slider | undefined): void {
  if (!slider) return;
  const at = Number(field.value);
  const word = slider.words[at] ?? "";
  // Lets a screen reader say the word instead of the bare number.
  field.setAttribute("aria-valuetext", word);
  field.style.setProperty("--slider-progress", progressOf(at, slider.words));
  const shown = field.closest("label")?.querySelector("output");
  if (shown) shown.textContent = word;
}
