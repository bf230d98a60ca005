/*
 * Draws one step of creating or editing a persona into a root element and connects it to the
 * creator. The step's form is a published component, looked up by name when the screen is drawn,
 * which gets the draft's data and the host's functions for reporting changes. A simple step brings
 * its own buttons. An advanced one is framed here with progress, heading and buttons, and the
 * review follows its last form. Both screens return the mounted step, or null when there is none.
 */
import { icon } from "../../chrome/icons/registry";
import type { Changes } from "../../creators/shared/changes";
import { backArrow } from "../../kit/control-art";
import { attributes, draw, elementOf, html, type Markup } from "../../kit/html";
import { findPublished } from "../../kit/publish";
import type { Fields } from "../../kit/read";
import { allFit } from "../../kit/text-limits";
import { titleOf } from "../steps/simple-frame";
import { type ReviewRow, reviewOf } from "./review";
import { openRoute, type Route } from "./routes";

/** What the creator asks of the step on the page. */
export interface CurrentStep {
  validate?(): boolean;
  /** Before the member leaves the step: adds what was typed but not yet added. */
  takeTyped?(): void;
  destroy(): void;
}

/** What a step on the page can ask of the creator. */
export interface CreatorHost {
  /**
   * Steps receive this as a bare function, like `save` and the picture methods, so an
   * implementation can't rely on `this` being the host.
   */
  changed(changes: Changes): void;
  choosePicture(file: File): void;
  removePicture(): void;
  leaveFor(route: Route | null): Promise<void>;
  /** Resolves when the persona is saved and the page is about to close. Rejects when the save has failed. */
  save(): Promise<void>;
  openDrafts(): void;
  /**
   * Gets what `save` rejected with when the review's button started it. A simple step is given
   * `save` itself, so the rejection goes to that step instead.
   */
  fail(failure: unknown): void;
}

/** A step and its neighbours. Before the first one comes the choice between the two ways. */
export interface StepContext {
  /**
   * `step` counts from 0 and is an index into the lists below, so advanced step 6 is past the last
   * form and means the review.
   */
  route: Route;
  given: Fields;
  previous: Route | null;
  next: Route;
  /** Whether a saved persona is edited, rather than a new one created. */
  isEdited: boolean;
}

const SIMPLE = [
  "RerozoraPersonaSimpleBasic",
  "RerozoraPersonaSimpleAppearance",
  "RerozoraPersonaSimplePersonality",
] as const;

/**
 * The captions "All 6 steps at a glance" and "All six steps complete" are written out, so they
 * must change along with the length of this list.
 */
const ADVANCED = [
  { component: "RerozoraPersonaAdvancedIdentity", title: "Identity" },
  { component: "RerozoraPersonaAdvancedAppearance", title: "Appearance" },
  { component: "RerozoraPersonaAdvancedPersonality", title: "Personality & Preferences" },
  { component: "RerozoraPersonaAdvancedLife", title: "Life & Relationships" },
  { component: "RerozoraPersonaAdvancedRPSkills", title: "RP Behaviour & Skills" },
  { component: "RerozoraPersonaAdvancedLore", title: "Lore & Continuity" },
] as const;

/** Simple steps have their own headings and buttons. */
export function simpleScreen(root: HTMLElement, context: StepContext, host: CreatorHost): CurrentStep | null {
  const { route, given, previous, next, isEdited } = context;
  const area = elementOf(html`<div class="step-area"></div>`);
  root.append(area);
  const component = SIMPLE[route.step];
  const step =
    component &&
    findPublished(component)?.mount(area, {
      initialData: given,
      isEdited,
      changed: host.changed,
      onMyDrafts: host.openDrafts,
      onImageSelected: host.choosePicture,
      onImageRemoved: host.removePicture,
      // The wrapper fixes the destination. Passed bare, `leaveFor` would take whatever the
      // component hands over, such as a click event, for a route.
      onBack: () => host.leaveFor(previous),
      onNext: () => host.leaveFor(next),
      onCreate: host.save,
    });
  return step ?? notConnected(area);
}

