/*
 * Runs the personality and preferences step: a trait picker and two cards of optional text fields,
 * all drawn from the `GROUPS` table. Mounting reads the initial data, draws the screen, fills the
 * inputs and then starts the picker, in that order, because the later parts look up elements the
 * drawing created. Each mount keeps the stored profile, the shown texts, the chosen traits and a
 * set of touched paths. Typing or picking marks a path as touched and reports a fresh copy of the
 * data; untouched values go back out in the form they came in.
 */
import { closestTo } from "../../kit/closest-to";
import { draw, html, type Markup } from "../../kit/html";
import { motionIsReduced } from "../../kit/motion";
import { partOf } from "../../kit/part-of";
import { publish } from "../../kit/publish";
import { type Fields, recordOf, wordOf } from "../../kit/read";
import { area, cardHead, closingNote, type Form, line, type Section, section, sectionMarkup } from "./fields";
import { type Mountable, mountable, onEntry, type StepOptions } from "./step-kit";
import { type TraitPicker, traitPicker } from "./trait-picker";
import { TRAIT_PRESETS, traitsFrom } from "./traits";

/**
 * `satisfies` checks the shape yet keeps the two literal keys, which is what lets `Group` be a
 * union of them and not plain `string`.
 */
const GROUPS = {
  personality_profile: [
    section("Inner World", "Their strengths, vulnerabilities and emotional makeup.", [
      area("strengths", "Strengths", "What are they naturally good at as a person?"),
      area("flaws", "Flaws", "Stubborn, impatient, too trusting…"),
      line("fears", "Fears", "Things they are afraid of…"),
      line("insecurities", "Insecurities", "What makes them feel vulnerable?"),
    ]),
    section("How They Act", "Little behaviours that make them feel human.", [
      line("habits", "Habits", "Small routines, quirks, tendencies…"),
      line("mannerisms", "Mannerisms", "Gestures, facial expressions, nervous tells…"),
      line("temper", "Temper", "How quickly do they lose their cool?"),
      line("humor", "Sense of Humour", "Dry, witty, goofy, dark…"),
      line("social_style", "Social Style", "Reserved, outgoing, observant…"),
    ]),
    section("Values & Boundaries", "The principles they live by.", [
      area("morals", "Morals", "What do they consider right or wrong?"),
      line("values", "Values", "What matters most to them?"),
      area("boundaries", "Boundaries", "Personal limits and non-negotiables…"),
    ]),
  ],
  preferences: [
    section("Likes & Interests", "What draws them in — and what pushes them away.", [
      area("likes", "Likes", "People, places, moments, little joys…"),
      area("dislikes", "Dislikes", "Things that bother or repel them…"),
      line("hobbies", "Hobbies", "Pastimes and interests…"),
    ]),
    section("Favourite Things", "The details that give them personality.", [
      line("favorite_foods", "Favourite Foods", "Their comfort meal or favourite dish…"),
      line("favorite_drinks", "Favourite Drinks", "Coffee, tea, lemonade…"),
      line("favorite_music", "Favourite Music", "Genres, bands, songs…"),
      line("favorite_books", "Favourite Books", "Stories they love…"),
      line("favorite_films", "Favourite Films", "Movies they revisit…"),
    ]),
    section("Little Comforts", "The small things that make a big difference.", [
      area("comforts", "Comforts", "What helps them feel safe or at ease?"),
      line("pet_peeves", "Pet Peeves", "Tiny annoyances they cannot stand…"),
      line("guilty_pleasures", "Guilty Pleasures", "Things they secretly enjoy…"),
    ]),
  ],
} satisfies Record<string, Section[]>;

type Group = keyof typeof GROUPS;
/**
 * Written by hand because `Object.keys` is typed as `string[]`. A group added to `GROUPS` must be
 * listed here too, or its fields are neither read nor returned; the compiler does not notice the
 * gap.
 */
const GROUP_KEYS: readonly Group[] = ["personality_profile", "preferences"];
const TRAITS = "personality_profile.traits";
/**
 * Used twice: as the `maxlength` of the inputs, which restrains typing only, and to cut loaded
 * text, which `maxlength` would let through.
 */
const LIMIT = 1000;

/**
 * Flattens the table to one row per field, so `strengths` becomes group `personality_profile`, key
 * `strengths` and path `personality_profile.strengths`. The path is the key of both `texts` and
 * `touched`.
 */
const FIELDS = GROUP_KEYS.flatMap((group) =>
  GROUPS[group].flatMap(({ fields }) => fields.map(({ key }) => ({ group, key, path: `${group}.${key}` }))),
);
/**
 * Traits are put in separately because the picker edits them and they have no row in `GROUPS`.
 * Frozen, since the same array is handed to outside callers.
 */
