import { closeDialog, dialogOf } from "./app-dialog";
import type { RpChatApp } from "./app-types";
import { toast } from "./toast";

export interface Started {
  /** Closes the dialog in which it was started, shows what has changed and says how it went. */
  finish(text?: string): void;
}

/** Remembers where a member started something that takes a while: a dialog opened since is left alone. */
export function startedHere(app: RpChatApp): Started {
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
