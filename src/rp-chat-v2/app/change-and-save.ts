import { closeDialog } from "./app-dialog";
import type { RpChatApp } from "./app-types";
import { toast } from "./toast";

/** Shows a change at once and then saves it. What could not be saved stays, and goes with the next save. */
export async function changeAndSave(app: RpChatApp, change: () => void, saved?: string): Promise<void> {
  change();
  closeDialog(app);
  app.render();
  await app.model.save();
  if (saved) toast(app, saved);
}
