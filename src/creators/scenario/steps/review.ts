/*
 * Builds step six of the Advanced Scenario form, where secrets and closing notes are entered and
 * the whole draft is checked. The form lays out empty containers, and the setup function fills
 * them from the draft, reading it afresh through now() at each redraw. The check yields a status
 * block and the cards a summary, and the links in both lead to another step or to a spot on this
 * page. The same check supplies the faults handed to the save button. Export and the published
 * object build their results from the draft at the moment they are called.
 */
import { downloadFile } from "../../../kit/download";
import { attributes, draw, html, type Markup } from "../../../kit/html";
import { partOf } from "../../../kit/part-of";
import { pluralize } from "../../../kit/pluralize";
import { publish } from "../../../kit/publish";
import type { Fields } from "../../../kit/read";
import { privateSave } from "../../shared/save-button";
import { correctionAddress } from "../../shared/step-back";
import { advancedItem, type ScenarioItem } from "../item";
import { panel, textField } from "../panels";
import { secretList } from "../parts/secrets";
import { type ReviewIssue, reviewCards, reviewIssues } from "../review";
import { scenarioSaveButton } from "../saving";
import type { ScenarioSecret } from "../secrets";
import { type Autofill, autofillButton, autofillPanel, scenarioStep, stepLink } from "../step-page";
import { scenarioTexts } from "../texts";
import "../../shared/review.css";
import "./review.css";

/**
 * The property name must match the one passed to publish below. It is optional, so code that reads
 * it has to allow for the step not having run.
 */
declare global {
  interface Window {
    RerozoraScenarioAdvancedStep6?: {
      snapshot(): Fields;
      getKnowledge(): ScenarioSecret[];
      getValidation(): ReviewIssue[];
      buildDraftItem(): ScenarioItem;
      scope: readonly string[];
    };
  }
}

/**
 * One object serves both autofillPanel, which renders it, and autofillButton, which wires it up,
 * so the two cannot drift apart.
 */
const AUTOFILL: Autofill = {
  lead: "Secrets and knowledge boundaries only.",
  title: "Source-Grounded Suggestions",
  covers: "Secrets · Knowledge · Open Questions",
};

/**
 * The ids in the form are a contract with the setup function: renaming "review-status",
 * "review-cards", "continuity" or "export" means changing the matching selector too. The jump
 * targets likewise have to equal the panel ids.
 */
export const scenarioReview = scenarioStep({
  number: 6,
  title: "Secrets & Review",
  lead: "The final touches before your world begins.",
  jumps: [
    { label: "Secrets", target: "review-secrets" },
    { label: "Continuity", target: "review-continuity" },
    { label: "Review", target: "review-all" },
  ],
  entries: [{ path: "reviewSetup.continuityNotes", limit: 2000 }],
  back: { to: "creators/scenario/scene", label: "Starting Scene" },
  save: privateSave("scenario"),
  texts: scenarioTexts({
    notKept: "Local storage unavailable; keep this page open",
    copied: "All six Advanced Scenario pages are preserved in this local draft. Nothing was sent.",
    none: "No saved drafts yet.",
    untitled: "Untitled scenario",
    // An empty saved text falls back to "Local draft"; the first argument is not used.
    about: (_, saved) => saved || "Local draft",
  }),
  form: html`
    ${panel({
      id: "review-secrets",
      icon: "secrets_knowledge",
      title: "Secrets & Knowledge",
      lead: "Not every character knows the whole story.",
      body: html`
        <p class="step-note">
          <span>
            <strong>Keep knowledge boundaries intact</strong><br>Only the characters you choose know each secret,
            belief, or suspicion. An open question is not established fact. This screen describes the rules—the
            storyteller must follow them too.
          </span>
        </p>
        <div class="list-head">
          <h3>Knowledge Entries</h3>
          <span class="step-filled" id="secret-count"></span>
          <button type="button" class="button quiet" id="add-secret">+ Add Entry</button>
        </div>
        <div class="entry-list" data-list="secrets"></div>
        <p class="step-hint">
          Select who knows each entry. Characters not selected should not be given that knowledge by the AI.
        </p>
      `,
    })}
    ${panel({
      id: "review-continuity",
      icon: "additional_notes",
      title: "Final Continuity Notes",
      lead: "Anything that must remain consistent throughout the RP.",
      body: html`
        <div class="entry-card">
          <div class="entry-words"><h3>Already defined in Step 3</h3><p id="continuity"></p></div>
        </div>
        ${stepLink("Edit World Continuity →", "creators/scenario/world", "world-setup-physical-continuity")}
        ${textField({
          path: "reviewSetup.continuityNotes",
          label: "Additional Continuity Instructions",
          must: "optional",
          rows: 4,
          counts: true,
          placeholder:
            "E.g. The locked eastern tower has only one entrance. NPCs cannot teleport between floors. The lost letter remains in the archivist's possession until moved in canon.",
          hint: "These are additional notes, not a replacement for Step 3's physical continuity or Step 5's RP rules.",
        })}
      `,
    })}
    ${panel({
      id: "review-all",
      icon: "confirmation",
      title: "Final Scenario Review",
      lead: "Everything together, with a way back to edit.",
      body: html`
        <div id="review-status" role="status">
          <strong>Checking your scenario…</strong>
          <p>Required fields and linked details are reviewed locally.</p>
        </div>
        <div class="creator-review" id="review-cards"></div>
        <p class="step-hint">
          The review shows current draft values. Use Edit to return to the relevant step; your changes are preserved.
        </p>
      `,
    })}
    ${autofillPanel(AUTOFILL)}
    <button type="button" class="creator-way card" id="export">
      <span class="add-plus" aria-hidden="true">↓</span>
      <span><strong>Export Scenario JSON</strong><small>Local file</small></span>
    </button>
  `,
  // Must run after the module has finished loading, because its first show() reaches statusOf and
  // cardMarkup, which are constants defined further down.
  more(root, tools) {
    const { now, people, page } = tools;
    // A function rather than a stored list, so the save button and getValidation get the issues of
    // the current draft, not those from when the page opened.
    const issues = () => reviewIssues(now(), people());
    // update can be passed before its definition because function declarations are hoisted. It
    // lets the secrets list refresh the status and cards without a full show().
    const showSecrets = secretList(root, tools, update);
    autofillButton(root, page, AUTOFILL);
    // The tools are spread with two additions. However many issues there are, the button receives
    // a single general message, since the details are already listed in the status block; with no
    // issues it receives an empty list.
    scenarioSaveButton(root, { ...tools, form: "advanced", faults: () => (issues().length > 0 ? [UNFINISHED] : []) });

    // Redraws the status and cards but leaves the secrets list and the Step 3 continuity text
    // alone. Those are refreshed by show().
    function update(): void {
      // Draft and people are read once, so the status and the cards describe the same state.
      const [scenario, known] = [now(), people()];
      draw(partOf(root, "#review-status"), statusOf(reviewIssues(scenario, known)));
      draw(partOf(root, "#review-cards"), html`${reviewCards(scenario, known).map(cardMarkup)}`);
    }
    // Full redraw: the secrets list, the continuity text carried over from Step 3, then everything
    // update() covers.
    function show(): void {
      showSecrets();
      // Whitespace alone counts as empty, since the trimmed text is "" and the fallback sentence
      // is used. Setting textContent keeps what the user typed as plain text rather than markup.
      partOf(root, "#continuity").textContent =
        now().worldSetup.physical_continuity.trim() || "No physical continuity has been added yet.";
      update();
    }
    show();

    partOf(root, "#export").addEventListener("click", () => {
      // An empty map names no field to change. The call comes before now() is read for the file,
      // so the export is built from the draft as it stands afterwards.
      page.change(new Map());
      downloadFile("rerozora-scenario-draft.json", JSON.stringify(advancedItem(now()), null, 2));
      page.say("Scenario JSON exported · Not submitted");
    });
    // The snapshot, knowledge and draft item are deep copies, so a caller can alter what it
    // receives without touching the live draft. The secrets are spread into a new array first,
    // which also gives the mutable type declared above.
    publish("RerozoraScenarioAdvancedStep6", {
      snapshot: () => structuredClone(now()),
      getKnowledge: () => structuredClone([...now().reviewSetup.secrets]),
      getValidation: issues,
      buildDraftItem: () => structuredClone(advancedItem(now())),
      scope: ["secrets_knowledge"],
    });
    return { show, update };
  },
});

