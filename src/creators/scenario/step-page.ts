/*
 * Turns the description of one step into a page, and holds what the steps share: the progress, the
 * links between steps and the autofill panel. A step gives its texts, fields and markup as data;
 * its `more` sets up the remaining controls and returns functions that the page calls back. A
 * typed change goes first to the draft and then to the step's `update`, while a changed record is
 * shown by the form first and then by the step. Continuing passes several checks in turn and
 * leaves the page only after the draft and its copy are stored.
 */
import { accountStore } from "../../backend/account-store";
import { icon } from "../../chrome/icons/registry";
import { pageAddress } from "../../kit/address";
import { closestTo } from "../../kit/closest-to";
import type { Component } from "../../kit/component";
import { isEnter } from "../../kit/enter-key";
import { draw, html, type Markup } from "../../kit/html";
import { partOf } from "../../kit/part-of";
import type { Fields } from "../../kit/read";
import { allFit } from "../../kit/text-limits";
import type { DraftDesk } from "../drafts/draft-desk";
import type { Changes } from "../shared/changes";
import { creatorFrame, footButton } from "../shared/creator-frame";
import type { CurrentDraft } from "../shared/current-draft";
import { type DraftPage, type DraftTexts, draftPage } from "../shared/draft-page";
import { type JumpLink, jump, jumpLinks } from "../shared/jump-links";
import { type FormField, type RecordForm, recordForm } from "../shared/record-form";
import { backOf, correctionAddress, type StepBack } from "../shared/step-back";
import { stepProgress } from "../shared/step-progress";
import { takeChosenCast } from "./cast-chooser";
import { peopleNow } from "./cast-strip";
import { demoScenario } from "./demo";
import { saveScenarioCopy, separateScenarios } from "./draft";
import { scenarioOnPage } from "./on-page";
import { panel } from "./panels";
import type { Scenario } from "./record";
import type { People } from "./sheets";
import { CREATE_SCENARIO } from "./texts";

/** One of the six steps in which a whole scenario is written. */
export interface ScenarioStep {
  /** Its place among the six, from 1. */
  number: number;
  title: string;
  lead: string;
  jumps?: readonly JumpLink[];
  form: Markup;
  /**
   * The form binds these paths to the record. Controls that `more` sets up aren't listed here and
   * use `change` instead.
   */
  entries: readonly FormField[];
  texts: DraftTexts;
  /**
   * Its label goes without "Back to", which the page puts in front: "Simple creation" becomes
   * "Back to Simple creation".
   */
  back: StepBack;
  /** The last step has no next one: it saves instead. */
  onward?: { to: string; next: string };
  /**
   * If given, it takes the place of the Continue button, even on a step that has `onward`.
   */
  save?: Markup;
  /** Sets up the page's other controls. */
  more(root: HTMLElement, tools: StepTools): StepParts;
}

/**
 * What a step hands back to its page. The page calls either `show` or `update`, not both, so a
 * step whose `show` needs the work of `update` has to call it there itself.
 */
export interface StepParts {
  /** Shows the draft as it is now. */
  show(): void;
  /** Updates what depends on the fields, after every change of one. */
  update?(): void;
  /** Tells the member what is missing on this step. Returns false if nothing is. */
  reportMissing?(): boolean;
}

export interface StepTools {
  draft: CurrentDraft<Scenario>;
  desk: DraftDesk;
  page: DraftPage;
  form: RecordForm;
  /**
   * A function and not a record, so that a control reads the draft at the moment it acts. A record
   * kept from an earlier call can be out of date.
   */
  now(): Scenario;
  /**
   * Worked out anew from the draft at each call, so it includes the latest changes of the cast.
   * Ask once per drawing and use that result.
   */
  people(): People;
  /** Changes the draft for controls that aren't fields of the form. */
  change(changes: Changes): boolean;
}

/**
 * Only builds the component. Nothing touches the document or storage until that runs, so a step
 * can be defined while its module loads.
 */
