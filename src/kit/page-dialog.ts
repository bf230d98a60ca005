import { askToDiscard, closeCross, type Dialog, openDialog } from "./dialog";
import { html, type Markup } from "./html";
import "./page-dialog.css";

/** The dialog of a page. There is only one: whatever is shown next replaces it. */
export interface PageDialog {
  show(title: string, body: Markup): HTMLElement;
  /** Says why something failed, in a dialog on top. The form that the member was filling in stays open below it. */
  refuse(title: string, reason: string): void;
  close(): void;
}

export function pageDialog(): PageDialog {
  let open: Dialog | null = null;
  const close = () => {
    open?.close();
    open = null;
  };
  return {
    close,
    show(title, body) {
      close();
      open = titledDialog(title, body);
      return open.element;
    },
    refuse: (title, reason) => void titledDialog(title, html`<p>${reason}</p>`),
  };
}

/** Asks before it closes if something was typed. */
function titledDialog(title: string, body: Markup): Dialog {
  let isTyped = false;
  const dialog = openDialog({
    label: title,
    className: "page-dialog",
    body: html`<h2>${title}</h2>${closeCross()}<div class="page-dialog-body">${body}</div>
      <div class="app-dialog-actions"><button type="button" class="button quiet" data-close>Done</button></div>`,
    mayClose() {
      if (isTyped) void closeIfAgreed();
      return !isTyped;
    },
  });
  // A checkbox takes effect at once, so closing the dialog loses nothing.
  dialog.element.addEventListener("input", ({ target }) => {
    isTyped ||= !(target instanceof HTMLInputElement && target.type === "checkbox");
  });
  async function closeIfAgreed(): Promise<void> {
    if (await askToDiscard()) dialog.close();
  }
  return dialog;
}
