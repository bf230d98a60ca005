import { partner } from "../../kit/publish";
import type { RpChatApp } from "../app/app-types";
import { startedHere } from "../app/started-here";

/**
 * Keeps a picture for this RP alone: as the scene's artwork (`scene`), or as the portrait of the person with this id.
 * One chosen on the device is uploaded first. When it is refused, the RP shows what it showed before.
 */
export async function saveImage(app: RpChatApp, target: string, chosen: string | Promise<string>): Promise<void> {
  const { model } = app;
  const rpId = model.activeId;
  const started = startedHere(app);
  const picture = await chosen;
  const address = picture.startsWith("data:") ? await uploaded(rpId, target, picture) : picture;
  if (model.activeId !== rpId) throw new Error("Another RP was opened meanwhile. Choose the picture again there.");
  const outcome = await model.change((data) => {
    if (target === "scene") data.art = address;
    else data.portraits = { ...data.portraits, [target]: address };
  });
  started.finish(outcome === "later" ? model.words.later : "RP image saved; master portraits unchanged.");
}

async function uploaded(rpId: string, target: string, picture: string): Promise<string> {
  const backend = partner("RerozoraBackend");
  if (!backend) throw new Error("The authenticated story service is missing.");
  return backend.uploadImage(picture, serviceTarget(target), rpId);
}

/** What the picture service calls it. */
export const serviceTarget = (target: string): "scene" | "character" => (target === "scene" ? "scene" : "character");
