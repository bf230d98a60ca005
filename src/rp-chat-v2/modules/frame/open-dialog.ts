import "../../app/unsaved-notice.css";
import { withFieldsLocked } from "../../../kit/busy";
import { listChanged } from "../../../kit/choose-option";
import { preventAccidentalAnswer } from "../../../kit/dialog";
import type { Markup } from "../../../kit/html";
import { markFieldsSaved } from "../../../kit/mark-fields-saved";
import { editorDraft } from "./editor-draft";
import { changedValuesIn, draftsInMemory, type EditorDrafts, type FieldValues, valuesIn } from "./field-values";
import { dialogMarkup, type ModuleDialog } from "./module-dialog";
import { STILL_RUNNING } from "./notice";
import { rememberFocus } from "./return-focus";

export interface DialogParts {
  /** The beginning of the module's class names: `swb` for `swb-host`. */
  prefix: string;
  /** A press beside the dialog closes it. */
  closesOnOutsideClick?: boolean;
  /** The label of a dialog's close button. */
  closeLabel?: string;
  drafts?: EditorDrafts;
}

/** A module's one dialog. It is drawn with the screen. What was typed in it is kept when it closes. */
export interface OpenDialog {
  /** Null while no dialog is open. */
  readonly current: ModuleDialog | null;
  open(next: ModuleDialog): void;
  /** Closes the dialog, or only the given one. */
  close(only?: ModuleDialog): void;
  /** The same after everything in the dialog has been saved, so that nothing of it has to be kept. */
  finish(saved: ModuleDialog): void;
  /** Shows what is wrong in the dialog that it concerns. If that has closed, it becomes a notice. */
  fault(concerned: ModuleDialog | null, text: string, field?: string): void;
  markup(notice: Markup, isAsking: boolean): Markup | false;
  /**
   * Call this when the markup is on the page. Returns whether the dialog has something else to say now, and so has to
   * be drawn again.
   */
  drawn(): boolean;
  /** Does what a press on one of the dialog's own buttons asks for. Returns whether it was such a press. */
  handleClick(target: Element): boolean;
}

interface DialogContext {
  draw(): void;
  showNotice(text: string): void;
  signal: AbortSignal;
}

