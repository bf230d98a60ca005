/*
 * Connects the shared research panel to a single step of the character sheet. The page publishes
 * which step it is, and that leads to the step's own published interface, which supplies the
 * draft, remembers the source and applies what was approved. The list from `researchableFacts`
 * bounds the whole flow: what can be requested, what is suggested and in which order. An answer is
 * checked against the request before it is handed on, so one that strays into another step is
 * dropped whole, not trimmed.
 */
import { icon } from "../../../chrome/icons/registry";
import { webAddress } from "../../../kit/address";
import { draw, html, type Markup } from "../../../kit/html";
import { labelFromKey } from "../../../kit/label-from-key";
import { pluralize } from "../../../kit/pluralize";
import { findPublished, publish } from "../../../kit/publish";
import { type Research, readResearch, researchFacts } from "../../../service/research";
import { isFilled } from "../../shared/same-words";
import { type CharacterStep, STEP_NAMES } from "../fields";
import { type CharacterStepPage, STEP_PAGES } from "../step-api";
import type { ResearchKind } from "./kind";
import { researchPanel } from "./panel";
import { hostOf } from "./panel-markup";
import { researchOf } from "./record";
import { STAGE_SAMPLES } from "./samples";
import { researchableFacts, SHEET } from "./scope";
import { writtenIn } from "./suggestions";

/** What tests and hosts can ask of a step's research. */
export interface StageResearch {
  stage: CharacterStep;
  /**
   * All researchable facts of the step, filled ones included, so this can be longer than the list
   * that one run requests.
   */
  paths: readonly string[];
  /** Throws an error with a sentence for the member when the answer has other fields than those requested. */
  verify(answer: unknown, requested: readonly string[]): void;
  sample(): void;
  selectedSource(): string;
}

/**
 * Optional, because `stageResearch` publishes it last, once the step, the element and the page's
 * interface have all been found.
 */
declare global {
  interface Window {
    RerozoraStageResearchDebug?: StageResearch;
  }
}

/** Researches the fields of one step. The page publishes which step it is. */
export function stageResearch(): void {
  const step = findPublished("RerozoraStageResearchStep");
  const root = document.getElementById("stage-research");
  // Without a step or the element there is nowhere to show anything, so this ends silently. A
  // missing interface, below, does leave a message.
  if (!step || !root) return;
  // Looked up once, so the step's page has to publish its interface before this function runs.
  const page = findPublished(STEP_PAGES[step]);
  if (!page) {
    draw(root, html`<p class="status-line">This page is missing the scoped-editor interface.</p>`);
    return;
  }
  // The panel gets the function and not a draft, so it can read the values as they are at that
  // moment.
  const panel = researchPanel(root, page.getDraft, researchOfStep(step, page));
  publish("RerozoraStageResearchDebug", {
    stage: step,
    paths: researchableFacts(step),
    // Takes the raw answer: it is parsed first, then passes through the same check as a real
    // request.
    verify: (answer, requested) => checkScope(readResearch(answer), requested),
    sample: panel.showSample,
    selectedSource: panel.chosenSource,
  });
}

/** Throws an error unless the answer says which facts it looked for, and has no others. */
export function checkScope({ scope, facts }: Research, requested: readonly string[]): void {
  if (!scope) {
    throw new Error(
      "This step can’t be researched on its own yet, so nothing was suggested. Anything you write yourself is saved as usual.",
    );
  }
  // An empty scope needs its own test, because `some` is false for an empty list and would let it
  // through. The scope may be smaller than the request: if `identity.age` and `identity.gender`
  // were requested, a scope of `identity.age` alone passes.
  if (scope.length === 0 || scope.some((fact) => !requested.includes(fact))) {
    throw new Error("Research returned fields outside this stage. Results discarded.");
  }
  // Every answer also has the name, which isn't suggested.
  const known = [...requested, "identity.full_name"];
  // Only filled values count, so an empty value for a foreign fact does no harm. A filled
  // `lore.species` in the answer for the identity step rejects everything, the good facts too.
  if (facts.some(({ fact, value }) => isFilled(value) && !known.includes(fact))) {
    throw new Error("Research attempted to fill another stage. Results discarded.");
  }
}

