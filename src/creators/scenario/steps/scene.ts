import { attributes, draw, html, type Markup } from "../../../kit/html";
import { newId } from "../../../kit/ids";
import { partOf } from "../../../kit/part-of";
import { publish } from "../../../kit/publish";
import type { Fields } from "../../../kit/read";
import { redraw } from "../../../kit/redraw";
import { portraitStyle } from "../../../persona-components/portrait-cell";
import { onEntry } from "../../shared/controls";
import { editEntry, trimmed } from "../entry-editor";
import { entryList, withEntry } from "../entry-list";
import { mark, panel, textField } from "../panels";
import type { Scenario } from "../record";
import { counted } from "../review";
import { OWN_PLACE, type ScenarioRule, type SceneSetup } from "../scene";
import type { People } from "../sheets";
import { type Autofill, autofillPanel, explainsAutofill, type StepTools, scenarioStep, stepLink } from "../step-page";
import { startOf } from "../timeline";
import { scenarioWords } from "../words";
import "./scene.css";

declare global {
  interface Window {
    RerozoraScenarioAdvancedStep5?: { snapshot(): Fields; scope: readonly string[]; getScene(): SceneSetup };
  }
}

const SCOPE = [
  "starting_scene.location",
  "starting_scene.present_cast",
  "starting_scene.situation",
  "starting_situation",
  "hard_scenario_rules",
];

const AUTOFILL: Autofill = {
  lead: "Only the opening scene and scenario rules.",
  title: "Starting Scene Research",
  covers: "Location · Present Cast · Situation · Rules",
  hint: "Live research remains disabled until backend extraction is restricted to these fields. Any proposed facts will require your approval.",
  notice: [
    `Stage-scoped scenario research is not deployed yet. The intended scope is: ${SCOPE.join(", ")}. No Internet search or AI request is made in this preview.`,
  ],
};

const place = (name: string) => `sceneSetup.${name}`;

export const scenarioScene = scenarioStep({
  number: 5,
  title: "Starting Scene",
  lead: "Set the stage. Let the story breathe.",
  jumps: [
    { sign: "◇", label: "Location", target: "scene-location" },
    { sign: "✦", label: "On Scene", target: "scene-cast" },
    { sign: "✧", label: "Opening", target: "scene-opening" },
  ],
  entries: [
    { path: place("customLocation"), limit: 160 },
    { path: place("customDetail"), limit: 1200 },
    { path: place("situation"), limit: 2000 },
    { path: "carry.opening", limit: 4000 },
  ],
  back: { to: "creators/scenario/timeline", label: "Timeline & Events" },
  onward: { to: "creators/scenario/review", next: "Final Details & Review" },
  words: scenarioWords({
    notKept: "Storage unavailable; keep this page open.",
    copied: [
      "Draft Saved",
      "Starting Scene & RP Rules are saved on this device with your cast, relationships, known places and timeline. Nothing was sent to production.",
    ],
    none: "No saved Advanced Scenario drafts yet.",
    about: (_, saved) => (saved ? `${saved} · Starting Scene` : "Local draft"),
  }),
  form: html`
    ${panel({
      ...{
        id: "scene-date",
        icon: "date_timeline",
        title: "Starting Date & Time",
        lead: "Carried over from your timeline.",
      },
      body: html`<p class="story-start" id="start-readout"></p>${stepLink("Edit Date & Time in Step 4 →", "creators/scenario/timeline", "timeline-era")}`,
    })}
    ${panel({
      ...{ id: "scene-location", icon: "locations", title: "Starting Location" },
      lead: "Where does the opening scene happen?",
      body: html`
        <div class="step-field"><label for="place">Choose a Known Place${mark("optional")}</label><select id="place"></select>
          <p class="step-hint">This list comes directly from Known Places in Step 3.</p></div>
        <div id="place-details"></div>
        <div data-own-place>
          ${textField({ path: place("customLocation"), label: "New Starting Location", placeholder: "E.g. A hidden rooftop garden" })}
          ${textField({
            ...{ path: place("customDetail"), label: "What is this place like?", rows: 3 },
            placeholder: "Describe the atmosphere, layout, and important objects…",
          })}</div>
        ${stepLink("Edit Known Places in Step 3 →", "creators/scenario/world", "world-places")}
        <p class="step-hint">A new location can be saved here without changing your existing places.</p>`,
    })}
    ${panel({
      ...{
        id: "scene-cast",
        icon: "on_scene",
        title: "Characters On Scene",
        lead: "Who is physically present at the start?",
      },
      body: html`<p class="list-head"><span class="step-filled" id="present-count"></span><span class="step-caption">Selected cast from Step 2</span></p>
        <div class="entry-list" id="present"></div>
        <p class="step-hint">Off-scene characters stay in your cast. Selecting someone here never gives the AI control of your Persona.</p>
        ${stepLink("Edit Characters & Relationships in Step 2 →", "creators/scenario/cast")}
        <div id="connections"></div>`,
    })}
    ${panel({
      ...{ id: "scene-opening", icon: "opening_message", title: "Opening Scene" },
      lead: "The moment just before the first RP turn.",
      body: html`
        ${textField({
          ...{ path: place("situation"), label: "Initial Situation", must: "optional", rows: 4, counts: true },
          placeholder: "The festival has just begun when the harbour bell rings, though nobody stands near it…",
        })}
        ${textField({
          ...{ path: "carry.opening", label: "Opening Message", must: "optional", rows: 6, counts: true },
          placeholder:
            "Write the scene's introduction, environmental details, and NPC dialogue. Leave your player's response to them…",
          hint: "A good opening gives the player room to respond. Don't write their actions, dialogue, or thoughts.",
        })}`,
    })}
    ${panel({
      ...{ id: "scene-rules", icon: "world_rules", title: "RP Rules & Boundaries" },
      lead: "Protect the scenario's canon and player agency.",
      body: html`
        <p class="step-note"><span><strong>Persona Agency — Always On</strong> The AI controls NPCs and the environment, never the user's Persona dialogue, actions, thoughts, or decisions. This cannot be disabled by scenario rules.</span></p>
        <div class="list-head"><h3>Scenario-Specific Rules</h3><span class="step-filled" id="rule-count"></span>
          <button type="button" class="button quiet" id="add-rule">+ Add Rule</button></div>
        <div class="entry-list" data-list="rules"></div>
        <p class="step-hint">Examples: keep canon identities consistent, respect established knowledge boundaries, don't reveal secrets without evidence, and maintain the story's chosen tone.</p>`,
    })}
    ${autofillPanel(AUTOFILL)}`,
  more(root, tools) {
    const { now, page } = tools;
    const parts = [placeChoice(root, tools), presentCast(root, tools), ruleList(root, tools)];
    explainsAutofill(root, page, AUTOFILL);
    function show(): void {
      partOf(root, "#start-readout").textContent = startLine(now());
      for (const each of parts) each();
    }
    show();
    publish("RerozoraScenarioAdvancedStep5", {
      snapshot: () => structuredClone(now()),
      scope: SCOPE,
      getScene: () => structuredClone(now().sceneSetup),
    });
    return { show };
  },
});