/** The progress bar, the step or the review, and the buttons below. */
export function advancedScreen(root: HTMLElement, context: StepContext, host: CreatorHost): CurrentStep | null {
  const { route, given, previous, next, isEdited } = context;
  const current = ADVANCED[route.step];
  const name = current?.title ?? "Review Persona";
  // On step 5 only the button's label changes. It still validates the step and goes to `next`.
  const isLast = route.step === ADVANCED.length - 1;
  draw(
    root,
    html`
      <button type="button" data-control="back" class="shared-back" data-creator="back"
        aria-label="${previous ? "Back to previous step" : "Back to creation choices"}">Back</button>
      <header class="creation-page-heading">
        <div><h1>${titleOf(isEdited)}<span class="visually-hidden"> · ${name}</span></h1><p>Advanced Creation</p></div>
      </header>
      <div class="creation-progress">
        <div class="creator-progress"></div>
        <p class="creator-caption">
          <strong>${current ? `Advanced · ${name}` : name}</strong>
          ${" "}
          <span>${current ? `Step ${route.step + 1} of ${ADVANCED.length}` : "All 6 steps at a glance"}</span>
        </p>
      </div>
      <div class="step-area">${current ? html`<div class="creator-form"></div>` : reviewPersona(given)}</div>
      <div class="creator-stage-actions">
        <button type="button" data-control="step-back" data-creator="back" aria-label="Go back">${backArrow()}</button>
        <button type="button" class="button" data-creator="${current ? "next" : "save"}">
          ${current ? (isLast ? "Review Persona" : "Next") : "Save Persona"}
        </button>
      </div>
    `,
  );
  showProgress(root.querySelector(".creator-progress"), route.step);

  // The review draws no form, so `step` is null there and the optional calls below do nothing.
  const form = root.querySelector<HTMLElement>(".creator-form");
  const step: CurrentStep | null =
    form && current
      ? (findPublished(current.component)?.mount(form, {
          initialData: given,
          changed: host.changed,
          onImageSelected: host.choosePicture,
          onImageRemoved: host.removePicture,
        }) ?? notConnected(form))
      : null;

  for (const button of root.querySelectorAll<HTMLButtonElement>("[data-creator]")) {
    button.addEventListener("click", () => {
      // Comes first, so that text still waiting in an input is added before the step is checked or
      // left, in either direction.
      step?.takeTyped?.();
      if (button.dataset.creator === "back") void host.leaveFor(previous);
      // A function, so that going back never validates. A missing step or method gives undefined,
      // which counts as complete, and the text limits are checked only after that.
      const isComplete = () => step?.validate?.() !== false && allFit(root);
      if (button.dataset.creator === "next" && isComplete()) void host.leaveFor(next);
      if (button.dataset.creator === "save") void save(button, host);
    });
  }
  for (const link of root.querySelectorAll<HTMLButtonElement>("[data-edit-step]")) {
    link.addEventListener("click", () => openRoute({ mode: "advanced", step: Number(link.dataset.editStep) }));
  }
  return step;
}

/**
 * Reports a failure to the host instead of rejecting, since the click handler doesn't wait for the
 * result. The mark comes off in either case, so that the member can try again.
 */
async function save(button: HTMLButtonElement, host: CreatorHost): Promise<void> {
  button.setAttribute("aria-disabled", "true");
  try {
    await host.save();
  } catch (failure) {
    host.fail(failure);
  } finally {
    button.removeAttribute("aria-disabled");
  }
}

function showProgress(element: HTMLElement | null, step: number): void {
  if (!element) return;
  // The bar counts from 1: step 0 shows 1 and step 5 shows 6. The review would give 7 and is held
  // at 6.
  findPublished("RerozoraPersonaAdvancedProgress")?.mount(element, { step: Math.min(step + 1, ADVANCED.length) });
  if (step === ADVANCED.length) element.setAttribute("aria-label", "All six steps complete · Final review");
}

function notConnected(area: Element): null {
  draw(
    area,
    html`<p class="status-line" role="alert">This step could not be shown. Reload the page; your draft is safe.</p>`,
  );
  return null;
}

const reviewPersona = (data: Fields): Markup =>
  html`<div class="persona-review">
    ${reviewOf(data).map(
      ({ title, step, rows }) => html`<section class="card persona-review-section">
        <div class="persona-review-heading">
          <h2>${title}</h2>
          <button type="button" data-control="edit"
              ${attributes({ "data-edit-step": step, "aria-label": `Edit ${title}`, title: `Edit ${title}` })}>
            ${icon("edit")}
          </button>
        </div>
        ${
          rows.length
            ? html`<div class="persona-review-fields">${rows.map(reviewField)}</div>`
            : html`<p class="persona-review-empty">No details added.</p>`
        }
      </section>`,
    )}
  </div>`;

/**
 * `at` names the step that holds the field: mode `advanced` and step 3 give the link
 * `#advanced/3`. A row without it gets no link.
 */
const reviewField = ({ label, text, at }: ReviewRow): Markup => html`<div class="persona-review-field">
  <h3>${label}${at && html` <a href="#${at.mode}/${at.step}" aria-label="Change ${label}">Change</a>`}</h3>
  <p>${text}</p>
</div>`;
