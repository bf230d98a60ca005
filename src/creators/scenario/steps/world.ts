/*
 * Builds the World & Setting page of the scenario creator and connects it to the draft. The three
 * texts go to `scenarioStep` as `entries`, and their fields come from `textField` under the same
 * paths. The four lists take another way: `worldListMarkup` puts them into the form, and `more`
 * then starts one `worldList` for each on the finished page. Both names come from `WORLD_TEXTS`
 * and `WORLD_LISTS`, which also make up the published scope.
 */
import { html } from "../../../kit/html";
import { publish } from "../../../kit/publish";
import type { Fields } from "../../../kit/read";
import { panel, textField } from "../panels";
import { worldList, worldListMarkup } from "../parts/world-lists";
import { type Autofill, autofillButton, autofillPanel, scenarioStep } from "../step-page";
import { scenarioTexts } from "../texts";
import { WORLD_LISTS, WORLD_TEXTS, type WorldSetup } from "../world";

/**
 * Optional because nothing here fills it before `more` runs, so code that reads it must expect
 * `undefined`.
 */
declare global {
  interface Window {
    RerozoraScenarioAdvancedStep3?: { snapshot(): Fields; scope: readonly string[]; getWorld(): WorldSetup };
  }
}

/**
 * These are bare names such as "locations", while the paths of the form carry the prefix, as in
 * "worldSetup.history_backstory".
 */
const SCOPE = [...WORLD_TEXTS, ...WORLD_LISTS];

/**
 * One object for both the panel's markup and its button, so that the two can't disagree about what
 * is researched.
 */
const AUTOFILL: Autofill = {
  lead: "Research only World & Setting fields for this stage.",
  title: "World Research",
  covers: "Locations · Factions · History · Rules · Objects",
  hint: "Suggestions will require your approval and won’t overwrite your work.",
};

/**
 * Each jump's `target` has to equal the `id` of a panel in `form`, and each path in `entries` the
 * `path` of a text field there. A text added to `WORLD_TEXTS` gets its entry by itself, but its
 * field must be added by hand.
 */
export const scenarioWorld = scenarioStep({
  number: 3,
  title: "World & Setting",
  lead: "Give your story a place to belong.",
  jumps: [
    { label: "Overview", target: "world-overview" },
    { label: "Locations", target: "world-places" },
    { label: "World Rules", target: "world-rules" },
  ],
  entries: WORLD_TEXTS.map((text) => ({ path: `worldSetup.${text}`, limit: 2000 })),
  back: { to: "creators/scenario/cast", label: "Characters" },
  onward: { to: "creators/scenario/timeline", next: "Timeline & Events" },
  texts: scenarioTexts({
    notKept: "Local storage unavailable; your changes may not persist.",
    copied: "World & Setting is saved locally along with your existing scenario and characters. Nothing was sent.",
    none: "No saved Advanced Scenario drafts yet.",
    // Without a saved time the line reads "Local · World & Setting".
    about: (_, saved) => `${saved || "Local"} · World & Setting`,
  }),
  form: html`
    ${panel({
      id: "world-overview",
      icon: "overview",
      title: "World Overview",
      lead: "The history and state of the world around your cast.",
      body: html`
        ${textField({
          path: "worldSetup.history_backstory",
          label: "World History",
          must: "optional",
          rows: 4,
          counts: true,
          hint: "Events and background facts that exist before the RP begins.",
          placeholder: "Long ago, the kingdom sealed away a dangerous artifact beneath the palace…",
        })}
        ${textField({
          path: "worldSetup.current_state",
          label: "Current World State",
          must: "optional",
          rows: 4,
          counts: true,
          hint: "What is true about the world at the story's starting point?",
          placeholder: "The city is preparing for the lunar festival. The northern gates remain under guard…",
        })}
        ${textField({
          path: "worldSetup.physical_continuity",
          label: "Physical Continuity",
          must: "optional",
          rows: 4,
          counts: true,
          hint: "Stable physical details: geography, buildings, layouts, lasting damage.",
          placeholder: "The old observatory is above the eastern courtyard. The bridge has been broken for years…",
        })}
      `,
    })}
    ${panel({
      id: "world-places",
      icon: "locations",
      title: "Places & Powers",
      lead: "Create houses, bars, workplaces, recurring locations, and the groups that shape the setting.",
      body: html`${worldListMarkup("locations")}${worldListMarkup("groups_factions")}`,
    })}
    ${panel({
      id: "world-rules",
      icon: "world_rules",
      title: "Rules & Important Objects",
      lead: "What stays consistent as the story develops?",
      body: html`
        ${worldListMarkup("world_rules")}
        ${worldListMarkup("important_objects")}
        <p class="step-note">
          Stable world facts belong here. Timeline and opening-scene details will be handled in later steps.
        </p>
      `,
    })}
    ${autofillPanel(AUTOFILL)}
  `,
  more(root, tools) {
    // The result is one function per list, in the order of `WORLD_LISTS`, for `show` to call.
    const lists = WORLD_LISTS.map((list) => worldList(root, tools, list));
    const show = () => {
      for (const each of lists) each();
    };
    // Shows the lists once at the start; `show` is also returned, so that the step can call it
    // again later.
    show();
    autofillButton(root, tools.page, AUTOFILL);
    publish("RerozoraScenarioAdvancedStep3", {
      // A copy, so that a caller who changes the result doesn't change the draft behind the page's
      // back.
      snapshot: () => structuredClone(tools.now()),
      scope: SCOPE,
      getWorld: () => structuredClone(tools.now().worldSetup),
    });
    return { show };
  },
});
