import { closestTo } from "./closest-to";
import { say } from "./status";

/**
 * Runs work that a control has started. Until it ends, the control is disabled, so a second press starts nothing, and
 * the fields of its form can't be changed. A status line says that the work is running, and why it failed.
 */
export interface BusyOptions {
  /** The controls that start the work. */
  controls: readonly (HTMLButtonElement | HTMLInputElement | HTMLSelectElement | HTMLFieldSetElement)[];
  /** An element with role "status" or "alert". */
  status?: HTMLElement | null;
  running?: string;
  /** Returns the sentence that tells the member about a failure. */
  failed(failure: unknown): string;
}

export type Outcome<Result> = { done: true; result: Result } | { done: false };

export async function whileBusy<Result>(options: BusyOptions, work: () => Promise<Result>): Promise<Outcome<Result>> {
  const { controls, status, running = "", failed } = options;
  if (controls.some((control) => control.disabled)) return { done: false };
  const focused = controls.find((control) => control === document.activeElement);
  for (const control of controls) {
    control.disabled = true;
    control.ariaBusy = "true";
  }
  say(status, running, "running");
  try {
    const result = await withFieldsLocked(controls[0]?.form, work);
    say(status, "");
    return { done: true, result };
  } catch (failure) {
    say(status, failed(failure), "failed");
    return { done: false };
  } finally {
    for (const control of controls) {
      control.disabled = false;
      control.ariaBusy = null;
    }
    // Disabling the control took the focus away. It gets the focus back, so that keyboard users can go on from there.
    if (focused?.isConnected && document.activeElement === document.body) focused.focus();
  }
}

/**
 * Keeps a form's fields from being changed while its words are being saved. The form closes afterwards, so whatever is
 * typed or chosen in the meantime would be lost. The fields keep the focus.
 */
export async function withFieldsLocked<Result>(
  form: Element | null | undefined,
  work: () => Result | Promise<Result>,
): Promise<Result> {
  const fields = Array.from(form?.querySelectorAll<Field>("input, textarea, select") ?? []);
  const open = fields.filter((field) => !field.matches('[readonly], [aria-busy="true"]'));
  const lock = (isLocked: boolean) => {
    for (const field of open) {
      field.ariaBusy = isLocked ? "true" : null;
      if (!(field instanceof HTMLSelectElement)) field.toggleAttribute("readonly", isLocked);
    }
  };
  const whileLocked = new AbortController();
  for (const started of ["mousedown", "click", "keydown"]) {
    form?.addEventListener(started, preventChoice, { capture: true, signal: whileLocked.signal });
  }
  lock(true);
  try {
    return await work();
  } finally {
    whileLocked.abort();
    lock(false);
  }
}

type Field = HTMLInputElement | HTMLTextAreaElement | HTMLSelectElement;

/**
 * Only text fields can be read-only, so clicks and keys on all other fields are stopped here. Disabling those fields
 * would take the focus away, and their values would be missing from the form's data.
 */
function preventChoice(event: Event): void {
  if (!closestTo(event, CHOICES)) return;
  if (event instanceof KeyboardEvent && !isChoosing(event)) return;
  event.preventDefault();
  event.stopPropagation();
}
const CHOICES = "select, [type=checkbox], [type=radio], [type=file], [role=combobox], [role=option]";

/** Tab, Escape and the browser's own shortcuts still work. */
const isChoosing = ({ key, ctrlKey, metaKey }: KeyboardEvent): boolean =>
  !ctrlKey && !metaKey && /^(.|Arrow.*|Page.*|Home|End)$/u.test(key);
