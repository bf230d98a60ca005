import { closeDialog, dialogOf } from "./app-dialog";
import type { RpChatApp } from "./app-types";
import { toast } from "./toast";

export interface SlowAction {
  /** Closes the dialog in which the work was started, updates the page and shows the text as a toast. */
  finish(text?: string): void;
}

/** Remembers the open dialog when a member starts something slow. A dialog that was opened later isn't closed. */
export function beginSlowAction(app: RpChatApp): SlowAction {
  const dialog = dialogOf(app);
  const form = dialog?.open ? dialog.firstElementChild : null;
  return {
    finish(text) {
      if (form?.isConnected) closeDialog(app);
      app.render();
      if (text) toast(app, text);
    },
  };
}
