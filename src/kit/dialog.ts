import "./dialog.css";
import { closestTo } from "./closest-to";
import { closeMark } from "./control-art";
import { elementOf, html, type Markup } from "./html";
import { markFieldsSaved } from "./mark-fields-saved";

/**
 * A modal dialog. It is a native `<dialog>`, so the page behind it is inert and Escape closes it. When it closes, the
 * focus returns to where it was. `mayClose` can keep it open, for example while a report is being sent.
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
    // A cancel that can't be prevented closes the dialog anyway. The `close` listener asks `mayClose` in that case.
    if (event.cancelable && !mayClose()) event.preventDefault();
  });
  // A click outside closes the dialog only if the press began there, since selecting text in a field may end outside.
  // If a list is open in the dialog, the press closes only that list.
  let pressedOutside = false;
  element.addEventListener("pointerdown", (event) => {
    const hasOpenList = element.querySelector('.themed-select [aria-expanded="true"]') !== null;
    pressedOutside = event.target === element && isOutside(element, event) && !hasOpenList;
  });
  element.addEventListener("click", (event) => {
    if ((closestTo(event, "[data-close]") || (event.target === element && pressedOutside)) && mayClose()) close();
  });
  element.addEventListener("close", () => {
    if (!finished && !mayClose()) {
      // The browser has closed the dialog without asking, as it does at a second Escape, or at Back on a phone.
      element.showModal();
      return;
    }
    element.remove();
    // Whatever was typed here has been saved or discarded by now.
    markFieldsSaved(element);
    if (before instanceof HTMLElement && before.isConnected) before.focus();
    closed?.();
  });
  // An open dialog hides the page's scroll bar. This class keeps the bar's space free, so that the page doesn't jump.
  const page = document.documentElement;
  page.classList.toggle("scrolls", page.scrollHeight > page.clientHeight);
  document.body.append(element);
  element.showModal();
  return { element, close };
}

export function isOutside(dialog: HTMLElement, { clientX, clientY }: MouseEvent): boolean {
  const { left, right, top, bottom } = dialog.getBoundingClientRect();
  return clientX < left || clientX > right || clientY < top || clientY > bottom;
}

export interface Question {
  title: string;
  text: string;
  /** Shown below the text, for a question that needs more than a sentence. */
  about?: Markup;
  confirm: string;
  cancel?: string;
  danger?: boolean;
}

/** Asks before something that can't be undone. Escape, a tap outside the dialog and leaving the screen all mean no. */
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
    preventAccidentalAnswer(dialog.element, dialog.element.querySelector("[data-close]"));
  });
}

/** Asks before a form discards typed text that hasn't been saved. */
export async function askToDiscard(): Promise<boolean> {
  // If the browser has closed the form, `openDialog` opens it again first. The question has to open after that, on top.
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
 * Call this when a question about something that can't be undone has opened. It prevents accidental answers, such as
 * the second tap of a double tap: the focus starts on Cancel, held keys are ignored, and for half a second no press
 * counts.
 */
export function preventAccidentalAnswer(question: HTMLElement, cancel: HTMLElement | null): void {
  const readAt = performance.now() + READ_AFTER;
  question.addEventListener("keydown", (event) => {
    const isPress = event.key === "Enter" || event.key === " ";
    if (isPress && (event.repeat || performance.now() < readAt)) event.preventDefault();
  });
  question.style.pointerEvents = "none";
  setTimeout(() => {
    question.style.pointerEvents = "";
  }, READ_AFTER);
  // Screen readers read out the question as well, not only the focused Cancel.
  const texts = [...question.querySelectorAll("p")];
  for (const [at, text] of texts.entries()) text.id ||= `question-text-${at}`;
  if (texts.length > 0)
    question.closest("dialog")?.setAttribute("aria-describedby", texts.map(({ id }) => id).join(" "));
  cancel?.focus();
}

/** The cross in a dialog's corner. */
export const closeCross = (): Markup =>
  html`<button type="button" class="icon-button dialog-close" data-close aria-label="Close">${closeMark()}</button>`;
