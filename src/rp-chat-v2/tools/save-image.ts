import { findPublished } from "../../kit/publish";
import type { RpChatApp } from "../app/app-types";
import { beginSlowAction } from "../app/slow-action";
import { putPortrait } from "../model/portraits";

/**
 * Saves a picture for this RP only: as the artwork of the scene (`scene`), or as the portrait of the person with this
 * id. A picture from the device is uploaded first. If saving is refused, the RP shows its former picture again.
 */
export async function saveImage(
  app: RpChatApp,
  target: string,
  chosen: string | Promise<string>,
  isWanted = () => true,
): Promise<void> {
  const { model } = app;
  const rpId = model.activeId;
  const started = beginSlowAction(app);
  const picture = await chosen;
  const address = model.isLocal ? picture : await uploadPicture(rpId, target, picture);
  if (model.activeId !== rpId)
    throw new Error("Another RP was opened before the picture was saved. Go back and choose it again.");
  if (!isWanted()) return;
  const outcome = await model.change((data) => {
    if (target === "scene") return model.set("art", address);
    const before = data.portraits[target] ?? "";
    putPortrait(data, target, address);
    model.log("RP portrait", before, address ? "<local image>" : "removed", { entity: target });
  });
  started.finish(outcome === "later" ? model.texts.later : "RP image saved; master portraits unchanged.");
}

/** Uploads a picture that is still a data address. Returns the address under which it can be loaded. */
export async function uploadPicture(rpId: string, target: string, picture: string): Promise<string> {
  if (!picture.startsWith("data:")) return picture;
  const backend = findPublished("RerozoraBackend");
  if (!backend) throw new Error("Your account isn’t connected. Reload the page to try again.");
  return backend.uploadImage(picture, serviceTarget(target), rpId);
}

/** The picture service only knows these two kinds. */
export const serviceTarget = (target: string): "scene" | "character" => (target === "scene" ? "scene" : "character");
