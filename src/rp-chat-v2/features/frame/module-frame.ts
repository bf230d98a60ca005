import "../../app/unsaved-notice.css";
import "./frame.css";
import { nothingUnsaved } from "../../../backend/typed-work";
import { icon } from "../../../conversation/ui-components";
import { withWordsHeld } from "../../../kit/busy";
import { listChanged } from "../../../kit/choose-option";
import { answerDeliberately } from "../../../kit/dialog";
import { html, type Markup } from "../../../kit/html";
import { sameJson } from "../../../kit/json";
import { neverRedrawn, redraw } from "../../../kit/redraw";
import { dialogMarkup, type ModuleDialog } from "./module-dialog";
import { showCurrentPage } from "./pager";
import { drawnAt } from "./said-here";
import {
  begunIn,
  type SavedText,
  savedUnder,
  seenIn,
  type Typed,
  type TypedWords,
  typeAgain,
  typedIn,
  valuesIn,
  wordsInMemory,
} from "./typed";

/**
 * What all modules share: one screen drawn from their state, one dialog, one notice, one request at a time. A module
 * changes its state and calls `draw`; focus, caret and typed text stay where they are. It knows nothing of the story: its
 * host (`hosts/`) brings it records, and makes saves of its answers.
 */
export interface ModuleParts {
  /** Begins the names of the module's classes: `swb` for `swb-host`. */
  prefix: string;
  /** The host class stands on a wrapper within the element. */
  wrapped?: boolean;
  /** A press beside the dialog closes it. */
  closesBeside?: boolean;
  /** What the cross of a dialog is called. */
  closing?: string;
  screen(): Markup;
  /** The screen shows the module's state as it is by now. */
  drawn?(): void;
  /** A button of the screen or of the dialog was pressed. */
  pressed(control: HTMLElement): void;
  /** A field of the screen, outside any dialog, says something else. `isDone` once a slider is let go or a text is left. */
  changed?(field: HTMLInputElement | HTMLSelectElement | HTMLTextAreaElement, isDone: boolean): void;
  /** A form of the screen, outside any dialog, was submitted. */
  submitted?(form: HTMLFormElement): void;
  words?: TypedWords;
  /** For how many milliseconds a notice stands; without this, until the member does something else. */
  noticeTime?: number;
}

export interface ModuleFrame {
  draw(): void;
  tell(notice: string): void;
  readonly notice: string;
  open(dialog: ModuleDialog): void;
  /** Closes the dialog; with one given, only that one. Its words are forgotten when they have been saved. */
  close(dialog?: ModuleDialog, saved?: "saved"): void;
  readonly dialog: ModuleDialog | null;
  /** Says what is wrong in the dialog that it concerns. The field whose name begins like this is marked, and has the focus. */
  fault(dialog: ModuleDialog | null, text: string, field?: string): void;
  /** Whether a request is on its way. */
  readonly isBusy: boolean;
  /**
   * One request at a time: while one runs, a second press is told so. Answers what the work answered, or undefined when
   * it wasn't begun or the module has gone meanwhile. Fails as the work does.
   */
  ask<Answer>(work: () => Answer | Promise<Answer>): Promise<Answer | undefined>;
  /**
   * The same for what a dialog asks: it closes, and the sentence that the work answers is told. A failure is told in it,
   * in the words that `reason` finds.
   */
  settle(dialog: ModuleDialog | null, work: () => Promise<string>, reason: (failure: unknown) => string): Promise<void>;
  readonly hasEnded: boolean;
  destroy(): void;
}

export const STILL_RUNNING = "The last request is still running. Please try again in a moment.";

