/*
 * Starts the texting screens inside `#texting-app`, and does nothing on a page without that
 * element. The shell is handed the address lookup as a function, which answers with the function
 * that opens the screen and the ids it needs, or with null if no screen fits.
 */
import { conversation } from "./screens/conversation";
import { create } from "./screens/create";
import { dashboard } from "./screens/dashboard";
import { importFromGallery } from "./screens/import";
import { inbox } from "./screens/inbox";
import { library } from "./screens/library";
import { newConversation } from "./screens/new-conversation";
import { scenarioSettings } from "./screens/settings";
import { threadInfo } from "./screens/thread-info";
import { type OpenScreen, startTexting } from "./shell";

/** Finds the screen for an address. Further parts of the address are ignored. */
function screenAt([first, id = "", third]: readonly string[]): { open: OpenScreen; ids: string[] } | null {
  const at = (open: OpenScreen) => ({ open, ids: id ? [id] : [] });
  if (first === undefined) return at(library);
  if (first === "import") return at(importFromGallery);
  if (first === "create") return at(create);
  if (first === "dashboard") return at(dashboard);
  // Without an id, `s` and `t` lead to no screen. `["s", "7", "new"]` opens newConversation with
  // the ids `["7"]`; an unknown third part falls back to the inbox.
  if (first === "s" && id)
    return at(third === "new" ? newConversation : third === "settings" ? scenarioSettings : inbox);
  if (first === "t" && id) return at(third === "info" ? threadInfo : conversation);
  return null;
}

export function textingApp(): void {
  const root = document.querySelector<HTMLElement>("#texting-app");
  if (root) startTexting(root, screenAt);
}
