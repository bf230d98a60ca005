/*
 * Draws the personality and preferences step of the advanced persona creator and keeps it in line
 * with the persona's record. One table of sections feeds the markup, the record form and the
 * published field paths, so the three stay in the same order. Text fields go through the record
 * form, while the chosen traits are a list of their own, shared by the trait picker, the count
 * line below it and the step's methods. The screen has to be drawn before the form and the picker
 * are set up, because both work on elements inside it.
 */
import { jump, jumpLinks } from "../../creators/shared/jump-links";
import { type Mountable, type StepController, type StepOptions, step } from "../../creators/shared/mounted-step";
import type { SheetGroup } from "../../creators/shared/person-sheet";
import { changesOf, factIn, recordForm } from "../../creators/shared/record-form";
import {
  area,
  cardHead,
  closingNote,
  type Form,
  type GroupFields,
  line,
  type Section,
  sectionMarkup,
} from "../../creators/shared/step-cards";
import { traitPicker } from "../../creators/shared/trait-picker";
import { TRAIT_PRESETS, traitsFrom } from "../../creators/shared/traits";
import { draw, html, type Markup } from "../../kit/html";
import { partOf } from "../../kit/part-of";
import { pluralize } from "../../kit/pluralize";
import { publish } from "../../kit/publish";
import { inAllPlaces } from "../persona-record";
import { profileSection } from "./profile-section";

/**
 * Hands profileSection its own settings, which replace that function's default object as a whole.
 * Fields of this step therefore get a limit of 1000 and not 4000.
 */
const inGroup = <Group extends SheetGroup>(group: Group, title: string, caption: string, asked: GroupFields<Group>) =>
  profileSection(group, title, caption, asked, { limit: 1000, between: ", " });

/**
 * Each outer key has to equal the group named in its inGroup calls: element ids are built from the
 * outer key, but record paths from the group in the rows. `satisfies` keeps the two literal keys,
 * from which the Group type is taken.
 */
const GROUPS = {
  personality_profile: [
    inGroup("personality_profile", "Inner World", "Their strengths, vulnerabilities and emotional makeup.", {
      strengths: area("What are they naturally good at as a person?"),
      flaws: area("Stubborn, impatient, too trusting…"),
      fears: line("Things they are afraid of…"),
      insecurities: line("What makes them feel vulnerable?"),
    }),
    inGroup("personality_profile", "How They Act", "Little behaviours that make them feel human.", {
      habits: line("Small routines, quirks, tendencies…"),
      mannerisms: line("Gestures, facial expressions, nervous tells…"),
      temper: line("How quickly do they lose their cool?"),
      humor: line("Dry, witty, goofy, dark…"),
      social_style: line("Reserved, outgoing, observant…"),
    }),
    inGroup("personality_profile", "Values & Boundaries", "The principles they live by.", {
      morals: area("What do they consider right or wrong?"),
      values: line("What matters most to them?"),
      boundaries: area("Personal limits and non-negotiables…"),
    }),
  ],
  preferences: [
    inGroup("preferences", "Likes & Interests", "What draws them in — and what pushes them away.", {
      likes: area("People, places, moments, little joys…"),
      dislikes: area("Things that bother or repel them…"),
      hobbies: line("Pastimes and interests…"),
    }),
    inGroup("preferences", "Favourite Things", "The details that give them personality.", {
      favorite_foods: line("Their comfort meal or favourite dish…"),
      favorite_drinks: line("Coffee, tea, lemonade…"),
      favorite_music: line("Genres, bands, songs…"),
      favorite_books: line("Stories they love…"),
      favorite_films: line("Movies they revisit…"),
    }),
    inGroup("preferences", "Little Comforts", "The small things that make a big difference.", {
      comforts: area("What helps them feel safe or at ease?"),
      pet_peeves: line("Tiny annoyances they cannot stand…"),
      guilty_pleasures: line("Things they secretly enjoy…"),
    }),
  ],
} satisfies Record<string, Section[]>;

type Group = keyof typeof GROUPS;
/**
 * Rows in screen order, 12 from personality_profile and 11 from preferences. A field added to
 * GROUPS gets its markup, its form entry and its published path without a further edit.
 */
const ENTRIES = Object.values(GROUPS).flatMap((sections) => sections.flatMap(({ rows }) => rows));
/**
 * Kept out of ENTRIES because the traits are a list that the picker edits, not a field that the
 * record form fills. Reading and changing them therefore goes through this entry by hand.
 */
const TRAITS = inAllPlaces({ path: "profile.personality_profile.traits" });
/**
 * Paths are relative to the profile, such as "preferences.hobbies". The traits come first and are
 * written out here, as ENTRIES lacks them, which makes 24 paths in total.
 */
