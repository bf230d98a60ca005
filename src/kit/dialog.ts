import "./dialog.css";
import { closestTo } from "./closest-to";
import { closeMark } from "./control-art";
import { elementOf, html, type Markup } from "./html";
import { nothingUnsaved } from "./typed-work";

/**
 * The modal dialog: a native one, so the page behind it is inert and Escape closes it. The focus goes back to
 * where it was. `mayClose` holds it open, for example while a report is being sent.
 */
export interface DialogOptions {
  label: string;
  body: Markup;
  className?: string;
  mayClose?: () => boolean;
  closed?: () => void;
}

export interface Dialog {
  element: HTMLDialogElement;
  close(): void;
}

export function openDialog({ label, body, className = "", mayClose = () => true, closed }: DialogOptions): Dialog {
  const before = document.activeElement;
  const element = elementOf<HTMLDialogElement>(
    html`<dialog class="${`app-dialog ${className}`.trim()}" aria-label="${label}">${body}</dialog>`,
  );
  let finished = false;
  const close = () => {
    finished = true;
    element.close();
  };
  element.addEventListener("cancel", (event) => {
    // Otherwise it closes all the same, and is asked then.
    if (event.cancelable && !mayClose()) event.preventDefault();
  });
  // Where the press began counts: a selection that is drawn out of a text field ends beside the dialog too. With a list
  // open in the dialog, the press closes that.
  let pressedBeside = false;
  element.addEventListener("pointerdown", (event) => {
    const hasOpenList = element.querySelector('.themed-select [aria-expanded="true"]') !== null;
    pressedBeside = event.target === element && isBeside(element, event) && !hasOpenList;
  });
  element.addEventListener("click", (event) => {
    if ((closestTo(event, "[data-close]") || (event.target === element && pressedBeside)) && mayClose()) close();
  });
  element.addEventListener("close", () => {
    if (!finished && !mayClose()) {
      // A second Escape, or Back on a phone, closes without asking.
      element.showModal();
      return;
    }
    element.remove();
    // What was typed here has been taken or let go of.
    nothingUnsaved(element);
    if (before instanceof HTMLElement && before.isConnected) before.focus();
    closed?.();
  });
  // A page that has a scroll bar keeps its place free while the dialog holds the page still.
  const page = document.documentElement;
  page.classList.toggle("scrolls", page.scrollHeight > page.clientHeight);
  document.body.append(element);
  element.showModal();
  return { element, close };
}

export function isBeside(dialog: HTMLElement, { clientX, clientY }: MouseEvent): boolean {
  const { left, right, top, bottom } = dialog.getBoundingClientRect();
  return clientX < left || clientX > right || clientY < top || clientY > bottom;
}

export interface Question {
  title: string;
  text: string;
  /** What it is about, where that takes more than a sentence. */
  about?: Markup;
  confirm: string;
  cancel?: string;
  danger?: boolean;
}

/** Asks before something that can't be undone. Escape, a tap beside the dialog and Back to another screen mean no. */
export function askFirst({
  title,
  text,
  about,
  confirm,
  cancel = "Cancel",
  danger = false,
}: Question): Promise<boolean> {
  return new Promise((answer) => {
    let agreed = false;
    const answered = new AbortController();
    const dialog = openDialog({
      label: title,
      body: html`
        <h2>${title}</h2>
        <p>${text}</p>
        ${about}
        <div class="app-dialog-actions">
          <button type="button" class="button quiet" data-close>${cancel}</button>
          <button type="button" class="${danger ? "button danger" : "button"}" data-confirm>${confirm}</button>
        </div>
      `,
      closed() {
        answered.abort();
        answer(agreed);
      },
    });
    window.addEventListener("hashchange", dialog.close, { signal: answered.signal });
    dialog.element.querySelector("[data-confirm]")?.addEventListener("click", () => {
      agreed = true;
      dialog.close();
    });
    answerDeliberately(dialog.element, dialog.element.querySelector("[data-close]"));
  });
}

/** Before a form lets go of typed words that nobody has. */
export async function askToDiscard(): Promise<boolean> {
  // A form that the browser has closed opens again first, and would lie over the question.
  await Promise.resolve();
  return askFirst({
    title: "Discard your changes?",
    text: "What you have typed here isn’t saved yet.",
    confirm: "Discard",
    cancel: "Keep editing",
    danger: true,
  });
}

const READ_AFTER = 500;

/**
 * For every question before something that can't be undone, once it is open: it begins on Cancel, and takes no
 * press that began before it could be read. A held key repeats itself, and the second of two taps lands on
 * whatever has opened.
 */
export function answerDeliberately(question: HTMLElement, cancel: HTMLElement | null): void {
  const readAt = performance.now() + READ_AFTER;
  question.addEventListener("keydown", (event) => {
    const isPress = event.key === "Enter" || event.key === " ";
    if (isPress && (event.repeat || performance.now() < readAt)) event.preventDefault();
  });
  question.style.pointerEvents = "none";
  setTimeout(() => {
    question.style.pointerEvents = "";
  }, READ_AFTER);
  // Whoever hears the page is told what is asked, and not only that there is a Cancel.
  const texts = [...question.querySelectorAll("p")];
  for (const [at, text] of texts.entries()) text.id ||= `question-text-${at}`;
  if (texts.length > 0)
    question.closest("dialog")?.setAttribute("aria-describedby", texts.map(({ id }) => id).join(" "));
  cancel?.focus();
}

/** The cross in a dialog's corner. */
export const closeCross = (): Markup =>
  html`<button type="button" class="icon-button dialog-close" data-close aria-label="Close">${closeMark()}</button>`;
