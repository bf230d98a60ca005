import "../../app/unsaved-notice.css";
import { withWordsHeld } from "../../../kit/busy";
import { listChanged } from "../../../kit/choose-option";
import { answerDeliberately } from "../../../kit/dialog";
import type { Markup } from "../../../kit/html";
import { nothingUnsaved } from "../../../kit/typed-work";
import { dialogMarkup, type ModuleDialog } from "./module-dialog";
import { STILL_RUNNING } from "./notice";
import { type Typed, type TypedWords, typedIn, valuesIn, wordsInMemory } from "./typed";
import { wayBack } from "./way-back";
import { writtenIn } from "./written";

export interface DialogParts {
  /** Begins the names of the module's classes: `swb` for `swb-host`. */
  prefix: string;
  /** A press beside the dialog closes it. */
  closesBeside?: boolean;
  /** What the cross of a dialog is called. */
  closing?: string;
  words?: TypedWords;
}

/** A module's one dialog. It is drawn with the screen, and what is typed there outlasts it. */
export interface OpenDialog {
  /** None while it is closed. */
  readonly current: ModuleDialog | null;
  open(next: ModuleDialog): void;
  /** With one given, only that one. */
  close(only?: ModuleDialog): void;
  /** The same where all that was written in it is saved. */
  finish(saved: ModuleDialog): void;
  /** Says what is wrong in the dialog that it concerns, and elsewhere once that has closed. */
  fault(concerned: ModuleDialog | null, text: string, field?: string): void;
  markup(said: Markup, isAsking: boolean): Markup | false;
  /**
   * Called once that is on the page. Returns whether there is something else to say by now, and it has to
   * be drawn again.
   */
  drawn(): boolean;
  /** Whether a press was the dialog's own business, which is done then. */
  takes(target: Element): boolean;
}

interface Around {
  draw(): void;
  tell(text: string): void;
  signal: AbortSignal;
}

export function dialogIn(element: HTMLElement, parts: DialogParts, { draw, tell, signal }: Around): OpenDialog {
  const { prefix, closing, closesBeside, words = wordsInMemory() } = parts;
  const written = writtenIn(words);
  const isBeside = pressesBeside(element, signal);
  /** The editors whose words are on their way. One that is opened again meanwhile waits for the same answer. */
  const sent = new Map<string, { words: Typed; answered: Promise<void> }>();
  let current: ModuleDialog | null = null;
  let wrong = "";
  let goBack = () => {};

  const shown = () => element.querySelector<HTMLDialogElement>("dialog.module-dialog");
  const formOf = () => shown()?.querySelector("form") ?? null;

  function open(next: ModuleDialog): void {
    if (current) close();
    else goBack = wayBack(element);
    current = next;
    written.open(next.key);
    wrong = "";
    draw();
  }

  function show(closed: HTMLDialogElement, form: HTMLFormElement): void {
    written.typeAgain(form);
    const saving = sent.get(current?.key ?? "");
    if (saving) void withWordsHeld(form, () => saving.answered);
    closed.showModal();
    if (current?.isQuestion) answerDeliberately(closed, closed.querySelector("footer [data-close]"));
    // On a phone, the keyboard would cover what has just opened.
    else if (!matchMedia("(pointer: coarse)").matches) firstText(form)?.focus();
  }

  function close(only = current): void {
    if (!only || only.key !== current?.key) return;
    const form = formOf();
    if (form) nothingUnsaved(form);
    shown()?.close();
    current = null;
    draw();
    goBack();
  }

  function discardTyped(): void {
    const form = formOf();
    if (!form) return;
    written.discard();
    form.reset();
    for (const select of form.querySelectorAll("select")) listChanged(select);
    draw();
    firstText(form)?.focus();
  }

  function fault(concerned: ModuleDialog | null, text: string, field?: string): void {
    if (!current || concerned?.key !== current.key) {
      // Whoever writes in another dialog by now would take it for what is wrong there.
      tell(current && concerned ? `${concerned.title}: ${text}` : text);
      return;
    }
    wrong = text;
    draw();
    const refused = field && formOf()?.querySelector<HTMLInputElement>(`[name^="${field}"]`);
    if (refused) refuse(refused);
  }

  async function submit(form: HTMLFormElement): Promise<void> {
    const asked = current;
    if (!asked?.submit) return;
    const { key } = asked;
    if (sent.has(key)) {
      tell(STILL_RUNNING);
      return;
    }
    const sending = words.read(key);
    words.saving?.(key, true);
    const answered = withWordsHeld(form, () => asked.submit?.(typedIn(form), valuesIn(form), written.seen(form))).catch(
      (failure) => fault(asked, failure instanceof Error ? failure.message : String(failure)),
    );
    sent.set(key, { words: sending, answered });
    await answered;
    sent.delete(key);
    words.saving?.(key, false);
  }

  const typed = ({ target }: Event) => {
    const form = formOf();
    if (form?.contains(target as Node)) written.keep(form);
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
  // Escape, and Back on a phone, close it without asking: what was typed waits for its next opening.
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
      written.saved(saved.key, sent.get(saved.key)?.words ?? {});
      close(saved);
    },
    fault,
    markup: (said, isAsking) =>
      current !== null &&
      dialogMarkup(prefix, current, { fault: wrong, said, isAsking, closing, ...written.standing() }),
    drawn() {
      const [dialog, form] = [shown(), formOf()];
      if (!dialog || !form) return false;
      if (!dialog.open) show(dialog, form);
      return written.compare(form);
    },
    takes(target) {
      const control = target.closest("button");
      if (control?.matches("[data-discard]")) discardTyped();
      else if (control?.matches("[data-close]") || (closesBeside && isBeside(target))) close();
      else return false;
      return true;
    },
  };
}

/** Where a member begins to write. */
const firstText = (form: HTMLFormElement): HTMLElement | null =>
  form.querySelector("input:not([type=checkbox]), textarea");

/**
 * Tells a press beside the open dialog. A selection that is drawn out of a text field ends there too, and isn't one.
 */
function pressesBeside(element: HTMLElement, signal: AbortSignal): (target: Element) => boolean {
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

/** Until its member changes it. */
function refuse(field: HTMLInputElement): void {
  const place = field.closest("fieldset, .field") ?? field;
  field.setAttribute("aria-invalid", "true");
  place.addEventListener("input", () => field.removeAttribute("aria-invalid"), { once: true });
  field.focus();
  // With its name, and clear of what is said of it at the dialog's foot.
  place.scrollIntoView({ block: "center" });
}