const FIELD_PATHS = Object.freeze([TRAITS, ...FIELDS.map(({ path }) => path)]);

export interface AdvancedPersonalityStep {
  getData(): Fields;
  validate(): boolean;
  getSelectedTraits(): string[];
  setData(data: Fields): void;
}

interface AdvancedPersonalityOptions extends StepOptions {
  onChange?: (data: Fields) => void;
}

declare global {
  interface Window {
    RerozoraPersonaAdvancedPersonality?: Mountable<AdvancedPersonalityOptions, AdvancedPersonalityStep> & {
      FIELD_PATHS: readonly string[];
      TRAIT_OPTIONS: readonly string[];
    };
  }
}

export function advancedPersonality(): void {
  publish("RerozoraPersonaAdvancedPersonality", { mount, FIELD_PATHS, TRAIT_OPTIONS: TRAIT_PRESETS });
}

const mount = mountable<AdvancedPersonalityOptions, AdvancedPersonalityStep>({
  rootClass: "spat-root",
  refusal: "Personality root must be an Element",
  emptiesRoot: true,
  draw(root, { initialData = {}, onChange }, life) {
    // The last data taken in, with unedited values in their original types. Edits stay in `texts`
    // and `traits` until `getData` lays them over a copy.
    let profile: Fields = {};
    let traits: string[] = [];
    const texts = new Map<string, string>();
    // Paths edited since the last `read`. Without it, `getData` would have to write back every
    // shown text, turning stored lists into strings and losing whatever was cut at the limit.
    const touched = new Set<string>();

    /** Takes the profile in; a text changes only when the given groups carry it. */
    function read(data: Fields, isFirst: boolean): void {
      // Cloned so that later changes to the caller's object do not reach the stored profile.
      const given = structuredClone(recordOf(data.profile));
      // Merges field by field inside both groups: stored `{strengths: "calm", flaws: "late"}` with
      // incoming `{flaws: "vain"}` keeps `calm` and takes `vain`. Any other part of the profile is
      // replaced whole by the incoming one.
      const groups = GROUP_KEYS.map((group) => [group, { ...recordOf(profile[group]), ...recordOf(given[group]) }]);
      profile = { ...profile, ...given, ...Object.fromEntries(groups) };
      for (const { group, key, path } of FIELDS) {
        // The first read fills every text, even for absent fields. Later reads skip fields the
        // data does not carry, so text being typed keeps its spaces.
        if (isFirst || Object.hasOwn(recordOf(given[group]), key)) {
          texts.set(path, shownText(recordOf(profile[group])[key]).slice(0, LIMIT));
        }
      }
      // The merged profile comes first, and the two top-level names count only when it holds null
      // or undefined. An empty list there still wins, so cleared traits stay cleared.
      traits = traitsFrom(recordOf(profile.personality_profile).traits ?? data.personalityTraits ?? data.traits);
      // What was just read is now the stored value, so earlier edits must no longer be laid over
      // it.
      touched.clear();
    }

    function getData(): Fields {
      const record = structuredClone(profile);
      for (const { group, key, path } of FIELDS) {
        // `read` has put an object under both groups, so there is one to write into. The write
        // reaches `record` only as long as `recordOf` returns the object itself and not a copy. An
        // edited `likes` of " tea " goes out as "tea".
        if (touched.has(path)) recordOf(record[group])[key] = (texts.get(path) ?? "").trim();
      }
      if (touched.has(TRAITS)) recordOf(record.personality_profile).traits = [...traits];
      return { profile: record };
    }

    function tell(): void {
      const data = getData();
      // The callback runs before the event and both share one `data` object, so a change the
      // callback makes to it shows in the event. `setData` also ends here, so a callback that
      // calls `setData` unconditionally would loop.
      onChange?.(data);
      const detail = { section: "personality-preferences", data };
      root.dispatchEvent(new CustomEvent("rerozora:persona-advanced-personality-change", { bubbles: true, detail }));
    }

    function showTexts(): void {
      for (const { group, key, path } of FIELDS) {
        // The selector must match the id built in `formOf`. Textareas are covered by the input
        // type as well, since only `value` is used, and setting it from script fires no input
        // event.
        partOf<HTMLInputElement>(root, `#spat-${group}-${key}`).value = texts.get(path) ?? "";
      }
    }

    function showCount(): void {
      const { length } = traits;
      draw(
        partOf(root, ".spat-chosen"),
        length
          ? html`<span class="spat-dot" aria-hidden="true">●</span> ${length} ${length === 1 ? "trait" : "traits"} selected`
          : html`<span class="spat-dot" aria-hidden="true">○</span> Choose a few traits to get started`,
      );
    }

    // Comes first because `showTexts` and the picker both start from what it stores.
    read(initialData, true);
    draw(root, screen());
    showTexts();
    const picker: TraitPicker = traitPicker(partOf(root, ".spat-traits"), life, {
      presets: TRAIT_PRESETS,
      chosen: traits,
      label: "Personality trait choices",
      add: "Add Custom Trait",
      placeholder: "Your custom trait…",
      tooLong: "Traits must be 32 characters or shorter.",
      changed(chosen) {
        traits = chosen;
        // Records that the picker now decides the traits, even when the choice is emptied, so
        // `getData` writes them.
        touched.add(TRAITS);
        showCount();
        tell();
      },
    });
    showCount();

    onEntry(root, life, (field) => {
      // Both halves come from the markup: `data-group` from `formOf` and `data-field` from
      // `fieldMarkup`. Together they give a path such as `preferences.likes`.
      const path = `${field.dataset.group}.${field.dataset.field}`;
      texts.set(path, field.value);
      touched.add(path);
      tell();
    });
    root.addEventListener("click", jump, { signal: life });

    return {
      getData,
      validate: () => true,
      // A copy, so callers can sort or change it without altering the step's own list.
      getSelectedTraits: () => [...traits],
      setData(data) {
        // Folds pending edits into the profile before `read` clears the touched set; otherwise an
        // edit to a field the new data leaves out would vanish from later results.
        profile = recordOf(getData().profile);
        read(data, false);
        showTexts();
        picker.show(traits);
        showCount();
        tell();
      },
    };
  },
});

