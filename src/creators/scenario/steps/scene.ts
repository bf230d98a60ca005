/*
 * Builds step five of the Advanced Scenario form: the opening location, who is present, the
 * opening texts and the scenario's rules. Text fields are tied to the draft by their paths, while
 * the place choice, the cast and the rules are handled by three separate parts. Each part is set
 * up once and hands back a function that redraws it, and show() runs those after writing the
 * starting date line. The date itself belongs to the timeline step and is merely displayed here,
 * with a link back for editing.
 */
import { html } from "../../../kit/html";
import { partOf } from "../../../kit/part-of";
import { publish } from "../../../kit/publish";
import type { Fields } from "../../../kit/read";
import { mark, panel, textField } from "../panels";
import { presentCast } from "../parts/present-cast";
import { ruleList } from "../parts/scenario-rules";
import { placeChoice } from "../parts/starting-place";
import type { Scenario } from "../record";
import type { SceneSetup } from "../scene";
import { type Autofill, autofillButton, autofillPanel, scenarioStep, stepLink } from "../step-page";
import { scenarioTexts } from "../texts";
import { startOf } from "../timeline";

/**
 * Describes the object published at the end of the setup function. The name must stay equal to the
 * string given to publish.
 */
declare global {
  interface Window {
    RerozoraScenarioAdvancedStep5?: { snapshot(): Fields; scope: readonly string[]; getScene(): SceneSetup };
  }
}

/**
 * Published as it stands for outside readers. These dotted names are separate from the draft's own
 * paths such as "sceneSetup.situation", so renaming one does not affect the other.
 */
const SCOPE = [
  "starting_scene.location",
  "starting_scene.present_cast",
  "starting_scene.situation",
  "starting_situation",
  "hard_scenario_rules",
];

/**
 * Shared by the panel markup and the button setup, which keeps the wording the same in both.
 */
const AUTOFILL: Autofill = {
  lead: "Only the opening scene and scenario rules.",
  title: "Starting Scene Research",
  covers: "Location · Present Cast · Situation · Rules",
  hint: "Any proposed facts will require your approval.",
};

/**
 * Prefixes a field name with its section of the draft: "situation" becomes "sceneSetup.situation".
 * Using it in both the entries and the text fields keeps the two spellings identical.
 */
const fieldPath = (name: string) => `sceneSetup.${name}`;

/**
 * A path has to match between the entries, which set the length limit, and the text field that
 * edits it. The opening message is stored under "carry" rather than "sceneSetup", so its path is
 * written out in full in both places. The select, the lists and the counters start empty in the
 * markup and are filled once the setup function runs.
 */