export function moduleFrame(element: HTMLElement, parts: ModuleParts): ModuleFrame {
  const { prefix, wrapped, words = wordsInMemory(), noticeTime } = parts;
  const life = new AbortController();
  const listen = { signal: life.signal };
  let notice = "";
  let noticeTimer: ReturnType<typeof setTimeout> | undefined;
  let dialog: ModuleDialog | null = null;
  let fault = "";
  /** What was typed at an earlier opening stands in the dialog again. */
  let isResumed = false;
  let begun: Typed = {};
  let saved: readonly SavedText[] = [];
  /** The editors under whose hands something else was saved: it is seen at once when they open again. */
  const overtaken = new Set<string>();
  let isBusy = false;
  /** The dialog whose request is on its way. */
  let asking: ModuleDialog | null = null;
  /** Finds the control that opened the dialog. */
  let opener = "";
  if (!wrapped) element.classList.add(`${prefix}-host`);

  const dialogElement = () => element.querySelector<HTMLDialogElement>("dialog.module-dialog");
  const formOf = () => dialogElement()?.querySelector("form") ?? null;

  function draw(): void {
    if (!life.signal.aborted) drawnAt(element, drawAll);
  }

  function drawAll(): void {
    const said = html`<p class="module-notice ${prefix}-toast" id="${prefix}-toast" role="status" ${notice ? "" : "hidden"}><span>${notice}</span>${!noticeTime && DISMISS}</p>`;
    // Behind an open dialog nobody would see or hear it.
    const screen = html`${parts.screen()}${dialog ? dialogMarkup(prefix, dialog, { fault, said, isResumed, isOvertaken: overtaken.has(dialog.key), saved, isAsking: dialog === asking, closing: parts.closing }) : said}`;
    redraw(element, wrapped ? html`<div class="${prefix}-host">${screen}</div>` : screen);
    const shown = dialogElement();
    if (shown && !shown.open) show(shown);
    tellSaved();
    showCurrentPage(element);
    parts.drawn?.();
  }

  /** Only the fields themselves know what they are drawn with. */
  function tellSaved(): void {
    const form = formOf();
    const replaced = form && (isResumed ? typedIn(form) : seenIn(form, begun)?.typed);
    const texts = form && replaced ? savedUnder(form, replaced) : [];
    if (sameJson(texts, saved)) return;
    saved = texts;
    if (dialog && !isResumed && texts.length > 0) overtaken.add(dialog.key);
    drawAll();
  }

  function show(shown: HTMLDialogElement): void {
    const form = formOf();
    if (form && dialog) {
      typeAgain(form, words.read(dialog.key));
      begun = begunIn(form, {});
    }
    shown.showModal();
    if (dialog?.isQuestion) {
      answerDeliberately(shown, shown.querySelector("footer [data-close]"));
      return;
    }
    // There, the keyboard would cover what has just opened.
    if (matchMedia("(pointer: coarse)").matches) return;
    shown.querySelector<HTMLElement>("input:not([type=checkbox]), textarea")?.focus();
  }

  function close(only = dialog, saved?: "saved"): void {
    if (!only) return;
    if (saved) forget(only);
    if (only !== dialog) return;
    const form = formOf();
    if (form) nothingUnsaved(form);
    dialogElement()?.close();
    dialog = null;
    fault = "";
    draw();
    if (!element.contains(document.activeElement)) focusAgain();
  }

  /** Until its member changes it. */
  function refuse(field: HTMLInputElement | null | undefined): void {
    const place = field?.closest("fieldset, .field") ?? field;
    if (!field || !place) return;
    field.setAttribute("aria-invalid", "true");
    place.addEventListener("input", () => field.removeAttribute("aria-invalid"), { once: true });
    field.focus();
    // With its name, and clear of what is said of it at the dialog's foot.
    place.scrollIntoView({ block: "center" });
  }

  function forget({ key }: ModuleDialog): void {
    words.keep(key, {});
    overtaken.delete(key);
  }

  function discardTyped(): void {
    if (dialog) forget(dialog);
    const form = formOf();
    form?.reset();
    for (const select of form?.querySelectorAll("select") ?? []) listChanged(select);
    isResumed = false;
    draw();
    form?.querySelector<HTMLElement>("input:not([type=checkbox]), textarea")?.focus();
  }

  /** The card from which the dialog was opened may have been drawn anew, or have gone with its record. */
  function focusAgain(): void {
    const successor = opener && element.querySelector<HTMLElement>(opener);
    const place = successor || element.querySelector<HTMLElement>(".module-summary");
    if (!successor) place?.setAttribute("tabindex", "-1");
    place?.focus({ preventScroll: true });
  }

  /** The pages are turned below a list that is read from its top. */
  const showListFromItsTop = () => element.querySelector(".module-summary")?.scrollIntoView({ block: "start" });

  async function submit(form: HTMLFormElement): Promise<void> {
    const asked = dialog;
    if (!asked?.submit) return;
    words.saving?.(asked.key, true);
    try {
      await withWordsHeld(form, () => asked.submit?.(typedIn(form), valuesIn(form), seenIn(form, begun)));
    } catch (failure) {
      frame.fault(asked, failure instanceof Error ? failure.message : String(failure));
    } finally {
      words.saving?.(asked.key, false);
    }
  }

  const frame: ModuleFrame = {
    draw,
    tell(text) {
      notice = text;
      clearTimeout(noticeTimer);
      if (noticeTime && text) noticeTimer = setTimeout(() => frame.tell(""), noticeTime);
      draw();
    },
    get notice() {
      return notice;
    },
    open(next) {
      if (dialog) close();
      else opener = selectorOf(document.activeElement);
      dialog = next;
      isResumed = Object.keys(words.read(next.key)).length > 0;
      fault = "";
      notice = "";
      draw();
    },
    close,
    get dialog() {
      return dialog;
    },
    fault(concerned, text, field) {
      if (concerned !== null && concerned === dialog) {
        fault = text;
        draw();
        if (field) refuse(formOf()?.querySelector<HTMLInputElement>(`[name^="${field}"]`));
      } else frame.tell(text);
    },
    get isBusy() {
      return isBusy;
    },
    async ask(work) {
      if (isBusy) {
        frame.tell(STILL_RUNNING);
        return undefined;
      }
      isBusy = true;
      asking = dialog;
      draw();
      try {
        const answer = await work();
        return life.signal.aborted ? undefined : answer;
      } finally {
        isBusy = false;
        asking = null;
        draw();
      }
    },
    async settle(concerned, work, reason) {
      try {
        const said = await frame.ask(work);
        if (said === undefined) return;
        if (concerned) close(concerned, "saved");
        // Whoever writes in another dialog by now would take it for what stands there.
        if (!concerned || !dialog) frame.tell(said);
      } catch (failure) {
        frame.fault(concerned, reason(failure));
      }
    },
    get hasEnded() {
      return life.signal.aborted;
    },
    destroy() {
      if (life.signal.aborted) return;
      life.abort();
      clearTimeout(noticeTimer);
      neverRedrawn(element);
      element.replaceChildren();
      if (!wrapped) element.classList.remove(`${prefix}-host`);
    },
  };

  // A selection that is drawn out of a text field ends beside the dialog too.
  let beganBeside = false;
  element.addEventListener(
    "pointerdown",
    ({ target }) => {
      const hasOpenList = element.querySelector('.themed-select [aria-expanded="true"]') !== null;
      beganBeside = target === dialogElement() && !hasOpenList;
    },
    listen,
  );
  element.addEventListener(
    "click",
    ({ target }) => {
      if (!(target instanceof Element)) return;
      const control = target.closest<HTMLElement>("button, summary, [role=button]");
      // By now it has been read, and it covers what is being used.
      if (control && !noticeTime) notice = "";
      if (parts.closesBeside && target === dialogElement() && beganBeside) close();
      else if (control?.matches("[data-close]")) close();
      else if (control?.matches("[data-dismiss]")) draw();
      else if (control?.matches("[data-discard]")) discardTyped();
      else if (control && element.contains(control)) {
        parts.pressed(control);
        if (control.closest(".module-pager")) showListFromItsTop();
      }
    },
    listen,
  );
  const changed = ({ target, type }: Event) => {
    const form = formOf();
    if (form?.contains(target as Node)) {
      if (dialog) words.keep(dialog.key, typedIn(form));
      begun = begunIn(form, begun);
    } else if (
      target instanceof HTMLInputElement ||
      target instanceof HTMLSelectElement ||
      target instanceof HTMLTextAreaElement
    ) {
      parts.changed?.(target, type === "change");
    }
  };
  element.addEventListener("input", changed, listen);
  element.addEventListener("change", changed, listen);
  element.addEventListener(
    "submit",
    (event) => {
      event.preventDefault();
      const form = event.target as HTMLFormElement;
      if (form === formOf()) void submit(form);
      else parts.submitted?.(form);
    },
    listen,
  );
  // Escape, and Back on a phone, close the dialog without asking: what was typed waits for its next opening.
  element.addEventListener(
    "close",
    ({ target }) => {
      if (dialog && target === dialogElement() && !dialogElement()?.open) close();
    },
    { ...listen, capture: true },
  );
  return frame;
}

const selectorOf = (control: Element | null): string =>
  Object.entries(control instanceof HTMLElement ? control.dataset : {})
    .map(
      ([name, value]) =>
        `[data-${name.replace(/[A-Z]/g, (letter) => `-${letter.toLowerCase()}`)}="${CSS.escape(value ?? "")}"]`,
    )
    .join("");

const DISMISS = html`<button type="button" class="btn icon-button" data-dismiss aria-label="Dismiss">${icon("close")}</button>`;
