import { closeDialog } from "../app/app-dialog";
import type { RpChatApp } from "../app/app-types";
import { toast } from "../app/toast";

export interface Started {
  /** Closes the dialog in which it was started, draws the screen anew and says how it went. */
  finish(text?: string): void;
}

/**
 * Remembers where a member started something that takes a while. They may have gone on meanwhile: a dialog opened since
 * is left alone until it closes, and so is another tool's screen, where they may be writing.
 */
export function startedHere(app: RpChatApp): Started {
  const { route } = app.state;
  const dialog = () => app.root.querySelector("dialog");
  const form = dialog()?.open ? dialog()?.firstElementChild : null;
  return {
    finish(text) {
      if (form?.isConnected) closeDialog(app);
      const open = dialog();
      const isHere = () => app.state.route === route || app.state.route === "chat";
      if (open?.open) open.addEventListener("close", () => isHere() && app.render(), { once: true });
      else if (isHere()) app.render();
      if (text) toast(app, text);
    },
  };
}