/**
 * Shown in place of the separate reasons when saving is held up by one or more issues.
 */
const UNFINISHED = "Complete the required scenario fields in Review.";

/** Where an issue or a card leads: to a step, or to the secrets on this page. */
function wayTo(href: string): Markup {
  // "creators/scenario/world#world-places" splits into a page and a place and becomes a link to
  // that step. "#review-secrets" has an empty page, so it becomes a jump within this one. Without
  // a "#", place is "".
  const [page = "", place = ""] = href.split("#");
  return page
    ? attributes({ "data-step": true, href: correctionAddress(page, place) })
    : attributes({ "data-jump": place, href: `#${place}` });
}

/**
 * An empty list means ready. Otherwise the verb has to agree with the count, "needs" for one issue
 * and "need" for two, and each issue becomes a link back to where it can be resolved.
 */
const statusOf = (issues: readonly ReviewIssue[]): Markup =>
  issues.length === 0
    ? html`<p class="review-ready"><span aria-hidden="true">✓</span> <strong>Ready to save</strong></p>`
    : html`
      <p class="review-open">
        <span aria-hidden="true">!</span>
        ${" "}
        <strong>${pluralize(issues.length, "item")} ${issues.length === 1 ? "needs" : "need"} attention</strong>
      </p>
      <p class="step-caption">Resolve these before you save. Your draft is safe.</p>
      <ul class="review-issues">
        ${issues.map(
          ({ step, reason, href }) => html`<li><a ${wayTo(href)}><strong>${step}</strong> ${reason} →</a></li>`,
        )}
      </ul>
    `;

/** Longer values get the whole width. */
const MAX_SHORT_LENGTH = 120;

/**
 * The parameter type is taken from what reviewCards returns, so a change to the card shape shows
 * up here as a type error. A value of 120 characters stays in the normal layout; at 121 its row
 * gets the "long" class.
 */
const cardMarkup = ({ step, title, href, rows }: ReturnType<typeof reviewCards>[number]): Markup => html`
  <section class="entry-card">
    <div class="entry-words">
      <div class="creator-review-heading">
        <div><p class="step-eyebrow">STEP ${step}</p><h3>${title}</h3></div>
        <a ${wayTo(href)} aria-label="Edit ${title}">Edit →</a>
      </div>
      <dl class="review-rows">
        ${rows.map(
          ([name, value]) =>
            html`<div class="${value.length > MAX_SHORT_LENGTH && "long"}"><dt>${name}</dt><dd>${value}</dd></div>`,
        )}
      </dl>
    </div>
  </section>
`;
