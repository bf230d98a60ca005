import { closestTo } from "./closest-to";
import { say } from "./status";

/**
 * Work started by a control: the control is disabled while it runs (a second press starts nothing), and a status
 * line says what happens and how it ended. Nothing the member typed is touched, and the control's form takes no more
 * words until then.
 */
export interface BusyOptions {
  /** The controls that start the work. */
  controls: readonly (HTMLButtonElement | HTMLInputElement | HTMLSelectElement | HTMLFieldSetElement)[];
  /** An element with role "status" or "alert". */
  status?: HTMLElement | null;
  running?: string;
  /** Words a failure for the member. */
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
    const result = await withWordsHeld(controls[0]?.form, work);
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
    // A disabled control loses the focus; a member at the keyboard goes on from where they were.
    if (focused?.isConnected && document.activeElement === document.body) focused.focus();
  }
}

/**
 * For a form that closes once its words have arrived: what is typed or chosen while they are on their way would be
 * neither sent nor kept, so its fields take nothing until then. They keep the focus.
 */
export async function withWordsHeld<Result>(
  form: Element | null | undefined,
  work: () => Result | Promise<Result>,
): Promise<Result> {
  const fields = Array.from(form?.querySelectorAll<Field>("input, textarea, select") ?? []);
  const held = fields.filter((field) => !field.matches('[readonly], [aria-busy="true"]'));
  const hold = (isHeld: boolean) => {
    for (const field of held) {
      field.ariaBusy = isHeld ? "true" : null;
      if (!(field instanceof HTMLSelectElement)) field.toggleAttribute("readonly", isHeld);
    }
  };
  const whileHeld = new AbortController();
  for (const started of ["mousedown", "click", "keydown"]) {
    form?.addEventListener(started, leaveChoice, { capture: true, signal: whileHeld.signal });
  }
  hold(true);
  try {
    return await work();
  } finally {
    whileHeld.abort();
    hold(false);
  }
}

type Field = HTMLInputElement | HTMLTextAreaElement | HTMLSelectElement;

/**
 * Only texts can be read-only. A disabled field would lose the focus, and its value would be missing in what is sent.
 */
function leaveChoice(event: Event): void {
  if (!closestTo(event, CHOICES)) return;
  if (event instanceof KeyboardEvent && !isChoosing(event)) return;
  event.preventDefault();
  event.stopPropagation();
}
const CHOICES = "select, [type=checkbox], [type=radio], [type=file], [role=combobox], [role=option]";

/** Tab, Escape and the browser's own shortcuts go on. */
const isChoosing = ({ key, ctrlKey, metaKey }: KeyboardEvent): boolean =>
  !ctrlKey && !metaKey && /^(.|Arrow.*|Page.*|Home|End)$/u.test(key);