/**
 * Makes a stored value fit a text box: `["tea", "rain"]` shows as "tea, rain", and `false` as the
 * word "false". The stored list itself is untouched until the member edits the field.
 */
const shownText = (value: unknown): string => {
  if (Array.isArray(value)) return value.map(String).join(", ");
  return typeof value === "boolean" ? String(value) : wordOf(value);
};

/** The page's address holds the creator's own step, so the links move the view themselves. */
function jump(event: MouseEvent): void {
  const link = closestTo(event, "[data-jump]");
  const heading = link && document.getElementById(link.dataset.jump ?? "");
  // Clicks outside a jump link, or on one whose target is absent, leave here before
  // `preventDefault` and keep their normal effect.
  if (!heading) return;
  event.preventDefault();
  heading.scrollIntoView({ behavior: motionIsReduced() ? "auto" : "smooth", block: "start" });
  // A heading cannot take focus by default; -1 allows it from script without adding a stop to the
  // Tab order. `preventScroll` then keeps the focus call from disturbing the smooth scroll.
  heading.tabIndex = -1;
  heading.focus({ preventScroll: true });
}

const formOf = (group: Group): Form => ({
  prefix: "spat",
  limit: LIMIT,
  id: ({ key }) => `spat-${group}-${key}`,
  marks: () => ({ "data-group": group }),
});

const sections = (group: Group): Markup[] => GROUPS[group].map((each) => sectionMarkup(formOf(group), each));

const screen = (): Markup => html`
  <nav class="spat-jump" aria-label="Jump between the editor sections">
    <a href="#spat-personality" data-jump="spat-personality" aria-current="true"><span aria-hidden="true">✧</span> Personality</a>
    <a href="#spat-preferences" data-jump="spat-preferences"><span aria-hidden="true">♡</span> Preferences</a>
  </nav>
  <section class="card step-card spat-card">
    ${cardHead({
      prefix: "spat",
      head: "card-head",
      symbol: "badge",
      icon: "personality_traits",
      eyebrow: "YOUR PERSONA · ADVANCED CREATION",
      title: "Personality",
      titleId: "spat-personality",
      lead: "The details that make them feel alive.",
    })}
    <section class="step-section">
      <h3>Personality Traits <span class="step-optional">OPTIONAL</span></h3>
      <p class="step-caption">Choose what fits them best. Add your own, too.</p>
      <div class="spat-traits"></div>
      <p class="step-hint spat-chosen" aria-live="polite"></p>
    </section>
    ${sections("personality_profile")}
  </section>
  <section class="card step-card spat-card">
    ${cardHead({
      prefix: "spat",
      head: "card-head",
      symbol: "badge",
      icon: "preferences",
      eyebrow: "THE LITTLE DETAILS",
      title: "Preferences",
      titleId: "spat-preferences",
      lead: "The things that make them uniquely them.",
    })}
    ${sections("preferences")}
  </section>
  ${closingNote("spat", "All these details are optional. Your Persona’s appearance, identity and other information stay safe as you move between sections.")}`;