function researchOfStep(step: CharacterStep, page: CharacterStepPage): ResearchKind {
  const stage = STEP_NAMES[step];
  // Worked out once and shared by `missing`, `suggested` and the count in the heading, so the
  // three agree on what belongs to the step.
  const scope = researchableFacts(step);
  return {
    id: "stage-research",
    limits: { sources: 10, links: 2, valueLength: 600, currentLength: 150 },
    button: {
      label: html`${icon("ai_autofill")} Autofill This Step`,
      sourceChosen: `Source selected. Autofill will research only ${stage}.`,
      noSource: "First choose a source using Find / Change Source.",
      nothingMissing:
        "Every field on this step is already filled. Clear a field to research it, or keep your existing details.",
    },
    remembered(character) {
      // The source that was selected comes first. `||` rather than `??` lets an empty string fall
      // back to `source_url` too.
      const { selected_source_url, source_url } = researchOf(character);
      return webAddress(selected_source_url || source_url);
    },
    remember: page.rememberStageResearchSource,
    // A fact with text in the draft is left out. When all are filled the list is empty, which is
    // the case that `nothingMissing` has its sentence for.
    missing: (character) => scope.filter((fact) => !writtenIn(character, fact)),
    async read(researcher, wanted, address, facts) {
      const research = await researchFacts(researcher, wanted, address, facts);
      // Compares with the facts of this request, not with the step's whole scope, so a value for a
      // field that wasn't requested fails even if it belongs to the step. It throws before the
      // return, so the caller gets none of the answer.
      checkScope(research, facts);
      return research;
    },
    // Walks the scope, not the answer. That gives the step's own order, leaves out the name, and
    // keeps the first of any duplicates: with a scope of age, birthday, gender and an answer of
    // gender, age, the result is age, gender.
    suggested: (facts) => scope.flatMap((fact) => facts.find((each) => each.fact === fact) ?? []),
    sample: STAGE_SAMPLES[step],
    apply: page.applyStageResearch,
    // The description has no row in `SHEET`, so its label is made from its key.
    labelOf: (fact) => SHEET.get(fact)?.label ?? labelFromKey(fact),
    texts: {
      ready: "Choose a source to begin. Unfilled fields are suggested by default.",
      notConnected:
        "Connect the authenticated Rerozora Supabase client to use Internet research. Offline sample is available below.",
      noName: "Enter a Character Name on the Identity page first.",
      finding: (name) => `Finding sources for ${name}…`,
      found: (count) => `${pluralize(count, "source option")} found.`,
      noSources: "No sources found. Refine Character Name / Source and try again.",
      use: () => "Use this source",
      reading: (count) => `Researching ${pluralize(count, `missing ${stage} field`)} only…`,
      read: `Research complete for ${stage}. Review each suggestion before applying.`,
      nothingFound: "No evidence-backed suggestions for these fields. You can enter missing information manually.",
      sample: "Sample review only · no Internet research occurred.",
      // Leaves out the number of ticked suggestions, which comes first, and shows only the total.
      counted: (_, all) => `${all} suggested`,
      flags: { written: "Existing", private: "Private", unsourced: "No citation" },
      isSample: "Fictional sample — not factual evidence",
      unsourced: "Sources: None found; opt in manually after reviewing.",
      locked: "Enable replacement permission to change existing values.",
      nothingTicked: "Choose at least one field to accept.",
      applied: (count) => `${pluralize(count, `${stage} field`)} accepted and saved locally ✓`,
      discarded: "Suggestions discarded. Draft unchanged.",
    },
    parts: {
      // The count covers all researchable fields of the step, not just the empty ones.
      head: (address, news) => stageHead(stage, scope.length, address, news),
      find: html`${icon("search")} Find / Change Source`,
      sample: "Preview how this stage's suggestions look (sample only)",
      foot: html`<p class="step-hint research-foot">
        Only evidence-supported suggestions are selected automatically. Private secrets and hard prohibitions require
        separate approval.
      </p>`,
    },
  };
}

const stageHead = (stage: string, count: number, address: string, news: string): Markup => {
  // Stays an empty string when there is no address. The chip then says that no source is selected,
  // and the summary line is left out unless there is news.
  const source = address && html`Source · ${hostOf(address)}`;
  return html`
    <summary class="step-card-head">
      <span class="step-symbol" aria-hidden="true">${icon("ai_autofill", true)}</span>
      <span class="research-title">
        <span class="step-eyebrow">OPTIONAL · VERIFIED INTERNET RESEARCH</span>
        <h2>Autofill This Step</h2>
        <span class="step-lead">Only ${stage} fields. No other pages will be researched.</span>
        ${(news || source) && html`<span class="step-hint research-news">${news || source}</span>`}
      </span>
    </summary>
    <p class="step-caption">
      Find the correct source once, then research each step separately. Nothing is added to your character until you
      approve it.
    </p>
    <p class="research-scope">
      <span class="chip">${count} fields · ${stage} only</span>
      <span class="chip">${source || "No source selected"}</span>
    </p>
  `;
};