const FIELD_PATHS = Object.freeze([
  "personality_profile.traits",
  ...ENTRIES.map(({ group, key }) => `${group}.${key}`),
]);

export interface AdvancedPersonalityStep extends StepController {
  /**
   * Returns a copy, so a caller that changes the array doesn't change the step's own list.
   */
  getSelectedTraits(): string[];
  /** Adds the trait that is still in the field. */
  takeTyped(): void;
}

declare global {
  interface Window {
    RerozoraPersonaAdvancedPersonality?: Mountable<StepOptions, AdvancedPersonalityStep> & {
      FIELD_PATHS: readonly string[];
      TRAIT_OPTIONS: readonly string[];
    };
  }
}

/**
 * Reads `mount`, a const further down, so it can't be called before this module has finished
 * loading.
 */
export function advancedPersonality(): void {
  publish("RerozoraPersonaAdvancedPersonality", { mount, FIELD_PATHS, TRAIT_OPTIONS: TRAIT_PRESETS });
}

const mount = step<StepOptions, Pick<AdvancedPersonalityStep, "getSelectedTraits" | "takeTyped">>({
  rootClass: "spat-root",
  refusal: "Personality root must be an Element",
  emptiesRoot: true,
  event: { name: "rerozora:persona-advanced-personality-change", detail: { section: "personality-preferences" } },
  draw(root, { record, change }, _, signal) {
    // The list that the count and getSelectedTraits read. It is replaced, not edited in place,
    // both when the picker reports a change and when the host shows newer data.
    let traits = traitsFrom(factIn(record, TRAITS));

    // Redraws the content of a live region that itself stays in the page, so that screen readers
    // can announce the new count. With no traits it shows the hollow dot and an invitation instead
    // of a number.
    function showCount(): void {
      const { length } = traits;
      draw(
        partOf(root, ".spat-chosen"),
        length
          ? html`<span class="spat-dot" aria-hidden="true">●</span> ${pluralize(length, "trait")} selected`
          : html`<span class="spat-dot" aria-hidden="true">○</span> Choose a few traits to get started`,
      );
    }

    draw(root, screen());
    const form = recordForm(root, signal, { entries: ENTRIES, record, changed: change });
    const picker = traitPicker(partOf(root, ".spat-traits"), signal, {
      presets: TRAIT_PRESETS,
      chosen: traits,
      label: "Personality trait choices",
      add: "Add Custom Trait",
      placeholder: "Your custom trait…",
      tooLong: "Traits must be 32 characters or shorter.",
      // The new list is stored first, because showCount reads `traits` and not the argument.
      changed(chosen) {
        traits = chosen;
        showCount();
        change(changesOf(TRAITS, chosen));
      },
    });
    // The screen leaves the count line empty, so it needs a first drawing before the member
    // touches the picker.
    showCount();
    // A trait that is typed but not yet added would be lost on leaving. popstate covers moves
    // through the history within the page, pagehide covers the page itself going away. The signal
    // takes both listeners off the window, which outlives the step.
    for (const leaving of ["popstate", "pagehide"]) {
      window.addEventListener(leaving, picker.takeTyped, { signal });
    }
    root.addEventListener("click", jump, { signal });

    return {
      // Nothing in this step is required, so the answer is always true. The call matters for its
      // side effect: a half-entered trait is taken before the step is left.
      check() {
        picker.takeTyped();
        return true;
      },
      // The form knows nothing of the traits, so they are read from the new record separately.
      // They must be assigned before the picker and the count are refreshed, or the count would
      // show the old list.
      show(now) {
        form.show(now);
        traits = traitsFrom(factIn(now, TRAITS));
        picker.show(traits);
        showCount();
      },
      more: { getSelectedTraits: () => [...traits], takeTyped: picker.takeTyped },
    };
  },
});

const formOf = (group: Group): Form => ({
  prefix: "spat",
  // The group is part of the id, which keeps the two cards apart: hobbies becomes
  // "spat-preferences-hobbies".
  id: ({ key }) => `spat-${group}-${key}`,
  marks: () => ({ "data-group": group }),
});

const sections = (group: Group): Markup[] => GROUPS[group].map((each) => sectionMarkup(formOf(group), each));

/**
 * The title ids have to equal the targets of the jump links. The empty "spat-traits" and
 * "spat-chosen" elements are places that `draw` above fills with the picker and the count.
 */
const screen = (): Markup => html`
  ${jumpLinks([
    { label: "Personality", target: "spat-personality" },
    { label: "Preferences", target: "spat-preferences" },
  ])}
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
  ${closingNote(
    "spat",
    "All these details are optional. Your Persona’s appearance, identity and other information stay safe as you move between sections.",
  )}
`;