export const scenarioScene = scenarioStep({
  number: 5,
  title: "Starting Scene",
  lead: "Set the stage. Let the story breathe.",
  jumps: [
    { label: "Location", target: "scene-location" },
    { label: "On Scene", target: "scene-cast" },
    { label: "Opening", target: "scene-opening" },
  ],
  entries: [
    { path: fieldPath("customLocation"), limit: 160 },
    { path: fieldPath("customDetail"), limit: 1200 },
    { path: fieldPath("situation"), limit: 2000 },
    { path: "carry.opening", limit: 4000 },
  ],
  back: { to: "creators/scenario/timeline", label: "Timeline & Events" },
  onward: { to: "creators/scenario/review", next: "Final Details & Review" },
  texts: scenarioTexts({
    notKept: "Storage unavailable; keep this page open.",
    copied:
      "Starting Scene & RP Rules are saved on this device with your cast, relationships, known places and timeline. Nothing was sent.",
    none: "No saved Advanced Scenario drafts yet.",
    // A saved text of "Harbour" reads "Harbour · Starting Scene"; an empty one gives "Local draft"
    // with no suffix.
    about: (_, saved) => (saved ? `${saved} · Starting Scene` : "Local draft"),
  }),
  form: html`
    ${panel({
      id: "scene-date",
      icon: "date_timeline",
      title: "Starting Date & Time",
      lead: "Carried over from your timeline.",
      body: html`
        <p class="story-start" id="start-readout"></p>
        ${stepLink("Edit Date & Time in Step 4 →", "creators/scenario/timeline", "timeline-era")}
      `,
    })}
    ${panel({
      id: "scene-location",
      icon: "locations",
      title: "Starting Location",
      lead: "Where does the opening scene happen?",
      body: html`
        <div class="step-field">
          <label for="place">Choose a Known Place${mark("optional")}</label>
          <select id="place"></select>
          <p class="step-hint">This list comes directly from Known Places in Step 3.</p>
        </div>
        <div id="place-details"></div>
        <div data-own-place>
          ${textField({
            path: fieldPath("customLocation"),
            label: "New Starting Location",
            placeholder: "E.g. A hidden rooftop garden",
          })}
          ${textField({
            path: fieldPath("customDetail"),
            label: "What is this place like?",
            rows: 3,
            placeholder: "Describe the atmosphere, layout, and important objects…",
          })}
        </div>
        ${stepLink("Edit Known Places in Step 3 →", "creators/scenario/world", "world-places")}
        <p class="step-hint">A new location can be saved here without changing your existing places.</p>
      `,
    })}
    ${panel({
      id: "scene-cast",
      icon: "on_scene",
      title: "Characters On Scene",
      lead: "Who is physically present at the start?",
      body: html`
        <p class="list-head">
          <span class="step-filled" id="present-count"></span>
          <span class="step-caption">Selected cast from Step 2</span>
        </p>
        <div class="entry-list" id="present"></div>
        <p class="step-hint">
          Off-scene characters stay in your cast. Selecting someone here never gives the AI control of your Persona.
        </p>
        ${stepLink("Edit Characters & Relationships in Step 2 →", "creators/scenario/cast")}
        <div id="connections"></div>
      `,
    })}
    ${panel({
      id: "scene-opening",
      icon: "opening_message",
      title: "Opening Scene",
      lead: "The moment just before the first RP turn.",
      body: html`
        ${textField({
          path: fieldPath("situation"),
          label: "Initial Situation",
          must: "optional",
          rows: 4,
          counts: true,
          placeholder: "The festival has just begun when the harbour bell rings, though nobody stands near it…",
        })}
        ${textField({
          path: "carry.opening",
          label: "Opening Message",
          must: "required",
          rows: 6,
          counts: true,
          placeholder:
            "Write the scene's introduction, environmental details, and NPC dialogue. Leave your player's response to them…",
          hint: "A good opening gives the player room to respond. Don't write their actions, dialogue, or thoughts.",
        })}
      `,
    })}
    ${panel({
      id: "scene-rules",
      icon: "narrative_boundaries",
      title: "RP Rules & Boundaries",
      lead: "Protect the scenario's canon and player agency.",
      body: html`
        <p class="step-note">
          <span>
            <strong>Persona Agency — Always On</strong><br>The AI controls NPCs and the environment, never the user's
            Persona dialogue, actions, thoughts, or decisions. This cannot be disabled by scenario rules.
          </span>
        </p>
        <div class="list-head">
          <h3>Scenario-Specific Rules</h3>
          <span class="step-filled" id="rule-count"></span>
          <button type="button" class="button quiet" id="add-rule">+ Add Rule</button>
        </div>
        <div class="entry-list" data-list="rules"></div>
        <p class="step-hint">
          Examples: keep canon identities consistent, respect established knowledge boundaries, don't reveal secrets
          without evidence, and maintain the story's chosen tone.
        </p>
      `,
    })}
    ${autofillPanel(AUTOFILL)}
  `,
  // Sets up the parts, draws the page once, then publishes the read access. The form's markup must
  // already be in root, because the readout is looked up there.
  more(root, tools) {
    const { now, page } = tools;
    // Calling the three functions does the one-time setup; what they return are the redraw
    // functions. A new part added to this array is redrawn by show() with no further change.
    const parts = [placeChoice(root, tools), presentCast(root, tools), ruleList(root, tools)];
    autofillButton(root, page, AUTOFILL);
    // Safe to repeat, as it reruns the redraw functions and not the setup calls above. The start
    // line is worked out again each time because the date can be changed in Step 4.
    function show(): void {
      partOf(root, "#start-readout").textContent = startLine(now());
      for (const each of parts) each();
    }
    // The first draw happens here, so the containers are filled before the step is handed back.
    show();
    publish("RerozoraScenarioAdvancedStep5", {
      // Cloned at call time: the caller gets the draft as it is then, and editing the result
      // leaves the draft unchanged.
      snapshot: () => structuredClone(now()),
      scope: SCOPE,
      // The same copying applies to this narrower view, which holds the scene section alone. The
      // opening message is stored elsewhere in the draft and is therefore not included.
      getScene: () => structuredClone(now().sceneSetup),
    });
    // No separate update is returned, unlike in the timeline step; show() is this step's one
    // redraw function.
    return { show };
  },
});

/**
 * Gives the one-line summary of when the story starts, or a prompt to set it. The date decides: a
 * time without a date still yields the prompt, because a time alone does not fix the start.
 */
function startLine({ timelineSetup }: Scenario): string {
  const { date, time } = startOf(timelineSetup);
  // Any mode other than "real" is labelled as fictional.
  const calendar = timelineSetup.startingDateMode === "real" ? "Real calendar" : "Fictional calendar";
  // Empty parts are dropped before joining, so no stray separator appears. In real mode, the date
  // "2031-04-02" with no time gives "Real calendar · 2031-04-02"; with the time "18:30" it ends in
  // " · 18:30".
  return date ? [calendar, date, time].filter(Boolean).join(" · ") : "Not set yet — choose a date and time in Step 4.";
}
