import { askToDiscard, closeCross, type Dialog, openDialog } from "./dialog";
import { html, type Markup } from "./html";
import "./page-dialog.css";

/** The one dialog of a page that works on the device alone: whatever it says next takes the place of what it said. */
export interface PageDialog {
  show(title: string, body: Markup): HTMLElement;
  /** Says why something could not be done. What was being written stays open beneath it. */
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

/** It asks before it lets go of typed words. */
function titledDialog(title: string, body: Markup): Dialog {
  let isTyped = false;
  const dialog = openDialog({
    label: title,
    className: "page-dialog",
    body: html`<h2>${title}</h2>${closeCross()}<div class="page-dialog-body">${body}</div>
      <div class="app-dialog-actions"><button type="button" class="button quiet" data-close>Done</button></div>`,
    mayClose() {
      if (isTyped) void letGo();
      return !isTyped;
    },
  });
  // A switch has no words, and what it changes is changed at once.
  dialog.element.addEventListener("input", ({ target }) => {
    isTyped ||= !(target instanceof HTMLInputElement && target.type === "checkbox");
  });
  async function letGo(): Promise<void> {
    if (await askToDiscard()) dialog.close();
  }
  return dialog;
}
