import { closeCross, type Dialog, openDialog } from "./dialog";
import { html, type Markup } from "./html";
import "./page-dialog.css";

/** The one dialog of a page that works on the device alone: whatever it says next takes the place of what it said. */
export interface PageDialog {
  show(title: string, body: Markup): HTMLElement;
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
      open = openDialog({
        label: title,
        className: "page-dialog",
        body: html`<h2>${title}</h2>${closeCross()}<div class="page-dialog-body">${body}</div>
          <div class="app-dialog-actions"><button type="button" class="button quiet" data-close>Done</button></div>`,
      });
      return open.element;
    },
  };
}
