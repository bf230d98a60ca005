import { accountStore } from "../../backend/account-store";
import { pageAddress } from "../../kit/address";
import type { Component } from "../../kit/component";
import { announceNow } from "../../kit/events";
import { draw, html, type Markup } from "../../kit/html";
import { partOf } from "../../kit/part-of";
import { publish } from "../../kit/publish";
import type { Fields } from "../../kit/read";
import type { DraftDesk } from "../drafts/draft-desk";
import type { Changes } from "../shared/changes";
import { creatorFrame, footButton } from "../shared/creator-frame";
import { type DraftTexts, draftPage } from "../shared/draft-page";
import { jump } from "../shared/jump-links";
import { type FormField, recordForm } from "../shared/record-form";
import { backOf, type StepBack } from "../shared/step-back";
import { stepProgress } from "../shared/step-progress";
import { separateCharacters } from "./draft";
import { type CharacterStep, factName, fieldsOf, STEP_NAMES } from "./fields";
import { characterItem } from "./item";
import { characterOnPage } from "./on-page";
import { savePendingCharacters } from "./pending";
import { changesOfResearch, changesOfSheetResearch, changesOfSource } from "./research/record";
import { researchableFacts } from "./research/scope";
import { CHARACTER_SHOWN, STEP_PAGES } from "./step-api";

/** One of the six steps in which a whole character is written. */
export interface StepPage {
  step: CharacterStep;
  /** Its place among the six, from 1. */
  number: number;
  /** The step's name in messages, if it is shorter there. */
  shortName?: string;
  back: StepBack;
  /** The next page. `noRoom` says why it can't be opened while the device has no room for the draft. */
  onward: { to: string; label?: string; next: string; noRoom?: string };
  /** The form's fields that aren't in the step's part of the sheet. */
  entries?: readonly FormField[];
  form(research: Markup): Markup;
  /** The character as the form shows it. */
  shown?(character: Fields): Fields;
  /** Sets up the page's other controls. The returned function runs whenever the form shows the draft again. */
  more?(root: HTMLElement, tools: StepTools): () => void;
  texts: DraftTexts;
}

export interface StepTools {
  desk: DraftDesk;
  /** Changes the draft for controls that aren't fields of the form. */
  change(changes: Changes): boolean;
}

export const CREATE = { title: "Create Character", lead: "Bring your character to life." };

export const characterStep = (stepPage: StepPage): Component =>
  function characterStepPage() {
    const root = document.getElementById("creator-page");
    if (!root) return;
    const { step, texts } = stepPage;
    const back = backOf(stepPage.back);
    separateCharacters(accountStore, "advanced");
    const creation = characterOnPage("advanced");
    const { draft, desk } = creation;
    const shown = stepPage.shown ?? ((character: Fields) => character);

    draw(root, screen({ ...stepPage, back }));
    root.addEventListener("click", jump);
    const fields = fieldsOf(step);
    const form = recordForm(partOf(root, "#creator-form"), new AbortController().signal, {
      entries: [...(stepPage.entries ?? []), ...fields],
      record: shown(draft.now()),
      changed: (changes) => page.enter(changes),
    });
    const page = draftPage(root, {
      ...creation,
      texts,
      show,
    });
    const showMore = stepPage.more?.(root, { desk, change: page.change });

    function show(character: Fields): void {
      savePendingCharacters(accountStore);
      form.show(shown(character));
      showMore?.();
      announceNow(CHARACTER_SHOWN);
    }

    /** Puts changes that don't come from the form into the draft, such as approved research, and shows them. */
    function takeOver(changes: Changes, done: string): Fields {
      const isKept = page.change(changes, done);
      show(draft.now());
      if (!isKept) throw new Error("Draft storage failed");
      return structuredClone(draft.now());
    }

    partOf(root, "#back").addEventListener("click", () => page.leaveFor(pageAddress(back.to), back));
    partOf(root, "#continue").addEventListener("click", () => {
      const done = `${stepPage.shortName ?? STEP_NAMES[step]} saved locally ✓`;
      if (form.check()) page.leaveFor(pageAddress(stepPage.onward.to), { done, noRoom: stepPage.onward.noRoom });
    });

    const names = fields.map(({ key }) => key);
    publish("RerozoraStageResearchStep", step);
    publish(STEP_PAGES[step], {
      keys: step === "appearance" ? names : fields.map(factName),
      ...(step === "identity" && { identityKeys: names }),
      getDraft: () => structuredClone(draft.now()),
      getBackendItem: () => structuredClone(characterItem(draft.now())),
      persist: () => page.change(new Map()),
      validate: form.check,
      applyStageResearch(approved, provenance) {
        const changes = changesOfResearch(draft.now(), researchableFacts(step), approved, provenance, new Date());
        return takeOver(changes, "Stage Autofill approved · Draft saved ✓");
      },
      applyResearchFields: (found, provenance) =>
        takeOver(
          changesOfSheetResearch(draft.now(), found, provenance, new Date()),
          "Autofill accepted · Draft saved ✓",
        ),
      rememberStageResearchSource: (address, sourceName) =>
        page.change(changesOfSource(draft.now(), address, sourceName), "Source saved · Private draft"),
    });
  };

const screen = ({ step, number, form, back, onward }: StepPage): Markup =>
  creatorFrame({
    ...CREATE,
    progress: characterProgress(number, `0${number} · ${STEP_NAMES[step]}`, `Step ${number} of 6`),
    form: form(html`<div id="stage-research"></div>`),
    back: back.label,
    onward: footButton("continue", onward.label ?? "Continue", onward.next),
  });

/** Marks the steps up to `current`. Past the last step, all are marked as done. */
export const characterProgress = (current: number, name: string, count: string): Markup => html`
  <div class="progress creation-progress" role="group" aria-label="Advanced Character Creation progress">
    ${stepProgress("character", "Advanced Character Creation progress", STEPS, current)}
    <p class="creator-caption"><strong>${name}</strong> <span>${count}</span></p></div>`;

const STEPS = [
  { label: "Basic", title: STEP_NAMES.identity },
  { label: "Looks", title: STEP_NAMES.appearance },
  { label: "Traits", title: STEP_NAMES.personality },
  { label: "Life", title: STEP_NAMES.life },
  { label: "RP", title: STEP_NAMES.rp },
  { label: "Lore", title: STEP_NAMES.lore },
];