function startLine({ timelineSetup }: Scenario): string {
  const { date, time } = startOf(timelineSetup);
  const calendar = timelineSetup.startingDateMode === "real" ? "Real calendar" : "Fictional calendar";
  return date ? [calendar, date, time].filter(Boolean).join(" · ") : "Not set yet — choose a date and time in Step 4.";
}

/** Answers what shows the place anew. */
function placeChoice(root: HTMLElement, { now, change }: StepTools): () => void {
  const select = partOf<HTMLSelectElement>(root, "#place");
  const joined = (between: string, ...texts: string[]) => texts.filter(Boolean).join(between);

  function show(): void {
    const { sceneSetup, worldSetup } = now();
    const { locationId } = sceneSetup;
    const places = new Map([
      ["", "Choose a Known Place…"],
      ...worldSetup.locations.map(({ id, name, placeType }) => [id, joined(" · ", name, placeType)] as const),
      [OWN_PLACE, "＋ Use a different / new place"],
    ]);
    if (!places.has(locationId)) places.set(locationId, "Previously selected place (no longer in Known Places)");
    draw(
      select,
      html`${[...places].map(([id, words]) => html`<option value="${id}" ${attributes({ selected: id === locationId })}>${words}</option>`)}`,
    );
    select.dispatchEvent(new Event("rerozora:sync"));
    partOf(root, "[data-own-place]").hidden = locationId !== OWN_PLACE;
    draw(partOf(root, "#place-details"), locationId === OWN_PLACE ? html`` : detailsOf(locationId, now()));
  }

  function detailsOf(id: string, { worldSetup }: Scenario): Markup {
    const known = worldSetup.locations.find((each) => each.id === id);
    if (!id) return html`<p class="step-hint">Choose a Known Place, or add a separate opening location.</p>`;
    if (!known) {
      return html`<p class="entry-warning">This place was removed from Known Places. Choose another location.</p>`;
    }
    const { name, placeType, district, access, details, interior, storyUse } = known;
    const lines = [
      joined(" · ", placeType, district, access),
      details,
      interior && `Interior: ${interior}`,
      storyUse && `Story use: ${storyUse}`,
    ];
    return html`<div class="entry-card"><div class="entry-words"><h3>${name}</h3>${lines.map((line) => line && html`<p>${line}</p>`)}</div></div>`;
  }

  select.addEventListener("change", () => {
    change(new Map([[place("locationId"), select.value]]));
    show();
  });
  return show;
}

