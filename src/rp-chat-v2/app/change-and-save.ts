import type { RpData } from "../model/story-data";
import { closeDialog } from "./app-dialog";
import type { RpChatApp } from "./app-types";
import { toast } from "./toast";

/** Shows a change at once and then saves it. If the service refuses it, it is undone. */
export async function changeAndSave(app: RpChatApp, change: (data: RpData) => void, saved?: string): Promise<void> {
  const { model } = app;
  const saving = model.change(change);
  closeDialog(app);
  app.render();
  const message = (await saving) === "later" ? model.texts.later : saved;
  if (message) toast(app, message);
}
