import "./sheet.css";
import type { IconKey } from "../../chrome/icons/keys";
import { icon } from "../../chrome/icons/registry";
import { withFieldsLocked } from "../../kit/busy";
import { closestTo } from "../../kit/closest-to";
import { closeCross, type Dialog, openDialog, preventAccidentalAnswer } from "../../kit/dialog";
import { isEnter } from "../../kit/enter-key";
import { attributes, draw, elementOf, html, Markup } from "../../kit/html";
import { allFit } from "../../kit/text-limits";
import { type ButtonLook, button } from "./controls";
import { runPress } from "./press";

export interface SheetAction<Answer> {
  label: string;
  look?: ButtonLook;
  testid?: string;
  /** Closes the sheet and returns null. */
  cancel?: boolean;
  /** Its result becomes the sheet's. The sheet stays open if the result is false or the function fails. */
  run?: () => Answer | false | Promise<Answer | false>;
}

export interface Sheet<Answer> {
  title: string;
  /** Pass an element if the body has its own listeners. */
  body: Markup | Element | string;
  actions?: readonly SheetAction<Answer>[];
  testid?: string;
}

const open = new Set<Dialog>();

/** To be called when what the open sheets are about disappears. */
export function closeSheets(): void {
  for (const dialog of [...open]) dialog.close();
}

/**
 * Opens a modal sheet: at the bottom of a phone, in the middle of a wide page. Returns null if it is closed without an
 * action.
 */
export function sheet<Answer>({
  title,
  body,
  actions = [],
  testid = "social-sheet",
}: Sheet<Answer>): Promise<Answer | null> {
  return openSheet({ title, body, actions, testid }).answer;
}

function openSheet<Answer>({ title, body, actions = [], testid }: Sheet<Answer>) {
  let settle: (answer: Answer | null) => void = () => {};
  const answer = new Promise<Answer | null>((done) => {
    settle = done;
  });
  let given: Answer | null = null;
  let working = false;
  const dialog = openDialog({
    label: title,
    className: "social-sheet",
    mayClose: () => !working,
    closed() {
      open.delete(dialog);
      settle(given);
    },
    body: html`
      <h2>${title}</h2>
      ${closeCross()}
      <div class="social-sheet-body"></div>
      ${
        actions.length > 0 &&
        html`<div class="app-dialog-actions">
          ${actions.map(({ label, look, cancel, testid }, at) =>
            cancel
              ? html`<button type="button" class="button quiet" data-close ${attributes({ "data-testid": testid })}>
                ${label}
              </button>`
              : button(label, { look, testid, action: "answer", value: String(at) }),
          )}
        </div>`
      }
    `,
  });
  open.add(dialog);
  const { element } = dialog;
  if (testid) element.dataset.testid = testid;
  const place = element.querySelector(".social-sheet-body");
  if (body instanceof Element) place?.append(body);
  else if (place) draw(place, body instanceof Markup ? body : html`<p>${body}</p>`);
  for (const control of element.querySelectorAll<HTMLElement>(':scope > .app-dialog-actions [data-action="answer"]')) {
    const run = actions[Number(control.dataset.value)]?.run;
    control.addEventListener("click", () =>
      runPress(control, async () => {
        if (!allFit(element)) return;
        working = true;
        try {
          const result = await withFieldsLocked(element, () => run?.());
          if (result === false) return;
          given = (result ?? true) as Answer;
        } finally {
          working = false;
        }
        dialog.close();
      }),
    );
  }
  return { element, answer };
}

export interface Confirmation {
  title: string;
  body: string;
  confirmLabel?: string;
  danger?: boolean;
  testid?: string;
}

/**
 * Asks before something that affects others. The focus starts on Cancel. Presses in the first moment are ignored,
 * because nobody can read the question that quickly.
 */
export async function confirm({
  title,
  body,
  confirmLabel = "Confirm",
  danger = false,
  testid = "social-confirm",
}: Confirmation): Promise<boolean> {
  const { element, answer } = openSheet<true>({
    title,
    body,
    testid,
    actions: [
      { label: "Cancel", cancel: true },
      { label: confirmLabel, look: danger ? "danger" : "primary", run: () => true },
    ],
  });
  preventAccidentalAnswer(element, element.querySelector(".app-dialog-actions [data-close]"));
  return (await answer) === true;
}

export interface MenuItem {
  label: string;
  icon?: IconKey;
  danger?: boolean;
  testid?: string;
  run(): unknown;
}

/** Items that don't apply may be false or null. */
export async function menu(
  title: string,
  items: readonly (MenuItem | false | null | undefined)[],
  testid = "social-menu",
): Promise<null> {
  const shown = items.filter((item) => !!item);
  const body = elementOf(
    html`<div class="social-menu">
      ${shown.map(
        ({ label, icon: key, danger, testid }, at) =>
          html`<button type="button" class="${danger ? "social-menu-item danger" : "social-menu-item"}" data-close
              data-item="${at}" ${attributes({ "data-testid": testid, autofocus: at === 0 })}>
            ${key && icon(key)}
            <span>${label}</span>
          </button>`,
      )}
    </div>`,
  );
  const pressed: HTMLElement[] = [];
  body.addEventListener("click", (event) => {
    const item = closestTo(event, "[data-item]");
    if (item) pressed.push(item);
  });
  await sheet({ title, body, testid });
  // The menu is closed now, and the focus is back on the control that opened it. If the item opens a dialog, the focus
  // will return to that control again.
  const [control] = pressed;
  const item = shown[Number(control?.dataset.item)];
  if (control && item) void runPress(control, item.run);
  return null;
}

export interface TextPrompt {
  title: string;
  label: string;
  value?: string;
  max?: number;
  multiline?: boolean;
  confirmLabel?: string;
  testid?: string;
  /** Saves the text. The sheet closes only once that has worked, so that a failure loses no text. */
  save?: (text: string) => Promise<unknown>;
}

/** Asks for a text. Returns null if the member cancels. */
export function prompt({
  title,
  label,
  value = "",
  max = 80,
  multiline = false,
  confirmLabel = "Save",
  testid = "social-prompt",
  save,
}: TextPrompt): Promise<string | null> {
  const body = elementOf(
    html`<label class="field"><span class="field-label">${label}</span>${
      multiline
        ? html`<textarea rows="4" maxlength="${max}" autofocus>${value}</textarea>`
        : html`<input type="text" maxlength="${max}" value="${value}" autocomplete="off" enterkeyhint="done" autofocus>`
    }</label>`,
  );
  const field = body.querySelector<HTMLInputElement | HTMLTextAreaElement>("input, textarea");
  field?.addEventListener("keydown", (event) => {
    if (multiline || !isEnter(event as KeyboardEvent)) return;
    event.preventDefault();
    field.closest("dialog")?.querySelector<HTMLElement>('.app-dialog-actions [data-action="answer"]')?.click();
  });
  async function answer(): Promise<string | false> {
    const text = field?.value.trim();
    if (!text) return false;
    await save?.(text);
    return text;
  }
  return sheet<string>({
    title,
    body,
    testid,
    actions: [
      { label: "Cancel", cancel: true },
      { label: confirmLabel, look: "primary", run: answer },
    ],
  });
}