export const scenarioStep = (step: ScenarioStep): Component =>
  function scenarioStepPage() {
    const root = document.getElementById("creator-page");
    if (!root) return;
    separateScenarios(accountStore, "advanced");
    // Step 1 passes no example scenario; steps 2 to 6 do.
    const creation = scenarioOnPage("advanced", step.number > 1 ? demoScenario() : undefined);
    const { draft, desk } = creation;
    takeChosenCast(draft);

    // `backOf` may answer with another place than the step's own, so the button below goes to
    // `back.to` and not to `step.back.to`.
    const back = backOf({ ...step.back, label: `Back to ${step.back.label}` });
    draw(root, screen({ ...step, back }));
    root.addEventListener("click", jump);
    const form = recordForm(partOf(root, "#creator-form"), new AbortController().signal, {
      entries: step.entries,
      record: draft.now(),
      changed(changes) {
        // The draft has to take the change first, because `update` reads the new value from it.
        page.enter(changes);
        parts.update?.();
      },
    });
    const page = draftPage(root, {
      ...creation,
      texts: step.texts,
      // The fields are set before the step shows its parts, so those can rely on the form being up
      // to date.
      show(now: Fields) {
        form.show(now);
        parts.show();
      },
    });
    // Comes last because the step needs both the form and the page. Their callbacks above already
    // name `parts`, which works only because they run later: a call before this line is done would
    // throw.
    const parts = step.more(root, {
      draft,
      desk,
      page,
      form,
      now: draft.now,
      change: page.change,
      people: () => peopleNow(draft.now()),
    });

    /** Going on also puts the scenario into My Drafts. */
    function openNextStep(): void {
      // The order matters: a step is asked what is missing only once all texts fit, since asking
      // can open a message. Without `onward`, as on the last step, nothing happens.
      if (!step.onward || !allFit(document) || parts.reportMissing?.()) return;
      // The empty map changes no field; the call is made for its answer, whether the draft could
      // be stored. Only then is the copy made, and only when both succeed does the page leave.
      // Otherwise the member stays and reads why.
      if (page.change(new Map()) && saveScenarioCopy(accountStore)) page.leaveFor(pageAddress(step.onward.to));
      else page.explain("Storage unavailable", step.texts.noRoom);
    }
    partOf(root, "#back").addEventListener("click", () => page.leaveFor(pageAddress(back.to)));
    // The button is missing on a step that shows `save` instead.
    root.querySelector("#continue")?.addEventListener("click", openNextStep);
    root.addEventListener("keydown", (event) => {
      // Enter goes on only from inputs of one line. In a textarea it stays a new line, checkboxes
      // and radio buttons keep their own behaviour, and a control that has already used the key
      // has prevented its default.
      const isLine = event.target instanceof HTMLInputElement && !["checkbox", "radio"].includes(event.target.type);
      if (!isEnter(event) || event.defaultPrevented || !isLine) return;
      event.preventDefault();
      openNextStep();
    });
    // One listener on the root also serves links that are drawn later. The browser must not follow
    // the link itself, because `leaveFor` has to deal with the draft first.
    root.addEventListener("click", (event) => {
      const link = closestTo<HTMLAnchorElement>(event, "a[data-step]");
      if (!link) return;
      event.preventDefault();
      page.leaveFor(link.href);
    });
  };

/**
 * In the order of `number`, which counts from 1: step 2 is the second entry, "Cast". The caption
 * below says "of 6", so both have to change together.
 */
const STEPS = [
  { label: "Basic", title: "Identity & Setup" },
  { label: "Cast", title: "Characters & Relationships" },
  { label: "World", title: "World & Setting" },
  { label: "Time", title: "Timeline & Events" },
  { label: "Scene", title: "Starting Scene & RP Rules" },
  { label: "Review", title: "Secrets & Final Review" },
];

const screen = ({ number, title, lead, jumps, form, back, onward, save }: ScenarioStep): Markup =>
  creatorFrame({
    title: CREATE_SCENARIO,
    lead: "Build a world worth stepping into.",
    progress: html`
      <div class="progress creation-progress" role="group" aria-label="Advanced Scenario Creation progress">
        ${stepProgress("scenario", "Advanced Scenario Creation progress", STEPS, number)}
        <p class="creator-caption"><strong>ADVANCED SCENARIO CREATION</strong> <span>Step ${number} of 6</span></p>
      </div>
      <header class="chapter-heading"><h2>${title}</h2><p>${lead}</p></header>
      ${jumps && jumpLinks(jumps)}
    `,
    form,
    back: back.label,
    onward: save ?? html`${onward && footButton("continue", "Continue", onward.next)}`,
  });

/** A link to another step, which opens once the draft is stored. `at` is a place on its page. */
export const stepLink = (text: string, page: string, at = ""): Markup =>
  html`<a class="button quiet step-link" data-step href="${correctionAddress(page, at)}">${text}</a>`;

/** What research of a step will cover. Scenarios can't be researched yet. */
export interface Autofill {
  lead: string;
  title: string;
  /**
   * Shown in the panel and again in the message that its button opens.
   */
  covers: string;
  /** A sentence after “Not available for scenarios yet.” */
  hint?: string;
}

/**
 * The ids are fixed, so a page can hold one such panel. `hint` defaults to an empty text, as the
 * sentence would otherwise end in "undefined".
 */
export const autofillPanel = ({ lead, title, covers, hint = "" }: Autofill): Markup =>
  panel({
    id: "autofill-title",
    icon: "ai_autofill",
    title: "AI Scenario Autofill",
    lead,
    body: html`
      <div class="autofill-box">
        <div><strong>${title}</strong><small>${covers}</small></div>
        <button type="button" class="button quiet" id="autofill-btn">${icon("ai_autofill")} Autofill This Step</button>
      </div>
      <p class="step-hint">Not available for scenarios yet. ${hint}</p>
    `,
  });

/**
 * The panel has to be in the document already. The button only opens an explanation; it requests
 * nothing and leaves the draft as it is.
 */
export function autofillButton(root: HTMLElement, page: DraftPage, { covers }: Autofill): void {
  partOf(root, "#autofill-btn").addEventListener("click", () =>
    page.explain(
      "Autofill This Step",
      `Scenarios can’t be researched yet. Research for this step will be limited to: ${covers}.`,
      "You will review sourced suggestions before applying them. What you have written stays protected.",
    ),
  );
}
