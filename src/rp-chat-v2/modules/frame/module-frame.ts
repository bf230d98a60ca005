import "./frame.css";
import { html, type Markup } from "../../../kit/html";
import { forgetMarkup, redraw } from "../../../kit/redraw";
import type { ModuleDialog } from "./module-dialog";
import { noticeIn, STILL_RUNNING } from "./notice";
import { type DialogParts, dialogIn } from "./open-dialog";
import { showCurrentPage } from "./pager";
import type { Reason } from "./reasons";
import { drawModule } from "./story-or-standalone";

/**
 * What all modules share: one screen that is drawn from their state, one dialog, one notice, and one request at a time.
 * A module changes its state and calls `draw`; focus, caret and typed text stay as they are. It knows nothing of the
 * story: its host (`hosts/`) hands it the records, and saves the changes that it returns.
 */
export interface ModuleParts extends DialogParts {
  /** Puts the host class on a wrapper within the element, instead of on the element. */
  wrapped?: boolean;
  screen(): Markup;
  /** Called after each drawing. */
  drawn?(): void;
  /** A button of the screen or of the dialog was pressed. */
  pressed(control: HTMLElement): void;
  /**
   * A field of the screen, outside any dialog, has changed. `isDone` is false while a slider moves or a text is typed.
   */
  changed?(field: HTMLInputElement | HTMLSelectElement | HTMLTextAreaElement, isDone: boolean): void;
  /** A form of the screen, outside any dialog, was submitted. */
  submitted?(form: HTMLFormElement): void;
  /** For how many milliseconds a notice is shown. Without this, it stays until the member presses something. */
  noticeTime?: number;
}

export interface ModuleFrame {
  draw(): void;
  showNotice(notice: string): void;
  readonly notice: string;
  open(dialog: ModuleDialog): void;
  /** Closes the dialog, or only the given one. What was typed in it is kept until it opens again. */
  close(dialog?: ModuleDialog): void;
  readonly dialog: ModuleDialog | null;
  /** Shows in a dialog what is wrong there. The field whose name begins with `field` is marked and gets the focus. */
  fault(dialog: ModuleDialog | null, text: string, field?: string): void;
  /** Whether a request is running. */
  readonly isBusy: boolean;
  /**
   * Does one request at a time: if another one is running, the member is told to wait. Returns the result of `work`, or
   * undefined if `work` wasn't started or the module has been removed in the meantime. Fails if `work` fails.
   */
  runRequest<Answer>(work: () => Answer | Promise<Answer>): Promise<Answer | undefined>;
  /**
   * The same for a request from a dialog, which closes afterwards. The sentence that `work` returns is shown as a
   * notice. A failure is shown in the dialog, in the words of `reason`.
   */
  runFromDialog(dialog: ModuleDialog | null, work: () => Promise<string>, reason: Reason): Promise<void>;
  readonly hasEnded: boolean;
  destroy(): void;
}

export function moduleFrame(element: HTMLElement, parts: ModuleParts): ModuleFrame {
  const { prefix, wrapped, noticeTime } = parts;
  const lifetime = new AbortController();
  const { signal } = lifetime;
  const notice = noticeIn(prefix, noticeTime, draw);
  const dialog = dialogIn(element, parts, { draw, showNotice, signal });
  let isBusy = false;
  /** The dialog whose request is running. */
  let asking: ModuleDialog | null = null;
  if (!wrapped) element.classList.add(`${prefix}-host`);

  function draw(): void {
    if (!signal.aborted) drawModule(element, drawAll);
  }

  function drawAll(): void {
    const noticeLine = notice.line();
    // An open dialog covers the screen, so it shows the notice itself.
    const screen = html`${parts.screen()}${dialog.markup(noticeLine, dialog.current?.key === asking?.key) || noticeLine}`;
    redraw(element, wrapped ? html`<div class="${prefix}-host">${screen}</div>` : screen);
    if (dialog.drawn()) drawAll();
    showCurrentPage(element);
    parts.drawn?.();
  }

  function showNotice(text: string): void {
    notice.say(text);
    draw();
  }

  async function runRequest<Answer>(work: () => Answer | Promise<Answer>): Promise<Answer | undefined> {
    if (isBusy) {
      showNotice(STILL_RUNNING);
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
      if (control) notice.pressed();
      if (dialog.handleClick(target)) return;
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
    showNotice,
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
    runRequest,
    async runFromDialog(concerned, work, reason) {
      try {
        const message = await runRequest(async () => {
          const answer = await work();
          if (concerned) dialog.finish(concerned);
          return answer;
        });
        if (message === undefined) return;
        // If another dialog is open by now, the sentence would seem to be about that one.
        if (!concerned || !dialog.current) showNotice(message);
      } catch (failure) {
        dialog.fault(concerned, reason(failure));
      }
    },
    get hasEnded() {
      return signal.aborted;
    },
    destroy() {
      if (signal.aborted) return;
      lifetime.abort();
      // Closes the dialog, so that a late answer doesn't find it and doesn't move the focus.
      dialog.close();
      notice.say("");
      forgetMarkup(element);
      element.replaceChildren();
      if (!wrapped) element.classList.remove(`${prefix}-host`);
    },
  };
}

/** The buttons for the pages are below the list, and a new page is read from its top. */
const showListFromItsTop = (element: HTMLElement): void =>
  element.querySelector(".module-summary")?.scrollIntoView({ block: "start" });