export function dialogIn(
  element: HTMLElement,
  parts: DialogParts,
  { draw, showNotice, signal }: DialogContext,
): OpenDialog {
  const { prefix, closeLabel, closesOnOutsideClick, drafts = draftsInMemory() } = parts;
  const draft = editorDraft(drafts);
  const isOutside = outsidePresses(element, signal);
  /** The editors that are being saved. If one is opened again during that, it waits for the same answer. */
  const sent = new Map<string, { values: FieldValues; answered: Promise<void> }>();
  let current: ModuleDialog | null = null;
  let faultText = "";
  let returnFocus = () => {};

  const shown = () => element.querySelector<HTMLDialogElement>("dialog.module-dialog");
  const formOf = () => shown()?.querySelector("form") ?? null;

  function open(next: ModuleDialog): void {
    if (current) close();
    else returnFocus = rememberFocus(element);
    current = next;
    draft.open(next.key);
    faultText = "";
    draw();
  }

  function show(closed: HTMLDialogElement, form: HTMLFormElement): void {
    draft.restore(form);
    const saving = sent.get(current?.key ?? "");
    if (saving) void withFieldsLocked(form, () => saving.answered);
    closed.showModal();
    if (current?.isDestructive) preventAccidentalAnswer(closed, closed.querySelector("footer [data-close]"));
    // Not on a phone, where the keyboard would cover the dialog that has just opened.
    else if (!matchMedia("(pointer: coarse)").matches) firstText(form)?.focus();
  }

  function close(only = current): void {
    if (!only || only.key !== current?.key) return;
    const form = formOf();
    if (form) markFieldsSaved(form);
    shown()?.close();
    current = null;
    draw();
    returnFocus();
  }

  function discardTyped(): void {
    const form = formOf();
    if (!form) return;
    draft.discard();
    form.reset();
    for (const select of form.querySelectorAll("select")) listChanged(select);
    draw();
    firstText(form)?.focus();
  }

  function fault(concerned: ModuleDialog | null, text: string, field?: string): void {
    if (!current || concerned?.key !== current.key) {
      // If another dialog is open by now, the text would seem to be about that one. So it begins with the title.
      showNotice(current && concerned ? `${concerned.title}: ${text}` : text);
      return;
    }
    faultText = text;
    draw();
    const refused = field && formOf()?.querySelector<HTMLInputElement>(`[name^="${field}"]`);
    if (refused) refuse(refused);
  }

  async function submit(form: HTMLFormElement): Promise<void> {
    const dialog = current;
    if (!dialog?.submit) return;
    const { key } = dialog;
    if (sent.has(key)) {
      showNotice(STILL_RUNNING);
      return;
    }
    const sending = drafts.read(key);
    drafts.saving?.(key, true);
    const answered = withFieldsLocked(form, () =>
      dialog.submit?.(changedValuesIn(form), valuesIn(form), draft.seen(form)),
    ).catch((failure) => fault(dialog, failure instanceof Error ? failure.message : String(failure)));
    sent.set(key, { values: sending, answered });
    await answered;
    sent.delete(key);
    drafts.saving?.(key, false);
  }

  const typed = ({ target }: Event) => {
    const form = formOf();
    if (form?.contains(target as Node)) draft.keep(form);
  };
  element.addEventListener("input", typed, { signal });
  element.addEventListener("change", typed, { signal });
  element.addEventListener(
    "submit",
    ({ target }) => {
      const form = formOf();
      if (form && target === form) void submit(form);
    },
    { signal },
  );
  // Escape, and Back on a phone, close the dialog without a press. What was typed is kept until it opens again.
  element.addEventListener(
    "close",
    ({ target }) => {
      if (target === shown() && !shown()?.open) close();
    },
    { signal, capture: true },
  );

  return {
    get current() {
      return current;
    },
    open,
    close,
    finish(saved) {
      draft.saved(saved.key, sent.get(saved.key)?.values ?? {});
      close(saved);
    },
    fault,
    markup: (notice, isAsking) =>
      current !== null &&
      dialogMarkup(prefix, current, { fault: faultText, notice, isAsking, closeLabel, ...draft.status() }),
    drawn() {
      const [dialog, form] = [shown(), formOf()];
      if (!dialog || !form) return false;
      if (!dialog.open) show(dialog, form);
      return draft.compare(form);
    },
    handleClick(target) {
      const control = target.closest("button");
      if (control?.matches("[data-discard]")) discardTyped();
      else if (control?.matches("[data-close]") || (closesOnOutsideClick && isOutside(target))) close();
      else return false;
      return true;
    },
  };
}

/** The field in which a member begins to type. */
const firstText = (form: HTMLFormElement): HTMLElement | null =>
  form.querySelector("input:not([type=checkbox]), textarea");

/**
 * Recognises a press beside the open dialog. It has to begin there, since selecting text in a field can end there, too.
 */
function outsidePresses(element: HTMLElement, signal: AbortSignal): (target: Element) => boolean {
  const isDialog = (target: EventTarget | null) => target instanceof Element && target.matches("dialog.module-dialog");
  let beganThere = false;
  element.addEventListener(
    "pointerdown",
    ({ target }) => {
      const hasOpenList = element.querySelector('.themed-select [aria-expanded="true"]') !== null;
      beganThere = isDialog(target) && !hasOpenList;
    },
    { signal },
  );
  return (target) => beganThere && isDialog(target);
}

/** Marks a field as wrong until the member changes it. */
function refuse(field: HTMLInputElement): void {
  const place = field.closest("fieldset, .field") ?? field;
  field.setAttribute("aria-invalid", "true");
  place.addEventListener("input", () => field.removeAttribute("aria-invalid"), { once: true });
  field.focus();
  // In the middle, its label is visible and the message at the foot of the dialog doesn't cover it.
  place.scrollIntoView({ block: "center" });
}