/** Answers what shows anew who is there when the story opens. */
function presentCast(root: HTMLElement, { now, people, page, change }: StepTools): () => void {
  const list = partOf(root, "#present");

  function show(): void {
    const { sceneSetup, castSetup } = now();
    const known = people();
    const present = known.cast.filter((id) => sceneSetup.presentCast.includes(id));
    partOf(root, "#present-count").textContent = `${present.length} on scene`;
    const cards = known.cast.map((id) => {
      const role = castSetup.roles[id] || known.sheet(id)?.role || "Scenario character";
      return presentCard(id, known, role, present.includes(id), sceneSetup.positions[id] ?? "");
    });
    redraw(
      list,
      cards.length > 0
        ? html`${cards}`
        : html`<p class="step-hint">No characters in your scenario yet. Add them in Step 2, then select who starts On Scene.</p>`,
    );
    const joinedOnScene = castSetup.relationships.filter(({ a, b }) => present.includes(a) && present.includes(b));
    draw(
      partOf(root, "#connections"),
      html`${
        joinedOnScene.length > 0 &&
        html`<h3>Relevant Cast Connections</h3><ul class="plain-lines">${joinedOnScene.map(
          ({ a, b, type, status, dynamics }) =>
            html`<li>${known.label(a)} ↔ ${known.label(b)} · ${[type, status, dynamics].filter(Boolean).join(" · ")}</li>`,
        )}</ul>`
      }`,
    );
  }

  onEntry(list, new AbortController().signal, (field) => {
    const { presentCast: present, positions } = now().sceneSetup;
    const id = field.dataset.person ?? "";
    if (field instanceof HTMLInputElement && field.type === "checkbox") {
      const others = present.filter((each) => each !== id);
      change(new Map([[place("presentCast"), field.checked ? [...others, id] : others]]));
    } else page.enter(new Map([[place("positions"), { ...positions, [id]: field.value }]]));
    show();
  });
  return show;
}

function presentCard(id: string, people: People, role: string, isPresent: boolean, position: string): Markup {
  const sheet = people.sheet(id);
  const name = sheet?.name || "Missing Character Sheet";
  return html`<div class="entry-card present-card" data-key="${id}">
    <label><input type="checkbox" data-person="${id}" aria-label="${name} on scene" ${attributes({ checked: isPresent })}>
      <span class="cast-portrait" style="${portraitStyle({ image: sheet?.image, portrait: sheet?.portrait ?? 0 })}"></span>
      <span><strong>${name}</strong><small>${role}</small></span></label>
    ${isPresent && html`<input type="text" data-person="${id}" value="${position}" maxlength="${Math.max(200, position.length)}" autocomplete="off" placeholder="Where are they? E.g. beside the doorway" aria-label="${name} starting position">`}
  </div>`;
}

/** Answers what shows the rules anew. */
function ruleList(root: HTMLElement, { now, people, change }: StepTools): () => void {
  const all = () => now().sceneSetup.rules;
  const put = (rules: readonly ScenarioRule[]) => {
    change(new Map([[place("rules"), rules]]));
    showCount();
  };
  const showCount = () => {
    partOf(root, "#rule-count").textContent = counted(all(), "custom rule");
  };
  const showList = entryList<ScenarioRule>(root, {
    ...{ name: "rules", entries: all, change: put, edit, called: ({ text }) => text.slice(0, 30) },
    labels: { edit: (rule) => `Edit rule: ${rule}`, remove: (rule) => `Remove rule: ${rule}` },
    none: html`<p class="step-hint">No additional rules yet. The Persona agency rule above always applies.</p>`,
    row: ({ text }) => html`<p class="entry-rule">${text}</p>`,
  });
  function show(): void {
    showList();
    showCount();
  }
  function edit(stored: ScenarioRule | null): void {
    editEntry(stored?.id ?? "", {
      title: stored ? "Edit Scenario Rule" : "Add Scenario Rule",
      save: stored ? "Save Rule" : "Add Rule",
      people: people(),
      entry: stored ?? {},
      fields: [
        {
          ...{ name: "text", label: "Scenario rule", as: "area", limit: 1400 },
          placeholder: "E.g. Nobody can enter the locked tower without the key.",
        },
      ],
      submit(entered) {
        const text = String(trimmed(entered).text);
        if (!text) return { text: "Enter a rule before saving.", field: "text" };
        put(withEntry(all(), { id: stored?.id ?? newId(), text }));
        show();
        return null;
      },
    });
  }
  partOf(root, "#add-rule").addEventListener("click", () => edit(null));
  return show;
}
