import "./frame.css";
import { html, type Markup } from "../../../kit/html";
import { neverRedrawn, redraw } from "../../../kit/redraw";
import type { ModuleDialog } from "./module-dialog";
import { noticeIn, STILL_RUNNING } from "./notice";
import { type DialogParts, dialogIn } from "./open-dialog";
import { showCurrentPage } from "./pager";
import type { Reason } from "./reasons";
import { drawnAt } from "./said-here";

/**
 * What all modules share: one screen drawn from their state, one dialog, one notice, one request at a time. A module
 * changes its state and calls `draw`; focus, caret and typed text stay where they are. It knows nothing of the story:
 * its host (`hosts/`) brings it records, and makes saves of its answers.
 */
export interface ModuleParts extends DialogParts {
  /** The host class stands on a wrapper within the element. */
  wrapped?: boolean;
  screen(): Markup;
  /** The screen shows the module's state as it is by now. */
  drawn?(): void;
  /** A button of the screen or of the dialog was pressed. */
  pressed(control: HTMLElement): void;
  /**
   * A field of the screen, outside any dialog, says something else. `isDone` once a slider is let go or a text is left.
   */
  changed?(field: HTMLInputElement | HTMLSelectElement | HTMLTextAreaElement, isDone: boolean): void;
  /** A form of the screen, outside any dialog, was submitted. */
  submitted?(form: HTMLFormElement): void;
  /** For how many milliseconds a notice stands; without this, until the member does something else. */
  noticeTime?: number;
}

export interface ModuleFrame {
  draw(): void;
  tell(notice: string): void;
  readonly notice: string;
  open(dialog: ModuleDialog): void;
  /** Closes the dialog; with one given, only that one. What was typed there waits for its next opening. */
  close(dialog?: ModuleDialog): void;
  readonly dialog: ModuleDialog | null;
  /**
   * Says what is wrong in the dialog that it concerns. The field whose name begins like this is marked, and
   * has the focus.
   */
  fault(dialog: ModuleDialog | null, text: string, field?: string): void;
  /** Whether a request is on its way. */
  readonly isBusy: boolean;
  /**
   * One request at a time: while one runs, a second press is told so. Returns what the work answered, or undefined when
   * it wasn't begun or the module has gone meanwhile. Fails as the work does.
   */
  ask<Answer>(work: () => Answer | Promise<Answer>): Promise<Answer | undefined>;
  /**
   * The same for what a dialog asks: it closes, and the sentence that the work answers is told. A failure is told in
   * it, in the words that `reason` finds.
   */
  settle(dialog: ModuleDialog | null, work: () => Promise<string>, reason: Reason): Promise<void>;
  readonly hasEnded: boolean;
  destroy(): void;
}

export function moduleFrame(element: HTMLElement, parts: ModuleParts): ModuleFrame {
  const { prefix, wrapped, noticeTime } = parts;
  const life = new AbortController();
  const { signal } = life;
  const notice = noticeIn(prefix, noticeTime, draw);
  const dialog = dialogIn(element, parts, { draw, tell, signal });
  let isBusy = false;
  /** The dialog whose request is on its way. */
  let asking: ModuleDialog | null = null;
  if (!wrapped) element.classList.add(`${prefix}-host`);

  function draw(): void {
    if (!signal.aborted) drawnAt(element, drawAll);
  }

  function drawAll(): void {
    const said = notice.line();
    // Behind an open dialog nobody would see or hear the notice.
    const screen = html`${parts.screen()}${dialog.markup(said, dialog.current?.key === asking?.key) || said}`;
    redraw(element, wrapped ? html`<div class="${prefix}-host">${screen}</div>` : screen);
    if (dialog.drawn()) drawAll();
    showCurrentPage(element);
    parts.drawn?.();
  }

  function tell(text: string): void {
    notice.say(text);
    draw();
  }

  async function ask<Answer>(work: () => Answer | Promise<Answer>): Promise<Answer | undefined> {
    if (isBusy) {
      tell(STILL_RUNNING);
      return undefined;
    }
    isBusy = true;
    asking = dialog.current;
    draw();
    try {
      const answer = await work();
      return signal.aborted ? undefined : answer;
    } finally {
      isBusy = false;
      asking = null;
      draw();
    }
  }

  element.addEventListener(
    "click",
    ({ target }) => {
      if (!(target instanceof Element)) return;
      const control = target.closest<HTMLElement>("button, summary, [role=button]");
      if (control) notice.leave();
      if (dialog.takes(target)) return;
      if (control?.matches("[data-dismiss]")) draw();
      else if (control && element.contains(control)) {
        parts.pressed(control);
        if (control.closest(".module-pager")) showListFromItsTop(element);
      }
    },
    { signal },
  );
  const changed = ({ target, type }: Event) => {
    const isField =
      target instanceof HTMLInputElement ||
      target instanceof HTMLSelectElement ||
      target instanceof HTMLTextAreaElement;
    if (isField && !target.closest("dialog.module-dialog")) parts.changed?.(target, type === "change");
  };
  element.addEventListener("input", changed, { signal });
  element.addEventListener("change", changed, { signal });
  element.addEventListener(
    "submit",
    (event) => {
      event.preventDefault();
      const form = event.target as HTMLFormElement;
      if (!form.closest("dialog.module-dialog")) parts.submitted?.(form);
    },
    { signal },
  );

  return {
    draw,
    tell,
    get notice() {
      return notice.text;
    },
    open(next) {
      notice.say("");
      dialog.open(next);
    },
    close: dialog.close,
    get dialog() {
      return dialog.current;
    },
    fault: dialog.fault,
    get isBusy() {
      return isBusy;
    },
    ask,
    async settle(concerned, work, reason) {
      try {
        const said = await ask(async () => {
          const answer = await work();
          if (concerned) dialog.finish(concerned);
          return answer;
        });
        if (said === undefined) return;
        // Whoever writes in another dialog by now would take it for what stands there.
        if (!concerned || !dialog.current) tell(said);
      } catch (failure) {
        dialog.fault(concerned, reason(failure));
      }
    },
    get hasEnded() {
      return signal.aborted;
    },
    destroy() {
      if (signal.aborted) return;
      life.abort();
      // A late answer concerns no dialog any more, and moves no focus.
      dialog.close();
      notice.say("");
      neverRedrawn(element);
      element.replaceChildren();
      if (!wrapped) element.classList.remove(`${prefix}-host`);
    },
  };
}

/** The pages are turned below a list that is read from its top. */
const showListFromItsTop = (element: HTMLElement): void =>
  element.querySelector(".module-summary")?.scrollIntoView({ block: "start" });
